#pragma once

#include "runtime/display/DisplayObject.h"
#include "runtime/picture/Picture.h"

namespace Runtime
{

/// Shows a picture, its top-left corner at the object's origin. A bitmap without a picture, or with a freed
/// one, draws nothing and has no size.
class Bitmap : public DisplayObject
{
public:
    explicit Bitmap(const Ref<Picture>& picture = nullptr, bool smooth = true);

    const Ref<Picture>& GetPicture() const { return picture; }
    void SetPicture(const Ref<Picture>& value);
    void SetSmooth(bool value);

protected:
    Rect ContentBounds() const override;
    void PaintContent(Painter& painter, const Matrix& matrix, const ColorTransform& colour) override;
    bool ContentHits(Point point) override;

private:
    Ref<Picture> picture;
    bool smooth = true;
};

} // namespace Runtime
