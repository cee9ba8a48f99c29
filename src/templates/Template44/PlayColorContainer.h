#pragma once

#include "core/UI/ScrollPane.h"
#include "templates/Template44/ColorShapeBase.h"

#include "runtime/data/Xml.h"

namespace Velm::Kivoro
{

class SettingDataList;

/// A scrolling grid of 10, 20 or 30 colours. A tap picks one; the scene reads `picked_color` in every frame.
class PlayColorContainer : public Runtime::Container
{
public:
    enum // `state`
    {
        STATE_ENABLED,
        STATE_SHOW_VIDEO_AD // `video_ad_color` was tapped; the scene answers and resets the state
    };
    enum // `scroll_type`; it decides the layout, and the list scrolls wherever that doesn't fit
    {
        SCROLL_VERTICAL,
        SCROLL_HORIZONTAL
    };

    /// Builds the list from the `color_container` element and the scene's settings, and picks a first colour
    /// with the seeded random generator.
    void InitWithXML(const Runtime::Xml& element, const SettingDataList& settings);
    /// Call it for every new touch. Returns true if the list scrolls with it.
    bool CheckTouch(const Runtime::Ref<InputPoint>& touch);
    void Update(double dt);

    int state = STATE_ENABLED;
    int scroll_type = SCROLL_VERTICAL;
    Runtime::Point cont_size = {150, 450}; // of what is visible
    uint32_t picked_color = 0;
    std::vector<Runtime::Ref<ColorShapeBase>> color_shapes;
    Runtime::Ref<ColorShapeBase> video_ad_color; // the locked swatch that was tapped last
    const Runtime::Ref<ScrollPane> scroll_pane = Runtime::Make<ScrollPane>();

private:
    void ReadElement(const Runtime::Xml& element);
    void ArrangeColors(size_t count, const ColorShapeBase::Style& style);
    void PickRandomColor();
    void Pick(ColorShapeBase& swatch);
    void Tap(Runtime::Point point);

    const Runtime::Ref<Container> scroll_obj = Runtime::Make<Container>();
    const Runtime::Ref<Runtime::Shape> mask_obj = Runtime::Make<Runtime::Shape>();
    std::vector<double> locked_colors;
    Runtime::Ref<InputPoint> local_touch; // the newest touch
};

} // namespace Velm::Kivoro
