/*
 * Waits until the child has been idle, then plays a list of gestures on the scene's objects.
 * `Update` counts down and requests steps; the scene answers with `ActionsPassed`, which starts
 * the first step. Each step picks an object and adds a hand clip, and the clip's last frame leads
 * to the next step, until `EndSequence` returns to the countdown. A drag has a state of its own,
 * in which code moves the hand. Changes to the steps or candidates that arrive while the hand is
 * showing are held back until `EndSequence`.
 */
#include "framework/Hints/Hint.h"

#include "core/Configuration/Config.h"
#include "core/Debugging/ErrorLog.h"
#include "core/Storage/Data.h"
#include "data/ObjectSubType.h"
#include "data/ObjectTypes.h"
#include "framework/Locks/LockController.h"
#include "framework/PopUps/PopUpBase.h"

#include "runtime/base/Random.h"

#include <algorithm>
#include <cmath>
#include <functional>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

// A drag takes half a second, however long its path is.
constexpr double DRAG_SPEED = 2;   // drag paths per second
constexpr double HAND_WIDTH = 170; // to the right of its finger

/// Indexed by `ActionData::type`.
constexpr const char* GESTURE_CLIPS[] = {"clickHint",      "releaseHint",    "brushHint",
                                         "swipe_randHint", "swipe_vertHint", "swipe_horizHint",
                                         "swipe_diagHint", "dragHint",       "tapHint"};

/// Scales a gesture's path to its object, while the hand keeps its size.
void Fit(Clip& gesture, Point drawn, double width, double height)
{
    // The mean of both ratios. A 200 by 200 gesture on a 400 by 400 object gives 0.5: the gesture
    // is scaled by 2 and the hand image inside it by 0.5, which cancels out. An object without
    // width or height gives infinity, and the gesture then keeps its drawn size.
    const double shrink = (drawn.x / width + drawn.y / height) / 2;
    if (!std::isfinite(shrink) || shrink <= 0)
        return;
    gesture.SetScale(1 / shrink);
    gesture.Child<Container>("pointer")->Child("image")->SetScale(shrink);
}

/// Returns false for an object that is going, that the child can't see, or that she can't unlock yet.
bool CanPointAt(PlayObj& object)
{
    // A locked object still qualifies if its lock can be opened now.
    const Ref<LockController>& lock = object.lock_controller;
    const bool is_shut = lock && lock->IsLocked() && !lock->CanBeOpened();
    return !is_shut && object.CanShowHint() && (object.hand.IsShown() || object.IsHintedWhileHidden()) &&
           object.state != PlayObj::STAT_DELETING && object.state != PlayObj::STAT_DELETED;
}

/// Creates a dummy object for a gesture in the middle of the screen.
Ref<PlayObj> NewMarker()
{
    auto marker = Make<PlayObj>();
    marker->SetPosition(Data::default_width / 2.0, Data::default_height / 2.0);
    return marker;
}

} // namespace

Hint::Hint(const Objects& candidates)
    : enabled(Config::hints_enabled)
    , objList(&candidates)
{
}

void Hint::Init()
{
    actionList.clear();
    // All candidates start as pending, even hidden ones; `Show` drops those that `CanPointAt`
    // rejects. An earlier `OverrideObjList` stays in force, because `objList` isn't reset.
    unused_objList = *objList;
    midPoint = 1;
    state = COUNTDOWN;
    offset = margin = start_point = {};
    paused = false;
    activeObj = nullptr;
    flags = FLAG_REFRESHING;
}

// Called by the scene

void Hint::SetFlags(int value)
{
    // The order matters: `FLAG_HIDDEN` wins over both refresh flags. A value of 2 becomes 3, but 6
    // becomes 4.
    flags = value;
    if (flags & FLAG_REFRESH_ONCE)
        flags |= FLAG_REFRESHING;
    if (flags & FLAG_HIDDEN)
        flags &= ~(FLAG_REFRESH_ONCE | FLAG_REFRESHING);
}

