#pragma once

#include "data/Resources/Resource.h"
#include "framework/LockWithVideo/BtnLockedWithVideo.h"

namespace Velm::Kivoro
{

/// One swatch of the colour list: a square or a disc with its origin in the top left corner, a frame that
/// shows whether it is selected, and perhaps a lock that a video opens.
class ColorShapeBase : public Runtime::Container
{
public:
    enum // `state`
    {
        STAT_ENABLED,
        STAT_CLICKED // picked; the scene takes the colour and resets the state
    };
    static constexpr double CONST_WIDTH = 100, CONST_SPACING = 15;

    // "color_shape"
    static constexpr const char* SHAPE_SQUARE = "template_44_setting_shape_square";
    static constexpr const char* SHAPE_CIRCLE = "template_44_setting_shape_circle";

    /// What all swatches of a list have in common. Either frame may be null.
    struct Style
    {
        bool is_square = true;
        Runtime::Ref<Resource> frame_res;
        Runtime::Ref<Resource> frame_clicked_res;
    };

    ColorShapeBase(uint32_t rgb, const Style& style, bool is_locked);

    void ActivateSelection();
    void DeactivateSelection();
    void SetLocked(bool on);
    /// Returns true if the point lies in its square, whatever its shape.
    bool Contains(Runtime::Point point) const { return color_shape->HitsBox(point); }
    void Update(double dt);

    const uint32_t id; // its colour
    int state = STAT_ENABLED;
    bool locked = false;
    bool active_selection = false;
    const Runtime::Ref<BtnLockedWithVideoSimple> btn_locked_with_video;

private:
    void SetImage(const Runtime::Ref<Resource>& frame);

    const Style style;
    const Runtime::Ref<Runtime::Shape> color_shape;
    Runtime::Ref<DisplayObject> frame_obj;
};

} // namespace Velm::Kivoro
