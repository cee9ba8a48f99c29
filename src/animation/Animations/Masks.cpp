/*
 * Draws a mask shape when a run starts, then moves or stretches it in each step. One animation
 * changes the height of a strip over the object, and the other moves the object while its mask
 * stays put.
 */
#include "animation/Animations/Masks.h"

#include "runtime/picture/Drawing.h"

using namespace Runtime;

namespace Velm::Kivoro
{

void Animation_fill::SetInitValues()
{
    image = {};
    const Ref<AnimatedObject> owner = object.Lock();
    if (!owner)
        return;
    const Rect own = OwnBounds(*owner);
    const Point shift = owner->ImageShift();
    image = {shift.x - own.width / 2, shift.y - own.height / 2, own.width, own.height};
}

void Animation_fill::SetStartValues()
{
    Drawing& drawing = object_mask->GetDrawing();
    drawing.Clear();
    drawing.BeginFill(0);
    drawing.Rectangle(image.x, 0, image.width, 1); // stretched to its height in each frame
    drawing.EndFill();
}

void Animation_fill::PlayFrame(double)
{
    const double r = progress.Real();
    const double full = image.height * amount / 100;
    const bool from_below =
        preset_keyword == "empty_ani" ? invert : !invert && preset_keyword.value_or("fill_up") == "fill_up";
    // With an image height of 200, an `amount` of 100 and `r` at 0.25, the mask covers the lowest
    // 50 units from below, or otherwise the top 150.
    const double height = full * (from_below ? r : 1 - r);
    // The rectangle was drawn one unit high, so the scale is the height itself.
    object_mask->SetScaleY(height);
    object_mask->SetY(image.Bottom() - (from_below ? height : full));
}

void Animation_slide_masked::SetStartValues()
{
    ClearMask();
    const Point size = ScaleBoundSize();
    Drawing& drawing = object_mask->GetDrawing();
    drawing.BeginFill(0);
    drawing.Rectangle(-size.x / 2, -size.y / 2, size.x, size.y);
    drawing.EndFill();
}

/// The mask is a child of the object, so it is moved the opposite way and the object's rotation is cancelled.
void Animation_slide_masked::PlayFrame(double)
{
    progress.position = direction * progress.Real();
    const Ref<AnimatedObject> owner = object.Lock();
    if (!owner)
        return;
    Matrix in_parent = owner->GetMatrix();
    // Only rotation and scale are to be inverted. The slide is countered by `Translate` below: 30
    // to the right moves the mask 30 to the left.
    in_parent.tx = in_parent.ty = 0;
    object_mask->SetMatrix(Matrix()
                               .Scale(owner->ScaleX(), owner->ScaleY())
                               .Translate(-progress.position.x, -progress.position.y)
                               .Concat(in_parent.Inverted()));
}

} // namespace Velm::Kivoro