void Hint::Enable()
{
    if (!Config::hints_enabled)
        return;
    enabled = true;
    state = COUNTDOWN;
    RemoveHand();
}

void Hint::Disable()
{
    enabled = false;
    state = INACTIVE;
    RemoveHand();
}

void Hint::Add2(int gesture, const std::string& type, int subtype)
{
    // Leaves `state` alone, unlike `Add`, which restarts even an inactive hint that is enabled.
    actionList.emplace_back(gesture, type, subtype);
}

void Hint::Add(const ActionData& action)
{
    if (IsShowing())
        return;
    actionList.push_back(action);
    state = COUNTDOWN;
}

void Hint::ResetActionList()
{
    // While the hand is showing, the request is only noted. Steps appended after that are cleared
    // along with the old ones when the sequence ends.
    reset_actionList = IsShowing();
    if (reset_actionList)
        return;
    actionList.clear();
    state = COUNTDOWN;
}

void Hint::OverrideObjList(const Objects& list)
{
    if (IsShowing()) {
        override_objList = list;
        return;
    }
    // From here on the hint reads its own copy, and the list given to the constructor is no longer
    // used.
    unused_objList = own_objList = list;
    objList = &own_objList;
    override_objList.reset();
    RefreshPending();
    state = COUNTDOWN;
}

void Hint::ActionsPassed()
{
    // Both flags go, so later hints replay the steps still in `actionList` without asking the
    // scene.
    if (flags & FLAG_REFRESH_ONCE)
        flags &= ~(FLAG_REFRESH_ONCE | FLAG_REFRESHING);
    if (flags & FLAG_HIDDEN) {
        actionList.clear();
        state = INACTIVE;
        return;
    }
    index_activeAction = 0;
    // Normally null, so a hint whose first step is a drag or has no target ends at once unless
    // `EnforceLastObj` was called.
    lastObj = enforcedLastObj;
    RemoveHand();
    ResetTime();
    state = SHOWING;
    Show();
}

// Every frame

void Hint::Update(double dt)
{
    PauseForPopUp();
    if (state != INACTIVE)
        RefreshPending();
    // Repeated every frame because `Init`, `Add` and others set `state` to `COUNTDOWN` even when
    // the hint is disabled.
    if (!enabled)
        Disable();

    if (state == COUNTDOWN)
        CountDown(dt);
    else if (state == SHOWING)
        FollowObject();
    else if (state == CODE_ANIMATION)
        Drag(dt);
}

void Hint::PauseForPopUp()
{
    const Ref<PopUpBase> pop_up = PopUpBase::active_popup.Lock();
    const bool covered = pop_up && pop_up->isActive();
    // A countdown runs on under a pop-up. The pause begins with the first update that finds it
    // over.
    if (covered && !paused && state != COUNTDOWN) {
        paused = true;
        Disable();
    } else if (!covered && paused) {
        paused = false;
        Enable();
    }
}

void Hint::RefreshPending()
{
    for (const Ref<PlayObj>& object : *objList) {
        const bool seen = object->IsVisible();
        const bool anyway = object->IsHintedWhileHidden();
        // An object that is used but still visible neither enters nor leaves, unless it is hinted
        // while hidden; then being used is enough to leave.
        const bool enters = !object->used && (seen || anyway);
        const bool leaves = object->used && (!seen || anyway);
        if (!enters && !leaves)
            continue;
        const auto place = std::find(unused_objList.begin(), unused_objList.end(), object);
        if (enters && place == unused_objList.end()) {
            unused_objList.push_back(object);
        } else if (leaves && place != unused_objList.end()) {
            unused_objList.erase(place);
            // A pending object that drops out is taken as a sign of activity, so the idle time
            // starts again.
            ResetTime();
        }
    }
}

