#pragma once

#include "hub/Resources/MapPicture.h"

#include "runtime/display/DisplayObject.h"

namespace Velm::Bumbleglen
{

/// Shows a picture of the world map. Without a picture it has no size.
class PictureView : public Runtime::DisplayObject
{
public:
    // Anchor points, as fractions of the picture's size
    static constexpr Runtime::Point TOP = {0.5, 0};
    static constexpr Runtime::Point MIDDLE = {0.5, 0.5};
    static constexpr Runtime::Point FOOT = {0.5, 1};

    /// Shows the picture with its anchor `point` at `at`, by default at half the size of its file.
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
