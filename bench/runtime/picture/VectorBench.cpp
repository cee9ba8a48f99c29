// Lines, icons and texts that change, beside the plain libraries doing the same.

#include "runtime/display/TextField.h"
#include "runtime/picture/Drawing.h"
#include "runtime/picture/VectorArt.h"
#include "runtime/screen/Screen.h"
#include "runtime/screen/ScreenPainter.h"

#include <benchmark/benchmark.h>
#include <cairo.h>
#include <cmath>
#include <librsvg/rsvg.h>
#include <pango/pangocairo.h>

using namespace Runtime;

namespace
{

// One spoke for each degree from 0 to 360, so the last falls on the first.
constexpr int SPOKES = 361, RADIUS = 80;
// The icon is drawn at 32 * 4 = 128 pixels a side.
constexpr int ICON_SIDE = 32, ICON_SCALE = 4;

// Bare elements without an svg root: VectorArt is given them as they are, while ShowIconWithRsvg
// has to wrap them first.
const std::string ICON =
    "<path fill='#fcd53f' d='M16 30c7 0 13-6 13-14S23 2 16 2 3 8 3 16s6 14 13 14z'/>"
    "<path fill='#402a32' d='M10 12a2 2 0 1 1 0 4 2 2 0 0 1 0-4zm12 0a2 2 0 1 1 0 4 2 2 0 0 1 0-4z'/>"
    "<path fill='none' stroke='#bb1d80' stroke-width='1.5' stroke-linecap='round' d='M10 21c3 4 9 4 12 0'/>"
    "<g opacity='.6'><circle cx='7' cy='19' r='2.5' fill='#ff6723'/><circle cx='25' cy='19' r='2.5'/></g>";

// Degree 0 points straight up, at 0, -80, since y grows downwards. Degree 90 is at 80, 0, so the
// angles run clockwise.
Point Spoke(int degree)
{
    return {RADIUS * std::sin(ToRadians(degree)), -RADIUS * std::cos(ToRadians(degree))};
}

/// A clock's sector, drawn anew in every frame, up to where the GPU takes over.
void RedrawSpokes(benchmark::State& state)
{
    Screen screen("", 1366, 768, true);
    ScreenPainter painter;
    const Ref<Shape> clock = Make<Shape>();
    for (auto _ : state) {
        Drawing& drawing = clock->GetDrawing();
        // The same drawing is used in every iteration. Without this the 361 lines of each frame
        // would be added to those of all frames before.
        drawing.Clear();
        drawing.LineStyle(2, 0xFFFFFF, 1, Drawing::Caps::NONE);
        for (int degree = 0; degree < SPOKES; degree++) {
            drawing.MoveTo(0, 0);
            drawing.LineTo(Spoke(degree).x, Spoke(degree).y);
        }
        painter.Begin(1366, 768, 1);
        // The spokes reach from -80 to 80 around the clock's origin; the shift brings them to 0 to
        // 160, as in Cairo's surface.
        clock->Paint(painter, Matrix().Translate(RADIUS, RADIUS), {});
    }
}
BENCHMARK(RedrawSpokes)->Unit(benchmark::kMicrosecond);

void RedrawSpokesWithCairo(benchmark::State& state)
{
    cairo_surface_t* surface = cairo_image_surface_create(CAIRO_FORMAT_ARGB32, 2 * RADIUS, 2 * RADIUS);
    cairo_t* context = cairo_create(surface);
    cairo_set_line_width(context, 2);
    cairo_set_source_rgb(context, 1, 1, 1);
    for (auto _ : state)
        for (int degree = 0; degree < SPOKES; degree++) {
            // Stroking clears the path, so every spoke is a stroke of its own and starts again
            // from the centre. The surface is not cleared between iterations, as overdrawing it
            // costs the same.
            cairo_move_to(context, RADIUS, RADIUS);
            cairo_line_to(context, RADIUS + Spoke(degree).x, RADIUS + Spoke(degree).y);
            cairo_stroke(context);
        }
    cairo_destroy(context);
    cairo_surface_destroy(surface);
}
BENCHMARK(RedrawSpokesWithCairo)->Unit(benchmark::kMicrosecond);

void ShowIcon(benchmark::State& state)
{
    // The markup is read again in every iteration, so the time covers both the parsing and the
    // drawing at four times the size.
    for (auto _ : state)
        benchmark::DoNotOptimize(VectorArt::FromSvg(ICON)->At(ICON_SCALE));
}
BENCHMARK(ShowIcon)->Unit(benchmark::kMicrosecond);

void ShowIconWithRsvg(benchmark::State& state)
{
    // A document needs a root, and the namespace is what makes its elements SVG. It is put
    // together once, outside the timed loop.
    const std::string markup = "<svg xmlns='http://www.w3.org/2000/svg'>" + ICON + "</svg>";
    // The view is in units before scaling: 32 units at the context's scale of 4 fill the surface
    // of 128 pixels.
    const RsvgRectangle view = {0, 0, ICON_SIDE, ICON_SIDE};
    for (auto _ : state) {
        // Handle, surface and context are made and released within the iteration, so the peer too
        // goes from markup to pixels each time.
        RsvgHandle* handle =
            rsvg_handle_new_from_data(reinterpret_cast<const guint8*>(markup.data()), markup.size(), nullptr);
        cairo_surface_t* surface =
            cairo_image_surface_create(CAIRO_FORMAT_ARGB32, ICON_SIDE * ICON_SCALE, ICON_SIDE * ICON_SCALE);
        cairo_t* context = cairo_create(surface);
        cairo_scale(context, ICON_SCALE, ICON_SCALE);
        rsvg_handle_render_document(handle, context, &view, nullptr);
        cairo_destroy(context);
        cairo_surface_destroy(surface);
        g_object_unref(handle);
    }
}
BENCHMARK(ShowIconWithRsvg)->Unit(benchmark::kMicrosecond);

/// A counter that counts.
void ChangeText(benchmark::State& state)
{
    const Ref<TextField> field = Make<TextField>();
    const Ref<Picture> picture = Make<Picture>(200, 40);
    int coins = 0;
    for (auto _ : state) {
        // The text differs from the one before in every iteration, so no finished layout can
        // simply be shown again. The remainder keeps it to three digits at most: after 999 comes
        // 0.
        field->SetText(std::to_string(coins++ % 1000));
        picture->Draw(*field);
    }
}
BENCHMARK(ChangeText)->Unit(benchmark::kMicrosecond);

void ChangeTextWithPango(benchmark::State& state)
{
    cairo_surface_t* surface = cairo_image_surface_create(CAIRO_FORMAT_ARGB32, 200, 40);
    cairo_t* context = cairo_create(surface);
    PangoLayout* layout = pango_cairo_create_layout(context);
    PangoFontDescription* font = pango_font_description_from_string("Open Sans 18");
    pango_layout_set_font_description(layout, font);
    int coins = 0;
    for (auto _ : state) {
        // The length of -1 means that the text ends at its zero byte. Pango keeps its own copy, so
        // the temporary string may go at the end of the statement.
        pango_layout_set_text(layout, std::to_string(coins++ % 1000).c_str(), -1);
        // Nothing clears the surface, so the numbers are drawn over each other, which does not
        // change the work.
        pango_cairo_show_layout(context, layout);
    }
    // The layout has its own copy of the description, and each object made here is released by the
    // call that belongs to its library.
    pango_font_description_free(font);
    g_object_unref(layout);
    cairo_destroy(context);
    cairo_surface_destroy(surface);
}
BENCHMARK(ChangeTextWithPango)->Unit(benchmark::kMicrosecond);

} // namespace
