/*
 * Cuts the hair with the scissors, shapes it with the last shaper tool, takes a photo if the scene
 * asks for a click, and taps the next button. Use covers both ways of handling a tool.
 */
#include "content/Child.h"
#include "templates/Template52/Template52Play.h"

#include <algorithm>

using namespace Runtime;
using namespace Velm::Kivoro;

namespace
{

/// Takes a tool along the way, or selects it and goes the way with the finger.
void Use(Child& child, Template52Play& scene, const Ref<Template52PlayTool>& tool, std::vector<Point> way)
{
    child.ExpectLargeEnough(tool);
    // A movable tool is dragged from where it lies, so its position becomes the first point of the
    // way.
    if (scene.movable_tools)
        way.insert(way.begin(), tool->Position());
    else
        child.Tap(tool->Position());
    child.Drag(way);
    child.Wait(60);
}

void Win(Child& child, Template52Play& scene)
{
    // This copy is what the cut is compared with: the number of strands must be the same again,
    // but the list must differ.
    const auto strands = scene.hair_parts;
    Use(child, scene, scene.scissors, {{380, 560}, {400, 240}, {720, 240}, {740, 560}});
    child.Until([&] { return scene.hair_parts.size() == strands.size(); });
    EXPECT_NE(scene.hair_parts, strands) << "nothing was cut";
    child.Look("cut");

    Use(child, scene, scene.hair_shaper_tools.back(), {{430, 330}, {560, 290}});
    EXPECT_TRUE(
        std::ranges::any_of(scene.hair_parts, [](auto& strand) { return strand->image_changed >= 0; }));
    child.Look("shaped");

    if (scene.photo.click_to_complete) {
        child.Tap(scene.photo.btn_take_photo);
        child.Wait(60);
        child.Look("photo");
    }
    child.Tap(scene.btn_next);
}

const Player<Template52Play> REGISTERED(52, Win);

} // namespace
