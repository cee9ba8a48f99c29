#pragma once

#include "runtime/display/Container.h"

namespace Runtime
{

class TextField;

/// The root of all that is shown: 1024 x 768 design units, always whole on the screen. What lies outside is
/// seen in the borders of other screen shapes.
class Stage : public Container
{
public:
    static constexpr int WIDTH = 1024;
    static constexpr int HEIGHT = 768;

    Stage();

    /// The topmost object under a stage point that takes the pointer; none over nothing.
    Ref<DisplayObject> TopmostAt(Point point);

    Ref<TextField> Focus() const;
    void SetFocus(const Ref<TextField>& field); // none takes it away

    /// The pointer's doings, sent through the objects that they meet and then heard on the stage itself. A
    /// click reaches those that both the press and the release met. A press moves the focus to the input
    /// field under it, or takes it away.
    void PointerMove(Point point);
    void PointerPress(Point point);
    void PointerRelease(Point point);
    void PointerWheel(Point point, int notches);
    /// The pointer has left: a lifted finger is over nothing.
    void PointerLeave();
    bool ShowsHand() const; // for the cursor

private:
    /// The topmost object under the pointer and its parents up to the stage, which is not among them.
    using Chain = std::vector<Ref<DisplayObject>>;

    Chain ChainAt(Point point);
    void Meet(const Chain& now, Point point);
    void Send(Signal<PointerEvent&> PointerSignals::*signal, const Chain& chain, PointerEvent event);
    void FocusLeft();

    std::vector<Weak<DisplayObject>> under;   // as the pointer last met them
    std::vector<Weak<DisplayObject>> pressed; // as the last press met them
    Weak<TextField> focus;
};

} // namespace Runtime
