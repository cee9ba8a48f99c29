/*
 * Finds the largest width and height that the "img" child reaches on the clip's frames, then
 * scales and centres a replacement picture in that box.
 */
#include "templates/Template54/Template54PlayRewardImage.h"

#include "core/UI/FitPicture.h"

#include <algorithm>

namespace Velm::Kivoro
{

using namespace Runtime;

Template54PlayRewardImage::Template54PlayRewardImage(Clip& clip)
    : img(clip.Child<Container>("img"))
{
    if (!img)
        return;
    // The default size is cleared first, or it would win the maximum over a smaller image.
    box = {};
    for (int frame = 1; frame <= clip.TotalFrames(); frame++) {
        clip.GoToAndStop(frame);
        box = {std::max(box.x, img->Width()), std::max(box.y, img->Height())};
    }
}

void Template54PlayRewardImage::SetImage(Resource& resource)
{
    const Ref<DisplayObject> picture = img ? resource.GetBitmap() : nullptr;
    if (!picture || picture->Bounds().IsEmpty())
        return;
    const Rect own = picture->Bounds();
    picture->SetScale(own.width > own.height ? box.x / own.width : box.y / own.height);
    CentrePicture(*picture, {0, 0, box.x, box.y});
    img->RemoveAll();
    img->Add(picture);
}

} // namespace Velm::Kivoro
