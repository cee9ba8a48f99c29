/*
 * Checks Picture's operations on pixels: creation, reading and writing, rectangles, channels,
 * merging, searching and freeing. Small pictures are written as rows of ARGB numbers, built by
 * FromRows and read back by ToRows, so that a whole result is compared at once. Most expected
 * values pin down edge cases such as fractions, clipping, overlap and colour kept at alpha 0. A
 * freed picture must stay harmless to use in drawing and copying, though encoding it throws.
 */
#include "runtime/picture/Picture.h"

#include "runtime/display/Bitmap.h"
#include "runtime/display/Container.h"

#include <cmath>
#include <functional>
#include <gtest/gtest.h>

using namespace Runtime;

namespace
{

using Row = std::vector<uint32_t>;

// Takes the width from the first row, so there must be at least one row, and the others should be
// as long.
Ref<Picture> FromRows(const std::vector<Row>& rows)
{
    const Ref<Picture> picture = Make<Picture>(rows[0].size(), rows.size());
    for (size_t y = 0; y < rows.size(); y++)
        for (size_t x = 0; x < rows[y].size(); x++)
            picture->SetPixel(int(x), int(y), rows[y][x]);
    return picture;
}

// Copies straight from the pixel memory, which runs row by row without gaps. The picture must not
// be freed, as Data() is then null.
std::vector<Row> ToRows(const Picture& picture)
{
    std::vector<Row> rows(picture.Height());
    for (int y = 0; y < picture.Height(); y++)
        rows[y].assign(picture.Data() + y * picture.Width(), picture.Data() + (y + 1) * picture.Width());
    return rows;
}

} // namespace

TEST(Picture, RefusesSizesThatCannotBe)
{
    // Sizes are cut to whole numbers before they are judged, so 0.9 counts as 0 and is refused,
    // while 2.9 x 1.2 below makes 2 x 1.
    const double bad[][2] = {{0, 5}, {5, 0.9}, {-3, 5}, {NAN, 5}, {5, INFINITY}, {Picture::MAX_SIDE + 1, 1}};
    for (const auto& [width, height] : bad)
        EXPECT_THROW(Make<Picture>(width, height), Error) << width << " x " << height;
    EXPECT_EQ(Make<Picture>(2.9, 1.2, 7)->Bounds(), (Rect{0, 0, 2, 1}));
}

TEST(Picture, ReadsAndWritesOutsideDoNothing)
{
    const Ref<Picture> picture = Make<Picture>(2, 2, 0x01020304);
    for (const auto& [x, y] : {std::pair(-1, 0), {0, -1}, {2, 0}, {0, 2}}) {
        picture->SetPixel(x, y, 5);
        EXPECT_EQ(picture->Pixel(x, y), 0u);
    }
    EXPECT_EQ(ToRows(*picture), (std::vector<Row>{{0x01020304, 0x01020304}, {0x01020304, 0x01020304}}));
}

TEST(Picture, OperationsOnRectangles)
{
    using P = Picture;
    constexpr uint32_t A = 0x80102030, B = 0x01FF00AA, C = 0x00FFFFFF; // C keeps its colour at alpha 0
    const Ref<P> other = FromRows({{0xFF000000, 0x40C86432}, {0x00112233, 0x80FFFFFF}});
    const struct
    {
        const char* name;
        std::function<void(P&)> change;
        std::vector<Row> expected;
    } cases[] = {
        {"fill, cut toward zero and clipped",
         [](P& p) {
             // 1.9 is cut to 1 and -0.9 to 0, so the fill starts in column 1 of row 0; its width
             // of 9 ends at the picture's edge.
             p.Fill({1.9, -0.9, 9, 1.9}, 7);
         },
         {{A, 7, 7}, {C, A, B}}},
        {"fill nothing",
         [](P& p) {
             p.Fill({0, 0, 0.9, 2}, 7);
         },
         {{A, B, C}, {C, A, B}}},
        {"fill out of every range",
         [](P& p) {
             // The NaN counts as 0, so row 0 is filled, and the huge width still reaches across
             // the picture from its far left start.
             p.Fill({-1e300, NAN, 1e301, 1}, 7);
         },
         {{7, 7, 7}, {C, A, B}}},
        {"copy replaces",
         [&](P& p) { p.Copy(*other, other->Bounds(), 1, 0); },
         {{A, 0xFF000000, 0x40C86432}, {C, 0x00112233, 0x80FFFFFF}}},
        {"copy clipped on both sides",
         [&](P& p) {
             // Clipping on one side has to shift the other: source column -1 goes to -2, so column
             // 1 lands in column 0, and source row 0 in row 1. The rest falls outside.
             p.Copy(*other, {-1, 0, 9, 9}, -2, 1);
         },
         {{A, B, C}, {0x40C86432, A, B}}},
        {"copy over itself",
         [](P& p) {
             // Copied pixel by pixel from the left, A would be written over B before B is read,
             // and the row would end as A, A, A.
             p.Copy(p, {0, 0, 2, 2}, 1, 0);
         },
         {{A, A, B}, {C, C, A}}},
        {"alpha channel",
         [&](P& p) {
             // The lower row looks untouched because the alphas copied there, 0x00 and 0x80, are
             // the ones C and A already have.
             p.CopyChannel(*other, {0, 0, 2, 2}, 0, 0, P::Channel::ALPHA, P::Channel::ALPHA);
         },
         {{0xFF102030, 0x40FF00AA, C}, {C, 0x80102030, B}}},
        {"red into alpha",
         [&](P& p) {
             p.CopyChannel(*other, {1, 0, 1, 1}, 2, 1, P::Channel::RED, P::Channel::ALPHA);
         },
         {{A, B, C}, {C, A, 0xC8FF00AA}}},
        // (200 x 255 + 16 x 1) / 256 = 199, (100 x 255 + 32) / 256 = 99, (50 x 255 + 48) / 256 = 49,
        // (64 x 64 + 128 x 192) / 256 = 112
        {"merge",
         [&](P& p) {
             p.Merge(*other, {1, 0, 1, 1}, 0, 0, 255, 255, 255, 64);
         },
         {{0x70C76331, B, C}, {C, A, B}}},
        {"merge all",
         [&](P& p) {
             // 256 is the full weight and replaces the pixel exactly, while the 255 above leaves a
             // trace of the old colour.
             p.Merge(*other, {1, 0, 1, 1}, 0, 0, 256, 256, 256, 256);
         },
         {{0x40C86432, B, C}, {C, A, B}}},
        {"transform alpha",
         [](P& p) {
             p.Transform({0, 0, 1, 1}, ColorTransform::Alpha(0.5));
         },
         {{0x40102030, B, C}, {C, A, B}}},
    };
    for (const auto& [name, change, expected] : cases) {
        // Each case starts from a fresh picture, so no case depends on the ones before it.
        const Ref<P> picture = FromRows({{A, B, C}, {C, A, B}});
        change(*picture);
        EXPECT_EQ(ToRows(*picture), expected) << name;
    }
}

