#pragma once

#include "core/VelmSound.h"

namespace Velm::Kivoro
{

/// A sound of a scene.
class PlaySound : public VelmSound
{
public:
    explicit PlaySound(const Runtime::Ref<Runtime::Sound>& sound = nullptr, double volume = 1,
                       bool end_check = false)
        : VelmSound(sound, volume)
        , end_check(end_check)
    {
    }

    bool end_check; // the scene waits for this sound to finish before it ends
};

} // namespace Velm::Kivoro
