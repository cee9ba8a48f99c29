/*
 * Paints a scene's layers into one shared canvas by copying from them, stamp by stamp, along the
 * way of each tool. The constructor draws the layers that show from the start. After that,
 * SetLastBrushPos marks where a stroke begins, and each Draw call continues from there and moves
 * the mark on. Scene positions go through SceneToCanvas, as the canvas has its own origin and a
 * smaller scale.
 */
#include "templates/Template40/Template40MainLayer.h"

#include "data/Resources/PictureBudget.h"
#include "framework/Painting/StillImage.h"
#include "framework/Painting/Stroke.h"
#include "templates/Template40/Template40PlayTool.h"

#include "runtime/picture/Stamps.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{
constexpr double DISC_STEP = 0.7; // between two discs, as a share of their radius
}

Rect Template40MainLayer::BoundsOf(const Layers& layers)
{
    Rect all;
    for (const auto& layer : layers)
        all = all.Union(layer->RestingBounds());
    return all;
}

bool Template40MainLayer::CanHold(const Layers& layers)
{
    const Rect all = BoundsOf(layers);
    return std::min(all.width, all.height) * SCALE >= 1 &&
           std::max(all.width, all.height) * SCALE <= Picture::MAX_SIDE &&
           PictureBudget::HasRoomFor({0, 0, all.width * SCALE, all.height * SCALE});
}

Template40MainLayer::Template40MainLayer(const Layers& layers, bool optimise)
    : bounds(BoundsOf(layers))
    , canvas(PictureBudget::NewPicture(bounds.width * SCALE, bounds.height * SCALE))
    , layers(layers)
    , optimise(optimise)
{
    Init();
    click_through = true;
    for (const auto& layer : layers) {
        should_draw_into_smart = should_draw_into_smart || layer->should_draw_into_smart;
        if (!layer->should_draw_into_smart2.empty())
            should_draw_into_smart2 = layer->should_draw_into_smart2;
        if (layer->show_on_start)
            layer->DrawInto(*canvas, SceneToCanvas());
    }
    const Ref<Bitmap> view = StillImage{canvas, {bounds.x, bounds.y}}.ShowOn(*this);
    view->SetWidth(bounds.width);
    view->SetHeight(bounds.height);
}

Matrix Template40MainLayer::SceneToCanvas() const
{
    // With bounds.x at 100, a scene x of 350 becomes 250 and then pixel 200. The shift comes first
    // because it is in scene units.
    return Matrix().Translate(-bounds.x, -bounds.y).Scale(SCALE, SCALE);
}

void Template40MainLayer::SetLastBrushPos(const Template40PlayTool& tool, Point point)
{
    last[&tool] = {std::trunc(point.x), std::trunc(point.y)};
}

bool Template40MainLayer::Draw(const Template40PlayTool& tool)
{
    // An area_size of 100 gives half 40 and, for discs, step 28. Below 2.5 both are 0 for discs,
    // and the test below returns before anything is divided by step.
    const double half = std::trunc(tool.area_size * SCALE / 2);
    const double step = optimise ? Template40PlayLayer::DRAW_DIST : DISC_STEP * half;
    const Point start = last[&tool], way = tool.Area() - start;
    SetLastBrushPos(tool, tool.Area());
    if (step == 0)
        return false;

    bool has_drawn = false;
    // A way of 100 with step 28 gets stamps at 0, 28, 56 and 84. A way of length 0 gets none, so
    // nothing is divided by it. Stamps beyond MOST_STAMPS are dropped, as the mark has already
    // moved to the end.
    for (int i = 0; i < way.Length() / step && i < MOST_STAMPS; i++) {
        const Point at = start + way * (i * step / way.Length());
        if (!bounds.Intersects({at.x - half, at.y - half, 2 * half, 2 * half}))
            continue;
        has_drawn = true;
        const Point centre = SceneToCanvas().Apply(at);
        const Area square = Area::Cut(Rect{centre.x - half, centre.y - half, 2 * half, 2 * half});
        if (optimise) {
            canvas->Fill(square.ToRect(), 0);
            DrawLayersOf(tool, *canvas, SceneToCanvas(), square.ToRect());
        } else {
            DrawUnoptimisedPoint(square, tool);
        }
    }
    return has_drawn;
}

void Template40MainLayer::DrawLayersOf(const Template40PlayTool& tool, Picture& target,
                                       const Matrix& from_scene, const Rect& clip)
{
    for (const auto& layer : layers)
        if (layer->tool_relation_id == tool.layer_realation_id)
            layer->DrawInto(target, from_scene, &clip);
}

void Template40MainLayer::DrawUnoptimisedPoint(const Area& square, const Template40PlayTool& tool)
{
    const Area box = square.Intersection(Area::Cut(canvas->Bounds()));
    if (box.IsEmpty())
        return;
    // A new scratch picture is made for a whole stamp, even if this one is cut off at the edge, so
    // that the next stamps can use it too.
    if (!scratch || scratch->Width() < box.width || scratch->Height() < box.height)
        scratch =
            Make<Picture>(std::min(square.width, canvas->Width()), std::min(square.height, canvas->Height()));
    const Rect used = {0, 0, double(box.width), double(box.height)};
    scratch->Fill(used, 0);
    DrawLayersOf(tool, *scratch, SceneToCanvas().Translate(-box.x, -box.y), used);

    const double radius = square.width / 2.0;
    // The disc keeps the centre of the uncut square, so it doesn't shift at the edge of the
    // canvas.
    Stamps::Replace(*canvas, *scratch,
                    {box, square.ToRect().Centre(), radius, radius * tool.smoothness / 100});
}

} // namespace Velm::Kivoro
