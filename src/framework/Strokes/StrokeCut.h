#pragma once

#include "runtime/display/Bitmap.h"
#include "runtime/display/Container.h"

#include <vector>

namespace Velm::Kivoro
{

/// Splits an object along the straight line through two points, and makes a picture of each side.
///
///     const int depth = obj_cont->IndexOf(object.Get());
///     StrokeCut cut(object, *object->first_point, *object->second_point); // takes it off the display
///     for (const StrokeCut::Side side : {StrokeCut::LEFT, StrokeCut::RIGHT})
///         if (const Ref<Bitmap> image = cut.Render(side))
///             ...
class StrokeCut
{
public:
    enum Side // as seen on the screen when moving from the entry to the exit
    {
        LEFT,
        RIGHT
    };

    /// Returns points one unit apart along `movement`. The first is `from`, and the end is left out.
    static std::vector<Runtime::Point> Samples(Runtime::Point from, Runtime::Point movement);
    static Runtime::Point Middle(Runtime::Point entry, Runtime::Point exit) { return (entry + exit) * 0.5; }

    /// Takes the object out of its parent for good. `entry` and `exit` are on the stage.
    StrokeCut(const Runtime::Ref<Runtime::DisplayObject>& object, Runtime::Point entry, Runtime::Point exit);
    /// Draws what the object shows on one side now, cropped. The result is placed where that part stood in
    /// the object's former parent, and is null if the side is empty. It may be called any number of times.
    Runtime::Ref<Runtime::Bitmap> Render(Side side);

    /// Draws an object's content, cropped to what it covers inside its masks and placed at that corner. The
    /// transparent pixels of a bitmap count as covered. Returns null if nothing is, or only far off any
    /// screen.
    static Runtime::Ref<Runtime::Bitmap> GenerateImage(Runtime::DisplayObject& object);

private:
    const Runtime::Ref<Runtime::Container> holder; // never shown; it has the former parent's coordinates
    const double reach; // what lies farther than this from the middle, along the cut, is in neither piece
    Runtime::Point middle;
    double angle = 0; // radians, from the entry to the exit
};

} // namespace Velm::Kivoro
