/*
 * Turns touch, mouse and key events into points and steps each point through its states. The event
 * handlers only create points, move them, drop them or set `up_event`; the regular state changes
 * happen in `Prepare`, so a state holds for a whole frame. A new point is in `points` and
 * `new_points` at once, and both lists share the same object.
 */
#include "core/Input/MultitouchInput.h"

#include "runtime/input/Input.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace Velm
{

using namespace Runtime;

void MultitouchInput::Init(const Ref<Stage>& on)
{
    stage = on;
    new_points.clear();
    points.clear();
    mouse_point = mouse_locked = nullptr;
    Runtime::Input::on_touch_begin.Add(&OnTouch);
    Runtime::Input::on_touch_move.Add(&OnTouch);
    Runtime::Input::on_touch_end.Add(&OnTouchEnd);
    Runtime::Input::on_mouse_press.Add(&OnPress);
    Runtime::Input::on_mouse_move.Add(&OnMove);
    Runtime::Input::on_mouse_release.Add(&OnRelease);
    Runtime::Input::on_key_press.Add(&KeyboardEv);
}

void MultitouchInput::AddPoint(const Ref<InputPoint>& point)
{
    if (!point)
        return;
    new_points.push_back(point);
    points.push_back(point);
    if (const Ref<Stage> shown = stage.Lock(); shown && point->shape)
        shown->Add(point->shape);
}

// NOLINTNEXTLINE(performance-unnecessary-value-param): the caller's pointer is cleared here
void MultitouchInput::RemovePoint(Ref<InputPoint> point)
{
    // Taken out of `new_points` too, so that a touch dropped before its first frame is never
    // offered.
    for (auto* list : {&points, &new_points})
        if (const auto found = std::find(list->begin(), list->end(), point); found != list->end())
            list->erase(found);
    for (auto* role : {&mouse_point, &mouse_locked})
        if (*role == point)
            *role = nullptr;
    point->deleted = true;
    // A point in its last state has ended normally and keeps its path length.
    if (!point->IsDeleted())
        point->distance = INFINITY;
    if (point->shape)
        point->shape->RemoveFromParent();
}

// The frame

void MultitouchInput::Prepare()
{
    // Iterates over a copy, because `RemovePoint` erases from `points`.
    for (const Ref<InputPoint>& point : std::vector(points)) {
        point->Prepare();
        switch (point->GetState()) {
        case InputPoint::STATE_NONE:
            point->SwitchState(InputPoint::STATE_DOWN);
            break;
        case InputPoint::STATE_DOWN:
            point->SwitchState(InputPoint::STATE_ACTIVE);
            break;
        case InputPoint::STATE_FORCE_END:
            point->SwitchState(InputPoint::STATE_UP);
            break;
        case InputPoint::STATE_UP:
            point->SwitchState(InputPoint::STATE_WILL_BE_DELETED);
            break;
        case InputPoint::STATE_WILL_BE_DELETED:
            point->SwitchState(InputPoint::STATE_DELETE);
            break;
        case InputPoint::STATE_DELETE:
            // A point that the game has ended is kept until its finger is lifted. Otherwise that finger would
            // start a new touch.
            if (!point->manually_ended || point->up_event)
                RemovePoint(point);
            break;
        }
        // Comes after the switch, so that even the quickest tap has a frame in which it is down.
        // If the release arrives before the first `Prepare`, that call makes the point down, and
        // the next makes it active and, right here, up. A point that was ended manually doesn't
        // pass through this state, so its `up_event` stays set for the test above.
        if (point->up_event && point->GetState() == InputPoint::STATE_ACTIVE) {
            point->SwitchState(InputPoint::STATE_UP);
            point->up_event = false;
        }
    }
}

void MultitouchInput::OfferNewPoints(const std::function<void(const Ref<InputPoint>&)>& offer)
{
    // The list is emptied first, so a point that is added during a call of `offer` waits for the
    // next frame.
    for (const Ref<InputPoint>& point : std::exchange(new_points, {})) {
        const Point finger = *point;
        // A finger that began at 100 and reached 130 before this frame is offered at 100 and then
        // put back at 130.
        point->SetPosition(point->last_x, point->last_y);
        offer(point);
        point->SetPosition(finger);
    }
}

void MultitouchInput::Update()
{
    for (const Ref<InputPoint>& point : points) {
        // Adds the step that `Prepare` measured instead of copying the position. If the point was
        // at 110 then and is at 115 now, this gives 110, and the remaining 5 count in the next
        // frame.
        point->last_x += point->dx;
        point->last_y += point->dy;
    }
}

// Fingers

void MultitouchInput::TouchEv(const TouchEvent& event, bool is_end)
{
    const int id = int(event.id);
    const auto found =
        std::find_if(points.begin(), points.end(), [id](const auto& point) { return point->id == id; });
    // An unknown id gets a point even from a move or an end event, so a touch whose beginning was
    // missed still runs through its states.
    const Ref<InputPoint> point = found != points.end() ? *found : Make<InputPoint>(event.position, id);
    if (found == points.end())
        AddPoint(point);
    // Tested first, because a cancelled touch must not pass for a release, even when it comes as
    // an end event.
    if (event.cancelled)
        RemovePoint(point);
    else if (is_end)
        point->up_event = true;
    else
        point->SetPosition(event.position);
}

void MultitouchInput::OnTouch(TouchEvent& event)
{
    TouchEv(event, false);
}

void MultitouchInput::OnTouchEnd(TouchEvent& event)
{
    TouchEv(event, true);
}

// The mouse, and its simulated second finger

void MultitouchInput::OnPress(MouseEvent& event)
{
    if (event.button != 1)
        return;
    if (mouse_point) // its release was missed
        RemovePoint(mouse_point);
    mouse_point = Make<InputPoint>(event.position);
    AddPoint(mouse_point);
}

void MultitouchInput::OnMove(MouseEvent& event)
{
    if (mouse_point)
        mouse_point->SetPosition(event.position);
}

void MultitouchInput::OnRelease(MouseEvent& event)
{
    if (event.cancelled && mouse_locked) // by the Alt of Alt+Tab
        RemovePoint(mouse_locked);
    if (event.button != 1 || !mouse_point)
        return;
    if (event.cancelled)
        return RemovePoint(mouse_point);
    mouse_point->up_event = true;
    // Only the mouse lets go of the point. It stays in `points`, where `Prepare` takes it through
    // the states after the release.
    mouse_point = nullptr;
}

void MultitouchInput::KeyboardEv(KeyEvent& event)
{
    // Otherwise holding Alt would pin and drop the point in turns.
    if (event.repeated)
        return;
    if (event.code == Key::ALT && mouse_locked)
        RemovePoint(mouse_locked);
    else if (event.code == Key::ALT || (event.code == Key::SHIFT && mouse_locked && mouse_point))
        std::swap(mouse_locked, mouse_point);
}

} // namespace Velm
