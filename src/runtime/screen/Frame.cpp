/*
 * Batches triangles into draw calls and plays them with OpenGL, masks before the screen. `Add`
 * appends corners to one shared list and records batches in the innermost open sketch, clipped by
 * the current opening. `EndMask` turns the sketch begun by `BeginMask` into a new opening, either
 * a plain rectangle or a shape on a sheet, which applies until `EndMasked`. `Begin` must come
 * first, as it creates the sketch and the opening that the other calls rely on.
 */
#include "Frame.h"

#include <SDL_opengles2.h>
#include <algorithm>
#include <cstddef>

namespace Runtime
{

namespace
{

/// One extra draw call takes as long as drawing this many pixels with a more expensive shader.
constexpr int WORTH_A_CALL = 10'000;

/// How often a frame may fill the screen. Our fullest scene does so six times.
constexpr int64_t MOST_FILLINGS = 100;
/// What covers less of the screen than this share, such as a button, is always drawn.
constexpr int64_t LARGE_SHARE = 20;

/// Each sheet of masks is as large as the screen. Our scenes need one.
constexpr size_t MOST_SHEETS = 16;

bool Holds(const Area& outer, const Area& inner)
{
    return inner.x >= outer.x && inner.y >= outer.y && inner.Right() <= outer.Right() &&
           inner.Bottom() <= outer.Bottom();
}

bool IsSame(const Area& a, const Area& b)
{
    return a.x == b.x && a.y == b.y && a.width == b.width && a.height == b.height;
}

Area Around(const Area& a, const Area& b)
{
    if (a.IsEmpty() || b.IsEmpty())
        return a.IsEmpty() ? b : a;
    const int x = std::min(a.x, b.x), y = std::min(a.y, b.y);
    return {x, y, std::max(a.Right(), b.Right()) - x, std::max(a.Bottom(), b.Bottom()) - y};
}

void SetAttribute(Shader::Attribute attribute, int size, size_t offset)
{
    glEnableVertexAttribArray(attribute);
    // NOLINTNEXTLINE(performance-no-int-to-ptr): OpenGL takes an offset into the buffer as a pointer
    const void* const start = reinterpret_cast<const void*>(offset);
    glVertexAttribPointer(attribute, size, GL_FLOAT, GL_FALSE, sizeof(Corner), start);
}

} // namespace

bool Frame::IsSoftwareDriver()
{
    // This runs while a `Frame` is constructed, so an OpenGL context must be current by then.
    const auto* name = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
    return name && std::string_view(name).starts_with("llvmpipe");
}

// Leaves `masks` with pointers to deleted sheets until `Begin` clears them, so a frame with masks
// can't be played in between.
void Frame::FreeSheets()
{
    for (const std::unique_ptr<Sheet>& sheet : sheets)
        sheet->target.Free();
    sheets.clear();
}

void Frame::Begin(int new_width, int new_height)
{
    if (width != new_width || height != new_height)
        FreeSheets();
    width = new_width;
    height = new_height;
    filled = 0;
    corners.clear();
    masks.clear();
    sketches.clear();
    sketches.emplace_back();
    openings = {{{0, 0, width, height}, -1}};
    for (const std::unique_ptr<Sheet>& sheet : sheets) {
        sheet->room = Shelves(width, height);
        sheet->depth = 0;
        sheet->batches.clear();
    }
}

void Frame::Add(const Brush& brush, const Corner* added, int count, const Area& touched, bool fills_it)
{
    Sketch& sketch = sketches.back();
    const Narrowed& opening = openings.back();
    // Once there is a batch, a further call clears this, because two boxes together needn't form a
    // box.
    sketch.is_box = sketch.batches.empty() && fills_it;
    const Area seen = touched.Intersection(opening.area);
    const int pixels = seen.width * seen.height;
    const int64_t screen = int64_t(width) * height;
    // Triangles that are left out count too, so large ones stay excluded until `Begin`. On a 1000
    // by 600 screen the limit is 60 million pixels; after that, anything above 30,000 is dropped.
    filled += pixels;
    if (filled > MOST_FILLINGS * screen && pixels > screen / LARGE_SHARE)
        return;
    sketch.touched = Around(sketch.touched, seen);
    // These triangles read that mask's sheet, so a mask made from this sketch must lie on a deeper
    // one.
    if (opening.mask >= 0)
        sketch.depth = std::max(sketch.depth, masks[opening.mask].sheet->depth);

    // Triangles wholly inside the opening get the whole screen as their clip, which lets them
    // share a batch across openings with the same mask.
    const bool needs_clip = !Holds(opening.area, touched);
    const int first = int(corners.size());
    corners.insert(corners.end(), added, added + count);
    if (!sketch.batches.empty()) {
        Batch& last = sketch.batches.back();
        const bool is_clipped_alike =
            IsSame(last.clip, opening.area) || (!needs_clip && Holds(last.clip, touched));
        // A batch is one unbroken run of corners, so triangles that went to a nested mask in
        // between end it.
        if (last.mask == opening.mask && is_clipped_alike && last.first + last.count == first &&
            last.Takes(brush, pixels)) {
            last.brush.colouring = std::max(last.brush.colouring, brush.colouring);
            last.count += count;
            last.pixels += pixels;
            return;
        }
    }
    const Area clip = needs_clip ? opening.area : openings.front().area;
    sketch.batches.push_back({brush, clip, opening.mask, first, count, pixels});
}

bool Frame::Batch::Takes(const Brush& other, int other_pixels) const
{
    if (brush.texture != other.texture || brush.smooth != other.smooth || brush.opaque != other.opaque)
        return false;
    if (brush.colouring == other.colouring)
        return true;
    if (std::max(brush.colouring, other.colouring) >= Shader::TRANSFORMED)
        return false; // that shader interprets the vertex colours differently
    // Counts the pixels that would move to the costlier shader. A batch of 4,000 cheap pixels
    // takes 50,000 costlier ones, but a batch of 50,000 cheap pixels refuses even 100 costlier
    // ones.
    return (brush.colouring < other.colouring ? pixels : other_pixels) < WORTH_A_CALL;
}

void Frame::BeginMask()
{
    sketches.emplace_back();
}

void Frame::EndMask()
{
    Sketch sketch = std::move(sketches.back());
    sketches.pop_back();
    // The copy keeps the outer mask, which a plain box still needs besides its clip area. A new
    // mask replaces it, since the sketch's own batches are already clipped by the outer one.
    Narrowed opening = openings.back();
    opening.area = sketch.touched;
    if (!opening.area.IsEmpty() && !sketch.is_box) {
        opening.mask = PlaceMask(sketch);
        if (opening.mask < 0)
            opening.area = {};
    }
    openings.push_back(opening);
}

/// Returns the index of the new mask, or -1 if no sheet has room for it. Then nothing is seen through it.
int Frame::PlaceMask(Sketch& sketch)
{
    const Area& area = sketch.touched;
    const int depth = sketch.depth + 1;
    Area place;
    Sheet* sheet = nullptr;
    // A sheet holds masks of a single depth, so it is never read while it is being drawn. New
    // sheets have depth 0 and accept any.
    for (size_t i = 0; place.IsEmpty(); i++) {
        if (i == MOST_SHEETS)
            return -1;
        if (i == sheets.size())
            sheets.push_back(NewSheet());
        sheet = sheets[i].get();
        if (sheet->depth == 0 || sheet->depth == depth)
            place = sheet->room.Take(area.width, area.height);
    }
    sheet->depth = depth;
    // A shape at x 300 that is placed at 20 gets the offset -280.
    masks.push_back({sheet, place.x - area.x, place.y - area.y});
    for (Batch& batch : sketch.batches) {
        // Keeps the triangles off neighbouring masks; `Draw` moves the clip along with the batch.
        batch.clip = batch.clip.Intersection(area);
        batch.x = masks.back().x;
        batch.y = masks.back().y;
        sheet->batches.push_back(batch);
    }
    return int(masks.size()) - 1;
}

std::unique_ptr<Frame::Sheet> Frame::NewSheet() const
{
    auto sheet = std::make_unique<Sheet>();
    sheet->target = Target::Make(width, height);
    sheet->target.texture.SetSmooth(false);
    sheet->room = Shelves(width, height);
    return sheet;
}

void Frame::Play(unsigned framebuffer)
{
    if (!buffer)
        glGenBuffers(1, &buffer);
    glBindBuffer(GL_ARRAY_BUFFER, buffer);
    glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(corners.size() * sizeof(Corner)), corners.data(),
                 GL_STREAM_DRAW);
    SetAttribute(Shader::PLACE, 2, offsetof(Corner, x));
    SetAttribute(Shader::PIXEL, 2, offsetof(Corner, u));
    SetAttribute(Shader::MULTIPLY, 4, offsetof(Corner, multiply));
    SetAttribute(Shader::ADD, 4, offsetof(Corner, add));
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    glViewport(0, 0, width, height);

