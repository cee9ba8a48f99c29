/*
 * Checks how SVG markup becomes pixels. Where the tests look at pixels, they make art with
 * FromSvg, take a raster from At or Coverage, and use its matrix to get from raster pixels back to
 * the art's own coordinates. Bounds and Covers are checked in those coordinates too. The markup
 * constants are built into larger documents, and the log counter serves the test of broken markup.
 */
#include "runtime/picture/VectorArt.h"

#include "ProjectFile.h"

#include <cmath>
#include <gtest/gtest.h>
#include <limits>

using namespace Runtime;

namespace
{

const char SQUARE[] = "<rect x='-10' y='-20' width='30' height='40'/>";
const char NAMESPACE[] = "xmlns='http://www.w3.org/2000/svg' xmlns:xlink='http://www.w3.org/1999/xlink'";

int log_lines = 0;

} // namespace

TEST(VectorArt, IsRasterisedAgainOnlyForALargerStep)
{
    const auto art = VectorArt::FromSvg(SQUARE);
    // The matrix leads from raster pixels to art units, so 1 / a is the number of pixels for one
    // unit. Steps are the device scale doubled or halved: 0.3 * 1.5 = 0.45 gets 0.75, and 1.1 *
    // 1.5 = 1.65 gets 3.
    const auto scale = [&](double shown, double device) { return 1 / art->At(shown, device).matrix.a; };
    EXPECT_DOUBLE_EQ(scale(0.3, 1.5), 0.75);
    const Ref<Picture> large = art->At(1.1, 1.5).picture;
    EXPECT_DOUBLE_EQ(scale(1.1, 1.5), 3);
    // A smaller scale is served by the larger raster made before, and 2 * 1.5 = 3 is just what
    // that one holds.
    EXPECT_EQ(art->At(0.2, 1.5).picture, large);
    EXPECT_EQ(art->At(2, 1.5).picture, large);
    EXPECT_DOUBLE_EQ(scale(1, 1.7), 1.7); // a drawing into a picture has its own
    EXPECT_EQ(art->At(2, 1.5).picture, large);

    // A raster has room for a soft edge, and its matrix tells where it lies.
    const VectorArt::Raster& raster = art->At(1, 1);
    // At scale 1 the square gets a margin of one pixel on each side, so raster pixel 0, 0 is empty
    // and 1, 1 is the square's first.
    EXPECT_EQ(raster.matrix.Apply(raster.picture->Bounds()), (Rect{-11, -21, 32, 42}));
    EXPECT_EQ(raster.picture->Pixel(0, 0), 0u);
    EXPECT_EQ(raster.picture->Pixel(1, 1), 0xFF000000);
}

TEST(VectorArt, AVeilOverTheScreenTakesOnePixel)
{
    const std::string veil =
        "<rect x='-1068' y='-600' width='3160' height='1968' fill-opacity='0.6' fill='#0000ff'";
    const auto flat = VectorArt::FromSvg(veil + "/>");
    const VectorArt::Raster raster = flat->At(1);
    EXPECT_EQ(raster.picture->Bounds(), (Rect{0, 0, 1, 1}));
    // The alpha is 0.6 * 255 = 153, or 0x99, and the matrix stretches this one pixel over the
    // whole rectangle.
    EXPECT_EQ(raster.picture->Pixel(0, 0), 0x990000FF);
    EXPECT_EQ(raster.matrix.Apply(raster.picture->Bounds()), (Rect{-1068, -600, 3160, 1968}));
    EXPECT_TRUE(flat->Covers({-1060, 1360}));

    // The veil's markup is left open so that each of these can end it. Rounded corners, a stroke
    // or a second shape are more than one stretched pixel can show.
    for (const char* more : {" rx='90'/>", " stroke='red'/>", "/><circle r='2'/>"})
        EXPECT_GT(VectorArt::FromSvg(veil + more)->At(0.1).picture->Width(), 1) << more;
}

