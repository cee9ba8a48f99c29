/*
 * Turns pointer input into signals on display objects and tracks which text field has the focus.
 * Each event that has a point finds the chain of objects from the topmost one upwards, updates the
 * record of what is under the pointer, which raises `out` and `over`, and then sends the event
 * itself up the chain. The chain in hand holds strong references, so its objects outlive the
 * listeners' calls; what is kept between events is weak and keeps nothing alive.
 */
#include "runtime/display/Stage.h"

#include "runtime/display/TextField.h"

#include <algorithm>
#include <iterator>
#include <utility>

namespace Runtime
{

namespace
{

template <class Link>
bool IsIn(const std::vector<Link>& chain, const Ref<DisplayObject>& object)
{
    return std::find(chain.begin(), chain.end(), object.Get()) != chain.end();
}

} // namespace

Stage::Stage()
{
    SetOnStage(true);
}

Ref<DisplayObject> Stage::TopmostAt(Point point)
{
    DisplayObject* picked = Pick(point, false);
    return picked == this ? nullptr : picked;
}

Stage::Chain Stage::ChainAt(Point point)
{
    Chain chain;
    for (Ref<DisplayObject> object = TopmostAt(point); object && object != this; object = object->Parent())
        chain.push_back(object);
    return chain;
}

/// Raises `over` and `out` on the objects that the pointer has entered or left.
void Stage::Meet(const Chain& now, Point point)
{
    // The record is replaced before any signal, so a listener that causes another pointer event is
    // compared with the new chain. When the pointer goes from A to B inside the same parent P, A
    // gets `out`, B gets `over` and P gets nothing.
    const auto before = std::exchange(under, {now.begin(), now.end()});
    const auto tell = [point](DisplayObject& object, Signal<PointerEvent&> PointerSignals::*signal) {
        PointerEvent event = {{}, point};
        if (object.pointer)
            (object.pointer.get()->*signal)(event);
    };
    for (const Weak<DisplayObject>& link : before)
        if (const Ref<DisplayObject> object = link.Lock(); object && !IsIn(now, object))
            tell(*object, &PointerSignals::out);
    for (const Ref<DisplayObject>& object : now)
        if (!IsIn(before, object))
            tell(*object, &PointerSignals::over);
}

void Stage::Send(Signal<PointerEvent&> PointerSignals::*signal, const Chain& chain, PointerEvent event)
{
    for (const Ref<DisplayObject>& object : chain) {
        if (object->pointer)
            (object->pointer.get()->*signal)(event);
        // `event` is this call's own copy, so stopping a release doesn't stop the click that
        // follows it.
        if (event.stopped)
            return;
    }
    if (pointer)
        (pointer.get()->*signal)(event);
}

void Stage::PointerMove(Point point)
{
    const Chain chain = ChainAt(point);
    Meet(chain, point);
    Send(&PointerSignals::move, chain, {{}, point});
}

void Stage::PointerPress(Point point)
{
    const Chain chain = ChainAt(point);
    Meet(chain, point);
    pressed.assign(chain.begin(), chain.end());
    // Before the listeners, which may give the focus to another field.
    Ref<TextField> field;
    // Only the innermost text field counts. If it takes no input, the focus is cleared even when
    // an input field lies further up the chain.
    for (const Ref<DisplayObject>& object : chain)
        if (!field)
            field = object.As<TextField>();
    SetFocus(field && field->IsInput() ? field : nullptr);
    Send(&PointerSignals::press, chain, {{}, point});
}

void Stage::PointerRelease(Point point)
{
    const Chain chain = ChainAt(point);
    Meet(chain, point);
    // Emptied before the listeners run, so one press matches one release at most. A press on A and
    // a release on B, both inside P, click P and then the stage.
    const auto before = std::exchange(pressed, {});
    Chain clicked;
    std::copy_if(chain.begin(), chain.end(), std::back_inserter(clicked),
                 [&](const Ref<DisplayObject>& object) { return IsIn(before, object); });
    Send(&PointerSignals::release, chain, {{}, point});
    Send(&PointerSignals::click, clicked, {{}, point});
}

void Stage::PointerWheel(Point point, int notches)
{
    const Chain chain = ChainAt(point);
    Meet(chain, point);
    Send(&PointerSignals::wheel, chain, {{}, point, notches});
}

void Stage::PointerLeave()
{
    pressed.clear();
    Meet({}, {});
}

bool Stage::ShowsHand() const
{
    return std::any_of(under.begin(), under.end(), [](const Weak<DisplayObject>& link) {
        const DisplayObject* object = link.Peek();
        return object && object->HasHandCursor() && object->IsOnStage();
    });
}

Ref<TextField> Stage::Focus() const
{
    return focus.Lock();
}

void Stage::SetFocus(const Ref<TextField>& field)
{
    const Ref<TextField> before = Focus();
    if (before == field)
        return;
    // Set before the signals, because a listener of `on_focus_out` may move the focus again. The
    // check below then skips the focus-in for a field that has already lost it.
    focus = field;
    if (before) {
        before->focused = false;
        before->LookChanged();
        before->on_removed.Remove(this, &Stage::FocusLeft);
        before->on_focus_out();
    }
    if (field && focus == field.Get()) {
        field->focused = true;
        field->LookChanged();
        field->on_removed.Add(this, &Stage::FocusLeft);
        field->on_focus_in();
    }
}

void Stage::FocusLeft()
{
    SetFocus(nullptr);
}

} // namespace Runtime
