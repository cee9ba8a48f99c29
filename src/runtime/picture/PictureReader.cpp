/*
 * Delivers rows of picture pixels for positions in a target. The constructor settles which pixels
 * are needed, `SetMatrix` chooses between copying unscaled, taking the nearest pixel and mixing
 * neighbours in a halved level, and `Read` follows that choice. `SetMatrix` must therefore come
 * first, and it may be called again with another matrix. Levels are built on first use and kept,
 * in premultiplied colour and with a border of one pixel, so that mixing finds neighbours at the
 * edge too.
 */
#include "PictureReader.h"

#include "Lanes.h"
#include "Painter.h"
#include "Picture.h"
#include "Pixels.h"

namespace Runtime
{

using Lanes::Pair;

namespace
{

constexpr int MAX_LEVEL = 13; // `Picture::MAX_SIDE` halved to one pixel

/// An offset below this fraction of a pixel is invisible.
constexpr double NOTICEABLE = 1.0 / 512;

bool IsWhole(double value)
{
    return std::abs(value - std::round(value)) < NOTICEABLE;
}

const uint32_t* RowOf(const Picture& picture, int x, int y)
{
    return picture.Data() + size_t(y) * picture.Width() + x;
}

// Picks the level at which a step is at most about 2 pixels, as far as mixing two neighbours
// reaches. A step of 2 stays at level 0, 3 goes to level 1, and 8 goes to level 2, where it
// measures 8 / 4 = 2.
int LevelOf(const Matrix& to_picture)
{
    const double step = std::max(to_picture.ScaleX(), to_picture.ScaleY());
    int level = 0;
    while (level < MAX_LEVEL && step > (2 + NOTICEABLE) * (1 << level))
        level++;
    return level;
}

/// A fixed-point pixel coordinate with 32 fractional bits. It is clamped so that a whole row of the longest
/// steps can't overflow.
using Fixed = int64_t;
constexpr double FIXED_ONE = 4294967296.0;

Fixed ToFixed(double value)
{
    // This order of arguments turns NaN into 1e6, so the cast stays defined. Over 512 pixels,
    // steps of 1e6 add up to 5.12e8, below the limit of about 2.1e9.
    return Fixed(std::max(-1e6, std::min(1e6, value)) * FIXED_ONE);
}

struct Place
{
    Fixed x, y;