TEST(VectorArt, HugeArtAndWildScalesStaySmallEnough)
{
    const double infinity = std::numeric_limits<double>::infinity();
    for (const char* markup : {"<rect width='90000' height='3000'/>", "<rect width='1e30' height='5'/>",
                               "<rect width='1e-9' height='1e9'/>",
                               "<g transform='scale(1e200)'><rect x='1e200' width='9' height='9'/></g>",
                               "<path d='M0 0H1e300V5z'/>"})
        for (const double scale : {1.0, 1000.0, 1e300, infinity, std::nan("")}) {
            const Ref<Picture> picture = VectorArt::FromSvg(markup)->At(scale).picture;
            // Having no raster is allowed here. The check after the loop makes sure that plain
            // large art still gets one.
            if (!picture)
                continue;
            EXPECT_LE(picture->Width(), Picture::MAX_SIDE);
            EXPECT_LE(picture->Height(), Picture::MAX_SIDE);
            EXPECT_LE(picture->Width() * picture->Height(), VectorArt::MAX_PIXELS * 1.01);
        }
    EXPECT_TRUE(VectorArt::FromSvg("<rect width='90000' height='3000'/>")->At(1).picture);
}

TEST(VectorArt, ColoursAreStraightAndCoverageIsOpaque)
{
    const auto art =
        VectorArt::FromSvg("<g opacity='.5'><rect width='9' height='9' fill='#ff8040'/>"
                           "<rect x='9' width='9' height='9' fill-opacity='.1' fill='url(#g)'/></g>"
                           "<linearGradient id='g'><stop stop-opacity='0'/></linearGradient>");
    const auto pixel = [](const VectorArt::Raster& raster, int x) { return raster.picture->Pixel(x + 1, 5); };
    const uint32_t shown = pixel(art->At(1), 4);
    // Half opacity gives alpha 128, but green and blue stay 0x80 and 0x40 as in the markup.
    // Multiplied by the alpha they would be about 0x40 and 0x20.
    EXPECT_NEAR(shown >> 24, 128, 1);
    EXPECT_NEAR(shown >> 8 & 255, 0x80, 1);
    EXPECT_NEAR(shown & 255, 0x40, 1);
    // Art x 14 is in the second rectangle, whose gradient is fully transparent. It draws nothing,
    // yet it counts for Coverage and Covers.
    EXPECT_EQ(pixel(art->At(1), 14), 0u);
    EXPECT_EQ(pixel(art->Coverage(1), 4) >> 24, 255u);
    EXPECT_EQ(pixel(art->Coverage(1), 14) >> 24, 255u);
    EXPECT_TRUE(art->Covers({14, 4}));
    EXPECT_FALSE(art->Covers({14, 9.5}));
}

TEST(VectorArt, SvgKeepsItsCoordinates)
{
    const std::string name(NAMESPACE), square(SQUARE);
    const Rect bounds = {-10, -20, 30, 40};
    // The group's square starts at 100 - 2 * 10 = 80 and 5 - 2 * 20 = -35 and is 60 by 80. The
    // size and viewBox of an svg element don't move or scale its content. At 96 units to the inch,
    // both 25.4mm and 72pt are 96.
    const struct
    {
        std::string markup;
        Rect bounds;
    } cases[] = {
        {square, bounds},
        {"<g transform='translate(100 5) scale(2)'>" + square + "</g>", {80, -35, 60, 80}},
        {"<defs><path id='p' d='M0 0H8V8H0z'/></defs><use href='#p'/><use xlink:href='#p' x='8'/>",
         {0, 0, 16, 8}},
        {"<svg " + name + ">" + square + "</svg>", bounds},
        {"<svg " + name + " width='64' height='9'>" + square + "</svg>", bounds},
        {"<svg width='1em' height='1em' viewBox='0 0 32 32' " + name + ">" + square + "</svg>", bounds},
        {"<?xml version='1.0'?>\n<!-- <g> --><!DOCTYPE svg PUBLIC '-//W3C//DTD SVG 1.1//EN' "
         "'http://www.w3.org/Graphics/SVG/1.1/DTD/svg11.dtd'>\n<svg viewBox=\"-50 -50 90 70\"\n   "
         "stroke-width='2'\n   "
         "width=\"210mm\" " +
             name + ">" + square + "</svg>",
         bounds},
        {"<rect width='25.4mm' height='72pt'/>", {0, 0, 96, 96}},
        {"", {}},
    };
    for (const auto& [markup, expected] : cases) {
        const auto art = VectorArt::FromSvg(markup);
        EXPECT_EQ(art->Bounds(), expected) << markup;
        if (!expected.IsEmpty()) {
            const VectorArt::Raster& raster = art->At(1);
            const Rect ink = raster.picture->Find(0xFF000000, 0xFF000000);
            EXPECT_EQ(raster.matrix.Apply(ink), expected) << markup;
        }
    }
}

