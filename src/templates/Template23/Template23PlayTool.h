#pragma once

#include "framework/Painting/PaintingTool.h"

#include <cmath>

namespace Velm::Kivoro
{

/// The tool that rubs layers away. Its `area_size` is the radius of its brush on the screen.
class Template23PlayTool : public PaintingTool
{
public:
    static constexpr double UNIT_RADIUS = 50; // at an `area_scale` of 1

    using PaintingTool::PaintingTool;

    void Init(const Runtime::Xml& xml = {}) override
    {
        PaintingTool::Init(xml);
        area_size = std::abs(std::trunc(UNIT_RADIUS * area_scale));
        interactive_effect = settings->Get("erase_visual_effect");
    }
};

} // namespace Velm::Kivoro
