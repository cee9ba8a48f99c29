#pragma once

#include "core/Input/PlayingFinger.h"

#include <optional>
#include <vector>

namespace Velm::Kivoro
{

/// A white line behind a swiping finger, thin at its tail and thick at its head. It shows the positions of
/// the last 20 frames, so it shrinks away by itself after the finger has been lifted.
///
///     Add(trail = Make<SwipeTrail>());
///     trail->CheckTouch(touch); // for every new touch
///     trail->DrawTrail();       // every frame
class SwipeTrail : public Runtime::Shape
{
public:
    static constexpr size_t TRAIL_LENGTH = 20; // frames

    /// The oldest segment is `first_width` thick, and one that follows a gap is `width_after_gap` thick. Each
    /// further segment is one unit thicker, until 15 is reached.
    explicit SwipeTrail(double first_width = 1, double width_after_gap = 1);

    void CheckTouch(const Runtime::Ref<InputPoint>& touch);
    /// Records this frame's position and redraws the line. The position is `point`, in the trail's own
    /// coordinates, or else that of the touch. Without a touch it records a gap.
    void DrawTrail(std::optional<Runtime::Point> point = {});
    /// Erases the line at once and forgets the touch.
    void RemoveTrail();
    /// Returns the touch's movement in this frame, or zero without a touch.
    Runtime::Point DirectionBoost() const;

    PlayingFinger finger;     // none from the frame in which it is lifted
    bool draw_effect = false; // a position was recorded in this frame, and the finger is still down

private:
    void Redraw();

    const double first_width;
    const double width_after_gap;
    std::vector<std::optional<Runtime::Point>> trail_points; // a ring; an empty entry is a gap
    size_t frame_num = 0;                                    // the entry that is written next
};

} // namespace Velm::Kivoro
