#pragma once

#include "core/Input/InputPoint.h"

namespace Velm
{

/// Scrolls content inside a rectangle. The content follows a finger, glides on after the release, responds to
/// the wheel and always fills the pane. The owner positions and masks the content, and distinguishes taps
/// from drags by the touch's `distance`.
///
///     scroll_pane->Init(scroll_obj, 300, 768, 0, 10);
///     scroll_pane->Show();
class ScrollPane : public Runtime::Object
{
public:
    enum
    {
        STAT_DISABLED,
        STAT_ENABLED,
        STAT_SCROLLING, // follows a finger
        STAT_INERTION   // glides
    };

    /// The content's current position becomes the pane's top left corner.
    void Init(const Runtime::Ref<Runtime::DisplayObject>& content, double width, double height,
              double border_x = 10, double border_y = 10);
    void Show();
    void Hide();
    void Resized(); // call it after the size of the content or the pane has changed
    bool CheckTouch(const Runtime::Ref<InputPoint>& point);
    virtual void Update(double dt);

    void SetPosition(double x, double y); // moves the content, within the scroll limits
    /// These three ignore the scroll limits; the next update may move the content back.
    void ScrollToStart();
    void ScrollToEnd();
    void ScrollToPos(Runtime::Point point);
    void StopScroll();
    void StartButtonScroll(Runtime::Point speed); // starts a glide, in pixels per second
    void AddInertion(double x, double y);

    bool TestPoint(Runtime::Point stage_point) const; // returns true if the point is inside the pane
    void ExtendScrollArea(double x, double y) { scroll_area_extension = {x, y}; }
    void ForceResetPosition(Runtime::Point point) { pane_pos = point; }
    double ScrollPercentY() const;

    int state = STAT_DISABLED;
    Runtime::Ref<Runtime::DisplayObject> cont;
    // In the coordinates of the content's parent
    Runtime::Point pane_pos;
    Runtime::Point pane_size = {1000, 1000};
    Runtime::Point pane_border = {10, 10}; // the margin at the content's ends
    Runtime::Point cont_size;
    bool cont_size_auto = true; // `Resized` measures `cont_size`
    bool scroll_x = false;      // the content is longer than the pane
    bool scroll_y = false;
    Runtime::Point pos;         // the content's target position
    Runtime::Point scroll_diff; // offset from the finger to `pos`
    Runtime::Point inertion;    // pixels per second
    bool inertion_enabled = true;
    Runtime::Ref<InputPoint> touch;
    bool mouse_scrolling = false;         // the wheel is scrolling in this frame
    Runtime::Point scroll_area_extension; // a margin around the pane that also takes touches

protected:
    virtual void UpdateScrolling(double dt);
    void UpdateInertion(double dt);
    void CheckPosition(); // moves the content to `pos`, within the scroll limits

private:
    void UpdateWheel(double dt);
    void GoTo(Runtime::Point target);
};

} // namespace Velm
