// The players of the scenes in which the child rubs, paints and colours.

#include "content/Child.h"
#include "framework/PhotoGallery/PhotoGallery.h"
#include "templates/Template23/Template23Play.h"
#include "templates/Template34/Template34Play.h"
#include "templates/Template40/Template40Play.h"
#include "templates/Template43/Template43Play.h"
#include "templates/Template44/Template44Play.h"

using namespace Runtime;
using namespace Velm::Kivoro;

namespace
{

/// Drags a tool, or a bare finger if there is none, to its part and then to and fro over a layer.
void Scrub(Child& child, const Ref<PaintingTool>& tool, const Ref<PlayObj>& part, const PlayObj& layer)
{
    // Distance between two strokes, in the same units as the layer's box.
    constexpr double ROW = 60;
    const Rect box = layer.BoundsIn(nullptr);
    // The finger holds the tool at its position, but the tool works at another point, so every
    // goal is moved back by this difference. A tool at (100, 100) that works at (130, 80) has a
    // reach of (30, -20), and to rub (400, 300) the finger goes to (370, 320). A bare finger needs
    // no shift.
    const Point reach = tool ? tool->WorkingPoint() - tool->Position() : Point{};
    std::vector<Point> way;
    if (tool) {
        child.ExpectLargeEnough(tool);
        way.push_back(tool->Position());
    }
    // A part may only be passed together with a tool, which is asked here whether it already holds
    // something. If it does, the detour is left out.
    if (part && !tool->picked_obj)
        way.push_back(part->Position() - reach);
    // The rows start 20 below the top edge, and the last one lies between 40 above the bottom edge
    // and 20 below it. A box from 100 to 230 gets rows at 120, 180 and 240.
    for (double y = box.y + ROW / 3; y < box.Bottom() + ROW / 3; y += ROW)
        for (const double x : {box.Left(), box.Right()})
            way.push_back(Point{x, y} - reach);
    child.Drag(way, 3);
    child.Wait(70);
}

void WatchHint(Child& child)
{
    child.ExpectCoins();
    child.WaitForHint();
    child.Wait(30);
    child.Look("hint");
}

void TakePhotoAndLeave(Child& child, const PhotoView& photo)
{
    // The button is not there from the start, so the tap has to wait until it is shown.
    child.Until([&] { return photo.btn_take_photo->hand.IsShown(); });
    child.Look("painted");
    child.Tap(photo.btn_take_photo);
    child.Wait(60);
    child.Look("photo");
    // The photo must be in the gallery's list and also exist as a file.
    const auto& photos = child.Scene()->photo_gallery->photos;
    EXPECT_TRUE(!photos.empty() && Files::Exists(photos.back()->file));
    child.Leave();
}

/// Draws a line through the picture, which must change it.
void ExpectAStrokeToPaint(Child& child, const Picture& picture, Point from)
{
    // The stroke changes the picture itself, so a copy from before is needed for the comparison.
    const Ref<Picture> before = picture.Clone();
    child.Drag({from, from + Point{200, 30}}, 6);
    child.Wait(5);
    EXPECT_FALSE(
        std::equal(picture.Data(), picture.Data() + picture.Width() * picture.Height(), before->Data()));
}

void RubAway(Child& child, Template23Play& scene)
{
    WatchHint(child);
    // Rubbing one layer may end the scene, so this is asked again before each one.
    for (const auto& layer : scene.layers)
        if (!layer->completed && child.IsPlaying())
            Scrub(child, scene.tool, scene.tool_part, *layer);
}

void RubToAnimate(Child& child, Template34Play& scene)
{
    WatchHint(child);
    const Point reach = scene.tool ? scene.tool->WorkingPoint() - scene.tool->Position() : Point{};
    if (scene.tool) {
        // The finger first rests on the tool for a moment, so that the tool is taken before the
        // finger moves on.
        child.Hold(scene.tool->Position());
        child.Wait(2);
    }
    for (const auto& layer : scene.layers) {
        // There is no LetGo between the layers: one finger stays down from the tool to the last
        // layer.
        child.Hold(layer->Position() - reach);
        child.Until([&] { return layer->used; });
    }
    child.LetGo();
}

// Handles two forms of the scene: with a scroll view of tools the child paints freely and takes a
// photo, without one each layer is scrubbed with its own tool.
void Reveal(Child& child, Template40Play& scene)
{
    if (scene.tool_scrollview) {
        child.ExpectCoins();
        for (const size_t tool : {1, 3}) {
            child.ExpectLargeEnough(scene.tools.at(tool));
            child.Tap(scene.tools[tool]);
            // Tool and layer share an index here. The strokes start at heights 350 and 450 and
            // drop by 30, so they do not meet.
            ExpectAStrokeToPaint(child, *scene.layers.at(tool)->drawn_data, {400, 300 + 50.0 * tool});
        }
        child.Drag({{250, 200}, {750, 230}, {250, 260}, {750, 290}, {250, 320}}); // the time is paid
        return TakePhotoAndLeave(child, scene.photo);
    }
    WatchHint(child);
    for (const auto& layer : scene.layers) {
        Ref<Template40PlayTool> tool;
        // If several tools match, the last one is used. If none does, the tool stays null and
        // Scrub uses a bare finger.
        for (const auto& any : scene.tools)
            if (any->layer_realation_id == layer->tool_relation_id)
                tool = any;
        Scrub(child, tool, tool && !tool->IsReady() ? scene.tool_parts.at(0) : nullptr, *layer);
    }
}

void Fill(Child& child, Template43Play& scene)
{
    child.ExpectCoins();
    const auto layer = scene.layers.at(0);
    const Point size = {layer->Width(), layer->Height()};
    // The places are shares of the page, seen from its middle.
    for (const auto& [pot, place] : {std::pair(1, Point{-0.02, 0.09}), std::pair(2, Point{0.045, 0.456})}) {
        child.ExpectLargeEnough(scene.palettes.at(pot));
        child.Tap(scene.palettes[pot]);
        // On a page of 1000 by 600 with its middle at (500, 400), the first place is (480, 454).
        child.Tap(layer->Position() + Point{size.x * place.x, size.y * place.y});
        child.Until([&] { return !layer->IsFilling(); });
        // Colour that runs out through a gap would spread over the page, so the filled area must
        // stay below 0.6 of its height.
        const Rect filled = layer->layer_bitdata->Find(0xFFFFFF, scene.brush_color);
        EXPECT_TRUE(!filled.IsEmpty() && filled.height < layer->layer_bitdata->Height() * 0.6)
            << "a line has a gap";
    }
    TakePhotoAndLeave(child, scene.photo);
}

void Brush(Child& child, Template44Play& scene)
{
    // Two choices are tried in either form of the scene: a swatch and a palette, or the first and
    // the last tool.
    std::vector<Ref<DisplayObject>> choices;
    if (scene.color_scroll) {
        const auto& swatches = scene.color_scroll->color_shapes;
        const auto has_frame = [](const auto& swatch) {
            return swatch->Count() > 2;
        }; // beside shape and lock
        EXPECT_EQ(std::ranges::count_if(swatches, has_frame), 1) << "the chosen colour has a ring";
        choices = {swatches.at(1), scene.palettes.at(0)};
    } else {
        choices = {scene.tools.front(), scene.tools.back()};
    }
    double y = 200;
    for (const auto& choice : choices) {
        child.ExpectLargeEnough(choice);
        child.Tap(Child::Middle(choice));
        // The height grows before it is used, so the strokes start at 320 and 440.
        ExpectAStrokeToPaint(child, *scene.layers.at(0)->layer_bitdata, {400, y += 120});
    }
    TakePhotoAndLeave(child, scene.photo);
}

const Player<Template23Play> RUB_AWAY(23, RubAway);
const Player<Template34Play> RUB_TO_ANIMATE(34, RubToAnimate);
const Player<Template40Play> REVEAL(40, Reveal);
const Player<Template43Play> FILL(43, Fill);
const Player<Template44Play> BRUSH(44, Brush);

} // namespace
