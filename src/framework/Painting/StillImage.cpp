/*
 * Renders an object's image into a picture and keeps the corner that ties pixels to the object's
 * coordinates. `Of` makes the picture; `ShowOn` and `ColorAt` use the same corner to place it and
 * to find a pixel.
 */
#include "framework/Painting/StillImage.h"

#include "core/Debugging/ErrorLog.h"
#include "data/Resources/PictureBudget.h"
#include "framework/Object/ObjectLook.h"
#include "framework/Object/PlayObj.h"

#include "runtime/picture/Area.h"

namespace Velm::Kivoro
{

using namespace Runtime;

StillImage StillImage::Of(PlayObj& object, const std::string& failure, uint32_t background, int copies)
{
    const Ref<DisplayObject> image = object.image_obj;
    if (!image)
        return {};
    const Rect bounds = image->BoundsIn(&object);
    try {
        // The picture itself counts as one, so a caller that plans two copies needs room for
        // three.
        if (!PictureBudget::HasRoomFor(bounds, 1 + copies))
            throw Error("it takes too much memory");
        const auto picture = PictureBudget::NewPicture(bounds.width, bounds.height, background);
        // Moves the top left corner of the bounds to pixel (0, 0). Bounds that start at x = -40
        // shift the image 40 to the right.
        picture->Draw(*image, Matrix(image->GetMatrix()).Translate(-bounds.x, -bounds.y));
        return {picture, {bounds.x, bounds.y}};
    } catch (const Error& error) {
        ErrorLog::Trace(failure + error.Message());
        return {};
    }
}

// Call it only on a result that has a picture.
Ref<Picture> StillImage::Copy(const std::string& failure) const
{
    try {
        return PictureBudget::Copy(*picture);
    } catch (const Error& error) {
        ErrorLog::Trace(failure + error.Message());
        return nullptr;
    }
}

Ref<Bitmap> StillImage::ShowOn(PlayObj& object, bool keep_image) const
{
    auto view = Make<Bitmap>(picture);
    view->SetPosition(corner);
    if (!keep_image) {
        object.look.RemoveImage();
        object.image_obj = view;
        object.is_type_swf = false;
    }
    object.Add(view);
    // Added after the view, so that the effects aren't covered by it.
    object.Add(object.obj_effects);
    return view;
}

uint32_t StillImage::ColorAt(const PlayObj& object, Point point) const
{
    const Point at = object.FromStage(point) - corner;
    return picture ? picture->Pixel(Area::Cut(at.x), Area::Cut(at.y)) & 0xFFFFFF : 0;
}

} // namespace Velm::Kivoro
