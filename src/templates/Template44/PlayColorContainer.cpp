/*
 * Builds a scrolling list of colour swatches, clipped to a window, and turns a short tap into a
 * picked colour or a request for a video. The element is read first, because its size, scroll
 * direction and locks decide how the swatches, the mask and the scroll pane are set up. A pick
 * marks the swatch as clicked and records its colour.
 */
#include "templates/Template44/PlayColorContainer.h"

#include "core/Configuration/Config.h"
#include "core/Math/XorRandom.h"
#include "data/Resources/ResourceList.h"
#include "data/TemplateSettings/SettingDataList.h"
#include "framework/IAPShop/IAPList.h"

#include "runtime/base/Numbers.h"
#include "runtime/picture/Drawing.h"

#include <algorithm>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

constexpr uint32_t COLORS[] = {
    0xFFD504, 0xFF032C, 0xFA02B0, 0xB326FF, 0x2577FF,
    0x04DFFF, 0x00BF83, 0x98E302, 0xB36A26, 0x000000, // bright
    0xFFEF03, 0xFF8605, 0xFFA3ED, 0xD690FF, 0xA2C4FF,
    0xA6F4FF, 0x5DFECC, 0xD1FF83, 0xFFC281, 0x939393, // light
    0xC09F02, 0xB60138, 0xA9028D, 0x7B02CB, 0x0242EC,
    0x038BC9, 0x018973, 0x59A304, 0x782E00, 0xD9D9D9, // dark
};
const std::string COLOR_COUNT = "template_44_setting_color_count_"; // followed by the number

constexpr double SIZE = ColorShapeBase::CONST_WIDTH, SPACING = ColorShapeBase::CONST_SPACING;
constexpr double TAP_DISTANCE = 5; // a finger that travels this far picks nothing

size_t ReadColorCount(const SettingDataList& settings)
{
    const std::string keyword = settings.GetValue("color_count", "value", COLOR_COUNT + "10");
    // No other count gets through, so ArrangeColors can't read past the 30 entries of COLORS. An
    // unknown keyword gives 0, and with it an empty list.
    for (const size_t count : {10, 20, 30})
        if (keyword == COLOR_COUNT + std::to_string(count))
            return count;
    return 0;
}

} // namespace

// Building

void PlayColorContainer::InitWithXML(const Xml& element, const SettingDataList& settings)
{
    ReadElement(element);
    const size_t count = ReadColorCount(settings);
    ArrangeColors(count, {settings.GetValue("color_shape", "value", ColorShapeBase::SHAPE_SQUARE) ==
                              ColorShapeBase::SHAPE_SQUARE,
                          ResourceList::GetResource(settings.GetValue("color_frame", "value", "0")),
                          ResourceList::GetResource(settings.GetValue("color_clicked_frame", "value", "0"))});

    Drawing& drawing = mask_obj->GetDrawing();
    drawing.BeginFill(0);
    drawing.Rectangle(0, 0, cont_size.x, cont_size.y);
    drawing.EndFill();
    Add(mask_obj);
    Add(scroll_obj);
    scroll_obj->SetMask(mask_obj);

    scroll_pane->Init(scroll_obj, cont_size.x, cont_size.y, SPACING, SPACING);
    scroll_pane->Show();
    scroll_pane->ScrollToStart();
    PickRandomColor();
}

void PlayColorContainer::ReadElement(const Xml& element)
{
    const auto field = [&](const char* name, double fallback) {
        return Numbers::ToInt(Numbers::Or(Numbers::LeadingInteger(element.Child(name).Text()), fallback));
    };
    SetPosition(field("container_pos_x", 0), field("container_pos_y", 0));
    cont_size = {double(field("container_width", cont_size.x)),
                 double(field("container_height", cont_size.y))};
    scroll_type = field("container_scroll_type", SCROLL_VERTICAL);
    // Without this switch no colour is recorded as locked, so each swatch is built open.
    if (IAPList::ads_locks_enabled)
        for (const Xml& color : element.Child("locked_colors").Children("color"))
            locked_colors.push_back(Numbers::LeadingInteger(color.Text()));
}

