#pragma once

#include "runtime/picture/Area.h"

#include <vector>

namespace Runtime
{

/// Finds room for many small areas on a large one and takes it back: they stand side by side on shelves, each
/// shelf about as high as what stands on it.
class Shelves
{
public:
    Shelves(int width, int height);

    /// An empty area when there is no room left.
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
        std::vector<Gap> gaps; // from left to right, never side by side
    };

    bool IsEmpty(const Shelf& shelf) const;
    Shelf* FindShelf(int width, int height);

    int width;
    std::vector<Shelf> shelves; // from top to bottom, no two empty ones side by side
};

} // namespace Runtime
