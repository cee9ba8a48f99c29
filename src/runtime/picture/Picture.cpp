/*
 * Edits, searches and converts pixels that lie in one array, row after row. Fills, copies and
 * channel edits clip their rectangle to the picture, announce it through `Change` and then hand
 * each remaining row to a small step function. When a second picture takes part, `Meeting` first
 * works out which areas of the two correspond. A rectangle that lies wholly outside changes
 * nothing and is no error.
 */
#include "Picture.h"

#include "Area.h"
#include "Lanes.h"
#include "PictureCodec.h"
#include "PicturePainter.h"
#include "Pixels.h"

#include "runtime/base/Numbers.h"
#include "runtime/display/DisplayObject.h"
#include "runtime/loop/Background.h"

namespace Runtime
{

using Lanes::Four;
using Lanes::Pair;

namespace
{

int CheckedSide(double size)
{
    // The negation also catches NaN. The check must precede the conversion, because casting a
    // double that doesn't fit an int is undefined. Fractions are cut off, so 2.7 becomes 2.
    if (!(size >= 1 && size <= Picture::MAX_SIDE))
        throw Error("ArgumentError", "a picture cannot have a side of " + Numbers::ToText(size) + " pixels",
                    2015);
    return int(size);
}

/// The overlap of a part of one picture with its destination in another, clipped to both.
struct Meeting
{
    Meeting(const Picture& source, const Rect& part, const Picture& target, int x, int y)
    {
        // The shift is taken from the part before clipping, so cutting off its left or top doesn't
        // move the rest. A part from x = -2, 10 wide, put at 5 in a target 12 wide, shifts by 7:
        // source columns 0 to 7 would land on 7 to 14, and 7 to 11 remain, read from 0 to 4.
        const Area asked = Area::Cut(part);
        const int by_x = Area::Cut(double(x) - asked.x), by_y = Area::Cut(double(y) - asked.y);
        to = asked.Intersection(All(source)).Moved(by_x, by_y).Intersection(All(target));
        from = to.Moved(-by_x, -by_y);
    }
    static Area All(const Picture& picture) { return {0, 0, picture.Width(), picture.Height()}; }

