#pragma once

#include "hub/Resources/MapPicture.h"

#include "runtime/display/DisplayObject.h"

namespace Velm::Bumbleglen
{

/// Shows a picture of the world map. Without one it has no size.
class PictureView : public Runtime::DisplayObject
{
public:
    // Points of a picture, as shares of its size
    static constexpr Runtime::Point TOP = {0.5, 0};
    static constexpr Runtime::Point MIDDLE = {0.5, 0.5};
    static constexpr Runtime::Point FOOT = {0.5, 1};

    /// With one of its points at a place; as a rule at half the size of its file.
    void Show(const Runtime::Ref<MapPicture>& picture, Runtime::Point point, Runtime::Point at = {},
              double scale = 0.5);

protected:
    Runtime::Rect ContentBounds() const override { return area; }
    void PaintContent(Runtime::Painter& painter, const Runtime::Matrix& matrix,
                      const Runtime::ColorTransform& colour) override;

private:
    Runtime::Ref<MapPicture> picture;
    Runtime::Rect area;
};

} // namespace Velm::Bumbleglen
