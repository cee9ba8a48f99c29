#pragma once

#include "framework/Object/PlayObj.h"
#include "framework/Painting/StillImage.h"

namespace Velm::Kivoro
{

/// A picture from which the child takes the colour under the finger.
class Template43PlayPalette : public PlayObj
{
public:
    void Init(const Runtime::Xml& xml = {}) override
    {
        PlayObj::Init(xml);
        pixels = StillImage::Of(*this, "Template43PlayPalette.Init: ");
    }

    /// Returns the colour under a point of the screen. Black and transparent parts give 0.
    uint32_t GetPixel(Runtime::Point point) const { return pixels.ColorAt(*this, point); }

private:
    StillImage pixels;
};

} // namespace Velm::Kivoro
