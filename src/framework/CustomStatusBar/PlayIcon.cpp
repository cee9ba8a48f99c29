/*
 * Implements the pictures of a status bar: one that swaps between neutral, full and empty images,
 * an icon that can also fly to a bar with an amount, and an indicator that shows a share by its
 * animation's progress. Init loads the images and InitMovements prepares the animations, which
 * then wait until they are called for. Missing images or animations are tolerated: the calls that
 * need them do nothing.
 */
#include "framework/CustomStatusBar/PlayIcon.h"

#include "data/Resources/ResourceList.h"

namespace Velm::Kivoro::TemplateBase::CustomStatusBar
{

using namespace Runtime;

namespace
{
const ClipClass<PlayIcon> REGISTERED_ICON("Velm.Kivoro.TemplateBase.CustomStatusBar.PlayIcon");
const ClipClass<PlayIndicator> REGISTERED_INDICATOR("Velm.Kivoro.PlayIndicator");
} // namespace

StatusImage::StatusImage(const Symbol& art)
    : PlayImage(art)
{
}

void StatusImage::Init(const Xml& xml)
{
    // Listed before the base class adds its image, so that only the parts that came with the art
    // are candidates for removal.
    const std::vector<Ref<DisplayObject>> own_art = Children();
    PlayImage::Init(xml);
    HideOwnArt(*this, own_art);
    neutral_res = img_res;
    if (settings) {
        full_res = ResourceList::GetResource(settings->GetValue("status_image_full", "value", "0"));
        empty_res = ResourceList::GetResource(settings->GetValue("status_image_empty", "value", "0"));
    }
    for (const Ref<Resource>& resource : {neutral_res, full_res, empty_res})
        if (resource)
            resource->do_not_age = true; // bars outlive the scene that has loaded it
}

void StatusImage::HideOwnArt(PlayObj& object, const std::vector<Ref<DisplayObject>>& art)
{
    // With no loaded image the art's own parts are all there is to show, so they stay.
    if (!object.image_obj)
        return;
    // Remove the parts, because hidden ones would still widen the bounds that take touches.
    for (const Ref<DisplayObject>& part : art)
        if (!part.As<StatusImage>() && part != object.obj_effects.Get() && part != object.image_obj)
            part->RemoveFromParent();
}

Ref<ObjectAnimation> StatusImage::Prepare(PlayObj& object, const char* keyword)
{
    if (!object.animator)
        return nullptr;
    // Starting and at once pausing leaves the animation at hand but not running. The result is
    // null if there is no animator, so a stored animation that is not null also proves that
    // animator exists.
    object.animator->StartByKeyword(keyword);
    object.animator->PauseByKeyword(keyword);
    return object.animator->GetByKeyword(keyword);
}

void StatusImage::InitMovements()
{
    PlayImage::InitMovements();
    not_enough_animation = Prepare(*this, SettingDataList::STATUS_NOT_ENOUGH_ANI);
    full_animation = Prepare(*this, SettingDataList::STATUS_FULL_ANI);
}

void StatusImage::SetImage(const Ref<Resource>& resource)
{
    // A status without its own picture keeps the one now shown.
    if (!resource)
        return;
    img_res = resource;
    if (image_obj)
        image_obj->RemoveFromParent();
    image_obj = resource->GetBitmap();
    if (image_obj) {
        image_obj->SetPosition(resource->Corner());
        Add(image_obj);
    }
    // Added again so that the effects stay in front of the new picture.
    if (obj_effects)
        Add(obj_effects);
}

void StatusImage::NotEnough()
{
    if (not_enough_animation)
        animator->StartAnimation(not_enough_animation);
}

void StatusImage::Full()
{
    if (full_animation)
        animator->StartAnimation(full_animation);
}

void StatusImage::StopAnimations()
{
    for (const Ref<ObjectAnimation>& animation : {not_enough_animation, full_animation})
        if (animation)
            animator->StopAnimation(animation, true);
}

PlayIcon::PlayIcon(const Symbol& art)
    : StatusImage(art)
{
}

void PlayIcon::StartFlyAnimation(int carried, Point start, Point end)
{
    const double side = image_obj ? std::max(image_obj->Width(), image_obj->Height()) : 0;
    // The longer side is brought to max_icon_size, so a picture of 200 by 100 is scaled by
    // max_icon_size / 200. Without a picture the scale stays, which avoids a division by zero.
    SetScale(side > 0 ? max_icon_size / side : ScaleX());
    amount = carried;
    used_as = TYPE_ANIM;
    TakeOff(*this, start, end);
    // An icon with no picture counts as landed at once, so its amount reaches the bar without an
    // invisible flight.
    completed = !image_obj;
}

void PlayIcon::Update(double dt)
{
    if (used_as == TYPE_ANIM)
        Fly(*this, dt);
    else
        PlayImage::Update(dt);
}

PlayIndicator::PlayIndicator(const Symbol& art)
    : StatusImage(art)
{
}

void PlayIndicator::InitMovements()
{
    StatusImage::InitMovements();
    animation = Prepare(*this, SettingDataList::CODE_ANI);
}

void PlayIndicator::FillTo(double share)
{
    if (animation)
        animation->PlayTo(share);
}

void PlayIndicator::JumpTo(double share)
{
    // Moving the progress first leaves FillTo no distance to play. From 0.25 to 0.75, FillTo alone
    // would animate the change, while this shows 0.75 directly.
    if (animation)
        animation->progress.completed = share;
    FillTo(share);
}

} // namespace Velm::Kivoro::TemplateBase::CustomStatusBar