TEST(VectorArt, GroupsAreWholeLeftOfTheOrigin)
{
    const std::string square(SQUARE);
    for (const std::string& group :
         {"<g opacity='.9'>" + square + "</g>",
          "<g clip-path='url(#c)'>" + square + "</g><clipPath id='c'>" + square + "</clipPath>",
          "<svg " + std::string(NAMESPACE) + "><g opacity='.9'>" + square + "</g></svg>"}) {
        const VectorArt::Raster raster = VectorArt::FromSvg(group)->At(2);
        // Find gives the rectangle around the pixels whose masked bits equal the colour; with
        // false it takes those that differ, here all with an alpha above 0. The matrix takes back
        // the doubling of scale 2.
        EXPECT_EQ(raster.matrix.Apply(raster.picture->Find(0xFF000000, 0, false)), (Rect{-10, -20, 30, 40}))
            << group;
    }
    // A soft shadow reaches farther than what casts it.
    const auto blurred = VectorArt::FromSvg("<filter id='f'><feGaussianBlur stdDeviation='1'/></filter>"
                                            "<g filter='url(#f)'>" +
                                            square + "</g>");
    EXPECT_GT(blurred->At(1).picture->Pixel(2, 24) >> 24, 0u);
    EXPECT_LT(blurred->At(1).picture->Pixel(2, 24) >> 24, 128u);
}

TEST(VectorArt, BrokenAndHostileMarkupCoversNothing)
{
    SetLogHook([](std::string_view) { ++log_lines; });
    const std::string file = "file://" + ProjectFile("CMakeLists.txt");
    const struct
    {
        std::string markup;
        int lines;
    } cases[] = {
        {"<path d='M0 0H9", 1},
        {"<svg xmlns='http://www.w3.org/2000/svg'><rect width='9' height='9'/>", 1},
        {"<!DOCTYPE svg [<!ENTITY x SYSTEM '" + file + "'>]><svg " + std::string(NAMESPACE) +
             "><text y='20'>&x;</text></svg>",
         1},
        {"<image width='9' height='9' "
         "href='data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAA"
         "DUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg=='/>",
         0},
    };
    for (const auto& [markup, lines] : cases) {
        // The hook adds to this counter, so it starts at 0 for each markup. The broken documents
        // log one line; the image is left out without one.
        log_lines = 0;
        const auto art = VectorArt::FromSvg(markup);
        EXPECT_FALSE(art->At(1).picture) << markup;
        EXPECT_FALSE(art->Covers({1, 1}));
        EXPECT_EQ(log_lines, lines) << markup;
    }
    SetLogHook(nullptr);
}

TEST(VectorArt, EqualMarkupIsShared)
{
    const auto art = VectorArt::FromSvg(SQUARE);
    EXPECT_EQ(VectorArt::FromSvg(SQUARE), art);
    EXPECT_NE(VectorArt::FromSvg("<circle r='5'/>"), art);
}