    Place After(Place step, int count) const { return {x + step.x * count, y + step.y * count}; }
    bool IsWithin(Place last) const { return x >= 0 && y >= 0 && x <= last.x && y <= last.y; }
    Place Held(Place last) const
    {
        return {std::clamp<Fixed>(x, 0, last.x), std::clamp<Fixed>(y, 0, last.y)};
    }
};

/// Samples a row of positions bilinearly, four at a time. `hold` clamps each position to the pixels.
template <class Hold>
void MixRow(const uint32_t* pixels, int stride, Place place, Place step, int count, uint32_t* to, Hold hold)
{
    struct Columns
    {
        Pair mixed; // the left and the right column, each mixed vertically
        uint16_t share;
    };
    const auto next = [&]() -> Columns {
        // Only the copy is clamped. `place` runs on along the line, so a row that starts outside
        // still enters the picture at the right spot.
        const Place at = hold(place);
        place = place.After(step, 1);
        // The upper 32 bits select the pixel, and the next 8 are its neighbour's share: 2.25 gives
        // column 2 and a share of 64.
        const uint32_t* corner = pixels + (at.y >> 32) * stride + (at.x >> 32);
        return {Lanes::Mix(Lanes::Load(corner), Lanes::Load(corner + stride),
                           Pair{} + uint16_t(at.y >> 24 & 255)),
                uint16_t(at.x >> 24 & 255)};
    };
    const auto two = [&] {
        const Columns first = next(), second = next();
        return Lanes::Mix(Lanes::Lefts(first.mixed, second.mixed), Lanes::Rights(first.mixed, second.mixed),
                          Lanes::Spread(first.share, second.share));
    };
    // Whole groups are written, so a count of 5 fills 8 values, and `to` needs room for them.
    for (int i = 0; i < count; i += 4) {
        // Computed before the call below, because the order in which arguments are evaluated is
        // unspecified and both groups advance `place`.
        const Pair first = two();
        Lanes::Store(to + i, first, two());
    }
}

} // namespace

int PictureLevel(const Matrix& matrix)
{
    return LevelOf(matrix.Inverted());
}

std::vector<uint32_t> ReadHalved(const Picture& picture, const Area& area, int times, bool& opaque)
{
    // `area` counts pixels of the halved level: with `times` at 2, its column 3 begins at column
    // 12 of the picture.
    const int left = area.x << times, top = area.y << times;
    int width = std::min(area.Right() << times, picture.Width()) - left;
    int height = std::min(area.Bottom() << times, picture.Height()) - top;
    const auto read = [&](int y, uint32_t* to) {
        // `&=` doesn't short-circuit, so rows are still converted after one that isn't opaque.
        // When an odd height is halved, the last row is paired with itself.
        opaque &= Pixels::Premultiply(RowOf(picture, left, top + std::min(y, height - 1)), to, width);
        return to;
    };
    // The first halving reads two rows at a time, which spares the memory for the full size.
    const int step = times > 0 ? 2 : 1, row_width = (width + step - 1) / step;
    std::vector<uint32_t> pixels(size_t(row_width) * ((height + step - 1) / step));
    std::vector<uint32_t> two_rows(times > 0 ? 2 * size_t(width) : 0);
    for (int y = 0; y < height; y += step) {
        uint32_t* to = &pixels[size_t(y / step) * row_width];
        if (times > 0)
            Pixels::Halve(read(y, &two_rows[0]), read(y + 1, &two_rows[width]), width, to);
        else
            read(y, to);
    }
    width = row_width;
    height = (height + step - 1) / step;
    // These halvings work in place, so the vector can be longer than the result, which is packed
    // at its start.
    for (int done = 1; done < times; done++)
        Pixels::Halve(pixels.data(), width, height);
    return pixels;
}

PictureReader::PictureReader(const Picture& picture, const Rect& part, bool smooth)
    : picture(picture)
    , smooth(smooth)
{
    // Use at least one pixel, since positions beyond an edge show the edge.
    const Area area = Area::Around(part);
    // In a picture 100 pixels wide, an area that begins at 120 becomes column 99 with a width of
    // 1. The picture must have pixels, since `std::clamp` needs bounds in order.
    used.x = std::clamp(area.x, 0, picture.Width() - 1);
    used.y = std::clamp(area.y, 0, picture.Height() - 1);
    used.width = std::clamp(area.Right(), used.x + 1, picture.Width()) - used.x;
    used.height = std::clamp(area.Bottom(), used.y + 1, picture.Height()) - used.y;
}

void PictureReader::SetMatrix(const Matrix& matrix)
{
    to_picture = matrix;
    // The error is judged over the whole side: a scale of 1.00001 shifts the end of 100 pixels by
    // 0.001, which passes, but that of 1000 pixels by 0.01, which doesn't.
    direct = matrix.IsUpright() && std::abs(matrix.a - 1) * picture.Width() < NOTICEABLE &&
             std::abs(matrix.d - 1) * picture.Height() < NOTICEABLE && IsWhole(matrix.tx) &&
             IsWhole(matrix.ty);
    premultiplied = smooth && !direct;
    if (!premultiplied)
        return;
    const int index = LevelOf(matrix);
    level = &GetLevel(index);
    level_scale = 1.0 / (1 << index);
}

const PictureReader::Level& PictureReader::GetLevel(int index)
{
    // All levels get their place at once, so the pointer that `SetMatrix` keeps stays valid when
    // another level is filled.
    if (levels.empty())
        levels.resize(MAX_LEVEL + 1);
    if (!levels[index].pixels)
        FillLevel(levels[index], index);
    return levels[index];
}

void PictureReader::FillLevel(Level& level, int index) const
{
    // One pixel more on every side than is used, where the picture has it, since neighbours are mixed in.
    const auto halved = [&](int size) { return Pixels::Halved(size, index); };
    const int left = std::max(0, (used.x >> index) - 1), top = std::max(0, (used.y >> index) - 1);
    const int right = std::min(halved(picture.Width()), halved(used.Right()) + 1);
    const int bottom = std::min(halved(picture.Height()), halved(used.Bottom()) + 1);
    const int width = right - left, height = bottom - top;
    level.area = {left, top, width, height};
    level.stride = width + 2;
    // The memory isn't cleared, since the loop and the two copies below write every pixel, border
    // included.
    level.pixels.reset(new uint32_t[size_t(level.stride) * (height + 2)]);

    bool opaque = true;
    const std::vector<uint32_t> halves =
        index ? ReadHalved(picture, level.area, index, opaque) : std::vector<uint32_t>();
    for (int y = 0; y < height; y++) {
        uint32_t* row = level.Row(y);
        if (index)
            std::copy_n(&halves[size_t(y) * width], width, row);
        else
            Pixels::Premultiply(RowOf(picture, left, top + y), row, width);
        row[-1] = row[0];
        row[width] = row[width - 1];
    }
    const size_t row_size = level.stride * sizeof(uint32_t);
    // The side borders must be set by now, so that these copies fill the corners too.
    std::memcpy(level.Row(-1) - 1, level.Row(0) - 1, row_size);
    std::memcpy(level.Row(height) - 1, level.Row(height - 1) - 1, row_size);
}

const uint32_t* PictureReader::Read(int x, int y, int count, uint32_t* buffer) const
{
    if (direct) {
        // With a `tx` of -5, target column 20 shows picture column 15. A row that crosses the
        // picture's edge goes on to `ReadNearest`, which repeats the edge pixels, also in straight
        // colour.
        const int column = x + int(std::round(to_picture.tx)), row = y + int(std::round(to_picture.ty));
        if (column >= 0 && row >= 0 && column + count <= picture.Width() && row < picture.Height())
            return RowOf(picture, column, row);
    }
    if (premultiplied)
        ReadSmooth(x, y, count, buffer);
    else
        ReadNearest(x, y, count, buffer);
    return buffer;
}

void PictureReader::ReadNearest(int x, int y, int count, uint32_t* buffer) const
{
    const Point start = to_picture.Apply(Point{x + 0.5, y + 0.5});
    Fixed u = ToFixed(start.x), v = ToFixed(start.y);
    const Fixed right = ToFixed(to_picture.a), down = ToFixed(to_picture.b);
    const Fixed last_column = picture.Width() - 1, last_row = picture.Height() - 1;
    for (int i = 0; i < count; i++, u += right, v += down) {
        // The shift rounds down, so -0.25 becomes -1, which is then clamped to 0.
        const Fixed column = std::clamp<Fixed>(u >> 32, 0, last_column);
        const Fixed row = std::clamp<Fixed>(v >> 32, 0, last_row);
        buffer[i] = picture.Data()[row * picture.Width() + column];
    }
}

void PictureReader::ReadSmooth(int x, int y, int count, uint32_t* buffer) const
{
    // Positions are measured between the centres of the level's pixels, starting at its border, and are
    // rounded to 1/256.
    const Point start = to_picture.Apply(Point{x + 0.5, y + 0.5}) * level_scale;
    const double rounding = 0.5 / 256;
    // The centre of column 0 lies at 0.5. Adding 0.5 gives 1, the first column after the border,
    // with no share of its neighbour. `rounding` turns the later cut to 8 bits into rounding to
    // the nearest.
    Place place = {ToFixed(start.x + 0.5 - level->area.x + rounding),
                   ToFixed(start.y + 0.5 - level->area.y + rounding)};
    const Place step = {ToFixed(to_picture.a * level_scale), ToFixed(to_picture.b * level_scale)};
    // The largest whole part is the width itself, whose right neighbour is the last column of the
    // border.
    const Place last = {ToFixed(level->area.width + 1) - 1, ToFixed(level->area.height + 1) - 1};

    // The positions lie on a line, so if both ends are inside, all are. The last group of four can overrun
    // the end.
    const int whole = count & ~3;
    // Clamping is spared where no position can leave the level. Of 7 pixels, 4 go this way and 3
    // remain.
    if (whole > 0 && place.IsWithin(last) && place.After(step, whole - 1).IsWithin(last)) {
        MixRow(level->pixels.get(), level->stride, place, step, whole, buffer, [](Place at) { return at; });
        place = place.After(step, whole);
        buffer += whole;
        count -= whole;
    }
    // Handles the rest, or the entire row if one of its ends lies outside.
    MixRow(level->pixels.get(), level->stride, place, step, count, buffer,
           [&](Place at) { return at.Held(last); });
}

} // namespace Runtime
