#pragma once

#include "runtime/picture/Area.h"

#include <vector>

namespace Runtime
{

/// Allocates and frees small rectangles within a large one. They are packed side by side in rows (shelves),
/// each about as high as the rectangles in it.
class Shelves
{
public:
    Shelves(int width, int height);

    /// Returns an empty area if there is no room left.
    Area Take(int width, int height);
    void Give(const Area& area);
    bool IsEmpty() const;

private:
    struct Gap
    {
        int x, width;
    };
    struct Shelf
    {
        int y, height;
        std::vector<Gap> gaps; // from left to right, never adjacent
    };

    bool IsEmpty(const Shelf& shelf) const;
    Shelf* FindShelf(int width, int height);

    int width;
    std::vector<Shelf> shelves; // from top to bottom; two empty ones are never adjacent
};

} // namespace Runtime
