#pragma once

#include "runtime/display/Clip.h"

namespace Velm::Kivoro
{

class SettingData;

/// The interface of a scene for effects: the clip that they shake, and its background, which can widen the
/// area in which particles stay alive.
class EffectScene : public Runtime::Clip
{
public:
    using Clip::Clip;

    virtual Runtime::DisplayObject* Background() const { return nullptr; }
};

/// Shakes the running scene up and down for a moment. Each scene registers itself when it is created, and
/// calls `Update` near the end of its own update.
class GlobalEffects
{
public:
    static void SetTemplate(const Runtime::Weak<EffectScene>& scene);
    /// Starts or restarts a shake. `setting` is an effect setting with "amount" and "speed", or null.
    static void ShakeScreen(const Runtime::Ref<SettingData>& setting = nullptr);
    static void Update(double dt);

    static bool IsShaking(const Runtime::DisplayObject* object);
    static Runtime::Ref<EffectScene> Scene() { return scene.Lock(); }

    static inline double amount = 0; // the vertical range in pixels
    static inline double speed = 0;  // seconds between jumps

private:
    static inline Runtime::Weak<EffectScene> scene;
    static inline bool screen_shaking = false;
    static inline double screen_shake_time = 0; // seconds left
    static inline double new_shake_time = 0;    // seconds to the next jump
};

} // namespace Velm::Kivoro
