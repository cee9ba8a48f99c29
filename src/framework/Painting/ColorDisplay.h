#pragma once

#include "core/Storage/Data.h"

#include "runtime/display/Clip.h"

namespace Velm::Kivoro
{

/// Shows the colour that the child is painting with. Its clip has a child `color_shape`, which is tinted.
class ColorDisplay : public Runtime::Clip
{
public:
    explicit ColorDisplay(const Runtime::Symbol& art)
        : Clip(art)
        , color_shape(RequiredChild("color_shape"))
    {
    }

    /// Shows white, at the left edge of the screen and `border_below` under the lower left corner of the
    /// design space.
    void Init(double border_below = 0)
    {
        constexpr double DISTANCE = 55; // of its middle, from both edges
        SetColor(0xFFFFFF);
        SetPosition(DISTANCE - Data::border_x, Data::default_height + border_below - DISTANCE);
    }
    void SetColor(uint32_t rgb) { color_shape->SetColour(Runtime::ColorTransform::Tint(rgb)); }
    /// Returns 0 before the first `SetColor`.
    uint32_t GetColor() const { return color_shape->Colour().TintColor(); }

private:
    const Runtime::Ref<DisplayObject> color_shape;
};

} // namespace Velm::Kivoro
