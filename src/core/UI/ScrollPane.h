#pragma once

#include "core/Input/InputPoint.h"

namespace Velm
{

/// Scrolls a content within a rectangle: it follows a finger, glides on, answers the wheel, and always fills
/// the pane. The owner has placed and masked the content, and tells taps on it by their `distance`.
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

    /// The pane's corner is where the content stands now.
    void Init(const Runtime::Ref<Runtime::DisplayObject>& content, double width, double height,
              double border_x = 10, double border_y = 10);
    void Show();
    void Hide();
    void Resized(); // after the content or the pane has changed
    bool CheckTouch(const Runtime::Ref<InputPoint>& point);
    virtual void Update(double dt);

    void SetPosition(double x, double y); // of the content, as far as it goes
    /// These three put it there in any case; the next step may move it back.
    void ScrollToStart();
    void ScrollToEnd();
    void ScrollToPos(Runtime::Point point);
    void StopScroll();
    void StartButtonScroll(Runtime::Point speed); // glides, in pixels a second
    void AddInertion(double x, double y);

    bool TestPoint(Runtime::Point stage_point) const; // inside the pane
    void ExtendScrollArea(double x, double y) { scroll_area_extension = {x, y}; }
    void ForceResetPosition(Runtime::Point point) { pane_pos = point; }
    double ScrollPercentY() const;

    int state = STAT_DISABLED;
    Runtime::Ref<Runtime::DisplayObject> cont;
    // In the coordinates of the content's parent
    Runtime::Point pane_pos;
    Runtime::Point pane_size = {1000, 1000};
    Runtime::Point pane_border = {10, 10}; // kept free at the content's ends
    Runtime::Point cont_size;
    bool cont_size_auto = true; // measured by `Resized`
    bool scroll_x = false;      // the content is longer than the pane
    bool scroll_y = false;
    Runtime::Point pos;         // where the content should be
    Runtime::Point scroll_diff; // from the finger to it
    Runtime::Point inertion;    // pixels a second
    bool inertion_enabled = true;
    Runtime::Ref<InputPoint> touch;
    bool mouse_scrolling = false;         // the wheel does it, in this frame
    Runtime::Point scroll_area_extension; // where touches outside the pane still count

protected:
    virtual void UpdateScrolling(double dt);
    void UpdateInertion(double dt);
    void CheckPosition(); // moves the content there, as far as it goes

private:
    void UpdateWheel(double dt);
    void GoTo(Runtime::Point target);
};

} // namespace Velm