TEST(Picture, RowsOfEveryLengthChangeAlike)
{
    // Four pixels are worked on at once; the last ones of a row must not differ.
    const Ref<Picture> other = Make<Picture>(9, 1, 0x40C86432);
    for (int width = 1; width <= 9; width++) {
        const Ref<Picture> picture = Make<Picture>(9, 1, 0x80102030);
        const Rect part = {0, 0, double(width), 1};
        // Merging gives 0x70C76331, as in the case above; then blue 0x32 of the other picture
        // becomes the alpha, which makes 0x32C76331.
        picture->Merge(*other, part, 0, 0, 255, 255, 255, 64);
        picture->CopyChannel(*other, part, 0, 0, Picture::Channel::BLUE, Picture::Channel::ALPHA);
        EXPECT_EQ(picture->Find(~0u, 0x32C76331), part);
        // The pixels behind the part must be untouched; at width 9 none are left and the empty
        // rectangle has width 0.
        EXPECT_EQ(picture->Find(~0u, 0x80102030).width, 9 - width);
    }
}

TEST(Picture, FindsTheSmallestRectangle)
{
    const Ref<Picture> picture = Make<Picture>(20, 10, 0x00FFFFFF);
    EXPECT_TRUE(picture->Find(0xFF000000, 0xFF000000).IsEmpty());
    picture->SetPixel(3, 7, 0xFF000000);
    picture->SetPixel(12, 2, 0xFF123456);
    picture->SetPixel(19, 9, 0xFE000000);
    // Only the bits in the mask are compared, so any colour at alpha 0xFF counts and 0xFE does
    // not. Columns 3 to 12 and rows 2 to 7 make 10 x 6.
    EXPECT_EQ(picture->Find(0xFF000000, 0xFF000000), (Rect{3, 2, 10, 6}));
    // Looks for pixels whose colour is not white, whatever their alpha. This takes in (19, 9) too,
    // so the rectangle grows to 17 x 8.
    EXPECT_EQ(picture->Find(0xFFFFFF, 0xFFFFFF, false), (Rect{3, 2, 17, 8}));
}

TEST(Picture, PartsClonesAndFreedPictures)
{
    const Ref<Picture> picture = FromRows({{1, 2}, {3, 4}});
    // The part reaches one column past the edge, and what lies there is filled with 0.
    EXPECT_EQ(ToRows(*picture->Part({1, 1, 2, 1})), (std::vector<Row>{{4, 0}}));
    const Ref<Picture> clone = picture->Clone();
    picture->Free();
    EXPECT_EQ(picture->Pixel(0, 0), 0u);
    picture->SetPixel(0, 0, 5);
    picture->Fill({0, 0, 2, 2}, 5);
    // With the freed picture as target, then as source of a drawing and of a copy, nothing may
    // happen; the clone has pixels of its own and is compared at the end.
    picture->Draw(*Make<Bitmap>(clone));
    clone->Draw(*Make<Bitmap>(picture));
    clone->Copy(*picture, {0, 0, 2, 2}, 0, 0);
    EXPECT_TRUE(picture->IsFreed());
    EXPECT_EQ(picture->Data(), nullptr) << "it still holds its memory";
    EXPECT_THROW(picture->EncodePng(), Error);
    EXPECT_EQ(ToRows(*clone), (std::vector<Row>{{1, 2}, {3, 4}}));
}