void Hint::CountDown(double dt)
{
    // Tests whether a time is set, not whether it is zero, so `ForceTime(0)` isn't overwritten
    // here.
    if (!timeLeft)
        ResetTime();
    if (unused_objList.empty())
        return;
    if (*timeLeft > 0)
        *timeLeft -= dt;
    else
        state = REQUEST_ACTIONS;
}

void Hint::FollowObject()
{
    if (activeAnimation->IsOnLastFrame()) {
        RemoveHand();
        index_activeAction++;
        Show();
    } else {
        // Placed anew each frame, so the hand stays with an object that moves.
        activeAnimation->SetPosition(HandPlace());
    }
}

void Hint::Drag(double dt)
{
    if (midPoint > 0) {
        // The end is worked out each frame, in case the target moves. `midPoint` falls after the
        // hand is placed: with a `dt` of 0.25 the hand is drawn at the start, then halfway, and
        // then `FollowObject` takes over.
        const Point end = activeObj->ToStage({}) + targetPoint;
        activeAnimation->SetPosition(start_point + (end - start_point) * (1 - midPoint));
        midPoint -= DRAG_SPEED * dt;
    }
    if (midPoint <= 0)
        state = SHOWING;
}

// One step

void Hint::Show()
{
    if (index_activeAction >= actionList.size())
        return EndSequence();
    RefreshPending();
    // This removal is temporary: `RefreshPending` brings a visible, unused object back at the next
    // update.
    std::erase_if(unused_objList, [](const Ref<PlayObj>& object) { return !CanPointAt(*object); });

    const ActionData action = actionList[index_activeAction];
    const Ref<PlayObj> object = action.IsTargeted() ? FindTarget(action) : lastObj;
    // `type` is a plain int and becomes an array index in `ShowGesture`, so it is checked first.
    const bool known = action.type >= 0 && action.type < int(std::size(GESTURE_CLIPS));
    if (!object || !known || (action.type == ActionData::TYPE_DRAG && !lastObj))
        return EndSequence();

    // A step on the same object keeps the area already read, so a release stays where its drag
    // ended. `activeObj` is compared as well because an enforced last object may never have been
    // active.
    if (object != lastObj || object != activeObj) {
        activeObj = object;
        current_area = object->GetHintArea();
        // An object at (300, 200) with its area at (320, 250) gives (20, 50), which is later added
        // to the object's place on the stage.
        targetPoint = Point{current_area.x, current_area.y} - object->Position();
    }
    ShowGesture(action.type);
    // Must come after `ShowGesture`, which starts a drag from the object of the previous step.
    lastObj = object;
}

Ref<PlayObj> Hint::FindTarget(const ActionData& action)
{
    if (action.typeTarget == ObjectTypes::TYPE_MARKER && !unused_objList.empty())
        return NewMarker();

    const bool is_target = action.typeTarget == ObjectTypes::TYPE_TARGET;
    const bool has_partner = lastObj && (is_target || action.subtypeTarget == ObjectSubType::TYPE_CARD_FRONT);
    Objects eligible;
    for (const Ref<PlayObj>& object : unused_objList) {
        // Used objects can still be pending while they are visible, so they are skipped here.
        if (object->used || object->type != action.typeTarget || object->subtype != action.subtypeTarget)
            continue;
        // A match for the previous object is taken at once, without the random choice or the
        // screen check.
        if (has_partner && (object->IsTargetOf(lastObj) || (is_target && object == lastObj)))
            return object;
        if (IsOnScreen(*object))
            eligible.push_back(object);
    }
    KeepWhatHasAPlace(eligible);
    if (eligible.empty()) {
        ErrorLog::Trace("Error: Hint.Show() - _targets vector is empty!", ErrorLog::BREADCRUMB);
        return nullptr;
    }
    // The list can't be empty here, or `size() - 1` would wrap around. With three objects, a
    // random 0.2 gives index 0 and 0.8 gives index 2.
    return eligible[std::lround(Random::Next() * double(eligible.size() - 1))];
}

