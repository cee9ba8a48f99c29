/*
 * Draws one swatch and keeps its frame in step with the selection. Selecting an open swatch swaps
 * in the clicked frame and deselecting brings back the plain one, while a locked swatch keeps the
 * plain frame even when it is marked as selected.
 */
#include "templates/Template44/ColorShapeBase.h"

#include "core/Configuration/Config.h"
#include "framework/IAPShop/IAPList.h"

#include "runtime/picture/Drawing.h"

namespace Velm::Kivoro
{

using namespace Runtime;

ColorShapeBase::ColorShapeBase(uint32_t rgb, const Style& style, bool is_locked)
    : id(rgb)
    , btn_locked_with_video(Make<BtnLockedWithVideoSimple>())
    , style(style)
    , color_shape(Make<Shape>())
{
    constexpr double RADIUS = CONST_WIDTH / 2;
    Drawing& drawing = color_shape->GetDrawing();
    drawing.BeginFill(rgb);
    if (style.is_square)
        drawing.Rectangle(0, 0, CONST_WIDTH, CONST_WIDTH);
    else
        drawing.Circle(RADIUS, RADIUS, RADIUS);
    drawing.EndFill();
    Add(color_shape);

    btn_locked_with_video->Init(std::to_string(rgb));
    btn_locked_with_video->SetPosition(Point{RADIUS, RADIUS} - btn_locked_with_video->Bounds().Centre());
    Add(btn_locked_with_video);
    // A lock that is asked for takes effect only while ads are enabled; otherwise the swatch
    // starts open.
    SetLocked(is_locked && IAPList::ads_enabled);
    SetImage(style.frame_res);
}

void ColorShapeBase::SetImage(const Ref<Resource>& frame)
{
    if (frame_obj)
        frame_obj->RemoveFromParent();
    frame_obj = frame ? frame->GetBitmap() : nullptr;
    if (!frame_obj)
        return;
    frame_obj->SetScale(1 / Config::global_assets_scale);
    // Shifts the frame by 7.5 up and left, so a frame of 115 units surrounds the swatch of 100
    // evenly.
    frame_obj->SetPosition(-CONST_SPACING / 2, -CONST_SPACING / 2);
    // Index 1 is above the shape and below the lock button, so a new frame never covers the lock.
    AddAt(frame_obj, 1);
}

void ColorShapeBase::ActivateSelection()
{
    active_selection = true;
    if (!locked)
        SetImage(style.frame_clicked_res);
}

void ColorShapeBase::DeactivateSelection()
{
    if (std::exchange(active_selection, false))
        SetImage(style.frame_res);
}

void ColorShapeBase::SetLocked(bool on)
{
    locked = on;
    btn_locked_with_video->SetVisible(on);
}

void ColorShapeBase::Update(double dt)
{
    if (locked)
        btn_locked_with_video->Update(dt);
}

} // namespace Velm::Kivoro
