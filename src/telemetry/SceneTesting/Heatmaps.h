#pragma once

#include "core/Input/InputPoint.h"
#include "telemetry/SceneTesting/PreviewView.h"
#include "telemetry/SceneTesting/TouchRecord.h"

#include "runtime/display/Bitmap.h"

namespace Velm::Kivoro::SceneTesting
{

using MovementPoints = TouchRecord;      // a record for which `IsMovement` is true
using TouchesHeatmapPoint = TouchRecord; // a record for which `IsTap` is true

/// A still picture of recorded touches: a grid of square cells over the scene's background, one pixel each.
class Heatmap : public PreviewView
{
public:
    int pixel_scale = 0; // the side of a cell, in design units
    Runtime::Ref<Runtime::Picture> grid;

protected:
    explicit Heatmap(int bg_width);

    struct Cell
    {
        int column, row;
    };

    /// Puts an empty grid with cells of that size on top, in place of the one before.
    void NewGrid(int cell_size, bool smooth);
    Cell CellAt(Runtime::Point position) const; // it may lie outside the grid

    int map_width;
    int offset; // the x of the map's left edge in the scene

private:
    Runtime::Ref<Runtime::Bitmap> bitmap;
};

/// Marks where movements began (blue) and ended (red), and draws their paths: blue for those that went left,
/// red for all others.
class MovementsHeatmap : public Heatmap
{
public:
    /// If there are more, a random range of this many is drawn.
    static constexpr int HOW_MANY_MOVEMENTS_SHOW = 75;

    MovementsHeatmap(std::string_view data, int bg_width);

    void Update(double) override {}

    std::vector<MovementPoints> movements; // all of them, drawn or not

private:
    void MarkEnds(size_t first, size_t end);
    void DrawPaths(size_t first, size_t end);
};

/// Colours each cell by how many taps it got: red for the busiest, then yellow, green and blue.
class TouchesHeatmap : public Heatmap
{
public:
    static constexpr uint32_t ALPHA_RED = 245;
    static constexpr uint32_t ALPHA_YELLOW = 220;
    static constexpr uint32_t ALPHA_GREEN = 190;
    static constexpr uint32_t ALPHA_BLUE = 150;

    TouchesHeatmap(std::string_view data, int bg_width);

    /// Builds the grid again when the panel asks for another cell size.
    void Update(double dt) override;
    /// Shows the count of the touched cell on the panel, and returns true. A touch on an empty cell, or near
    /// the touch before, shows the greatest count again and is left to the scene.
    bool CheckTouch(const Runtime::Ref<InputPoint>& touch);

    int touches_count = 0;
    double max_value = 0; // the greatest count of a cell
    int map_x = 0;        // how far the scene has scrolled

private:
    void Build();
    uint32_t ColourOf(double count) const;
    int CountOf(uint32_t argb) const;
    void ShowMaximum() const;

    std::vector<TouchesHeatmapPoint> taps;
    Runtime::Point last_touch;
};

} // namespace Velm::Kivoro::SceneTesting
