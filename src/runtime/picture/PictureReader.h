#pragma once

#include "runtime/picture/Area.h"

#include <cstdint>
#include <memory>
#include <vector>

namespace Runtime
{

class Picture;

/// Reads a picture as it lies under the pixels of a target: turned, scaled and filtered as `Painter` tells.
class PictureReader
{
public:
    /// Only `part` of the picture will be read; that saves work.
    PictureReader(const Picture& picture, const Rect& part, bool smooth);

    /// From target coordinates to the picture's pixels.
    void SetMatrix(const Matrix& to_picture);

    /// Straight or premultiplied pixels, as the matrix had it.
    bool IsPremultiplied() const { return premultiplied; }
    /// `count` pixels of the target's row `y`, from column `x` on. They are written to `buffer`, which has
    /// room for a multiple of four, or stand in the picture itself.
    const uint32_t* Read(int x, int y, int count, uint32_t* buffer) const;

private:
    /// Premultiplied pixels of a picture or a halved copy, with a border that repeats the outermost ones.
    struct Level
    {
        Area area; // of the whole level's pixels, without the border
        int stride = 0;
        std::unique_ptr<uint32_t[]> pixels;

        uint32_t* Row(int index) const { return pixels.get() + size_t(index + 1) * stride + 1; }
    };
    const Level& GetLevel(int index);
    void FillLevel(Level& level, int index) const;
    std::vector<uint32_t> Halved(const Area& area, int times) const;
    void ReadNearest(int x, int y, int count, uint32_t* buffer) const;
    void ReadSmooth(int x, int y, int count, uint32_t* buffer) const;

    const Picture& picture;
    Area used;
    bool smooth;
    std::vector<Level> levels;

    Matrix to_picture;
    bool premultiplied = false;
    bool direct = false; // pixel for pixel
    const Level* level = nullptr;
    double level_scale = 1;
};

} // namespace Runtime