    Area from, to;
};

} // namespace

// The pixel count uses the checked members, not the parameters of the same name, so `width` and
// `height` must be declared before `pixels`.
Picture::Picture(double width, double height, uint32_t argb)
    : width(CheckedSide(width))
    , height(CheckedSide(height))
    , pixels(size_t(this->width) * this->height, argb)
{
}

// The caller must pass exactly `width` * `height` pixels, since nothing is checked here.
Picture::Picture(int width, int height, std::vector<uint32_t> pixels)
    : width(width)
    , height(height)
    , pixels(std::move(pixels))
{
}

Picture::~Picture() = default;

void Picture::GrowChanged(const Rect& rect)
{
    changed = changed.Union(rect);
    if (texture)
        DisplayObject::PictureChanged();
}

// Returns the first pixel of the whole picture, not of `rect`. Callers must write inside `rect`
// only, or the change goes unrecorded.
uint32_t* Picture::Change(const Rect& rect)
{
    const Area area = Area::Around(rect).Intersection(Meeting::All(*this));
    if (!area.IsEmpty())
        MarkChanged(area.x, area.y, area.width, area.height);
    return pixels.data();
}

template <class Step>
void Picture::ForRows(const Rect& rect, Step step)
{
    const Area area = Area::Cut(rect).Intersection(Meeting::All(*this));
    if (area.IsEmpty())
        return;
    // In a picture 100 wide, an area at (10, 2) starts at pixel 210. Adding `width` then leads to
    // the same column one row down.
    uint32_t* row = Change(area.ToRect()) + size_t(area.y) * width + area.x;
    for (int y = 0; y < area.height; y++, row += width)
        step(row, area.width);
}

template <class Step>
void Picture::ForRows(const Picture& source, const Rect& part, int x, int y, Step step)
{
    // Reading from a copy keeps rows that were already written from being read again as source.
    // Without it, copying a picture one row down onto itself would repeat its first row. The copy
    // is another object, so this recurses only once.
    if (&source == this) {
        ForRows(*source.Clone(), part, x, y, step);
        return;
    }
    const Meeting meeting(source, part, *this, x, y);
    if (meeting.to.IsEmpty())
        return;
    const uint32_t* from = source.Data() + size_t(meeting.from.y) * source.width + meeting.from.x;
    // The area is already clipped to this picture, so the inner call skips no rows and `from`
    // advances in step with `row`.
    ForRows(meeting.to.ToRect(), [&](uint32_t* row, int count) {
        step(row, from, count);
        from += source.width;
    });
}

// `step` gets four pixels at a time. At the end of a row the missing ones are zero and their
// results are dropped, so it must treat pixels independently.
template <class Step>
void Picture::Combine(const Picture& source, const Rect& part, int x, int y, Step step)
{
    ForRows(source, part, x, y, [=](uint32_t* row, const uint32_t* other, int count) {
        Lanes::Combine(row, other, count, step);
    });
}

void Picture::Fill(const Rect& rect, uint32_t argb)
{
    ForRows(rect, [&](uint32_t* row, int count) { std::fill_n(row, count, argb); });
}

void Picture::Copy(const Picture& source, const Rect& part, int x, int y)
{
    ForRows(source, part, x, y,
            [](uint32_t* row, const uint32_t* from, int count) { std::copy_n(from, count, row); });
}

void Picture::CopyChannel(const Picture& source, const Rect& part, int x, int y, Channel from, Channel to)
{
    // A channel's value is the position of its lowest bit. Copying from bit 0 to bit 24 turns
    // 0xAABBCCDD into 0x44BBCCDD if the source pixel is 0x11223344.
    const int from_bit = int(from), to_bit = int(to);
    Combine(source, part, x, y, [=](Four own, Four other) {
        return (own & ~(255u << to_bit)) | (other >> from_bit & 255) << to_bit;
    });
}

void Picture::Merge(const Picture& source, const Rect& part, int x, int y, int red, int green, int blue,
                    int alpha)
{
    Pair shares = {};
    const int channels[4] = {blue, green, red, alpha};
    // A share of 256 takes the source's channel and 0 keeps the own one. Anything outside that
    // range would wrap around in the 16-bit lanes.
    for (int lane = 0; lane < 8; lane++)
        shares[lane] = uint16_t(std::clamp(channels[lane % 4], 0, 256));
    // With a share of 64, 200 over 100 gives (12800 + 19200) >> 8 = 125. The sum is at most 255 *
    // 256 = 65280, which just fits a lane.
    const auto mix = [=](Pair own, Pair other) { return Pair((other * shares + own * (256 - shares)) >> 8); };
    Combine(source, part, x, y, [=](Four own, Four other) {
        return Lanes::Join(mix(Lanes::First(own), Lanes::First(other)),
                           mix(Lanes::Last(own), Lanes::Last(other)));
    });
}

void Picture::Transform(const Rect& rect, const ColorTransform& colour)
{
    const Pixels::Transform transform(colour);
    ForRows(rect, [&](uint32_t* row, int count) { std::transform(row, row + count, row, transform); });
}

void Picture::Draw(DisplayObject& object, const DrawOptions& options)
{
    PicturePainter painter(*this, options.clip ? Area::Cut(*options.clip) : Meeting::All(*this),
                           options.smooth);
    object.Paint(painter, options.matrix, options.colour);
}

void Picture::Draw(DisplayObject& object, const Matrix& matrix)
{
    DrawOptions options;
    options.matrix = matrix;
    Draw(object, options);
}

// Returns the bounding box of the pixels whose masked value equals `argb` or, if `equal` is false,
// differs from it. Bits of `argb` outside `mask` make equality impossible. Matches at (3, 2), (7,
// 2) and (5, 4) give x 3, y 2, width 5, height 3.
Rect Picture::Find(uint32_t mask, uint32_t argb, bool equal) const
{
    const auto matches = [&](uint32_t pixel) { return ((pixel & mask) == argb) == equal; };
    int left = width, right = 0, top = height, bottom = 0;
    for (int y = 0; y < height; y++) {
        const uint32_t* row = pixels.data() + size_t(y) * width;
        const int first = int(std::find_if(row, row + width, matches) - row);
        if (first == width)
            continue;
        top = std::min(top, y);
        bottom = y + 1;
        left = std::min(left, first);
        int end = width;
        // Pixels left of `right` can't widen the box, so the search stops there.
        while (end > right && !matches(row[end - 1]))
            end--;
        right = std::max(right, end);
    }
    return right > left ? Rect{double(left), double(top), double(right - left), double(bottom - top)}
                        : Rect{};
}

Ref<Picture> Picture::Clone() const
{
    return Make<Picture>(width, height, pixels);
}

Ref<Picture> Picture::Part(const Rect& rect) const
{
    // The constructor throws if a side is below 1 or too large. Where `rect` leaves this picture,
    // the new one keeps its initial colour.
    Ref<Picture> part = Make<Picture>(rect.width, rect.height);
    part->Copy(*this, rect, 0, 0);
    return part;
}

void Picture::Free()
{
    // With both sides 0, later edits clip to nothing and `Find` returns an empty rectangle.
    width = height = 0;
    pixels = std::vector<uint32_t>(); // `clear` would keep the memory
    texture = nullptr;
    changed = {};
    DisplayObject::PictureFreed();
}

Bytes Picture::EncodePng() const
{
    return PictureCodec::EncodePng(width, height, Data());
}

Bytes Picture::EncodeJpeg(int quality) const
{
    return PictureCodec::EncodeJpeg(width, height, Data(), quality);
}

Ref<Picture> Picture::Decode(const Bytes& bytes)
{
    PictureCodec::Pixels pixels = PictureCodec::Decode(bytes, MAX_SIDE);
    return Make<Picture>(pixels.width, pixels.height, std::move(pixels.argb));
}

void Picture::DecodeLater(Bytes bytes, const Callback<const Ref<Picture>&>& done, int enough)
{
    // Shared by the two steps below, which keep it alive. It has no lock, so `decode` must have
    // finished before `report` starts.
    struct Order
    {
        Bytes bytes;
        PictureCodec::Pixels pixels;
        std::string failure;
    };
    const auto order = std::make_shared<Order>();
    order->bytes = std::move(bytes);
    const auto decode = [order, enough] {
        try {
            order->pixels = PictureCodec::Decode(order->bytes, MAX_SIDE);
            PictureCodec::Shrink(order->pixels, enough);
        } catch (const std::exception& error) {
            // The failure is kept as text, so that `report` can log it.
            order->failure = error.what();
        }
    };
    const auto report = [order, done] {
        if (!order->failure.empty())
            Log("a picture was not decoded: " + order->failure);
        PictureCodec::Pixels& pixels = order->pixels;
        // A width of 0 means that there is no picture, and `done` then receives null.
        done(pixels.width ? Make<Picture>(pixels.width, pixels.height, std::move(pixels.argb)) : nullptr);
    };
    Background::Run(decode, report, done.Owner());
}

} // namespace Runtime
