#pragma once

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

    void SetColor(uint32_t rgb) { color_shape->SetColour(Runtime::ColorTransform::Tint(rgb)); }
    /// Returns 0 before the first `SetColor`.
    uint32_t GetColor() const { return color_shape->Colour().TintColor(); }

private:
    const Runtime::Ref<DisplayObject> color_shape;
};

} // namespace Velm::Kivoro
