#pragma once

#include "core/Input/PlayingFinger.h"
#include "framework/SceneButtons/PlayButton.h"

namespace Velm::Kivoro
{

class TemplatePlay;

/// Scrolls a scene whose background is wider than the screen: by dragging, with two arrow buttons, and with
/// momentum afterwards. Background and objects move together. Positions are the x of those layers: 0 is
/// centred, and positive values show the left part.
class MapScroll
{
public:
    explicit MapScroll(TemplatePlay& scene); // the scene's clip must contain both arrows

    void InitArrows(bool visible);
    /// Gives an object its own scroll rate: 1 moves with the scene, 0 stays still.
    void AddParallax(const Runtime::Ref<PlayObj>& object, double start_x, double rate);
    /// Returns false, and hides the arrows, if the background is too narrow to scroll.
    bool Init();
    /// Jumps to `x` and glides slowly by `distance`. Used when the scene opens.
    void GlideFrom(double x, double distance);
    /// Glides towards the scene's "initial_scroll_to_x", or without that setting from either end to the
    /// middle. Choosing the end uses the seeded random generator.
    void GlideIn();

    /// Call this for every new touch, even if an object takes it.
    void SetTouch(const Runtime::Ref<InputPoint>& touch);
    void UpdateScroll(double dt);

    /// Returns the arrow that scrolls towards this x on the stage, or null if there is none or the map has
    /// reached that end.
    Runtime::Ref<PlayButton> ArrowTowards(double x) const;

    double scroll_offset = 0; // distance from the middle to either end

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
    void StopGliding();
    void FollowTouch(const InputPoint& touch);
    void FollowArrow(PlayButton& arrow, double direction);
    void ReleaseScroll();
    void ScrollMap(double dt);
    void SetMapPos(double x);

    TemplatePlay& scene;
    const Runtime::Ref<PlayButton> btn_scroll_left;
    const Runtime::Ref<PlayButton> btn_scroll_right;
    std::vector<Parallax> parallax;
    PlayingFinger finger;
    ScrollType scroll_type = SCROLL_TYPE_NONE;
    double map_scroll_x = 0; // distance still to scroll; may point beyond an end
    bool canScroll = false;
};

} // namespace Velm::Kivoro