/// A line is a column of a vertical list and a row of a horizontal one. The first lines take what is left
/// over.
void PlayColorContainer::ArrangeColors(size_t count, const ColorShapeBase::Style& style)
{
    const Ref<Resource>& frame = style.frame_res;
    const Point cell = (frame ? Point{frame->img_width, frame->img_height} * (1 / Config::global_assets_scale)
                              : Point{SIZE, SIZE}) +
                       Point{SPACING, SPACING};
    const double room = (scroll_type == SCROLL_HORIZONTAL ? cont_size.y : cont_size.x) / cell.y;
    // Without a frame a cell is 115, so a vertical list 250 wide has room for 2.17 and gets 2
    // lines. A window too narrow for one cell still gets one line, which also keeps the divisions
    // below from dividing by 0.
    const size_t lines = room >= 1 ? size_t(std::min<double>(room, std::size(COLORS))) : 1;

    // Ten colours in 3 lines make 4, 3 and 3: each line gets 10 / 3 = 3, and the first 10 % 3 = 1
    // lines get one more.
    for (size_t line = 0; line < lines; line++)
        for (size_t place = 0; place < count / lines + (line < count % lines); place++) {
            // The number of swatches made so far is the index of the next colour, so the table is
            // dealt out line by line.
            const uint32_t color = COLORS[color_shapes.size()];
            const auto swatch =
                Make<ColorShapeBase>(color, style, std::ranges::count(locked_colors, double(color)) > 0);
            if (scroll_type == SCROLL_VERTICAL)
                swatch->SetPosition(cell.x * double(line), cell.y * double(place));
            else
                swatch->SetPosition(cell.x * double(place), (SIZE + 2 * SPACING) * double(line));
            scroll_obj->Add(color_shapes.emplace_back(swatch));
        }
}

void PlayColorContainer::PickRandomColor()
{
    // Also true for an empty list. Without this return the loop below would never find an open
    // swatch and would not end.
    if (std::ranges::all_of(color_shapes, [](const auto& swatch) { return swatch->locked; }))
        return;
    size_t index;
    do
        index = size_t(XorRandom::Range(0, double(color_shapes.size() - 1)));
    while (index >= color_shapes.size() || color_shapes[index]->locked);
    Pick(*color_shapes[index]);
}

// Touches

bool PlayColorContainer::CheckTouch(const Ref<InputPoint>& touch)
{
    // Kept until Update can judge it on release, while the pane gets the same touch for scrolling.
    local_touch = touch;
    return scroll_pane->CheckTouch(touch);
}

void PlayColorContainer::Update(double dt)
{
    scroll_pane->Update(dt);
    for (const auto& swatch : color_shapes)
        swatch->Update(dt);
    // The mask is tested because swatches scrolled out of the window still have a place outside it
    // and could be hit there. The exchange clears the touch, so one release makes one tap.
    if (local_touch && local_touch->IsUp() && local_touch->distance < TAP_DISTANCE &&
        mask_obj->HitsBox(local_touch->Position()))
        Tap(std::exchange(local_touch, nullptr)->Position());
}

void PlayColorContainer::Tap(Point point)
{
    // Locked swatches come first and end the tap, so asking for a video leaves the present
    // selection and colour alone.
    for (const auto& swatch : color_shapes)
        if (swatch->locked && swatch->Contains(point)) {
            state = STATE_SHOW_VIDEO_AD;
            video_ad_color = swatch;
            return swatch->btn_locked_with_video->SetClicked();
        }
    // Goes through all swatches, so the old selection is cleared as the new one is set. A tap in a
    // gap clears the selection but leaves picked_color unchanged.
    for (const auto& swatch : color_shapes)
        swatch->Contains(point) ? Pick(*swatch) : swatch->DeactivateSelection();
}

void PlayColorContainer::Pick(ColorShapeBase& swatch)
{
    // The random first pick comes through here too, so it is reported in the same way as a tap.
    swatch.ActivateSelection();
    swatch.state = ColorShapeBase::STAT_CLICKED;
    picked_color = swatch.id;
}

} // namespace Velm::Kivoro
