#pragma once

#include "runtime/picture/Area.h"
#include "runtime/picture/Painter.h"

#include <cstdint>
#include <vector>

namespace Runtime
{

class PictureReader;

/// Draws into a picture. Where nothing is drawn the picture's pixels stay as they are.
class PicturePainter : public Painter
{
public:
    /// Draws only inside `clip`. If `smooth` is false, no picture is filtered.
    PicturePainter(Picture& target, const Area& clip, bool smooth = true);
    ~PicturePainter() override;

    void DrawPicture(Picture& picture, const Rect& part, const Matrix& matrix, const ColorTransform& colour,
                     bool smooth) override;
    void DrawMesh(Picture& picture, const MeshPoint* points, int point_count, const uint16_t* indices,
                  int index_count, const Matrix& matrix, const ColorTransform& colour) override;
    void DrawArt(VectorArt& art, const Matrix& matrix, const ColorTransform& colour) override;

    void PushMask(DisplayObject& mask, const Matrix& matrix) override;
    void PopMask() override;
    bool DrawsCoverage() const override { return draws_coverage; }

private:
    /// The coverage of each pixel, 0 to 255. Nothing outside `area` is covered.
    struct Mask
    {
        Area area;
        std::vector<uint8_t> shares;

        const uint8_t* At(int x, int y) const
        {
            return &shares[size_t(y - area.y) * area.width + (x - area.x)];
        }
    };
    class Look;

    /// If `whole` is set, the rectangle is filled with white instead of the picture.
    void Draw(Picture& picture, const Rect& part, const Matrix& matrix, const Look& look, bool smooth,
              bool whole);
    /// Fills a convex polygon with the pixels from `reader`, or with white if it is null.
    void FillPolygon(const Point* corners, int count, const PictureReader* reader, const Look& look);
    void FillRow(uint32_t* to, int x, int y, int count, const PictureReader* reader, const Look& look);

    Picture& target;
    Area clip;
    bool smooth;
    bool draws_coverage = false;
    std::vector<Mask> masks;
};

} // namespace Runtime
