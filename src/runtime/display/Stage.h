#pragma once

#include "runtime/display/Container.h"

namespace Runtime
{

class TextField;

/// The root of the display list. Its 1024 x 768 design units are always fully visible. On screens of another
/// aspect ratio, content outside that area shows in the borders.
class Stage : public Container
{
public:
    static constexpr int WIDTH = 1024;
    static constexpr int HEIGHT = 768;

    Stage();

    /// Returns the topmost touchable object under a stage point, or null.
    Ref<DisplayObject> TopmostAt(Point point);

    Ref<TextField> Focus() const;
    void SetFocus(const Ref<TextField>& field); // null clears the focus

    /// These send a pointer event to the objects under the point and then to the stage itself. A click goes
    /// to the objects that got both the press and the release. A press moves the focus to the input field
    /// under it, or clears the focus.
    void PointerMove(Point point);
    void PointerPress(Point point);
    void PointerRelease(Point point);
    void PointerWheel(Point point, int notches);
    /// Called when the pointer is no longer over anything, such as after a finger has lifted.
    void PointerLeave();
    bool ShowsHand() const; // true if the cursor should be a hand

private:
    /// The topmost object under the pointer and its ancestors, not including the stage.
    using Chain = std::vector<Ref<DisplayObject>>;

    Chain ChainAt(Point point);
    void Meet(const Chain& now, Point point);
    void Send(Signal<PointerEvent&> PointerSignals::*signal, const Chain& chain, PointerEvent event);
    void FocusLeft();

    std::vector<Weak<DisplayObject>> under;   // the chain under the pointer at its last event
    std::vector<Weak<DisplayObject>> pressed; // the chain under the last press
    Weak<TextField> focus;
};

} // namespace Runtime
