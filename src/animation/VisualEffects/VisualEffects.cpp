/*
 * Turns an effect setting into something visible next to the owner. `PlayEffect` finds the
 * container, reads the setting if it differs from the last one, works out the start point and
 * hands over to `Play`, which picks a screen shake, a clip, fireworks or a particle system by
 * keyword. Particle systems are kept in `particle_systems`, which `Update` advances, and most
 * effects find theirs again through `effects`. `Update` must run every frame, because it also ends
 * shakes, drops finished fireworks and follows the owner's transform.
 */
#include "animation/VisualEffects/VisualEffects.h"

#include "animation/VisualEffects/GlobalEffects.h"
#include "core/Debugging/CrashReporter.h"
#include "core/Debugging/ErrorLog.h"
#include "data/Resources/ResourceList.h"
#include "data/TemplateSettings/SettingData.h"

#include "runtime/base/Numbers.h"
#include "runtime/base/Random.h"
#include "runtime/base/Text.h"

using namespace Runtime;

namespace Velm::Kivoro
{

namespace
{

/// Returns an item as an integer, 0 if it isn't a number, and `absent` if it is missing or empty.
double Whole(const SettingData& setting, const char* item, double absent = 0)
{
    // `absent` stands in only for empty text: a missing "amount" gives 50 in `ReadSetting`, but a
    // stored "0" stays 0.
    const std::string text = setting.GetValue(item, "");
    return text.empty() ? absent : Numbers::ToInt(Numbers::WholeReal(text));
}

Point WholePoint(const SettingData& setting, const char* x, const char* y)
{
    return {Whole(setting, x), Whole(setting, y)};
}

// Null becomes -1, so `HasChanged` can compare two images of which either may be null.
int IdOf(const Ref<Resource>& image)
{
    return image ? image->GetID() : -1;
}

} // namespace

VisualEffects::VisualEffects() = default;
VisualEffects::~VisualEffects() = default;

// Reading

void VisualEffects::GetValuesFromSettings(const Ref<SettingData>& setting)
{
    // The values of the last setting stay in place here.
    if (!setting) {
        ErrorLog::Trace("VisualEffects.GetValuesFromSettings data is null");
        return;
    }
    CrashReporter::Guard([&] {
        try {
            ReadSetting(*setting);
        } catch (...) {
            // Adds the item names to the log, then rethrows so that the guard still gets the
            // exception.
            ErrorLog::Trace("Setting data names: " + Text::Join(setting->names, ", "));
            throw;
        }
    });
}

void VisualEffects::ReadSetting(const SettingData& setting)
{
    effect_res = ResourceList::GetResource(setting.GetValue("img_res", "-1"));
    keyword = setting.GetValue("keyword", "");
    pos = WholePoint(setting, "anchor_x", "anchor_y");
    size = WholePoint(setting, "bound_width", "bound_height");
    // Directions are stored in tenths: "25" becomes 2.5 pixels per frame.
    dir = {Whole(setting, "direction_x") / 10, Whole(setting, "direction_y") / 10};
    randomise_color = Numbers::LeadingInteger(setting.GetValue("randomise_color", "")) > 0;
    const ParticleData normal;
    eff_data = {Whole(setting, "size", normal.size), Whole(setting, "amount", normal.amount),
                Whole(setting, "speed", normal.speed)};
    // Only a setting whose six numbers are all 0 gets the preset's direction and the owner's size.
    // With an anchor of (5, 0), a zero direction and a zero size are kept as they are.
    if (pos == Point() && size == Point() && dir == Point()) {
        if (const ParticlePreset* preset = ParticleSystem::GetPresetData(keyword))
            dir = {preset->velocityX, preset->velocityY};
        if (const Ref<Container> owner = Parent())
            size = {owner->Width(), owner->Height()};
    }
    // Set last, so if the first read throws, `HasChanged` asks for another one.
    has_data = true;
}

/// Returns true if a setting must be read before it is played, because another one has been played or read
/// since.
bool VisualEffects::HasChanged(const SettingData& setting) const
{
    // In preview every play reads the setting again, so edits to the same object show up. The
    // keyword and the image are compared because a direct call of `GetValuesFromSettings` replaces
    // them without touching `previous_setting`.
    return !has_data || preview_mode || previous_setting != &setting || keyword != previous_effect_keyword ||
           IdOf(effect_res) != IdOf(prev_effect_res);
}

// Playing

void VisualEffects::PlayEffect(const Ref<SettingData>& setting, const Ref<InputPoint>& touch, bool preview)
{
    const Ref<Container> owner = Parent();
    if (!owner)
        return;
    // This flag is shared by all instances. It is set first because `FindContainer` and
    // `HasChanged` depend on it.
    preview_mode = preview;
    FindContainer();
    if (!has_data) // log only once: this may run every frame, and the string would allocate
        ErrorLog::Trace("VisualEffects.PlayEffect calculating pos", ErrorLog::BREADCRUMB);
    if (!setting || HasChanged(*setting)) {
        GetValuesFromSettings(setting);
        if (!setting)
            return;
        previous_setting = setting;
        previous_effect_keyword = keyword;
        prev_effect_res = effect_res;
    }
    // Must follow the reading, since it checks `keyword`, and precede the conversion below, since
    // in preview `eff_container` is this object and its own matrix counts.
    FollowOwner();
    // A touch is already in stage coordinates, while `pos` is in the owner's and has to go through
    // the stage first.
    if (!std::exchange(play_anim_on_top, false))
        final_local_pos = eff_container.Lock()->FromStage(touch ? touch->Position() : owner->ToStage(pos));
    if (effects_enabled)
        Play(setting);
    // Comes after `Play`, so that a system created just now gets the flag too.
    for (const Ref<ParticleSystem>& system : particle_systems)
        system->preview_mode = preview;
}

void VisualEffects::Play(const Ref<SettingData>& setting)
{
    if (keyword == EFFECT_NONE)
        return;
    if (keyword == EFFECT_SHAKE)
        return GlobalEffects::ShakeScreen(setting);
    if (keyword == EFFECT_CORRECT)
        return PlayClip(correctAni, "CorrectAnimation");
    if (keyword == EFFECT_WRONG)
        return PlayClip(wrongAni, "WrongAnimation");
    if (keyword == EFFECT_FIREWORKS)
        return Fireworks();

    // Cleared before `SystemOf`, because a new system takes its box from `size`.
    if (keyword == EFFECT_STREAM || keyword == EFFECT_SMOKE || keyword == EFFECT_ROCKET)
        size = {}; // emit from a single point
    ParticleSystem& system = SystemOf(setting->keyword);
    system.resource = effect_res;
    if (keyword != EFFECT_SPARKLE) { // a sparkle keeps the size, amount, speed and colours of its first play
        system.SetData(eff_data);
        system.randomise_color = randomise_color;
    }
    // A reused system still has the box of an earlier play, so it gets the current one.
    system.values.maxXpos = size.x;
    system.values.maxYpos = size.y;
    system.AddParticles(final_local_pos, dir, size);
}

/// Returns the particle system for the current effect and that setting, and creates it on first use.
ParticleSystem& VisualEffects::SystemOf(const std::string& setting)
{
    // Two settings with the same effect have separate systems, so "snow" in one doesn't change the
    // size or speed of "snow" in another.
    for (const Known& known : effects)
        if (known.effect == keyword && known.setting == setting)
            return *known.system;
    ErrorLog::Trace("VisualEffects.InitBasicParticles() keyword: " + keyword + ", setting: " + setting,
                    ErrorLog::BREADCRUMB);
    effects.push_back({keyword, setting, NewSystem()});
    return *effects.back().system;
}

// Needs `eff_container`, so `FindContainer` must have run. The system is both listed for `Update`
// and put on the stage.
Ref<ParticleSystem> VisualEffects::NewSystem()
{
    ErrorLog::Trace("VisualEffects.PlayEffect creating, enabled: true, keyword: " + keyword,
                    ErrorLog::BREADCRUMB);
    auto system = Make<ParticleSystem>(keyword, size.x, size.y, eff_data, randomise_color);
    system->resource = effect_res;
    particle_systems.push_back(system);
    Show(system);
    return system;
}

void VisualEffects::Fireworks()
{
    // Each play makes 12 new systems. They are not entered in `effects`, so `Update` can destroy
    // them without leaving a stale entry there.
    constexpr int ROCKETS = 12;
    for (int i = 0; i < ROCKETS; i++)
        NewSystem()->AddParticles(final_local_pos, dir, size);
}

// `clip` is the member itself, so the clip made on the first play is kept, and later plays restart
// it.
void VisualEffects::PlayClip(Ref<Clip>& clip, const char* symbol)
{
    if (!clip) {
        clip = Symbol::Named(symbol).New();
        Show(clip);
    }
    clip->SetPosition(final_local_pos);
    clip->GoToAndPlay(2); // the first frame is empty
}

// Position in the display list

void VisualEffects::FindContainer()
{
    const Ref<Container> owner = Parent();
    const Ref<Container> around = owner ? owner->Parent() : nullptr;
    // An owner at index 3 gives 4. Without a container around the owner, the effects go into the
    // owner and `index` keeps its last value.
    if (around)
        index = around->IndexOf(owner.Get()) + 1;
    eff_container = around ? around : owner;
    if (preview_mode)
        eff_container = this;
}

void VisualEffects::Show(const Ref<DisplayObject>& effect)
{
    // Removed first, so that `Count` below doesn't include the effect itself. The limit matters
    // when `index` was taken from a larger container, as in preview.
    effect->RemoveFromParent();
    const Ref<Container> container = eff_container.Lock();
    container->AddAt(effect, std::min(index, container->Count()));
}

void VisualEffects::AssignNewContainer()
{
    FindContainer();
    // Without an owner there is nowhere to move them, so the effects stay where they are.
    if (!eff_container)
        return;
    for (const Ref<ParticleSystem>& system : particle_systems)
        Show(system);
    for (const Ref<Clip>& clip : {correctAni, wrongAni})
        if (clip)
            Show(clip);
}

/// Cancels the owner's transform, so that this object has the coordinates of the owner's container.
void VisualEffects::FollowOwner()
{
    const Ref<Container> owner = Parent();
    if (owner && keyword != EFFECT_NONE)
        SetMatrix(owner->GetMatrix().Inverted());
}

// Each frame

void VisualEffects::Update(double dt)
{
    // Runs backwards, so erasing an entry doesn't shift those still to be visited.
    for (size_t i = particle_systems.size(); i-- > 0;) {
        const Ref<ParticleSystem> system = particle_systems[i];
        system->Update(dt);
        const bool has_burst = system->state == ParticleSystem::STAT_NEUTRAL && system->IsCompleted();
        // Other systems stay after their last particle has gone, since `SystemOf` will return them
        // again.
        if (has_burst && system->keyword == EFFECT_FIREWORKS) {
            system->Destroy();
            particle_systems.erase(particle_systems.begin() + long(i));
        }
    }
    UpdateShake();
    FollowOwner();
}

void VisualEffects::ShakeScreen(const Ref<DisplayObject>& object)
{
    constexpr double SHAKE_TIME = 0.2;
    // A second shake during the first would store a random y as the one to restore.
    if (!effects_enabled || target)
        return;
    target = object;
    time_out = SHAKE_TIME;
    // If `GlobalEffects` is shaking the scene, its current y is random and its real y is 0.
    defaultY = GlobalEffects::IsShaking(object.Get()) ? 0 : object->Y();
}

/// The shake lasts a fixed number of frames, regardless of `dt`.
void VisualEffects::UpdateShake()
{
    constexpr double AMPLITUDE = 20;
    // If the object has been destroyed, this is null and the shake is over.
    const Ref<DisplayObject> shaken = target.Lock();
    if (!shaken)
        return;
    if (time_out > 0) {
        shaken->SetY((Random::Next() * 2 - 1) * AMPLITUDE);
        // 0.2 seconds in steps of 1/60 makes about 12 random positions. The first frame without
        // time left restores y and clears `target`, which lets `ShakeScreen` start again.
        time_out -= 1.0 / 60;
    } else {
        shaken->SetY(defaultY);
        target = nullptr;
    }
}

} // namespace Velm::Kivoro
