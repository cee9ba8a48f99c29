/*
 * Makes a photo gallery the content of the scene: Init creates and fills it, each touch is offered
 * to it before the base scene, and each update advances it after the base scene.
 */
#include "templates/Template53/Template53Play.h"

#include "framework/GamePlay/TemplatePlayInitializer.h"
#include "framework/PhotoGallery/PhotoGallery.h"

namespace Velm::Kivoro
{

using namespace Runtime;

const SceneKind<Template53Play> REGISTERED(53);

void Template53Play::Init(const Ref<TemplateData>& data)
{
    TemplatePlay::Init(data);
    photo_gallery = Make<PhotoGallery>();
    Add(photo_gallery);
    photo_gallery->ShowAllPhotos(data);
}

Ref<PlayObj> Template53Play::CheckTouch(const Ref<InputPoint>& touch)
{
    return photo_gallery->CheckTouch(touch) ? nullptr : TemplatePlay::CheckTouch(touch);
}

void Template53Play::Update(double dt)
{
    TemplatePlay::Update(dt);
    photo_gallery->Update(dt);
}

} // namespace Velm::Kivoro
