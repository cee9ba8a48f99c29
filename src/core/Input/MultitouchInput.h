#pragma once

#include "core/Input/InputPoint.h"

#include "runtime/display/Stage.h"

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
///     // offer each of `new_points` once, the oldest first
///     MultitouchInput::ClearNewPoints();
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
    static void ClearNewPoints();
    static void Update();

    static inline std::vector<Runtime::Ref<InputPoint>> new_points; // since `ClearNewPoints`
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
