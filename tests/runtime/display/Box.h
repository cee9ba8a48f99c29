#pragma once

#include "runtime/display/Container.h"

namespace Runtime
{

/// Something with a size and a full shape, for trees in tests.
struct Box : DisplayObject
{
    explicit Box(const Rect& rect)
        : rect(rect)
    {
    }
    Box(double width, double height)
        : rect{0, 0, width, height}
    {
    }
    Rect ContentBounds() const override { return rect; }
    bool ContentHits(Point) override { return true; }

    Rect rect;
};

} // namespace Runtime
