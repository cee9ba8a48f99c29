#pragma once

#include "hub/Resources/Resource.h"
#include "hub/Resources/SoundEffect.h"

#include <string>
#include <vector>

namespace Velm::Bumbleglen
{

/// The world map's sound player: any number of effects and one soundtrack, by the names of their resources. A
/// name without a sound plays nothing.
class SoundManager
{
public:
    static void PlayEffect(const std::string& name, int loop = 0);
    static void StopEffect(const std::string& name); // stops every playback of it
    static void StopEffectWithFade(const std::string& name);
    static void StopAllEffectsWithFade();

    /// Loops the soundtrack. With `fade` it waits for the previous one to fade out; otherwise it cuts that
    /// one off.
    static void PlaySoundtrack(const std::string& name, bool fade = false);
    static void PauseSoundtrack();
    static void ResumeSoundtrack();

    static void Update(double dt);
    static void Destroy(); // stops all sounds at once

    static inline Runtime::Ref<SoundEffect> current_soundtrack;
    static inline Runtime::Ref<Resource> next_soundtrack_res;
    static inline std::vector<Runtime::Ref<SoundEffect>> effects; // oldest first
};

} // namespace Velm::Bumbleglen
