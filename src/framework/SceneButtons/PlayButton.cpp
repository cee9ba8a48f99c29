/*
 * A button shows either the children found in its clip or a single image, and SetImage swaps
 * between the two. Update swaps in an image that was still loading, then lets TouchStateUp pass a
 * lifted touch on to PlayObj. Clicked afterwards consumes STAT_CLICKED.
 */
#include "framework/SceneButtons/PlayButton.h"

#include "data/Resources/Resource.h"
#include "framework/Object/ObjectLook.h"

using namespace Runtime;

namespace Velm::Kivoro
{

namespace
{

const ClipClass<PlayButton> REGISTERED("Velm.Kivoro.PlayButton");

constexpr double PRESS_DISTANCE = 27; // a touch that moves further may still click, but shows no press

} // namespace

PlayButton::PlayButton(const Symbol& art)
    : PlayObj(art)
{
    // The effects are left out because SetImage adds them itself, after the art.
    for (const Ref<DisplayObject>& child : Children())
        if (child != obj_effects.Get())
            default_objects.push_back(child);
}

void PlayButton::Init(const Xml& xml)
{
    if (img_res)
        SetImage(nullptr);
    PlayObj::Init(xml);
}

void PlayButton::SetImage(const Ref<Resource>& resource)
{
    loading_resource = resource && resource->state == Resource::STAT_LOADING;
    // Until the image has loaded, the present look stays and only img_res changes; Update then
    // calls this again.
    if (loading_resource) {
        img_res = resource;
        return;
    }
    look.RemoveImage();
    PlayObj::SetImage(resource);
    if (!image_obj)
        is_type_swf = false;
    for (const Ref<DisplayObject>& child : default_objects) {
        child->SetVisible(!image_obj);
        if (image_obj)
            child->RemoveFromParent();
        else if (!Holds(child.Get()))
            Add(child);
    }
    Add(obj_effects);
}

bool PlayButton::ObjHitTest(const InputPoint& point, bool shape)
{
    // The effects alone are not art: with no other child the count is 1, which is not above 1, so
    // nothing can be hit.
    const bool has_art = Count() > (Holds(obj_effects.Get()) ? 1 : 0);
    return has_art && PlayObj::ObjHitTest(point, shape);
}

void PlayButton::SetTouch(const Ref<InputPoint>& point)
{
    touch = point;
}

void PlayButton::Update(double dt)
{
    PlayObj::Update(dt);
    if (loading_resource && img_res->state == Resource::STAT_LOADED) {
        SetImage(img_res);
        look.PrepareClip();
    }
    TouchStateUp();
}

void PlayButton::TouchStateUp()
{
    // The lifted touch stays in the field, so comparing it with the last handled one prevents a
    // second press in the next frame.
    if (is_retired || !touch || touch == pressed || !touch->IsUp() || touch->distance > PRESS_DISTANCE)
        return;
    pressed = touch;
    PlayObj::SetTouch(pressed);
    if (const Ref<Sound> built_in = click_sound ? nullptr : Sound::Named("SoundClick"))
        built_in->Play();
}

bool PlayButton::Clicked()
{
    if (is_retired || state != STAT_CLICKED)
        return false;
    state = STAT_ENABLED;
    return true;
}

} // namespace Velm::Kivoro
