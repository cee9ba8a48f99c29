/*
 * Reads a tool's colour, size and painting point from its settings, and lets a touch make it the
 * one active tool. An open tool is activated at once; a locked one waits for `ToolUnlocked`, which
 * also reports the tool through the callback. Activation takes the highlight off the tool before
 * it.
 */
#include "templates/Template44/Template44PlayTool.h"

#include "framework/Locks/LockController.h"
#include "templates/Template44/SelectedLook.h"

#include "runtime/base/Numbers.h"

#include <cmath>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{
constexpr double UNIT_DIAMETER = 100; // at an `area_scale` of 1
}

void Template44PlayTool::Init(const Xml& xml)
{
    PaintingTool::Init(xml);
    draw_effect = settings->Get("draw_visual_effect");
    isMagic = settings->IsOn("magic");
    brushColor =
        Numbers::ToUnsigned(Numbers::WholeReal(settings->GetValue("color", "color", "0xFFFFFF"))) & 0xFFFFFF;
    has_tip = xml.Child("area_x") && xml.Child("area_y");
    const double scale_x = std::abs(transf->scale_x), scale_y = std::abs(transf->scale_y);
    // The diameter is divided by the sum of both scales, which halves it into a radius. With
    // `area_scale` 1 and both scales 0.5 it is 100 / 1 * 0.5 = 50.
    area_size = Numbers::ToInt(UNIT_DIAMETER * area_scale / (scale_x + scale_y)) * scale_x;
}

/// The tip keeps its distance from the tool's origin while an animation scales the tool.
std::optional<Point> Template44PlayTool::Tip() const
{
    // A current scale of 0 makes this infinite or NaN, hence the check below.
    const Point own = {area_pos.x * transf->scale_x / ScaleX(), area_pos.y * transf->scale_y / ScaleY()};
    if (!has_tip || !std::isfinite(own.x + own.y))
        return {};
    return ToStage(own);
}

void Template44PlayTool::SetTouch(const Ref<InputPoint>& point)
{
    PaintingTool::SetTouch(point);
    if (lock_controller && lock_controller->IsLocked())
        lock_controller->SetCallbacks({}, {this, &Template44PlayTool::ToolUnlocked});
    else
        ActivateTool();
}

void Template44PlayTool::ToolUnlocked(const Ref<PlayObj>&)
{
    ActivateTool();
    activate_color_callback(this);
}

void Template44PlayTool::ActivateTool()
{
    if (const auto before = activeTool.Lock())
        SelectedLook::Hide(*before, false);
    activeTool = this;
    SelectedLook::Show(*this);
}

} // namespace Velm::Kivoro
