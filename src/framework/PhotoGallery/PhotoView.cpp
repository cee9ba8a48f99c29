/*
 * Runs the photo ending of a scene. InitObject may pick up a frame, Init creates the gallery and
 * must come before TakeSnapShot and CheckTouch, which use it unchecked. TakeSnapShot then hides
 * the buttons, lets the gallery take the photo, and brings next and back up again over it.
 */
#include "framework/PhotoGallery/PhotoView.h"

#include "data/ObjectAlign.h"
#include "data/ObjectTypes.h"
#include "framework/PhotoGallery/PhotoGallery.h"
#include "framework/Scene/TemplatePlay.h"

namespace Velm::Kivoro
{

using namespace Runtime;

PhotoView::PhotoView(TemplatePlay& scene)
    : btn_take_photo(scene.RequiredChild<PlayButton>("btn_take_photo"))
    , btn_back(scene.RequiredChild<PlayButton>("btn_back"))
    , scene(scene)
{
    btn_take_photo->SetVisible(false);
    btn_take_photo->alignment = ObjectAlign::ALIGN_RIGHT;
    btn_back->SetVisible(false);
    btn_back->alignment = ObjectAlign::ALIGN_LEFT;
}

bool PhotoView::InitObject(const Xml& xml)
{
    if (xml.Child("type").Text() != ObjectTypes::TYPE_PHOTO_FRAME)
        return false;
    // A later frame replaces an earlier one here.
    photo_frame = scene.AddObject<PlayPhotoFrame>(xml);
    return true;
}

void PhotoView::Init()
{
    scene.photo_gallery = Make<PhotoGallery>();
    scene.photo_gallery->Init(scene.template_data);
    click_to_complete = scene.settings->IsOn("click_to_complete");
    btn_take_photo->SetVisible(click_to_complete);
}

bool PhotoView::IsAskedFor()
{
    // Outside photo mode the click is not even queried.
    return click_to_complete && btn_take_photo->Clicked();
}

void PhotoView::TakeSnapShot(double x_offset)
{
    // The buttons must be hidden before ShowGallery, or they could appear in the photo.
    for (const Ref<PlayButton>& button : {btn_take_photo, scene.btn_next, btn_back})
        button->SetVisible(false);

    PhotoGallery& gallery = *scene.photo_gallery;
    scene.Add(scene.photo_gallery);
    gallery.show_only_first_photo = scene.settings->IsOn("show_only_first_photo");
    if (photo_frame) {
        // The frame is visible during the shot only if show_frame asks for it, and hidden
        // afterwards in either case.
        photo_frame->SetVisible(photo_frame->show_frame);
        gallery.ShowGallery(0, photo_frame);
        photo_frame->SetVisible(false);
    } else {
        gallery.ShowGallery(x_offset);
    }
    photo_taken = true;

    for (const Ref<PlayButton>& button : {scene.btn_next, btn_back}) {
        // Adding a button again moves it above the gallery, which was added later.
        scene.Add(button);
        button->SetVisible(true);
    }
    if (scene.Holds(scene.hint_cont.Get())) // the hand points at the next button, so it must lie above it
        scene.Add(scene.hint_cont);
}

void PhotoView::CheckTouch(const Ref<InputPoint>& touch)
{
    for (const Ref<PlayButton>& button : {scene.btn_next, btn_back})
        if (button->TestTouch(touch) != PlayObj::TOUCH_NO)
            return button->SetTouch(touch);
    scene.photo_gallery->CheckTouch(touch);
}

} // namespace Velm::Kivoro
