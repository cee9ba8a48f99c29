/*
 * Keeps one shake for the whole program in static fields. `ShakeScreen` sets the timers, and
 * `Update` counts them down, moves the registered scene at intervals and finally puts it back.
 * While no scene is alive, the timers stand still.
 */
#include "animation/VisualEffects/GlobalEffects.h"

#include "data/TemplateSettings/SettingData.h"

#include "runtime/base/Numbers.h"
#include "runtime/base/Random.h"

using namespace Runtime;

namespace Velm::Kivoro
{

namespace
{

constexpr double DEFAULT_AMOUNT = 50;
constexpr double DEFAULT_SPEED = 50;
constexpr double SHAKE_TIME = 0.2; // seconds

// Falls back if the setting, the item or a readable number is missing.
double ReadNumber(const Ref<SettingData>& setting, const char* item, double fallback)
{
    const OptionalText text = setting ? setting->GetValue(item) : std::nullopt;
    return text ? Numbers::Or(Numbers::WholeReal(*text), fallback) : fallback;
}

} // namespace

void GlobalEffects::SetTemplate(const Weak<EffectScene>& new_scene)
{
    scene = new_scene;
}

void GlobalEffects::ShakeScreen(const Ref<SettingData>& setting)
{
    screen_shaking = true;
    screen_shake_time = SHAKE_TIME;
    amount = ReadNumber(setting, "amount", DEFAULT_AMOUNT);
    // Turns a rate into an interval: 50 gives 0.02 seconds.
    speed = 1 / ReadNumber(setting, "speed", DEFAULT_SPEED);
    new_shake_time = speed;
}

void GlobalEffects::Update(double dt)
{
    const Ref<EffectScene> shaken = scene.Lock();
    if (!screen_shaking || !shaken)
        return;
    if (screen_shake_time > 0) {
        new_shake_time -= dt;
        if (new_shake_time <= 0) {
            // An amount of 50 moves the scene by up to 25 pixels either way.
            shaken->SetY((Random::Next() - 0.5) * amount);
            new_shake_time = speed;
        }
        screen_shake_time -= dt;
    } else {
        // Without this last step, the scene would stay at its last random height.
        shaken->SetY(0);
        screen_shaking = false;
    }
}

bool GlobalEffects::IsShaking(const DisplayObject* object)
{
    return screen_shaking && object && scene.Peek() == object;
}

} // namespace Velm::Kivoro
