/*
 * Holds a product's picture that may still be loading. `SetImage` keeps the resource and starts
 * its loading if needed, and `Update` hands it to `ShowImage` once it is there. A skeleton's
 * resource is kept after that, so that its object can be fetched again.
 */
#include "promo/IAPShop/ShopBtnIcon.h"

#include "core/Debugging/ErrorLog.h"
#include "promo/Common.h"

#include "runtime/base/Numbers.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{
const ClipClass<ShopBtnIcon> REGISTERED("Velm.Kivoro.ShopBtnIcon");
}

bool ShopBtnIcon::SetImage(const Ref<Resource>& picture)
{
    if (!picture)
        return false;
    resource = picture;
    resource->do_not_age = true; // cards are built once, and would go blank when it is unloaded
    if (resource->state == Resource::STAT_EMPTY)
        resource->TryLoad();
    // A picture that is already loaded appears now, without waiting for the next update.
    Update();
    return true;
}

void ShopBtnIcon::Update()
{
    // Clearing `resource` in the same step makes this a single attempt: a resource that yields no
    // bitmap is reported once, not on each update.
    if (resource && resource->state == Resource::STAT_LOADED)
        ShowImage(std::exchange(resource, nullptr));
}

void ShopBtnIcon::ShowImage(const Ref<Resource>& picture)
{
    RemoveImage();
    img = picture->GetBitmap();
    if (!img)
        return ErrorLog::Report("ShopBtnIcon.ShowImage: resource image not created, resource ID: " +
                                Numbers::ToText(picture->id));
    if (const Ref<Clip> clip = img.As<Clip>(); clip && picture->type == Resource::TYPE_SWF)
        clip->GoToAndStop(1);
    dragon_bones_res = picture->type == Resource::TYPE_DRAGON_BONES ? picture : nullptr;
    // The origin of a clip or a skeleton may be anywhere, such as under a figure's feet.
    Promo::FitPicture(*img, ICON_SIZE, ICON_SIZE);
    // Moves the scaled middle onto this clip's origin: a centre of (40, -100) at scale 0.5 gives
    // the position (-20, 50). The scale must be known first, so the fitting comes before this.
    img->SetPosition(img->Bounds().Centre() * -img->ScaleX());
    Add(img);
}

void ShopBtnIcon::RemoveImage()
{
    if (img)
        std::exchange(img, nullptr)->RemoveFromParent();
}

void ShopBtnIcon::ResetDragonBonesObject()
{
    // `ShowImage` takes a reference and assigns `dragon_bones_res` itself, so it is given a local
    // `Ref` and not the member.
    if (const Ref<Resource> skeleton = dragon_bones_res)
        ShowImage(skeleton);
}

void ShopBtnIcon::Reset()
{
    if (resource)
        ErrorLog::Trace("ShopBtnIcon::Reset() Resource: " + Numbers::ToText(resource->id),
                        ErrorLog::INFORMATION);
    resource = dragon_bones_res = nullptr;
    RemoveImage();
    SetVisible(false);
}

} // namespace Velm::Kivoro
