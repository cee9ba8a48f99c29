/*
 * Draws vector figures and checks them in two ways: by their geometry, through Bounds and Covers,
 * and by the pixels they leave once Shown has rendered them into a picture. Drawings are changed
 * and shown again within a test, so stale results would be noticed too. Pixels are read as alpha,
 * red, green and blue from the top byte down. Find gives the box around the pixels whose masked
 * value equals the given one, or differs from it when the last argument is false.
 */
#include "runtime/picture/Drawing.h"

#include "runtime/display/Container.h"
#include "runtime/picture/Picture.h"

#include <cmath>
#include <gtest/gtest.h>
#include <limits>

using namespace Runtime;

namespace
{

// The picture is new and starts transparent, so whatever isn't transparent afterwards comes from
// the object.
Ref<Picture> Shown(DisplayObject& object, int width, int height, const ColorTransform& colour = {})
{
    const auto picture = Make<Picture>(width, height);
    picture->Draw(object, {{}, colour});
    return picture;
}

} // namespace

TEST(Drawing, FiguresAndTheirBounds)
{
    using Draw = void (*)(Drawing&);
    // The outside points often lie within the bounds, to test the shape and not its box. For the
    // circle, (6, 6) is about 12.7 away from the centre (15, 15), beyond the radius of 10.
    const struct
    {
        const char* name;
        Draw draw;
        Rect bounds;
        Point inside, outside;
    } cases[] = {
        {"rectangle", [](Drawing& d) { d.Rectangle(2, 3, 20, 10); }, {2, 3, 20, 10}, {3, 4}, {1, 4}},
        {"backwards", [](Drawing& d) { d.Rectangle(22, 13, -20, -10); }, {2, 3, 20, 10}, {3, 4}, {1, 4}},
        {"circle by its centre", [](Drawing& d) { d.Circle(15, 15, 10); }, {5, 5, 20, 20}, {8, 10}, {6, 6}},
        {"ellipse by its box", [](Drawing& d) { d.Ellipse(2, 4, 20, 10); }, {2, 4, 20, 10}, {4, 9}, {3, 5}},
        {"round corners",
         [](Drawing& d) { d.RoundRectangle(0, 0, 40, 30, 20, 10); },
         {0, 0, 40, 30},
         {4, 3},
         {1, 1}},
        {"corners larger than it",
         [](Drawing& d) { d.RoundRectangle(0, 0, 20, 20, 99, 99); },
         {0, 0, 20, 20},
         {10, 1},
         {1, 1}},
        {"hole",
         [](Drawing& d) {
             d.Rectangle(0, 0, 30, 30);
             // Two figures of one fill cancel each other where they overlap, so the circle becomes
             // a hole.
             d.Circle(15, 15, 8);
         },
         {0, 0, 30, 30},
         {2, 2},
         {15, 15}},
        {"curve",
         [](Drawing& d) {
             d.MoveTo(0, 20);
             // The control point is not part of the bounds. Halfway along, the curve is at y = 20
             // / 4 + 0 / 2 + 20 / 4 = 10, its highest point.
             d.CurveTo(10, 0, 20, 20);
         },
         {0, 10, 20, 10},
         {10, 12},
         {10, 8}},
        {"open figure",
         [](Drawing& d) {
             // Starts at the origin without a MoveTo and is not closed. The fill closes it along
             // the diagonal, so (15, 5) is inside and (5, 15) is not.
             d.LineTo(20, 0);
             d.LineTo(20, 20);
         },
         {0, 0, 20, 20},
         {15, 5},
         {5, 15}},
    };
    for (const auto& [name, draw, bounds, inside, outside] : cases) {
        const auto shape = Make<Shape>();
        Drawing& drawing = shape->GetDrawing();
        // Alpha 0 at first: the area has bounds and can be hit, but leaves no pixel.
        drawing.BeginFill(0xFF8040, 0);
        draw(drawing);
        drawing.EndFill();
        EXPECT_NEAR((shape->Bounds().Centre() - bounds.Centre()).Length(), 0, 1e-6) << name;
        EXPECT_NEAR(shape->Width(), bounds.width, 1e-6) << name;
        EXPECT_NEAR(shape->Height(), bounds.height, 1e-6) << name;
        EXPECT_TRUE(drawing.Covers(inside)) << name; // an invisible area too
        EXPECT_FALSE(drawing.Covers(outside)) << name;
        EXPECT_EQ(Shown(*shape, 40, 40)->Find(0xFF000000, 0, false), Rect()) << name;

        drawing.Clear();
        EXPECT_TRUE(drawing.IsEmpty() && shape->Bounds().IsEmpty()) << name;
        drawing.BeginFill(0xFF8040);
        // The fill is not ended this time; an area still open has to show as well.
        draw(drawing);
        const auto picture = Shown(*shape, 40, 40);
        EXPECT_EQ(picture->Pixel(int(inside.x), int(inside.y)), 0xFFFF8040) << name;
        // Smoothed edges may touch a pixel just outside, so less than half alpha is accepted
        // there.
        EXPECT_LT(picture->Pixel(int(outside.x), int(outside.y)) >> 24, 128u) << name;
    }
}

