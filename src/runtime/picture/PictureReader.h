#pragma once

#include "runtime/picture/Area.h"

#include <cstdint>
#include <memory>
#include <vector>

namespace Runtime
{

class Picture;

/// Returns the premultiplied pixels of an area of the picture's copy that has been halved `times` times.
/// Clears `opaque` unless all of them are opaque.
std::vector<uint32_t> ReadHalved(const Picture& picture, const Area& area, int times, bool& opaque);

/// Samples a picture for the pixels of a target: rotated, scaled and filtered by the rules in `Painter`.
class PictureReader
{
public:
    /// Only `part` of the picture will be read; that saves work.
    PictureReader(const Picture& picture, const Rect& part, bool smooth);

    /// Sets the transform from target coordinates to the picture's pixels.
    void SetMatrix(const Matrix& to_picture);

    /// Whether `Read` returns premultiplied or straight pixels. This depends on the matrix.
    bool IsPremultiplied() const { return premultiplied; }
    /// Returns `count` pixels for the target's row `y`, starting at column `x`. The result points either into
    /// the picture or to `buffer`, whose size must be `count` rounded up to a multiple of four.
    const uint32_t* Read(int x, int y, int count, uint32_t* buffer) const;

private:
    /// Premultiplied pixels of a picture or a halved copy, with a border that repeats the outermost ones.
    struct Level
    {
        Area area; // in the pixels of the whole level, without the border
        int stride = 0;
        std::unique_ptr<uint32_t[]> pixels;

        uint32_t* Row(int index) const { return pixels.get() + size_t(index + 1) * stride + 1; }
    };
    const Level& GetLevel(int index);
    void FillLevel(Level& level, int index) const;
    void ReadNearest(int x, int y, int count, uint32_t* buffer) const;
    void ReadSmooth(int x, int y, int count, uint32_t* buffer) const;

    const Picture& picture;
    Area used;
    bool smooth;
    std::vector<Level> levels;

    Matrix to_picture;
    bool premultiplied = false;
    bool direct = false; // pixels map one to one, so no sampling is needed
    const Level* level = nullptr;
    double level_scale = 1;
};

} // namespace Runtime
