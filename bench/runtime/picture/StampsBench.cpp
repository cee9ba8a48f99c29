// A stroke of the largest shipped brushes across a layer that fills the screen, beside Cairo's.

#include "runtime/picture/Picture.h"
#include "runtime/picture/Stamps.h"

#include <benchmark/benchmark.h>
#include <cairo.h>

using namespace Runtime;

namespace
{

// The values are both the argument of a benchmark and the index of its row in BRUSHES, so the two
// must keep the same order.
enum Kind
{
    ERASE,
    REVEAL,
    SOFT_PAINT,
    HARD_PAINT
};
/// In pixels of the layer.
constexpr struct
{
    const char* name;
    int width, height;
    // The step decides how many stamps make a stroke: 69 for erasing (2732 / 40, rounded up), 81
    // for revealing and 513 for either paint.
    double radius, step;
} BRUSHES[] = {{"erase", 2732, 1536, 130, 40},
               {"reveal", 1366, 768, 70, 17},
               {"soft paint", 2049, 1152, 75, 4},
               {"hard paint", 2049, 1152, 75, 4}};
constexpr double BAND = 9.8; // of the revealing brush

// Gives both sides the same stroke. The stamp is a template parameter, so it can be called without
// the indirection of a std::function.
template <class Stamp>
void Strokes(benchmark::State& state, Stamp stamp)
{
    const auto& brush = BRUSHES[state.range(0)];
    state.SetLabel(brush.name);
    // The stroke falls by one pixel in four: the eraser starts at 0, 200 and its last stamp is at
    // 2720, 880.
    for (auto _ : state)
        for (double x = 0; x < brush.width; x += brush.step)
            stamp(Point{x, 200 + x / 4}, brush.radius);
}

void StampStroke(benchmark::State& state)
{
    const auto& brush = BRUSHES[state.range(0)];
    // The source is a separate copy, so it stays white whatever the stamps do to the layer. The
    // layer itself is not renewed between iterations.
    const auto layer = Make<Picture>(brush.width, brush.height, 0xFFFFFFFF), source = layer->Clone();
    Strokes(state, [&](Point at, double radius) {
        if (state.range(0) == ERASE)
            Stamps::Erase(*layer, at, radius);
        else if (state.range(0) == REVEAL)
            Stamps::Reveal(
                *layer, *source,
                {Area::Around({at.x - radius, at.y - radius, 2 * radius, 2 * radius}), at, radius, BAND});
        else
            Stamps::Paint(*layer, at, {radius, radius}, 0x3080FF, state.range(0) == SOFT_PAINT ? 0.2 : 1);
    });
}

/// Its revealing disc has no soft edge.
void StampStrokeInCairo(benchmark::State& state)
{
    const auto& brush = BRUSHES[state.range(0)];
    cairo_surface_t* layer = cairo_image_surface_create(CAIRO_FORMAT_ARGB32, brush.width, brush.height);
    cairo_surface_t* source = cairo_image_surface_create(CAIRO_FORMAT_ARGB32, brush.width, brush.height);
    // New surfaces are transparent, so both are first painted an opaque white like the layer of
    // StampStroke.
    for (cairo_surface_t* surface : {layer, source}) {
        cairo_t* white = cairo_create(surface);
        cairo_set_source_rgb(white, 1, 1, 1);
        cairo_paint(white);
        cairo_destroy(white);
    }
    cairo_t* cairo = cairo_create(layer);
    cairo_set_source_rgba(cairo, 0.2, 0.5, 1, state.range(0) == SOFT_PAINT ? 0.2 : 1);
    // This operator empties what it covers and takes no account of the source colour set above.
    if (state.range(0) == ERASE)
        cairo_set_operator(cairo, CAIRO_OPERATOR_CLEAR);
    // Takes the place of the colour, so the discs are then filled with the pixels of the source at
    // the same position.
    if (state.range(0) == REVEAL)
        cairo_set_source_surface(cairo, source, 0, 0);
    // Filling also clears the path, so each arc starts a new one and no line joins it to the disc
    // before.
    Strokes(state, [&](Point at, double radius) {
        cairo_arc(cairo, at.x, at.y, radius, 0, 2 * PI);
        cairo_fill(cairo);
    });
    cairo_destroy(cairo);
    cairo_surface_destroy(layer);
    cairo_surface_destroy(source);
}

// Both ends of the range are included, which gives one run for each of the four brushes.
BENCHMARK(StampStroke)->DenseRange(ERASE, HARD_PAINT)->Unit(benchmark::kMillisecond);
BENCHMARK(StampStrokeInCairo)->DenseRange(ERASE, HARD_PAINT)->Unit(benchmark::kMillisecond);

} // namespace