TEST(Drawing, OutlinesLieAboveTheirAreas)
{
    const auto shape = Make<Shape>();
    Drawing& drawing = shape->GetDrawing();
    drawing.LineStyle(8, 0xFF0000);
    for (const double left : {10, 40}) {
        drawing.BeginFill(0x0000FF);
        drawing.Rectangle(left, 10, 40, 40);
        drawing.EndFill();
    }
    // Outlines lie centred on the edge, 4 to each side: 6 to 14 around the first left edge and 36
    // to 44 around the second. The first right edge is at 50, inside the second area.
    const auto picture = Shown(*shape, 100, 60);
    EXPECT_EQ(picture->Pixel(12, 30), 0xFFFF0000);
    EXPECT_EQ(picture->Pixel(42, 30), 0xFFFF0000);
    EXPECT_EQ(picture->Pixel(50, 30), 0xFF0000FF); // the second area hides the first one's outline
}

TEST(Drawing, LinesKeepTheirLookUntilItChanges)
{
    const auto shape = Make<Shape>();
    Drawing& drawing = shape->GetDrawing();
    drawing.LineTo(90, 90); // no style, no line
    EXPECT_TRUE(shape->Bounds().IsEmpty());
    drawing.MoveTo(10, 20);
    drawing.LineStyle(2, 0xFF0000, 1, Drawing::Caps::NONE);
    drawing.LineTo(30, 20);
    drawing.LineStyle(10, 0x0000FF, 1, Drawing::Caps::NONE);
    drawing.LineTo(50, 20);
    drawing.LineStyle(0);
    drawing.LineTo(50, 90);
    const auto picture = Shown(*shape, 100, 100);
    // Without caps the lines end exactly at 10, 30 and 50. Around y = 20 the thin one covers 19 to
    // 21 and the thick one 15 to 25.
    EXPECT_EQ(picture->Find(0xFFFFFFFF, 0xFFFF0000), (Rect{10, 19, 20, 2}));
    EXPECT_EQ(picture->Find(0xFFFFFFFF, 0xFF0000FF), (Rect{30, 15, 20, 10}));
    EXPECT_TRUE(drawing.Covers({40, 16}));
    EXPECT_FALSE(drawing.Covers({20, 16}));
}

