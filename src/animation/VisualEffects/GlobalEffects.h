#pragma once

#include "runtime/display/Clip.h"

namespace Velm::Kivoro
{

class SettingData;

/// A scene as effects see it: what they shake, and the picture behind it beyond which nobody sees particles.
class EffectScene : public Runtime::Clip
{
public:
    using Clip::Clip;

    virtual Runtime::DisplayObject* Background() const { return nullptr; }
};

/// Shakes the running scene up and down for a moment. Each scene registers itself when it is made, and calls
/// `Update` near the end of its own.
class GlobalEffects
{
public:
    static void SetTemplate(const Runtime::Weak<EffectScene>& scene);
    /// Starts a shake, or starts it anew. The setting is that of an effect.
    static void ShakeScreen(const Runtime::Ref<SettingData>& setting = nullptr);
    static void Update(double dt);

    static bool IsShaking(const Runtime::DisplayObject* object);
    static Runtime::Ref<EffectScene> Scene() { return scene.Lock(); }

    static inline double amount = 0; // pixels from top to bottom
    static inline double speed = 0;  // seconds between jumps

private:
    static inline Runtime::Weak<EffectScene> scene;
    static inline bool screen_shaking = false;
    static inline double screen_shake_time = 0; // seconds left
    static inline double new_shake_time = 0;    // seconds to the next jump
};

} // namespace Velm::Kivoro
