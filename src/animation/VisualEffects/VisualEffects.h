#pragma once

#include "animation/VisualEffects/ParticleSystem.h"
#include "core/Input/InputPoint.h"

#include "runtime/display/Clip.h"

#include <array>

namespace Velm::Kivoro
{

class SettingData;

/// Plays the effects of its parent, called the owner: particles and clips just in front of the owner, or a
/// shake of the scene.
///
///     effects = Make<VisualEffects>();
///     effects->effects_enabled = true;
///     Add(effects);
///     ...
///     effects->PlayEffect(settings->Get(SettingDataList::EFF_ON_CLICK), touch);
///     effects->Update(dt); // every frame
///
/// An effect may be played in every frame; it then reuses its particle system.
class VisualEffects : public Runtime::Container
{
public:
    static constexpr const char* EFFECT_NONE = "none";
    static constexpr const char* EFFECT_EXPLODE = "explode";
    static constexpr const char* EFFECT_SPARKLE = "sparkle";
    static constexpr const char* EFFECT_BUBBLE = "bubble";
    static constexpr const char* EFFECT_FIREWORKS = "fireworks";
    static constexpr const char* EFFECT_BURST = "burst";
    static constexpr const char* EFFECT_CORRECT = "correct";
    static constexpr const char* EFFECT_WRONG = "wrong";
    static constexpr const char* EFFECT_SMOKE = "smoke";
    static constexpr const char* EFFECT_ROCKET = "spray";
    static constexpr const char* EFFECT_RAIN = "watter";
    static constexpr const char* EFFECT_SNOW = "snow";
    static constexpr const char* EFFECT_STREAM = "stream";
    static constexpr const char* EFFECT_SHAKE = "shake";

    /// The one-shot effects, and the continuous ones that emit for as long as they are being played.
    static constexpr std::array<std::string_view, 7> EFFECTS_MONO = {
        EFFECT_NONE,    EFFECT_EXPLODE, EFFECT_SPARKLE, EFFECT_FIREWORKS,
        EFFECT_CORRECT, EFFECT_WRONG,   EFFECT_SHAKE};
    static constexpr std::array<std::string_view, 8> EFFECTS_MULTIPLE = {
        EFFECT_NONE,   EFFECT_BUBBLE, EFFECT_BURST, EFFECT_SMOKE,
        EFFECT_ROCKET, EFFECT_RAIN,   EFFECT_SNOW,  EFFECT_STREAM};

    VisualEffects();

    /// Plays the effect that a setting describes, at its anchor or at a touch.
    void PlayEffect(const Runtime::Ref<SettingData>& setting, const Runtime::Ref<InputPoint>& touch = nullptr,
                    bool preview = false);
    /// Reads a setting without playing it.
    void GetValuesFromSettings(const Runtime::Ref<SettingData>& setting);
    /// Shakes an object up and down for 13 frames. Does nothing if it is already shaking one.
    void ShakeScreen(const Runtime::Ref<Runtime::DisplayObject>& object);
    void Update(double dt);

    /// Moves the running effects along after the owner has been put into another container.
    void AssignNewContainer();
    /// Code that removes the owner must keep updating each of these until it is completed, and then destroy
    /// it.
    const std::vector<Runtime::Ref<ParticleSystem>>& GetParticleSystems() const { return particle_systems; }

    bool effects_enabled = false;
    std::string keyword = EFFECT_NONE; // of the effect that was read last
    Runtime::Point pos;                // where it starts, in the owner's coordinates
    Runtime::Point size;               // the size of the box around `pos` in which particles start
    Runtime::Point dir;                // the particles' velocity in pixels per frame
    ParticleData eff_data = {0, 0, 0};
    bool randomise_color = false;
    Runtime::Ref<Resource> effect_res; // the particles' image

    /// Where an effect starts, in the coordinates of the owner's container. If `play_anim_on_top` is set, the
    /// next `PlayEffect` uses this point instead of computing one, and clears the flag.
    Runtime::Point final_local_pos;
    bool play_anim_on_top = false;

    std::vector<Runtime::Ref<ParticleSystem>> particle_systems; // the oldest first
    Runtime::Ref<Runtime::Clip> correctAni;                     // null until first played
    Runtime::Ref<Runtime::Clip> wrongAni;

protected:
    ~VisualEffects() override;

private:
    struct Known
    {
        std::string effect, setting; // the keywords that identify the system
        Runtime::Ref<ParticleSystem> system;
    };

    void ReadSetting(const SettingData& setting);
    bool HasChanged(const SettingData& setting) const;
    void FindContainer();
    void Show(const Runtime::Ref<DisplayObject>& effect);
    void FollowOwner();
    void Play(const Runtime::Ref<SettingData>& setting);
    void PlayClip(Runtime::Ref<Runtime::Clip>& clip, const char* symbol);
    void Fireworks();
    Runtime::Ref<ParticleSystem> NewSystem();
    ParticleSystem& SystemOf(const std::string& setting);
    void UpdateShake();

    std::vector<Known> effects;
    Runtime::Weak<Runtime::Container> eff_container;
    int index = 0; // in `eff_container`, just in front of the owner

    bool has_data = false;
    Runtime::Weak<SettingData> previous_setting; // from the last `PlayEffect` that read its setting
    std::string previous_effect_keyword;
    Runtime::Ref<Resource> prev_effect_res;

    Runtime::Weak<DisplayObject> target; // the object being shaken
    double time_out = 0;                 // seconds left to shake
    double defaultY = 0;                 // the target's y before the shake

    static inline bool preview_mode = false;
};

} // namespace Velm::Kivoro