// Lines and boxes are drawn as triangles; where that can't be they are rasterised. Both look the same.
TEST(Drawing, TrianglesLookLikeTheRaster)
{
    const auto shape = Make<Shape>();
    Drawing& drawing = shape->GetDrawing();
    double width = 1;
    for (const auto caps : {Drawing::Caps::NONE, Drawing::Caps::ROUND, Drawing::Caps::SQUARE}) {
        // The widths are 5, 9 and 13, and the start at eight times the width (40, 72, 104) keeps
        // the three figures apart.
        drawing.LineStyle(width += 4, 0xFFFFFF, 1, caps);
        drawing.MoveTo(width * 8, 20);
        drawing.LineTo(width * 8 + 30, 50);
        drawing.LineTo(width * 8, 70);
    }
    drawing.LineStyle(0);
    drawing.BeginFill(0x00FF00);
    drawing.Rectangle(10.5, 90, 60, 20.25);
    drawing.EndFill();
    ColorTransform nearly;
    // Leads to the raster with next to no change in the look: a thousandth of 255 is about a
    // quarter of one alpha step.
    nearly.alpha = 0.999;
    const auto triangles = Shown(*shape, 160, 120), raster = Shown(*shape, 160, 120, nearly);
    double differences = 0, all = 0;
    for (int y = 0; y < 120; ++y)
        for (int x = 0; x < 160; ++x) {
            const double a = triangles->Pixel(x, y) >> 24, b = raster->Pixel(x, y) >> 24;
            // A single edge pixel may differ a good deal between the two ways; over the whole
            // picture the differences must stay below 3 percent.
            ASSERT_NEAR(a, b, 100) << x << ", " << y; // a gap or a bump
            differences += std::abs(a - b);
            all += b;
        }
    EXPECT_LT(differences / all, 0.03);
}

TEST(Drawing, TranslucentLinesDontAddUp)
{
    const auto shape = Make<Shape>();
    shape->GetDrawing().LineStyle(10, 0xFFFFFF, 0.5);
    // The first and third lines cross at (20, 20), while (10, 10) lies on the first alone. Equal
    // pixels mean that the crossing was not painted twice.
    for (const Point to : {Point{40, 40}, {40, 0}, {0, 40}})
        shape->GetDrawing().LineTo(to.x, to.y);
    const auto picture = Shown(*shape, 40, 40);
    EXPECT_EQ(picture->Pixel(20, 20), picture->Pixel(10, 10));
    shape->GetDrawing().Clear();
    shape->GetDrawing().LineStyle(10, 0xFFFFFF);
    for (const Point to : {Point{40, 40}, {40, 0}, {0, 40}})
        shape->GetDrawing().LineTo(to.x, to.y);
    // Here the lines are opaque and the object as a whole is faded, which must not reveal the
    // crossing either.
    const auto faded = Shown(*shape, 40, 40, ColorTransform::Alpha(0.5));
    EXPECT_EQ(faded->Pixel(20, 20), faded->Pixel(10, 10));
}

TEST(Drawing, GrowsWhileItIsShown)
{
    const auto shape = Make<Shape>();
    shape->GetDrawing().LineStyle(4, 0xFFFFFF);
    for (int i = 1; i <= 1000; ++i) {
        shape->GetDrawing().LineTo(i * 0.1, i % 2);
        if (i % 100 != 0)
            continue;
        // The line is 4 wide and reaches 2 beyond its end: after 1000 steps to 100 + 2 = 102,
        // within a pixel. A picture of an earlier state would end too far left.
        EXPECT_NEAR(Shown(*shape, 110, 5)->Find(0xFF000000, 0xFF000000).Right(), i * 0.1 + 2, 1.01);
    }
}

TEST(Drawing, CopiesStandStill)
{
    const auto shape = Make<Shape>(), copy = Make<Shape>();
    shape->GetDrawing().BeginFill(0);
    shape->GetDrawing().Rectangle(0, 0, 10, 10);
    copy->GetDrawing().Circle(50, 50, 20);
    // Replaces the circle that was there. From here on, changes to either drawing must not reach
    // the other.
    copy->GetDrawing().CopyFrom(shape->GetDrawing());
    shape->GetDrawing().Rectangle(0, 0, 99, 10);
    EXPECT_EQ(copy->Bounds(), (Rect{0, 0, 10, 10}));
    copy->GetDrawing().LineStyle(2);
    copy->GetDrawing().LineTo(0, 50);
    EXPECT_EQ(shape->Bounds(), (Rect{0, 0, 99, 10}));
}