void Hint::KeepWhatHasAPlace(Objects& eligible) const
{
    const size_t next = index_activeAction + 1;
    if (next >= actionList.size() || actionList[next].typeTarget != ObjectTypes::TYPE_TARGET)
        return;
    const auto has_place = [&](const Ref<PlayObj>& object) {
        return std::ranges::any_of(unused_objList,
                                   [&](const auto& other) { return other->IsTargetOf(object); });
    };
    // Without this check, a list in which nothing has a place would be emptied, and the hint would
    // end.
    if (std::ranges::any_of(eligible, has_place))
        std::erase_if(eligible, std::not_fn(has_place));
}

bool Hint::IsOnScreen(const PlayObj& object) const
{
    const Rect box = object.BoundsIn(nullptr);
    if (box.Left() <= Data::default_width - margin.x && box.Top() <= Data::default_height - margin.y &&
        box.Right() >= margin.x && box.Bottom() >= margin.y)
        return true;
    // With no margin and a border of 100, `edge.x` is -100, so an object whose centre is at -50
    // still counts as on screen.
    const Point edge = margin - Point{Data::border_x, Data::border_y}; // a border shows objects too
    const Rect screen{edge.x, edge.y, Data::default_width - 2 * edge.x, Data::default_height - 2 * edge.y};
    return screen.Contains(box.Centre());
}

void Hint::ShowGesture(int gesture)
{
    const Ref<Clip> hand = Symbol::Named(GESTURE_CLIPS[gesture]).New();
    Point place = HandPlace();
    switch (gesture) {
    case ActionData::TYPE_CLICK:
        // With a width of 1000 and a border of 50, a click at 900 would reach 1070, past 1050, so
        // the hand is mirrored.
        if (place.x + HAND_WIDTH > Data::default_width + Data::border_x)
            hand->SetScale(-1, 1); // from the other side, where there is room
        break;
    case ActionData::TYPE_BRUSH:
        // A brush covers only the hint area, while the random and diagonal swipes are fitted to
        // the whole object.
        Fit(*hand, BRUSH_BOUNDS, current_area.width, current_area.height);
        break;
    case ActionData::TYPE_SWIPE_RANDOM:
        Fit(*hand, SWIPE_RANDOM_BOUNDS, activeObj->Width(), activeObj->Height());
        break;
    case ActionData::TYPE_SWIPE_DIAGONAL:
        Fit(*hand, SWIPE_DIAGONAL_BOUNDS, activeObj->Width(), activeObj->Height());
        break;
    case ActionData::TYPE_DRAG:
        place = start_point = lastObj->ToStage({});
        midPoint = 1;
        state = CODE_ANIMATION;
        break;
    }
    hand->SetPosition(place);
    hand->SetTouchable(false);
    hand->AddStop(hand->TotalFrames()); // otherwise it would loop while the scene is paused
    objCont->Add(activeAnimation = hand);
}

/// A drag goes to the object's hint area, and what follows a drag stays there.
Point Hint::HandPlace() const
{
    const int gesture = actionList.at(index_activeAction).type;
    const bool in_area = gesture == ActionData::TYPE_DRAG || gesture == ActionData::TYPE_BRUSH ||
                         gesture == ActionData::TYPE_RELEASE;
    return activeObj->ToStage({}) + offset + (in_area ? targetPoint : Point{});
}

void Hint::RemoveHand()
{
    if (const Ref<Clip> hand = std::exchange(activeAnimation, nullptr))
        hand->RemoveFromParent();
}

void Hint::EndSequence()
{
    // Must come first: the two calls below put their work off again for as long as the hand counts
    // as showing.
    state = COUNTDOWN;
    if (override_objList)
        OverrideObjList(Objects(*override_objList));
    if (reset_actionList)
        ResetActionList();
}

} // namespace Velm::Kivoro