    // Masks that clip other masks are drawn first.
    std::vector<const Sheet*> used;
    for (const std::unique_ptr<Sheet>& sheet : sheets)
        if (sheet->depth > 0)
            used.push_back(sheet.get());
    std::stable_sort(used.begin(), used.end(),
                     [](const Sheet* a, const Sheet* b) { return a->depth < b->depth; });
    for (const Sheet* sheet : used) {
        glBindFramebuffer(GL_FRAMEBUFFER, sheet->target.framebuffer);
        Draw(sheet->batches, false);
        // Mesa's software driver would queue the next pass in a second list, which keeps all its textures
        // alive, deleted or not, until that list is needed again.
        if (is_software)
            glFinish();
    }
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
    Draw(sketches.front().batches, true);
    shader.RestCompiler();
}

void Frame::Draw(const std::vector<Batch>& batches, bool is_screen)
{
    // Clearing obeys the scissor rectangle, so the last batch's clip would leave the rest
    // uncleared.
    glDisable(GL_SCISSOR_TEST);
    glClearColor(0, 0, 0, is_screen ? 1 : 0);
    glClear(GL_COLOR_BUFFER_BIT);
    glEnable(GL_SCISSOR_TEST);

    const float side = is_screen ? -1 : 1; // the screen's rows count from its bottom
    const float scale_x = 2.0f / width, scale_y = 2.0f / height;
    for (const Batch& batch : batches) {
        // The texture is held by a plain pointer, so it must outlive the last `Play` of this
        // frame.
        const Brush& brush = batch.brush;
        const Area clip = batch.clip.Moved(batch.x, batch.y);
        // OpenGL counts scissor rows from the bottom: on a screen 720 high, a clip that ends at
        // 100 starts at 620. Sheets aren't flipped, so their row 0 is also the texture's.
        glScissor(clip.x, is_screen ? height - clip.Bottom() : clip.y, clip.width, clip.height);

        Stretch to_mask;
        if (batch.mask >= 0) {
            const Mask& mask = masks[batch.mask];
            // Maps screen positions to texture coordinates on the mask's sheet: with a width of
            // 1000 and an offset of -280, x 300 becomes 0.02.
            to_mask = {1.0f / width, 1.0f / height, float(mask.x) / width, float(mask.y) / height};
            glActiveTexture(GL_TEXTURE1);
            glBindTexture(GL_TEXTURE_2D, mask.sheet->target.texture.name);
            glActiveTexture(GL_TEXTURE0);
        }
        glBindTexture(GL_TEXTURE_2D, brush.texture->name);
        brush.texture->SetSmooth(brush.smooth);
        (brush.opaque && batch.mask < 0 ? glDisable : glEnable)(GL_BLEND);
        shader.Use(brush.colouring,
                   {scale_x, side * scale_y, batch.x * scale_x - 1, side * (batch.y * scale_y - 1)},
                   batch.mask >= 0 ? &to_mask : nullptr);
        glDrawArrays(GL_TRIANGLES, batch.first, batch.count);
    }
}

} // namespace Runtime
