#pragma once

#include "runtime/display/Container.h"

namespace Runtime
{

/// A solid rectangle, for building display trees in tests.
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
