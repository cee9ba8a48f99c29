#pragma once

#include "runtime/display/DisplayObject.h"
#include "runtime/picture/VectorArt.h"

namespace Runtime
{

/// Shows shared vector art, such as the shapes and icons of clips.
class ArtView : public DisplayObject
{
public:
    explicit ArtView(const Ref<VectorArt>& art);

protected:
    Rect ContentBounds() const override;
    void PaintContent(Painter& painter, const Matrix& matrix, const ColorTransform& colour) override;
    bool ContentHits(Point point) override;

private:
    Ref<VectorArt> art;
};

} // namespace Runtime
