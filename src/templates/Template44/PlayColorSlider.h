#pragma once

#include "framework/Object/PlayObj.h"

namespace Velm::Kivoro
{

/// The knob of the slider: a disc as large as the brush and in its colour.
class SliderObj : public Runtime::Clip
{
public:
    explicit SliderObj(const Runtime::Symbol& art);

    void SetDiameter(double diameter);

    const Runtime::Ref<DisplayObject> magic_color; // covers the disc while the brush is magic
    const Runtime::Ref<DisplayObject> picked_color;
};

/// Sets the size of the brush, and shows its colour.
class PlayColorSlider : public PlayObj
{
public:
    static constexpr double SLIDER_MIN = 0, SLIDER_MAX = 200; // the knob's way
    /// The brush's diameter is the square of a value between these.
    static constexpr double SLIDER_CONVERTED_MIN = 5, SLIDER_CONVERTED_MAX = 10;

    explicit PlayColorSlider(const Runtime::Symbol& art);

    void SetObjColor(uint32_t rgb);
    void SetColorType(bool is_magic) { slider_obj->magic_color->SetVisible(is_magic); }
    double BrushRadius() const { return brush_diameter / 2; }

    void SetTouch(const Runtime::Ref<InputPoint>& touch) override;
    void Update(double dt) override;

    const Runtime::Ref<SliderObj> slider_obj;
    uint32_t assigned_color = 0;

private:
    const Runtime::Ref<DisplayObject> slider_outline;
    const double outline_ratio; // the ring's width over the disc's
    double brush_diameter;
    std::optional<double> touch_diff; // from the finger to the knob, when that was last grabbed
};

} // namespace Velm::Kivoro
