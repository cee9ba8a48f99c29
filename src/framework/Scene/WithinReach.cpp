/*
 * Moves an object that a finger could no longer take. It first jumps back from beyond the screen's
 * edge, then slides out from under a button by one step per call, so the caller has to repeat the
 * call every frame. Both steps probe with a made-up touch and leave the object alone if that touch
 * would hit it.
 */
#include "framework/Scene/WithinReach.h"

#include "core/Storage/Data.h"
#include "framework/Scene/TemplatePlay.h"

#include <algorithm>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{
constexpr double EDGE_MARGIN = 20; // from the edge of the screen to a finger that takes something there
constexpr double MARGIN = 40;
constexpr double SLIDE_STEP = 8; // in each frame

bool CanBeTaken(PlayObj& object, Point at)
{
    return object.TestTouch(Make<InputPoint>(at)) != PlayObj::TOUCH_NO;
}

void BringOntoScreen(PlayObj& object)
{
    const Point place = {object.transf->pos_x, object.transf->pos_y};
    const auto inside = [&](double margin) {
        return Point{std::clamp(place.x, Data::min_x_border + margin, Data::max_x_border - margin),
                     std::clamp(place.y, Data::min_y_border + margin, Data::max_y_border - margin)};
    };
    // A large object may have its position off the screen and still show enough at the edge to be
    // taken.
    if (inside(0) == place || CanBeTaken(object, inside(EDGE_MARGIN)))
        return;
    const Point reachable = inside(MARGIN);
    object.transf->SetPos(reachable.x, reachable.y);
}

void SlideOutOfButtons(PlayObj& object, const TemplatePlay& scene)
{
    const Point place = object.Parent()->ToStage({object.transf->pos_x, object.transf->pos_y});
    for (const Ref<PlayButtonList>& list : {scene.buttons, scene.gameplay_buttons}) {
        if (!list)
            continue;
        for (const Ref<PlayButton>& button : list->buttons) {
            const Rect cover = button->BoundsIn(nullptr);
            const bool is_left = cover.Centre().x < Data::default_width / 2.0;
            const double beside = is_left ? cover.Right() + MARGIN : cover.Left() - MARGIN;
            // A button in the left half pushes to the right, any other to the left, so the object
            // moves towards the middle. If the cover ends at x = 100, the probe is at 140. The
            // object moves 8 per call until its position leaves the cover or the probe hits it.
            if (button->IsVisible() && cover.Contains(place) && !CanBeTaken(object, {beside, place.y}))
                object.transf->SetPos(object.transf->pos_x + (is_left ? SLIDE_STEP : -SLIDE_STEP),
                                      object.transf->pos_y);
        }
    }
}

} // namespace

void BringWithinReach(PlayObj& object, const TemplatePlay& scene)
{
    BringOntoScreen(object);
    SlideOutOfButtons(object, scene);
}

} // namespace Velm::Kivoro