TEST(Drawing, PictureFillsAreShiftedScaledAndNotRepeated)
{
    const auto picture = Make<Picture>(8, 4, 0xFF0000FF);
    // The left half stays blue, the right half becomes red.
    picture->Fill({4, 0, 4, 4}, 0xFFFF0000);
    const auto shape = Make<Shape>();
    // The right half, as it lies when the whole is moved to the left.
    shape->GetDrawing().FillWithPicture({2, 2, 4, 4}, picture, Matrix().Translate(-2, 2));
    EXPECT_EQ(shape->Bounds(), (Rect{2, 2, 4, 4}));
    EXPECT_EQ(Shown(*shape, 20, 20)->Find(0xFFFFFFFF, 0xFFFF0000), (Rect{2, 2, 4, 4}));
    EXPECT_TRUE(shape->GetDrawing().Covers({3, 3}));

    shape->GetDrawing().Clear();
    // At half size the 8 x 4 picture covers 4 x 2. The rest of the 20 x 20 area is neither painted
    // nor hit.
    shape->GetDrawing().FillWithPicture({0, 0, 20, 20}, picture, Matrix().Scale(0.5, 0.5), false);
    EXPECT_EQ(Shown(*shape, 20, 20)->Find(0xFF000000, 0xFF000000), (Rect{0, 0, 4, 2}));
    EXPECT_FALSE(shape->GetDrawing().Covers({10, 10}));
    picture->Free();
    EXPECT_EQ(Shown(*shape, 20, 20)->Find(0xFF000000, 0, false), Rect());
}

TEST(Drawing, AsMask)
{
    const auto holder = Make<Container>();
    const auto shown = Make<Shape>(), mask = Make<Shape>();
    shown->GetDrawing().BeginFill(0xFFFFFF);
    shown->GetDrawing().Rectangle(0, 0, 50, 50);
    shown->SetMask(mask);
    holder->Add(shown);
    holder->Add(mask);
    EXPECT_EQ(Shown(*holder, 50, 50)->Find(0xFF000000, 0, false), Rect()); // nothing drawn hides everything

    // Neither the colour nor the faint alpha of the mask matters: what lies under it stays fully
    // white.
    mask->GetDrawing().BeginFill(0x123456, 0.1);
    mask->GetDrawing().Rectangle(10, 10, 20, 5);
    const auto boxed = Shown(*holder, 50, 50);
    EXPECT_EQ(boxed->Find(0xFFFFFFFF, 0xFFFFFFFF), (Rect{10, 10, 20, 5}));
    EXPECT_EQ(boxed->Find(0xFF000000, 0, false), (Rect{10, 10, 20, 5}));

    // Now the mask is more than a box: (13, 37) lies in the circle's box, but about 9.9 from its
    // centre, beyond the radius of 8.
    mask->GetDrawing().Circle(20, 30, 8);
    EXPECT_EQ(Shown(*holder, 50, 50)->Pixel(20, 30), 0xFFFFFFFF);
    EXPECT_EQ(Shown(*holder, 50, 50)->Pixel(13, 37), 0u);
}

TEST(Drawing, WildNumbersAreHarmless)
{
    const auto shape = Make<Shape>();
    Drawing& drawing = shape->GetDrawing();
    for (const double wild : {std::nan(""), std::numeric_limits<double>::infinity(), -1e300}) {
        drawing.BeginFill(0, wild);
        drawing.LineStyle(wild, 0, wild);
        drawing.MoveTo(wild, 0);
        drawing.LineTo(0, wild);
        drawing.CurveTo(0, 0, wild, wild);
        drawing.Rectangle(0, wild, 5, 5);
        drawing.Circle(0, 0, wild);
        drawing.EndFill();
    }
    EXPECT_TRUE(shape->Bounds().IsEmpty());
    // The drawing must still work after all that: an ordinary line with a very distant end has to
    // pass through (10, 10).
    drawing.LineStyle(3);
    drawing.LineTo(1e6, 1e6);
    EXPECT_EQ(Shown(*shape, 20, 20)->Pixel(10, 10), 0xFF000000);
}
