#include "framework/Scene/WithinReach.h"

#include "core/Storage/Data.h"
#include "framework/Scene/TemplatePlay.h"

#include <algorithm>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{
constexpr double FINGER_MARGIN = 20; // from the edge of the screen to a finger that takes something there
constexpr double MARGIN = 40;
constexpr double SLIDE_STEP = 8; // in each frame
} // namespace

void BringWithinReach(PlayObj& object)
{
    const Point place = {object.transf->pos_x, object.transf->pos_y};
    const auto inside = [&](double margin) {
        return Point{std::clamp(place.x, Data::min_x_border + margin, Data::max_x_border - margin),
                     std::clamp(place.y, Data::min_y_border + margin, Data::max_y_border - margin)};
    };
    if (inside(0) == place || object.TestTouch(Make<InputPoint>(inside(FINGER_MARGIN))) != PlayObj::TOUCH_NO)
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
            if (!button->IsVisible() || !cover.Contains(place))
                continue;
            const bool is_left = cover.Centre().x < Data::default_width / 2.0;
            object.transf->SetPos(object.transf->pos_x + (is_left ? SLIDE_STEP : -SLIDE_STEP),
                                  object.transf->pos_y);
        }
    }
}

} // namespace Velm::Kivoro
