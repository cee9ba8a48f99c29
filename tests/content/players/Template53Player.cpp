#include "content/Child.h"
#include "framework/GamePlay/GamePlay.h"
#include "framework/PhotoGallery/PhotoGallery.h"
#include "templates/Template53/Template53Play.h"

#include <gtest/gtest.h>

using namespace Velm::Kivoro;

namespace
{

/// Looks through the photos, and leaves by a linked object or else by the exit button.
void Browse(Child& child, Template53Play& scene)
{
    EXPECT_FALSE(scene.photo_gallery->photos.empty());
    child.Drag({{300, 384}, {700, 384}});
    child.Wait(60);
    child.Look("scrolled");
    const auto link =
        std::ranges::find_if(scene.objects, [](const auto& object) { return object->scene_link; });
    if (link != scene.objects.end())
        child.Tap(*link);
    else
        child.Tap(child.Window()->controls.btn_exit);
}

const Player<Template53Play> REGISTERED(53, Browse);

} // namespace
