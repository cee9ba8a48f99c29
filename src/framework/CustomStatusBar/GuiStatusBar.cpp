/*
 * Keeps one set of status bars in static state, shared by the scenes, and writes their values and
 * a time stamp to SavedData. A map sets current_map_id, adds its background and bars, and calls
 * Finalize, which makes the set belong to that map. An amount goes to a bar at once or travels on
 * an icon; Update moves the icons and pays each one in when it lands. Until then OnItsWay adds it
 * to the saved value, so the saved number can be ahead of the displayed one.
 */
#include "framework/CustomStatusBar/GuiStatusBar.h"

#include "core/Debugging/ErrorLog.h"
#include "core/Storage/SavedData.h"
#include "framework/CustomStatusBar/PopupStatusNotEnough.h"

#include "runtime/loop/Clock.h"

namespace Velm::Kivoro
{

using namespace Runtime;
using TemplateBase::CustomStatusBar::PlayIcon;

namespace
{

const ClipClass<GuiStatusBar> REGISTERED("Velm.Kivoro.GuiStatusBar");

/// Saves the current time as the time of the saved bar values.
void StampTime()
{
    // The key is the map's number as text, so map_id must already be that of the bars being saved.
    SavedData::Set(Numbers::ToText(GuiStatusBar::map_id), Clock::UnixMilliseconds());
}

} // namespace

GuiStatusBar::GuiStatusBar(const Symbol& art)
    : Clip(art)
{
    // Forget has to run before the next two lines, as it leaves the state disabled.
    Forget();
    obj = this;
    state = STATE_ENABLED;
}

GuiStatusBar::~GuiStatusBar()
{
    if (!obj) // the next window's instance may exist already
        Forget();
}

void GuiStatusBar::Forget()
{
    state = STATE_DISABLED;
    // The two ids differ on purpose: with 0 and -1, even a first map numbered 0 counts as new and
    // starts a set.
    current_map_id = 0;
    map_id = -1;
    initialised = new_set_of_bars = status_feedback = false;
    status_bars.clear();
    status_icons.clear();
    player = nullptr;
}

void GuiStatusBar::Display(bool value)
{
    if (const Ref<GuiStatusBar> clip = obj.Lock())
        clip->SetVisible(value);
    state = value ? STATE_ENABLED : STATE_DISABLED;
}

// The bars of a map

void GuiStatusBar::ResetContainer()
{
    if (const Ref<GuiStatusBar> clip = obj.Lock())
        clip->RemoveAll();
    status_bars.clear();
    initialised = false;
}

void GuiStatusBar::BeginNewSet()
{
    // Only the first call for a set clears the old bars. Later calls find the flag set and leave
    // what has been added since.
    if (!std::exchange(new_set_of_bars, true))
        ResetContainer();
}

void GuiStatusBar::AddStatusBar(const Ref<PlayStatusBar>& bar)
{
    if (current_map_id != map_id) {
        BeginNewSet();
    } else if (const Ref<PlayStatusBar> held = GetStatusBarByID(bar->id)) {
        // On the same map the bar already held wins and the new one is discarded, which keeps its
        // current value. With force_update the new bar takes its place.
        if (!held->force_update)
            return;
        RemoveStatusBar(held);
    }
    // Lets Finalize know that something was added. If a map re-entered keeps all its bars, the
    // flag stays false and Finalize neither stamps the time nor saves.
    new_set_of_bars = true;
    status_bars.push_back(bar);
    obj.Lock()->Add(bar);
}

void GuiStatusBar::RemoveStatusBar(const Ref<PlayStatusBar>& bar)
{
    const std::string start = "GuiStatusBar::AddStatusBar() _status " + bar->id;
    if (std::erase(status_bars, bar) == 0)
        ErrorLog::Trace(start + " is not in the status_bars list ", ErrorLog::INFORMATION);
    if (obj.Lock()->Holds(bar.Get()))
        bar->RemoveFromParent();
    else
        ErrorLog::Trace(start + " cant be removed from container, because it was not found",
                        ErrorLog::INFORMATION);
}

void GuiStatusBar::AddStatusBarBackground(const Ref<DisplayObject>& background)
{
    if (current_map_id != map_id)
        initialised = false;
    // A finished set of the same map already has its background, so a second one is not put over
    // the bars.
    if (initialised)
        return;
    BeginNewSet();
    obj.Lock()->Add(background);
}

void GuiStatusBar::Finalize()
{
    if (!std::exchange(new_set_of_bars, false))
        return;
    // This must precede StampTime, which uses map_id as its key.
    map_id = current_map_id;
    initialised = true;
    // The new bars have already drained for the time away and saved that, so it must not count again at the
    // next opening.
    StampTime();
    SavedData::SaveLater();
}

void GuiStatusBar::PlayNotEnoughPlayerAnimation(const std::string& id)
{
    if (!id.empty())
        player(id + "_not_enough", -1, false);
}

void GuiStatusBar::ResetValues()
{
    for (const Ref<PlayStatusBar>& bar : status_bars)
        bar->Reset();
}

// One bar

Ref<PlayStatusBar> GuiStatusBar::GetStatusBarByID(const std::string& id)
{
    const auto found =
        std::ranges::find_if(status_bars, [&](const Ref<PlayStatusBar>& bar) { return bar->id == id; });
    return found == status_bars.end() ? nullptr : *found;
}

int GuiStatusBar::GetStatusState(const std::string& id)
{
    const Ref<PlayStatusBar> bar = GetStatusBarByID(id);
    return bar ? bar->status_state : -1;
}

void GuiStatusBar::AddStatus(int amount, const std::string& id, const std::optional<Point>& pos)
{
    const Ref<PlayStatusBar> bar = GetStatusBarByID(id);
    if (!bar)
        return;
    // Without a start point, an icon to show or an enabled display there is nothing to fly, so the
    // amount is added immediately.
    if (state != STATE_ENABLED || !pos || !bar->icon_data)
        return ShowStatusAnim(amount, id);
    // The icon must be in status_icons before the value is stored, because StoreStatus counts it
    // through OnItsWay. With a bar at 40 and 15 in flight, 55 is stored (within the limits) while
    // the bar still shows 40.
    obj.Lock()->StartFeedback(amount, *bar, *pos);
    StoreStatus(*bar);
}

void GuiStatusBar::StartFeedback(int amount, const PlayStatusBar& bar, Point pos)
{
    const auto icon = Make<PlayIcon>();
    icon->Init(bar.icon_data);
    icon->SetStatusRelation(bar.id);
    // Both ends are converted to this clip's coordinates, since the icon becomes its child: the
    // start from the stage, the end from the bar by way of the stage.
    icon->StartFlyAnimation(amount, FromStage(pos), FromStage(bar.ToStage(bar.icon->Position())));
    status_icons.push_back(icon);
    Add(icon);
}

void GuiStatusBar::ShowStatusAnim(int amount, const std::string& id)
{
    const Ref<PlayStatusBar> bar = GetStatusBarByID(id);
    if (!bar)
        return ErrorLog::Trace("WARNING ::: GuiStatusBar.ShowStatusAnim() _status with id " + id +
                               " not found");
    bar->IncreaseStatus(amount);
    SaveStatus(bar);
}

void GuiStatusBar::SetStatus(int amount, const std::string& id)
{
    if (const Ref<PlayStatusBar> bar = GetStatusBarByID(id)) {
        bar->SetStatus(amount);
        SaveStatus(bar);
    }
}

// Saving

double GuiStatusBar::OnItsWay(const std::string& id)
{
    double amount = PopupStatusNotEnough::status_id == id ? PopupStatusNotEnough::status_amount : 0;
    for (const Ref<PlayIcon>& icon : status_icons)
        if (icon->status_relation == id)
            amount += icon->amount;
    return amount;
}

void GuiStatusBar::StoreStatus(const PlayStatusBar& bar)
{
    SavedData::Set(bar.id, std::clamp(bar.value + OnItsWay(bar.id), PlayStatusBar::status_empty,
                                      PlayStatusBar::status_full_limit));
}

void GuiStatusBar::SaveStatus(const Ref<PlayStatusBar>& bar)
{
    StampTime();
    StoreStatus(*bar);
    SavedData::SaveLater();
}

void GuiStatusBar::SaveAll()
{
    StoreBars(false);
    SavedData::SaveLater();
}

void GuiStatusBar::SaveAllWithForceUpdate()
{
    StoreBars(true);
    SavedData::SaveLater();
}

void GuiStatusBar::StoreBars(bool only_forced)
{
    // A set that is still being built is not stored; map_id may still name the previous map then.
    if (!initialised)
        return;
    for (const Ref<PlayStatusBar>& bar : status_bars) {
        if (only_forced && !bar->force_update)
            continue;
        StoreStatus(*bar);
        StampTime();
    }
}

void GuiStatusBar::Deactivate()
{
    StoreBars(false);
    for (const Ref<PlayStatusBar>& bar : status_bars)
        bar->Deactivate();
}

void GuiStatusBar::Activate()
{
    for (const Ref<PlayStatusBar>& bar : status_bars)
        bar->Activate();
}

// Each frame

bool GuiStatusBar::CheckTouch(const Ref<InputPoint>& touch)
{
    if (state != STATE_ENABLED)
        return false;
    // Goes backwards so that the bar added last, which lies in front, gets the touch first. The
    // first hit ends the search.
    for (size_t i = status_bars.size(); i-- > 0;) {
        const Ref<PlayStatusBar> bar = status_bars[i];
        if (bar->TestTouch(touch) != PlayObj::TOUCH_NO) {
            bar->SetTouch(touch);
            return true;
        }
    }
    return false;
}

void GuiStatusBar::Update(double dt)
{
    for (size_t i = status_bars.size(); i-- > 0;) {
        const Ref<PlayStatusBar> bar = status_bars.at(i);
        bar->Update(dt);
        // Moves the bar's flag into the shared one. It is cleared in the bar, so one change is
        // reported once, and the shared flag stays set until the scene clears it.
        status_feedback |= std::exchange(bar->status_feedback, false);
    }
    for (size_t i = status_icons.size(); i-- > 0;) {
        const Ref<PlayIcon> icon = status_icons[i];
        icon->Update(dt);
        if (!icon->completed)
            continue;
        // The icon leaves the list before its amount is paid in, because ShowStatusAnim saves and
        // OnItsWay would count it again: 40 plus 15 would be stored as 70 instead of 55. The local
        // reference keeps the icon alive, and the backward loop skips no icon after the removal.
        status_icons.erase(status_icons.begin() + ptrdiff_t(i));
        icon->RemoveFromParent();
        ShowStatusAnim(icon->amount, icon->status_relation);
    }
}

} // namespace Velm::Kivoro
