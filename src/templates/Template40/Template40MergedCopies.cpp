/*
 * Keeps one picture the size of all copies and draws each copy given to TakeIn over what it holds,
 * so the copies have to come in from the oldest to the newest.
 */
#include "templates/Template40/Template40MergedCopies.h"

#include "data/Resources/PictureBudget.h"
#include "framework/Painting/StillImage.h"

namespace Velm::Kivoro
{

using namespace Runtime;

Template40MergedCopies::Template40MergedCopies(const Rect& bounds)
    : bounds(bounds)
    , canvas(PictureBudget::NewPicture(bounds.width, bounds.height))
{
    Init();
    click_through = true;
    should_draw_into_smart = true;
    StillImage{canvas, {bounds.x, bounds.y}}.ShowOn(*this);
}

void Template40MergedCopies::TakeIn(const Template40PlayLayer& copy)
{
    if (!copy.should_draw_into_smart2.empty())
        should_draw_into_smart2 = copy.should_draw_into_smart2;
    // A copy at x 300 with bounds.x at 100 is moved to 200 on the canvas.
    canvas->Draw(*copy.image_obj,
                 {Matrix(copy.image_obj->GetMatrix())
                      .Translate(copy.transf->pos_x - bounds.x, copy.transf->pos_y - bounds.y)});
}

} // namespace Velm::Kivoro
