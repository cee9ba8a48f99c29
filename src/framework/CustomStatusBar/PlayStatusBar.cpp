/*
 * Runs one meter that drains with time and reacts when it becomes full or low. `Init` reads the
 * settings, loads the saved value over the initial one and takes off the time spent away. Then
 * each `Update` drains a little, and `CheckState` compares the value with the two thresholds,
 * swapping pictures and starting feedback when the state changes. Changes from play go through
 * `MoveTo`, which only moves the value and the fill; the state follows in the next `Update`. The
 * settings must be read first, because the storage keys and the drain rate come from them.
 */
#include "framework/CustomStatusBar/PlayStatusBar.h"

#include "core/Storage/SavedData.h"
#include "data/Resources/ResourceUtils.h"
#include "framework/CustomStatusBar/GuiStatusBar.h"

#include "runtime/base/Text.h"
#include "runtime/loop/Clock.h"

#include <cmath>

namespace Velm::Kivoro
{

using namespace Runtime;
using TemplateBase::CustomStatusBar::StatusImage;

namespace
{

const ClipClass<PlayStatusBar> REGISTERED("Velm.Kivoro.PlayStatusBar");

constexpr double HOUR = 3600;

/// The child of that name, or a new one where the art has none.
template <class T>
Ref<T> PartOf(Container& bar, std::string_view name)
{
    const Ref<T> found = bar.Child<T>(name);
    Ref<T> part = found ? found : Make<T>();
    bar.Add(part);
    return part;
}

// Takes a saved number as it is and reads one saved as text from its leading digits. With
// `Numbers::NONE` as the fallback, the caller can tell a missing value from a saved 0.
double SavedNumber(const std::string& key, double fallback)
{
    const Value& saved = SavedData::Get(key);
    return Numbers::Or(saved.IsNumber() ? saved.Real() : Numbers::LeadingReal(saved.ToText()), fallback);
}

// The assignments to `value` in this file go through here, which keeps it from 0 to 100: a gain of
// 30 at 95 ends at 100, and the rest is lost.
double Held(double value)
{
    return std::clamp(value, PlayStatusBar::status_empty, PlayStatusBar::status_full_limit);
}

} // namespace

// The base is built first, so its children can already be searched. Art without one of the two
// parts gets a new one, so the rest of the class uses both without null checks.
PlayStatusBar::PlayStatusBar(const Symbol& art)
    : PlayObj(art)
    , indicator(PartOf<PlayIndicator>(*this, "indicator"))
    , icon(PartOf<PlayIcon>(*this, "icon"))
{
}

void PlayStatusBar::Init(const Xml& xml)
{
    // Taken before `PlayObj::Init`, which may add children, so that the list holds only what was
    // there before.
    const std::vector<Ref<DisplayObject>> own_art = Children();
    PlayObj::Init(xml);
    icon_data = xml.Child("icon");
    if (icon_data)
        icon->Init(icon_data);
    if (const Xml element = xml.Child("indicator"))
        indicator->Init(element);
    StatusImage::HideOwnArt(*this, own_art);

    // Without settings an empty list is read, which gives each setting its default.
    ReadSettings(settings ? *settings : *Make<SettingDataList>());
    // The amount that `OnItsWay` reports is taken off: 60 saved with 10 on its way starts at 50.
    // If nothing is saved, the initial value from the settings stays.
    if (const double saved = SavedNumber(id, Numbers::NONE); !std::isnan(saved))
        value = Held(saved - GuiStatusBar::OnItsWay(id));
    // Comes after the saved value, which would overwrite the drained one, and before the save and
    // the state check, which need the result.
    DrainSince(Numbers::ToText(GuiStatusBar::current_map_id));
    GuiStatusBar::SaveStatus(this);
    CheckState();
    ReadHistory();
}

void PlayStatusBar::ReadSettings(const SettingDataList& list)
{
    sound_full = ResourceUtils::GetSoundFromSetting(list.Get("sound_full"));
    sound_not_enough = ResourceUtils::GetSoundFromSetting(list.Get("sound_not_enough"));
    effect_full = list.Get("visual_status_full");
    effect_not_enough = list.Get("visual_status_not_enough");
    force_update = list.GetValue("force_update", "value", "0") == "1";
    status_full = list.GetReal("status_full_from", "value", 90);
    status_not_enough = list.GetReal("status_empty_from", "value", 10);
    id = list.GetValue("status_bar_id", "value", "0");
    value = Held(list.GetInt("status_initial_value", "value", 50));
    // The setting is in hours: the default of 2 becomes 7200 seconds. A life of 0 turns draining
    // off, which also keeps `Drain` from dividing by zero.
    status_life = list.GetReal("status_life", "value", 2) * HOUR;
    drain_stat = status_life != 0;
}

// A saved "50,80" becomes the entries 50 and 80. If nothing is saved, no list is created here;
// `SetStatus` does that at its first change.
void PlayStatusBar::ReadHistory()
{
    history_str.clear();
    const Value& saved = SavedData::Get(id + "_history");
    if (saved.IsNone())
        return;
    history_str = saved.ToText();
    history.emplace();
    for (const std::string& part : Text::Split(history_str, ","))
        history->push_back(Numbers::Integer(part));
}

void PlayStatusBar::InitMovements()
{
    PlayObj::InitMovements();
    full_animation = StatusImage::Prepare(*this, SettingDataList::STATUS_FULL_ANI);
    empty_animation = StatusImage::Prepare(*this, SettingDataList::STATUS_EMPTY_ANI);
    not_enough_animation = StatusImage::Prepare(*this, SettingDataList::STATUS_NOT_ENOUGH_ANI);
}

void PlayStatusBar::SetImage(const Ref<Resource>& resource)
{
    PlayObj::SetImage(resource);
    // Both are added again after the base has set the picture, so that they come after it in the
    // display order.
    Add(indicator);
    Add(icon);
}

int PlayStatusBar::TestTouch(const Ref<InputPoint>& point)
{
    return GuiStatusBar::state == GuiStatusBar::STATE_DISABLED ? TOUCH_NO : PlayObj::TestTouch(point);
}

void PlayStatusBar::ResetClickedState()
{
    if (scene_link != 0)
        click_through = goto_link = false;
}

void PlayStatusBar::Reset()
{
    if (indicator->animation)
        indicator->animator->StopAnimation(indicator->animation, true);
}

void PlayStatusBar::Update(double dt)
{
    PlayObj::Update(dt);
    icon->Update(dt);
    indicator->Update(dt);
    DrainStatus(dt);
    // Runs last, to catch the drain above as well as any gain since the previous frame.
    CheckState();
}

// Value

void PlayStatusBar::IncreaseStatus(int amount)
{
    MoveTo(value + amount);
}

void PlayStatusBar::SetStatus(int amount)
{
    // Draining leaves fractions, so setting 50 on a bar at 49.5 counts as a change.
    if (value == amount)
        return;
    MoveTo(amount);
    if (!history)
        history.emplace();
    history->push_back(int(value));
    history_str += (history_str.empty() ? "" : ",") + Numbers::ToText(history->back());
    SavedData::Set(id + "_history", history_str);
    GuiStatusBar::StoreStatus(*this); // closing the branch doesn't store the bars
}

void PlayStatusBar::MoveTo(double new_value)
{
    value = Held(new_value);
    // Clears the direction left by an earlier run before `FillTo` starts a new one.
    if (indicator->animation)
        indicator->animation->invert = indicator->animation->progress.anim_inverted = false;
    indicator->FillTo(value / status_full_limit);
}

bool PlayStatusBar::AccessAllowed(const std::string& min, bool play_feedback)
{
    return AccessAllowed(Numbers::LeadingReal(min), play_feedback);
}

bool PlayStatusBar::AccessAllowed(double min, bool play_feedback)
{
    if (value >= min)
        return true;
    // This leaves `status_state` alone: a bar at 40 that is asked for 60 plays the feedback but
    // remains medium.
    if (play_feedback)
        StatusNotEnough();
    return false;
}

void PlayStatusBar::DrainStatus(double dt)
{
    if (value == status_empty || !drain_stat)
        return;
    drain_timer += dt;
    if (drain_timer >= drain_status_after) {
        drain_timer = 0;
        Drain(drain_status_after);
    }
    indicator->FillTo(value / status_full_limit);
}

// With a life of 7200 seconds, 3600 seconds take 50 points. Callers check `drain_stat` first,
// since a life of 0 can't be divided by.
void PlayStatusBar::Drain(double seconds)
{
    value = Held(value - status_full_limit * seconds / status_life);
}

// With a life of 2 hours, an hour away counts as 1800 seconds and costs 25 points. A stored time
// of 0 means that there is none; without that test the bar would drain for all the time since
// 1970. The fill is set even if nothing drains.
void PlayStatusBar::DrainSince(const std::string& time_key)
{
    const double then = SavedNumber(time_key, 0);
    const double seconds = (Clock::UnixMilliseconds() - then) / 1000;
    if (then != 0 && drain_stat && seconds > 0) // a clock that was set back must not refill the bar
        Drain(seconds * inactive_app_multiplier);
    indicator->JumpTo(value / status_full_limit);
}

void PlayStatusBar::Deactivate()
{
    SavedData::Set("last_active_" + id, Clock::UnixMilliseconds());
}

// Needs a `Deactivate` before each call: the stored time isn't cleared, so a second call in a row
// would drain the same period again.
void PlayStatusBar::Activate()
{
    DrainSince("last_active_" + id);
}

// State

void PlayStatusBar::CheckState()
{
    // The comparisons are strict, so a value exactly on a threshold keeps the current state: with
    // the default of 90, a full bar stays full at 90 and turns medium just below. Testing the
    // state as well makes the feedback play once on entry, not in every frame.
    if (value > status_full && status_state != STAT_FULL) {
        SwitchState(STAT_FULL);
        StatusFull();
    } else if (value < status_not_enough && status_state != STAT_NOT_ENOUGH) {
        SwitchState(STAT_NOT_ENOUGH);
        StatusNotEnough();
    } else if (value > status_not_enough && value < status_full && status_state != STAT_MEDIUM) {
        SwitchState(STAT_MEDIUM);
    }
}

// Must run before `StatusFull` or `StatusNotEnough`, because it stops the animations of both
// parts, including those that the feedback starts.
void PlayStatusBar::SwitchState(int new_state)
{
    status_state = new_state;
    status_feedback = true;
    const bool is_full = new_state == STAT_FULL;
    const bool is_low = new_state == STAT_NOT_ENOUGH;
    for (StatusImage* part : std::initializer_list<StatusImage*>{indicator.Get(), icon.Get()}) {
        part->StopAnimations();
        part->SetImage(is_full ? part->full_res : is_low ? part->empty_res : part->neutral_res);
    }
    if (full_animation && is_full)
        animator->PlayAnimation(full_animation);
    else if (full_animation)
        animator->StopAnimation(full_animation);
    if (empty_animation && is_low)
        animator->PlayAnimation(empty_animation);
    else if (empty_animation)
        animator->StopAnimation(empty_animation, true);
}

void PlayStatusBar::StatusNotEnough()
{
    PlayFeedback(effect_not_enough, sound_not_enough, not_enough_animation);
    indicator->NotEnough();
    icon->NotEnough();
}

void PlayStatusBar::StatusFull()
{
    PlayFeedback(effect_full, sound_full, full_animation);
    icon->Full();
    indicator->Full();
}

void PlayStatusBar::PlayFeedback(const Ref<SettingData>& effect, const Ref<VelmSound>& sound,
                                 const Ref<ObjectAnimation>& animation)
{
    if (HasEffect(effect) && obj_effects)
        obj_effects->PlayEffect(effect);
    if (sound) {
        // Stopped first, so that a repeated sound starts again from its beginning.
        sound->Stop();
        sound->Play();
    }
    if (animation)
        animator->StartAnimation(animation);
}

} // namespace Velm::Kivoro
