/*
 * Loads the alternative pictures of an object and swaps them in place of the one shown. Init takes
 * the idle picture from what the base class has loaded, and each later change goes through Show,
 * which keeps image_obj pointing at the current picture.
 */
#include "templates/Template55/Template55PlayObj.h"

#include "data/Resources/ResourceList.h"
#include "framework/Scene/SceneEnding.h"

namespace Velm::Kivoro
{

using namespace Runtime;

void Template55PlayObj::Init(const Xml& xml)
{
    PlayObj::Init(xml);
    idle = {img_res, image_obj};
    active = ReadFace("active_image");
    touched = ReadFace("clicked_correctly_image");
}

Template55PlayObj::Face Template55PlayObj::ReadFace(const char* keyword) const
{
    const Ref<Resource> resource = ResourceList::GetResource(settings->GetValue(keyword, "value", ""));
    return {resource, resource ? resource->GetBitmap() : nullptr};
}

bool Template55PlayObj::IsBusyWith(const char* keyword) const
{
    return SceneEnding::IsWorthWaitingFor(animator->GetByKeyword(keyword));
}

void Template55PlayObj::ShowIdle()
{
    Show(idle.picture);
}

void Template55PlayObj::ShowActive()
{
    if (active.picture)
        SetImage2(active);
}

void Template55PlayObj::ShowTouched()
{
    touched.picture ? SetImage2(touched) : ShowIdle();
}

void Template55PlayObj::SetImage2(const Face& face)
{
    // Puts the picture's middle on the object's origin: one of 80 by 60 goes to (-40, -30).
    face.picture->SetPosition(-face.picture->Width() / 2, -face.picture->Height() / 2);
    Show(face.picture);
}

void Template55PlayObj::Show(const Ref<DisplayObject>& picture)
{
    if (image_obj)
        image_obj->RemoveFromParent();
    image_obj = picture;
    if (picture)
        Add(picture);
    // Added again after the picture, so that the effects stay in front of it.
    Add(obj_effects);
}

} // namespace Velm::Kivoro
