#pragma once

#include "core/InputPoint.h"

namespace Velm::Kivoro
{

class PlayButton;
class PlayObj;
class TemplatePlay;

/// Moves a scene whose background is wider than the screen: by a finger, by two arrows, and gliding on. Its
/// background and its objects move together; places are those of the two layers, 0 in the middle and positive
/// where the left part is seen.
class MapScroll
{
public:
    explicit MapScroll(TemplatePlay& scene);

    void InitArrows(bool visible);
    /// Finds out whether there is anything to scroll.
    bool Init();
    void GlideTo(double from, double distance); // slowly, as the scene opens

    void SetTouch(const Runtime::Ref<InputPoint>& touch); // every new one, whoever takes it
    bool UpdateScroll(double dt);                         // false when it has to stand still
    /// Places an object that moves at a rate of its own, after the scene has moved.
    void Follow(PlayObj& object, double start_x, double rate) const;

    double scroll_offset = 0; // from the middle to either end

private:
    enum ScrollType
    {
        SCROLL_TYPE_NONE,
        SCROLL_TYPE_DISPLAY,
        SCROLL_TYPE_TOUCH,
        SCROLL_TYPE_BUTTON
    };

    void FollowTouch();
    void FollowArrow(PlayButton& arrow, double direction);
    void ReleaseScroll();
    void ScrollMap(double dt);
    void SetMapPos(double x);

    TemplatePlay& scene;
    Runtime::Ref<PlayButton> btn_scroll_left;
    Runtime::Ref<PlayButton> btn_scroll_right;
    Runtime::Ref<InputPoint> touch; // the newest
    ScrollType scroll_type = SCROLL_TYPE_NONE;
    double map_scroll_x = 0; // still to go, also beyond an end
    bool canScroll = false;
};

} // namespace Velm::Kivoro
