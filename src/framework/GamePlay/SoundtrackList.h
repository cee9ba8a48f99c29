#pragma once

#include "core/VelmSound.h"

#include <vector>

namespace Velm::Kivoro
{

class TemplatePlay;

/// The background music of a branch. A track runs on without a break from one scene into the next when both
/// name the same sound.
class SoundtrackList : public Runtime::Object
{
public:
    void Merge(const TemplatePlay& scene); // takes those of its tracks whose sounds are new
    /// Of the tracks that it has, plays those that the scene names, at the scene's volumes, and stops the
    /// others.
    void PlaySoundtrack(const TemplatePlay& scene);

    void Pause();
    void Resume();
    void Stop(); // and forgets them
    void Destroy() { Stop(); }

    std::vector<Runtime::Ref<VelmSound>> soundtrackList; // each that of the first scene with its sound
};

} // namespace Velm::Kivoro
