/*
 * Measures the display tree while many of its objects move, beside Cairo computing matrices for
 * the same movements. The tree is built once: panels on a stage, tiles in the panels. Each
 * iteration then advances the time by a sixtieth of a second, moves 300 tiles, passes the pointer
 * over the stage and asks for its width, so that work put off until someone asks is counted too.
 */
#include "runtime/display/Stage.h"

#include <benchmark/benchmark.h>
#include <cairo.h>
#include <cmath>

using namespace Runtime;

namespace
{

constexpr int PANELS = 40;
constexpr int OBJECTS_IN_PANEL = 50;
constexpr int MOVING = 300;

struct Tile : DisplayObject
{
    Rect ContentBounds() const override { return {-20, -20, 40, 40}; }
    bool ContentHits(Point) override { return true; }
};

/// What 300 animated objects among 2,000 cost a beat: place, turn, size and alpha, the size of what holds
/// them, and the pointer that passes over them.
void AnimatedStage(benchmark::State& state)
{
    const auto stage = Make<Stage>();
    std::vector<Ref<DisplayObject>> tiles;
    for (int i = 0; i < PANELS; i++) {
        const auto panel = Make<Container>();
        // Eight panels to a row: panel 39 stands in column 7 and row 4, at 896, 600.
        panel->SetPosition(i % 8 * 128, i / 8 * 150);
        stage->Add(panel);
        for (int j = 0; j < OBJECTS_IN_PANEL; j++) {
            tiles.push_back(Make<Tile>());
            panel->Add(tiles.back());
        }
    }
    double time = 0;
    for (auto _ : state) {
        time += 1 / 60.0;
        for (int i = 0; i < MOVING; i++) {
            // Spreads the moving tiles evenly over all panels. With 2,000 tiles, i = 1 takes tile
            // 6, i = 2 takes tile 13 and i = 299 takes tile 1993.
            DisplayObject& tile = *tiles[size_t(i) * tiles.size() / MOVING];
            const double wave = std::sin(time + i);
            tile.SetPosition(60 + 40 * wave, 60 - 40 * wave);
            tile.SetRotation(wave * 180);
            tile.SetScale(1 + wave / 4);
            tile.SetAlpha(0.75 + wave / 4);
        }
        stage->PointerMove({512 + 400 * std::sin(time), 300});
        benchmark::DoNotOptimize(stage->Width());
        benchmark::DoNotOptimize(DisplayObject::TakeStageChanged());
    }
}
BENCHMARK(AnimatedStage)->Unit(benchmark::kMicrosecond);

/// The peer: Cairo's own matrices for the 300, without a tree, bounds or pointer.
void AnimatedCairoMatrices(benchmark::State& state)
{
    double time = 0;
    for (auto _ : state) {
        time += 1 / 60.0;
        for (int i = 0; i < MOVING; i++) {
            const double wave = std::sin(time + i);
            cairo_matrix_t matrix;
            cairo_matrix_init_translate(&matrix, 60 + 40 * wave, 60 - 40 * wave);
            // Cairo turns by radians, so this is the same angle as the tile's wave * 180 degrees.
            cairo_matrix_rotate(&matrix, wave * PI);
            cairo_matrix_scale(&matrix, 1 + wave / 4, 1 + wave / 4);
            benchmark::DoNotOptimize(matrix);
        }
    }
}
BENCHMARK(AnimatedCairoMatrices)->Unit(benchmark::kMicrosecond);

} // namespace
