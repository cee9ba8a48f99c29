/*
 * Parses recorded touches, keeps either the movements or the taps, and draws them into a grid with
 * one pixel per cell, which a scaled bitmap enlarges. The base class fixes the width and offset of
 * the map, and NewGrid has to run before CellAt because it sets the cell size. The pixels double
 * as counters: both maps first count visits in them and then overwrite the counts with colours.
 * The tap map shares its cell size and its info text with PreviewControl.
 */
#include "telemetry/SceneTesting/Heatmaps.h"

#include "core/Storage/Data.h"
#include "telemetry/SceneTesting/PreviewControl.h"
#include "telemetry/SceneTesting/TestPoint.h"

#include "runtime/base/Numbers.h"
#include "runtime/base/Random.h"
#include "runtime/picture/Drawing.h"

#include <algorithm>
#include <cmath>

namespace Velm::Kivoro::SceneTesting
{

using namespace Runtime;

namespace
{

constexpr int WIDEST_BACKGROUND = 100'000;
constexpr int MOVEMENT_CELL = 5;
constexpr double PATH_OPACITY = 0.5;
constexpr double SAME_PLACE = 25; // a touch this near to the one before reaches the scene

constexpr uint32_t OPAQUE = 0xFF000000;
// The bit positions of the channels in a 32-bit ARGB pixel.
constexpr int RED_SHIFT = 16, GREEN_SHIFT = 8, BLUE_SHIFT = 0, ALPHA_SHIFT = 24;

// Where the tap map's bands begin, in fifths of the greatest count
constexpr double RED_BAND = 3, YELLOW_BAND = 2, GREEN_BAND = 1;

uint32_t Channel(uint32_t argb, int shift)
{
    return argb >> shift & 255;
}

// Fractions are cut off. Each channel must lie within 0 to 255, or its bits spill into the next
// one.
uint32_t Argb(uint32_t alpha, double red, double green, double blue)
{
    return alpha << ALPHA_SHIFT | uint32_t(red) << RED_SHIFT | uint32_t(green) << GREEN_SHIFT |
           uint32_t(blue);
}

std::vector<TouchRecord> ReadWhere(std::string_view data, bool (TouchRecord::*is_wanted)() const)
{
    std::vector<TouchRecord> records = TouchRecord::ReadAll(data);
    std::erase_if(records, [&](const TouchRecord& record) { return !(record.*is_wanted)(); });
    return records;
}

} // namespace

Heatmap::Heatmap(int bg_width)
{
    const int width = std::clamp(bg_width, Data::default_width, WIDEST_BACKGROUND);
    // The map is wider than the background by half of the excess over the default width, and is
    // centred on the default width. If that were 800, a background of 1000 would give a map of
    // 1100 and an offset of -150.
    map_width = width + (width - Data::default_width) / 2;
    SetX(-(map_width - Data::default_width) / 2.0);
    offset = Numbers::ToInt(X());
}

void Heatmap::NewGrid(int cell_size, bool smooth)
{
    if (bitmap)
        Remove(bitmap);
    pixel_scale = cell_size;
    // The division drops a partial cell at the edge, and the width is capped at the largest side
    // of a picture.
    grid =
        Make<Picture>(std::min(map_width / cell_size, Picture::MAX_SIDE), Data::default_height / cell_size);
    Add(bitmap = Make<Bitmap>(grid, smooth));
    bitmap->SetScale(cell_size);
}

Heatmap::Cell Heatmap::CellAt(Point position) const
{
    // Subtracting the offset makes the map's left edge column 0: with an offset of -150 and cells
    // of 5, x = 0 falls in column 30.
    return {Numbers::ToInt((position.x - offset) / pixel_scale), Numbers::ToInt(position.y / pixel_scale)};
}

// Movements

MovementsHeatmap::MovementsHeatmap(std::string_view data, int bg_width)
    : Heatmap(bg_width)
    , movements(ReadWhere(data, &TouchRecord::IsMovement))
{
    size_t first = 0, end = movements.size();
    if (end > HOW_MANY_MOVEMENTS_SHOW) {
        // At least 76 movements exist here, so the unsigned subtraction can't wrap. For exactly 76
        // the factor is 0 and the range starts at the first.
        first = size_t(Random::Next() * double(end - HOW_MANY_MOVEMENTS_SHOW - 1));
        end = first + HOW_MANY_MOVEMENTS_SHOW;
    }
    NewGrid(MOVEMENT_CELL, false);
    MarkEnds(first, end);
    DrawPaths(first, end);
}

/// A cell turns darker with each visit. The first pass counts the visits in the cells' alpha, to find the
/// size of one step.
void MovementsHeatmap::MarkEnds(size_t first, size_t end)
{
    // Starts and ends share one counter per cell. At most 75 movements are marked, so a count
    // can't pass 150 and fits in the 8 bits of the alpha.
    const auto count = [&](const TestPointData& sample, double& greatest) {
        const Cell cell = CellAt(sample.Position());
        const uint32_t visits = Channel(grid->Pixel(cell.column, cell.row), ALPHA_SHIFT) + 1;
        grid->SetPixel(cell.column, cell.row, Argb(visits, 255, 0, 0));
        greatest = std::max(greatest, double(visits));
    };
    const auto darken = [&](const TestPointData& sample, int shift, double greatest) {
        const Cell cell = CellAt(sample.Position());
        const double step = 255 / greatest, before = Channel(grid->Pixel(cell.column, cell.row), shift);
        // A channel of 0 means no mark yet and gets the full 255. With a greatest count of 3 the
        // step is 85, so repeated starts in a cell give 255, 170 and 85. The comparison with step
        // + 1 stops a channel from falling to 0, which would read as unmarked and jump back to
        // 255.
        const double after = before == 0 ? 255 : before > step + 1 ? before - step : before;
        // Writes the whole pixel, which also removes the count from the alpha and the other
        // colour: in a cell with both starts and ends the last mark wins.
        grid->SetPixel(cell.column, cell.row, OPAQUE | uint32_t(after) << shift);
    };

    double greatest_blue = 0, greatest_red = 0;
    for (size_t i = first; i < end; i++) {
        count(movements[i].points.front(), greatest_blue);
        count(movements[i].points.back(), greatest_red);
    }
    for (size_t i = first; i < end; i++) {
        darken(movements[i].points.front(), BLUE_SHIFT, greatest_blue);
        darken(movements[i].points.back(), RED_SHIFT, greatest_red);
    }
}

void MovementsHeatmap::DrawPaths(size_t first, size_t end)
{
    Drawing& drawing = GetDrawing(); // it lies beneath the grid
    for (size_t i = first; i < end; i++) {
        const std::vector<TestPointData>& path = movements[i].points;
        const bool goes_left = path.front().x > path.back().x;
        drawing.LineStyle(TestPoint::point_size / 2, goes_left ? TestPoint::COLOR_BLUE : TestPoint::COLOR_RED,
                          PATH_OPACITY);
        // The map itself is placed at the offset, so scene positions are shifted back by it to
        // line up with the grid.
        drawing.MoveTo(path.front().x - offset, path.front().y);
        for (size_t sample = 1; sample < path.size(); sample++)
            drawing.LineTo(path[sample].x - offset, path[sample].y);
    }
}

// Taps

TouchesHeatmap::TouchesHeatmap(std::string_view data, int bg_width)
    : Heatmap(bg_width)
    , taps(ReadWhere(data, &TouchRecord::IsTap))
{
    touches_count = int(taps.size());
    Build();
}

void TouchesHeatmap::Update(double)
{
    // Rebuilding is costly, as it goes through all taps and pixels, so it happens only after the
    // size has changed.
    if (state == STAT_SHOWING && pixel_scale != PreviewControl::pixel_scale)
        Build();
}

/// Each pixel first holds its cell's count, then the colour for that count.
void TouchesHeatmap::Build()
{
    NewGrid(PreviewControl::pixel_scale, true);
    max_value = 0;
    for (const TouchesHeatmapPoint& tap : taps) {
        // A tap counts once, at its first point.
        const Cell cell = CellAt(tap.points.front().Position());
        const uint32_t count = grid->Pixel(cell.column, cell.row) + 1;
        grid->SetPixel(cell.column, cell.row, count);
        max_value = std::max(max_value, double(count));
    }
    uint32_t* pixels = grid->Change(grid->Bounds());
    // Runs after the counting loop because the colours depend on the final maximum. Zero stays
    // fully transparent, and the check also keeps ColourOf from dividing by a maximum of 0 when
    // there are no taps.
    std::transform(pixels, pixels + grid->Width() * grid->Height(), pixels,
                   [&](uint32_t count) { return count == 0 ? 0 : ColourOf(count); });
    ShowMaximum();
}

uint32_t TouchesHeatmap::ColourOf(double count) const
{
    // With a maximum of 10 the bands begin at 6, 4 and 2. A count of 10 is pure red, 6 has a green
    // channel of 102, and 5 is in the yellow band with a red channel of 212.
    const double red = RED_BAND * max_value / 5, yellow = YELLOW_BAND * max_value / 5,
                 green = GREEN_BAND * max_value / 5;
    if (count >= red)
        return Argb(ALPHA_RED, 255, 255 - count * 255 / max_value, 0);
    if (count >= yellow)
        return Argb(ALPHA_YELLOW, count * 255 / red, 255, 0);
    if (count >= green)
        return Argb(ALPHA_GREEN, 0, 255, 255 - count * 255 / yellow);
    return Argb(ALPHA_BLUE, 0, count * 255 / green, 255);
}

/// The inverse of `ColourOf`.
int TouchesHeatmap::CountOf(uint32_t argb) const
{
    const auto share = [&](int shift) { return Channel(argb, shift) / 255.0; };
    const auto count = [&](double fifths) { return int(std::lround(fifths * max_value / 5)); };
    // The alpha tells which band's formula to invert, so the four alphas must differ from each
    // other and from 0. With a maximum of 10, a green channel of 102 in the red band gives (1 -
    // 0.4) * 5 = 3 fifths, which is 6 taps.
    switch (Channel(argb, ALPHA_SHIFT)) {
    case ALPHA_RED:
        return count((1 - share(GREEN_SHIFT)) * 5);
    case ALPHA_YELLOW:
        return count(share(RED_SHIFT) * RED_BAND);
    case ALPHA_GREEN:
        return count((1 - share(BLUE_SHIFT)) * YELLOW_BAND);
    case ALPHA_BLUE:
        return count(share(GREEN_SHIFT) * GREEN_BAND);
    default:
        return 0;
    }
}

bool TouchesHeatmap::CheckTouch(const Ref<InputPoint>& touch)
{
    const Cell cell = CellAt({touch->x - map_x, touch->y});
    const int count = CountOf(grid->Pixel(cell.column, cell.row));
    // The last position is replaced on every call, also when the cell is empty, so the distance is
    // measured from the touch just before. A move of (20, 10) counts as the same place; (30, 0)
    // doesn't.
    const Point moved = touch->Position() - std::exchange(last_touch, touch->Position());
    if (count == 0 || (std::abs(moved.x) <= SAME_PLACE && std::abs(moved.y) <= SAME_PLACE)) {
        ShowMaximum();
        return false;
    }
    PreviewControl::info = "Touches count: " + Numbers::ToText(count);
    return true;
}

void TouchesHeatmap::ShowMaximum() const
{
    PreviewControl::info = "Max touches: " + Numbers::ToText(max_value);
}

} // namespace Velm::Kivoro::SceneTesting
