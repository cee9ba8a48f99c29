// Drawing into a picture, beside Cairo doing the same.

#include "runtime/SpriteScene.h"
#include "runtime/picture/PicturePainter.h"

#include <benchmark/benchmark.h>
#include <cairo.h>

using namespace Runtime;
using namespace SpriteScene;

namespace
{

// The pictures are made before the loop, but the painter is made anew for each frame, so setting
// it up and taking it down are counted. The background is drawn first and covers the whole target,
// which is why nothing needs to be cleared between frames.
void DrawSprites(benchmark::State& state)
{
    const Ref<Picture> sprite = Sprite(), background = Background(), target = Make<Picture>(WIDTH, HEIGHT);
    int frame = 0;
    for (auto _ : state) {
        PicturePainter painter(*target, {0, 0, WIDTH, HEIGHT});
        painter.DrawPicture(*background, background->Bounds(), BackgroundPlace(), {}, true);
        for (int i = 0; i < SPRITES; i++)
            painter.DrawPicture(*sprite, sprite->Bounds(), SpritePlace(i, frame), {}, true);
        frame++;
    }
}
BENCHMARK(DrawSprites)->Unit(benchmark::kMillisecond);

/// The same pixels as Cairo wants them: premultiplied.
cairo_surface_t* ToCairo(const Picture& picture)
{
    // An ARGB32 surface has rows of four bytes a pixel without padding, so one index can run
    // through both images from the first row to the last.
    cairo_surface_t* surface =
        cairo_image_surface_create(CAIRO_FORMAT_ARGB32, picture.Width(), picture.Height());
    uint32_t* pixels = reinterpret_cast<uint32_t*>(cairo_image_surface_get_data(surface));
    for (int i = 0; i < picture.Width() * picture.Height(); i++) {
        // Each colour is scaled by alpha / 255: the half-transparent red 0x80FF0000 has alpha 128,
        // its red becomes 255 * 128 / 255 = 128, and the pixel is stored as 0x80800000.
        const uint32_t pixel = picture.Data()[i], alpha = pixel >> 24;
        pixels[i] = alpha << 24 | (pixel >> 16 & 255) * alpha / 255 << 16 |
                    (pixel >> 8 & 255) * alpha / 255 << 8 | (pixel & 255) * alpha / 255;
    }
    // Cairo has to be told of pixels that were written past it, or it may go on using what it had
    // cached.
    cairo_surface_mark_dirty(surface);
    return surface;
}

void DrawSpritesWithCairo(benchmark::State& state)
{
    cairo_surface_t* sprite = ToCairo(*Sprite());
    cairo_surface_t* background = ToCairo(*Background());
    cairo_surface_t* target = cairo_image_surface_create(CAIRO_FORMAT_ARGB32, WIDTH, HEIGHT);
    cairo_t* context = cairo_create(target);
    // The matrix must be set before the source, because Cairo fixes a source to the coordinates in
    // force when it is set. Each call also makes a new pattern, so the filter has to be chosen
    // again every time.
    const auto draw = [&](cairo_surface_t* surface, const Matrix& place) {
        const cairo_matrix_t matrix = {place.a, place.b, place.c, place.d, place.tx, place.ty};
        cairo_set_matrix(context, &matrix);
        cairo_set_source_surface(context, surface, 0, 0);
        cairo_pattern_set_filter(cairo_get_source(context), CAIRO_FILTER_BILINEAR);
        // Paints without a path: outside the surface the pattern is transparent, so only the
        // placed sprite changes the target.
        cairo_paint(context);
    };
    int frame = 0;
    for (auto _ : state) {
        draw(background, BackgroundPlace());
        for (int i = 0; i < SPRITES; i++)
            draw(sprite, SpritePlace(i, frame));
        frame++;
    }
    cairo_destroy(context);
    for (cairo_surface_t* surface : {sprite, background, target})
        cairo_surface_destroy(surface);
}
BENCHMARK(DrawSpritesWithCairo)->Unit(benchmark::kMillisecond);

/// What painting games do with a whole layer, up to once in every frame, beside a mere copy of it.
void CopyLayer(benchmark::State& state)
{
    // The layer is opaque and the other picture half transparent, so the two differ in alpha as
    // well as in colour. Only the first iteration can change the layer; the later ones write the
    // same pixels again.
    const Ref<Picture> layer = Make<Picture>(1024, 768, 0xFF336699),
                       other = Make<Picture>(1024, 768, 0x80000000);
    for (auto _ : state)
        layer->Copy(*other, other->Bounds(), 0, 0);
}
BENCHMARK(CopyLayer)->Unit(benchmark::kMicrosecond);

void CopyAlpha(benchmark::State& state)
{
    const Ref<Picture> layer = Make<Picture>(1024, 768, 0xFF336699),
                       shape = Make<Picture>(1024, 768, 0x80000000);
    for (auto _ : state)
        layer->CopyChannel(*shape, shape->Bounds(), 0, 0, Picture::Channel::ALPHA, Picture::Channel::ALPHA);
}
BENCHMARK(CopyAlpha)->Unit(benchmark::kMicrosecond);

void MergeLayers(benchmark::State& state)
{
    // Unlike a copy, the result depends on what the layer holds, and each iteration merges into
    // the result of the one before.
    const Ref<Picture> layer = Make<Picture>(1024, 768, 0xFF336699),
                       other = Make<Picture>(1024, 768, 0x80123456);
    for (auto _ : state)
        layer->Merge(*other, other->Bounds(), 0, 0, 255, 255, 255, 64);
}
BENCHMARK(MergeLayers)->Unit(benchmark::kMicrosecond);

void FadeLayer(benchmark::State& state)
{
    const Ref<Picture> layer = Make<Picture>(1024, 768, 0xFF336699);
    // The layer is not restored between iterations, so each one transforms what the last has left.
    for (auto _ : state)
        layer->Transform(layer->Bounds(), ColorTransform::Alpha(0.9));
}
BENCHMARK(FadeLayer)->Unit(benchmark::kMicrosecond);

} // namespace
