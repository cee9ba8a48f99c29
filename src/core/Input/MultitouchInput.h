#pragma once

#include "core/Input/InputPoint.h"

#include "runtime/display/Stage.h"

#include <functional>
#include <vector>

namespace Runtime
{
struct TouchEvent;
struct MouseEvent;
struct KeyEvent;
} // namespace Runtime

namespace Velm
{

/// Creates an `InputPoint` for every touch and drops it a few frames after it ends. In each frame:
///
///     MultitouchInput::Prepare();
///     MultitouchInput::OfferNewPoints(...);
///     // everything else
///     MultitouchInput::Update();
///
/// The mouse creates points too. A finger never counts as a mouse as well: `SystemInput` drops the mouse
/// events that the system makes of a finger.
class MultitouchInput
{
public:
    static void Init(const Runtime::Ref<Runtime::Stage>& stage);

    static void AddPoint(const Runtime::Ref<InputPoint>& point); // injects a replayed touch
    static void Prepare();
    /// Calls `offer` once with each new touch, the oldest first. During the call the touch is where it began,
    /// because a quick finger may already have left what it grabs.
    static void OfferNewPoints(const std::function<void(const Runtime::Ref<InputPoint>&)>& offer);
    static void Update();

    static inline std::vector<Runtime::Ref<InputPoint>> new_points; // not yet offered
    static inline std::vector<Runtime::Ref<InputPoint>> points;     // all live points

private:
    static void TouchEv(const Runtime::TouchEvent& event, bool is_end);
    static void OnTouch(Runtime::TouchEvent& event);
    static void OnTouchEnd(Runtime::TouchEvent& event);
    static void OnPress(Runtime::MouseEvent& event);
    static void OnMove(Runtime::MouseEvent& event);
    static void OnRelease(Runtime::MouseEvent& event);
    static void KeyboardEv(Runtime::KeyEvent& event);
    static void RemovePoint(Runtime::Ref<InputPoint> point);

    static inline Runtime::Ref<InputPoint> mouse_point; // the one that the mouse moves
    /// Pinned in place with Alt, to simulate a second finger.
    static inline Runtime::Ref<InputPoint> mouse_locked;
    static inline Runtime::Weak<Runtime::Stage> stage;
};

} // namespace Velm
