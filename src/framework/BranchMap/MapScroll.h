#pragma once

#include "framework/SceneButtons/PlayButton.h"

namespace Velm::Kivoro
{

class TemplatePlay;

/// Moves a scene whose background is wider than the screen: by a finger, by two arrows, and gliding on. Its
/// background and its objects move together; places are those of the two layers, 0 in the middle and positive
/// where the left part is seen.
class MapScroll
{
public:
    explicit MapScroll(TemplatePlay& scene); // whose art holds the arrows

    void InitArrows(bool visible);
    /// Lets an object move at a rate of its own: 1 with the scene, 0 not at all.
    void AddParallax(const Runtime::Ref<PlayObj>& object, double start_x, double rate);
    bool Init();                               // false when there is nothing to scroll
    void GlideFrom(double x, double distance); // slowly, as the scene opens

    void SetTouch(const Runtime::Ref<InputPoint>& touch); // every new one, whoever takes it
    void UpdateScroll(double dt);

    double scroll_offset = 0; // from the middle to either end

private:
    enum ScrollType
    {
        SCROLL_TYPE_NONE,
        SCROLL_TYPE_DISPLAY,
        SCROLL_TYPE_TOUCH,
        SCROLL_TYPE_BUTTON
    };

    struct Parallax
    {
        Runtime::Ref<PlayObj> object;
        double start_x;
        double rate;
    };

    bool MustStandStill() const;
    void FollowTouch();
    void FollowArrow(PlayButton& arrow, double direction);
    void ReleaseScroll();
    void ScrollMap(double dt);
    void SetMapPos(double x);

    TemplatePlay& scene;
    const Runtime::Ref<PlayButton> btn_scroll_left;
    const Runtime::Ref<PlayButton> btn_scroll_right;
    std::vector<Parallax> parallax;
    Runtime::Ref<InputPoint> touch; // the newest
    ScrollType scroll_type = SCROLL_TYPE_NONE;
    double map_scroll_x = 0; // still to go, also beyond an end
    bool canScroll = false;
};

} // namespace Velm::Kivoro
