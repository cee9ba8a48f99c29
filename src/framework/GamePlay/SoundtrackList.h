#pragma once

#include "core/VelmSound.h"

#include <vector>

namespace Velm::Kivoro
{

class TemplatePlay;

/// The background music of a branch. A track continues without a break into the next scene if both scenes
/// name the same sound.
class SoundtrackList : public Runtime::Object
{
public:
    /// Adds the scene's tracks whose sounds are not in the list yet.
    void Merge(const TemplatePlay& scene);
    /// Plays the listed tracks that the scene names, at the scene's volumes, and stops the others. Call
    /// `Merge` first.
    void PlaySoundtrack(const TemplatePlay& scene);

    void Pause();
    void Resume();
    void Stop(); // also empties the list
    void Destroy() { Stop(); }

    std::vector<Runtime::Ref<VelmSound>> soundtrackList; // one for each sound
};

} // namespace Velm::Kivoro
