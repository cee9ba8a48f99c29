/*
 * Turns the place of a knob on its track into the brush's diameter. SetTouch notes the distance
 * between the finger and a knob it hits; Update needs that offset to move the knob along with the
 * finger, and then resizes disc and ring to match. The owner passes the colour in and reads the
 * radius after Update.
 */
#include "templates/Template44/PlayColorSlider.h"

#include <algorithm>
#include <cmath>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

const ClipClass<PlayColorSlider> SLIDER("Velm.Kivoro.Template44.PlayColorSlider");
const ClipClass<SliderObj> KNOB("Velm.Kivoro.Template44.SliderObj");

void Resize(DisplayObject& disc, double diameter)
{
    disc.SetWidth(diameter);
    disc.SetHeight(diameter);
}

} // namespace

SliderObj::SliderObj(const Symbol& art)
    : Clip(art)
    , magic_color(RequiredChild("magic_color"))
    , picked_color(RequiredChild("picked_color"))
{
    magic_color->SetVisible(false);
}

void SliderObj::SetDiameter(double diameter)
{
    Resize(*magic_color, diameter);
    Resize(*picked_color, diameter);
}

// The ring's proportion is measured on the untouched art, before the first Update resizes both
// parts.
PlayColorSlider::PlayColorSlider(const Symbol& art)
    : PlayObj(art)
    , slider_obj(RequiredChild<SliderObj>("slider_obj"))
    , slider_outline(RequiredChild("slider_outline"))
    , outline_ratio(slider_outline->Width() / slider_obj->picked_color->Width())
    , brush_diameter(slider_obj->picked_color->Width())
{
}

void PlayColorSlider::SetObjColor(uint32_t rgb)
{
    assigned_color = rgb;
    slider_obj->picked_color->SetColour(ColorTransform::Tint(rgb));
}

void PlayColorSlider::SetTouch(const Ref<InputPoint>& point)
{
    PlayObj::SetTouch(point);
    if (slider_obj->HitsBox(point->Position()))
        touch_diff = slider_obj->X() - FromStage(*point).x;
}

void PlayColorSlider::Update(double dt)
{
    PlayObj::Update(dt);
    if (!touch)
        return;
    if (touch_diff) {
        slider_obj->SetX(std::clamp(FromStage(*touch).x + *touch_diff, SLIDER_MIN, SLIDER_MAX));
        slider_outline->SetX(slider_obj->X());
    }
    // The root runs evenly from 5 to 10 and is then squared: the knob at 0 gives 25, at 100 it
    // gives 7.5 * 7.5 = 56.25, and at 200 it gives 100.
    const double root = std::lerp(SLIDER_CONVERTED_MIN, SLIDER_CONVERTED_MAX, slider_obj->X() / SLIDER_MAX);
    brush_diameter = root * root;
    slider_obj->SetDiameter(brush_diameter);
    Resize(*slider_outline, brush_diameter * outline_ratio);
}

} // namespace Velm::Kivoro
