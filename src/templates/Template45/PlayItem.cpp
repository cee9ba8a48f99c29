/*
 * Moves one placed item through its states: it appears, is held, is swiped or let go, flies, and
 * rests. `Init` picks the first state and `SetTouch` starts a hold. `Update` then advances the
 * fade, the current state and the touch, in that order, before the base class runs. `RestingPlace`
 * gives both `GetRecord` and `ComeToRest` the place where the item will end up, so a save made in
 * mid-flight doesn't keep a passing position.
 */
#include "templates/Template45/PlayItem.h"

#include <cmath>
#include <limits>

namespace Velm::Kivoro::Template45
{

using namespace Runtime;

namespace
{

constexpr double TOUCHED_TARGET_SCALE = 1.2;
constexpr double SWIPE_STEP = 10;       // a finger that moved further in its last frame has swiped
constexpr double SWIPE_DISTANCE = 1500; // from that finger to the end of the flight
constexpr double SWIPE_SECONDS = 0.5;
constexpr double FLY_BACK_SECONDS = 0.5;
constexpr double FADE_SECONDS = 0.4;

} // namespace

PlayItem::PlayItem(int category, int position_number, bool is_decorate_item)
    : m_categ_index(category)
    , m_index(position_number)
    , m_is_decorate_item(is_decorate_item)
{
    should_draw_into_smart = true;
}

void PlayItem::Init(const Xml& xml)
{
    PlayObj::Init(xml);
    // Read after the base class has set the item up. A worn item flies back to this place, and
    // every press scales from this scale.
    initial_position = Place();
    start_scale = {transf->scale_x, transf->scale_y};
    first_appear_sound = AddSound("first_appear_sound");
    release_sound = AddSound("release_sound");
    was_created = !is_loading;
    if (is_loading)
        return;

    const Ref<SettingData> appear = settings->GetDependency(SettingDataList::APPEAR_ANI);
    if (is_dragged) {
        item_state = STAT_DRAGGED_INTO_SCENE;
    } else if (settings->Count() == 0 || (appear && appear->GetValue("keyword") == "none")) {
        item_state = STAT_DEFAULT_APPEAR_FADE_IN;
        fade_time = 0;
        // The item's own opacity becomes the goal of the fade, so a half transparent item ends
        // half transparent.
        target_opacity = std::exchange(transf->opacity, 0);
        SetAlpha(0);
    } else {
        // Also reached when there are settings but no appear animation. The first `Update` then
        // finds nothing playing and ends the appearance at once.
        item_state = STAT_APPEAR_ANIM;
    }
}

void PlayItem::SetTouch(const Ref<InputPoint>& point)
{
    if (can_be_swiped_off_screen && !m_is_decorate_item && item_state != STAT_FLYING) {
        item_state = STAT_RECOGNISING_GESTURE;
        // Worked out from the start scale, so repeated touches don't add up: 0.5 becomes 0.6 each
        // time.
        transf->SetScale(start_scale.x * TOUCHED_TARGET_SCALE, start_scale.y * TOUCHED_TARGET_SCALE);
    }
    PlayObj::SetTouch(point);
}

void PlayItem::Update(double dt)
{
    if (is_dragged && motion.IsPlaying(SettingDataList::APPEAR_ANI))
        animator->ForceFinishByKeyword(SettingDataList::APPEAR_ANI);
    if (fade_time)
        FadeIn(dt); // in every state, so that a touch doesn't leave it half transparent

    if (item_state == STAT_RECOGNISING_GESTURE) {
        WatchForSwipe();
    } else if (item_state == STAT_FLYING) {
        Fly(dt);
    } else if (item_state == STAT_APPEAR_ANIM && !motion.IsPlaying(SettingDataList::APPEAR_ANI)) {
        PlayAppearSound();
        item_state = STAT_STATIC;
    }
    if (touch && touch != released_touch)
        FollowTouch();
    PlayObj::Update(dt);
}

void PlayItem::FadeIn(double dt)
{
    if ((*fade_time += dt) <= FADE_SECONDS) {
        transf->opacity = target_opacity * *fade_time / FADE_SECONDS;
        return;
    }
    fade_time.reset();
    transf->opacity = target_opacity;
    PlayAppearSound();
    if (item_state == STAT_DEFAULT_APPEAR_FADE_IN)
        item_state = STAT_STATIC;
}

void PlayItem::WatchForSwipe()
{
    if (!touch) {
        item_state = STAT_STATIC;
        return;
    }
    // Many screens report the lifted finger one frame after its last movement.
    const Point before = std::exchange(last_step, {touch->dx, touch->dy});
    // If the last movement was (12, 16) and the lift frame reports (0, 0), the earlier step
    // counts. Its length of 20 is above 10, so this is a swipe, and the step times 75 puts the
    // target 1500 away at (900, 1200).
    const Point step = last_step.Length() > 0 ? last_step : before;
    if (!touch->IsUp() || step.Length() <= SWIPE_STEP)
        return;
    FlyTo(touch->Position() + step * (SWIPE_DISTANCE / step.Length()), SWIPE_SECONDS);
    // If the touch stayed set, `FollowTouch` could take it as a release in this same frame and
    // turn the flight back to `initial_position`.
    hand.DropTouch();
    is_swiped = true;
}

/// A touch that ended while the scene was paused counts as released too.
void PlayItem::FollowTouch()
{
    const bool is_held = touch->GetState() == InputPoint::STATE_ACTIVE;
    if (m_is_decorate_item ? !touch->IsGone()
                           : is_held && can_be_swiped_off_screen && item_state != STAT_FLYING)
        MoveTo(Place() + Point{touch->dx, touch->dy});
    if (!touch->HasEnded())
        return;

    released_touch = touch;
    // Only a decorate item keeps this state, since `FlyTo` below replaces it for a worn one.
    item_state = STAT_RELEASED;
    is_dragged = false;
    // An item let go before its appearance is over makes no release sound.
    if (release_sound && !was_created)
        release_sound->Play();
    if (!m_is_decorate_item) {
        FlyTo(initial_position, FLY_BACK_SECONDS);
        transf->SetScale(start_scale.x, start_scale.y);
    }
}

bool PlayItem::WasCarried() const
{
    const double way = released_touch ? released_touch->distance : 0;
    return way >= ObjectTouch::CLICK_DISTANCE && std::isfinite(way); // infinite if the system took it away
}

void PlayItem::FlyTo(Point target, double seconds)
{
    flight_start = Place();
    flight_target = target;
    flight_duration = seconds;
    item_state = STAT_FLYING;
}

void PlayItem::Fly(double dt)
{
    if ((flight_time += dt) <= flight_duration)
        return MoveTo(flight_start + (flight_target - flight_start) * (flight_time / flight_duration));
    // The last frame usually overshoots the duration, so the item is set exactly on the target.
    MoveTo(flight_target);
    flight_time = 0;
    item_state = STAT_STATIC;
    if (is_swiped)
        hand.DropTouch();
}

void PlayItem::PlayAppearSound()
{
    was_created = false;
    if (first_appear_sound)
        first_appear_sound->Play();
}

void PlayItem::WillBeRemoved()
{
    StopSounds();
    // A step this long carries the effects past their end.
    obj_effects->Update(std::numeric_limits<int>::max());
}

Point PlayItem::RestingPlace() const
{
    if (item_state == STAT_RECOGNISING_GESTURE)
        return initial_position;
    return item_state == STAT_FLYING ? flight_target : Place();
}

void PlayItem::ComeToRest()
{
    // The fade is left at its limit rather than cleared, so that the next `Update` ends it in the
    // usual way, with the sound and the change of state.
    if (fade_time) {
        *fade_time = FADE_SECONDS;
        SetAlpha(transf->opacity = target_opacity);
    }
    if (item_state == STAT_RECOGNISING_GESTURE)
        transf->SetScale(start_scale.x, start_scale.y);
    MoveTo(RestingPlace());
    // A flight still counts as running after this. With its start equal to its target, its
    // remaining frames leave the item where it is.
    flight_start = Place();
}

Value PlayItem::GetRecord() const
{
    const Point place = RestingPlace();
    Value record = Value::NewMap();
    record.Entries().Set("category", m_categ_index);
    record.Entries().Set("item_index", m_index);
    record.Entries().Set("pos_x", place.x);
    record.Entries().Set("pos_y", place.y);
    record.Entries().Set("depth_index", depth_index);
    return record;
}

} // namespace Velm::Kivoro::Template45
