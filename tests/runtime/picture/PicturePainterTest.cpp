/*
 * Compares PicturePainter's drawing with slow reference arithmetic in doubles and with pixel
 * values worked out by hand. Plain holds a premultiplied copy of a picture, which is halved,
 * sampled and passed through Transformed to predict a target pixel. Other tests draw display
 * objects through Picture::Draw or call the painter directly, covering exact copies, colour
 * transforms, meshes, masks and matrices that cannot be drawn. Where filtering is involved a
 * channel may be off by 2 of 255; upright copies must match exactly.
 */
#include "runtime/picture/PicturePainter.h"

#include "runtime/display/Bitmap.h"
#include "runtime/display/Container.h"
#include "runtime/picture/Drawing.h"
#include "runtime/picture/Picture.h"

#include <cmath>
#include <gtest/gtest.h>
#include <random>

using namespace Runtime;

namespace
{

/// Blue, green, red, alpha; 0 to 1.
using Colour = std::array<double, 4>;

// The colour stays straight, not multiplied by alpha. It can be compared with premultiplied values
// only where alpha is 1, as on GROUND.
Colour ToColour(uint32_t argb)
{
    return {(argb & 255) / 255.0, (argb >> 8 & 255) / 255.0, (argb >> 16 & 255) / 255.0,
            (argb >> 24) / 255.0};
}

/// A picture in real numbers, premultiplied, filtered the slow and plain way.
struct Plain
{
    explicit Plain(const Picture& picture)
        : width(picture.Width())
        , height(picture.Height())
    {
        for (int i = 0; i < width * height; i++) {
            Colour colour = ToColour(picture.Data()[i]);
            // Multiplied by alpha, a transparent pixel adds no colour when pixels are averaged, so
            // hidden colours cannot bleed into their neighbours.
            for (int channel = 0; channel < 3; channel++)
                colour[channel] *= colour[3];
            pixels.push_back(colour);
        }
    }
    // Places outside are moved to the nearest edge pixel, so Halved and Filtered can ask for
    // neighbours beyond the border.
    const Colour& At(int x, int y) const
    {
        return pixels[std::clamp(y, 0, height - 1) * width + std::clamp(x, 0, width - 1)];
    }
    // Makes each new pixel the mean of 2 x 2 old ones. Odd sizes round up: 61 x 47 becomes 31 x
    // 24, and the last column averages column 60 with itself, as At repeats the edge.
    Plain Halved() const
    {
        Plain half = *this;
        half.width = (width + 1) / 2;
        half.height = (height + 1) / 2;
        half.pixels.clear();
        for (int y = 0; y < height; y += 2)
            for (int x = 0; x < width; x += 2) {
                Colour mean = {};
                for (int channel = 0; channel < 4; channel++)
                    mean[channel] = (At(x, y)[channel] + At(x + 1, y)[channel] + At(x, y + 1)[channel] +
                                     At(x + 1, y + 1)[channel]) /
                                    4;
                half.pixels.push_back(mean);
            }
        return half;
    }
    // Blends the four pixels around a place by distance. Pixel centres lie at halves, hence the
    // 0.5: for place.x = 2.25, x is 1 and right is 0.75, so pixel 1 counts a quarter and pixel 2
    // three quarters.
    Colour Filtered(Point place) const
    {
        const double x = std::floor(place.x - 0.5), y = std::floor(place.y - 0.5);
        const double right = place.x - 0.5 - x, down = place.y - 0.5 - y;
        Colour colour = {};
        for (int channel = 0; channel < 4; channel++) {
            const auto at = [&](int i, int j) { return At(int(x) + i, int(y) + j)[channel]; };
            colour[channel] = (at(0, 0) * (1 - right) + at(1, 0) * right) * (1 - down) +
                              (at(0, 1) * (1 - right) + at(1, 1) * right) * down;
        }
        return colour;
    }

    int width, height;
    std::vector<Colour> pixels;
};

// Applies the transform to straight colour, as its multipliers and offsets are meant for that, and
// premultiplies again with the new alpha. Offsets count in steps of 1 / 255.
Colour Transformed(Colour colour, const ColorTransform& by)
{
    const double multipliers[] = {by.blue, by.green, by.red, by.alpha};
    const double offsets[] = {by.blue_offset, by.green_offset, by.red_offset, by.alpha_offset};
    const double alpha = colour[3];
    for (int channel = 0; channel < 4; channel++) {
        // With alpha 0 there is nothing to divide by, and the colour counts as black before the
        // offset is added.
        const double straight = channel == 3 ? alpha : alpha > 0 ? colour[channel] / alpha : 0;
        colour[channel] = std::clamp(straight * multipliers[channel] + offsets[channel] / 255, 0.0, 1.0);
    }
    for (int channel = 0; channel < 3; channel++)
        colour[channel] *= colour[3];
    return colour;
}

/// Smooth colours and alphas, as art has them.
Ref<Picture> Waves(int width, int height)
{
    const Ref<Picture> picture = Make<Picture>(width, height);
    const auto wave = [](double value) {
        // The wave runs from -32 to 288 and is clamped, so there are stretches that are fully
        // transparent or fully opaque as well as smooth slopes between them.
        return uint32_t(std::clamp(128 + 160 * std::sin(value), 0.0, 255.0));
    };
    for (int y = 0; y < height; y++)
        for (int x = 0; x < width; x++)
            picture->SetPixel(x, y,
                              wave(x * 0.21 + y * 0.1) << 24 | wave(x * 0.3) << 16 | wave(y * 0.4) << 8 |
                                  wave(x * 0.2 - y * 0.2));
    return picture;
}

// It is opaque, so the target stays opaque under whatever is drawn, and straight and premultiplied
// values are the same.
constexpr uint32_t GROUND = 0xFF406080;

} // namespace

TEST(PicturePainter, DrawsWhatThePlainWayDraws)
{
    ColorTransform mixed;
    mixed.red = 0.5;
    mixed.alpha = 0.75;
    mixed.green_offset = 60;
    const ColorTransform looks[] = {{}, ColorTransform::Alpha(0.6), ColorTransform::Tint(0x20C040), mixed};
    // Both sides are odd, so that halving has to deal with a last column and row that have no
    // partner.
    const Ref<Picture> picture = Waves(61, 47);
    // A fixed seed gives the same rounds in every run, so a failing round can be repeated.
    std::mt19937 random(7);
    const auto between = [&](double low, double high) {
        return low + (high - low) * random() / 4294967296.0;
    };

    for (int round = 0; round < 60; round++) {
        Matrix matrix;
        // From about 0.09 to 2.8 times the size, so that strong shrinking, which needs halved
        // pictures, and enlarging both occur.
        const double scale = std::exp2(between(-3.5, 1.5));
        // The picture's middle is moved to the origin first, so that it is scaled and turned about
        // itself and then placed well within the target. Every third round mirrors it.
        matrix.Translate(-30, -23).Scale(scale, scale * between(0.8, 1.25) * (round % 3 ? 1 : -1));
        if (round % 4)
            matrix.Rotate(between(0, 7));
        const double down = between(20, 70), across = between(20, 70); // as arguments, their order would vary
        matrix.Translate(across, down);
        const ColorTransform& look = looks[round % std::size(looks)];

        Plain source(*picture);
        // The painter's own choice of level is taken over, so this test checks the drawing at that
        // level, not whether the level is a good one.
        const int level = PictureLevel(matrix);
        for (int i = 0; i < level; i++)
            source = source.Halved();
        const Ref<Picture> target = Make<Picture>(90, 90, GROUND);
        PicturePainter(*target, {5, 5, 80, 80}).DrawPicture(*picture, picture->Bounds(), matrix, look, true);

        int drawn = 0;
        for (int y = 0; y < 90; y++)
            for (int x = 0; x < 90; x++) {
                // Goes backwards from the centre of a target pixel to the place in the picture
                // that it shows.
                const Point place = matrix.Inverted().Apply(Point{x + 0.5, y + 0.5});
                // The distance to the nearest edge of the picture, roughly in target pixels; it is
                // negative outside.
                const double inside = std::min({place.x, place.y, 61 - place.x, 47 - place.y}) * scale;
                if (std::abs(inside) < 0.01)
                    continue; // an edge through a centre
                Colour expected = ToColour(GROUND);
                if (inside > 0 && Rect{5, 5, 80, 80}.Contains({double(x), double(y)})) {
                    drawn++;
                    // The place is in pixels of the full picture and must shrink along with the
                    // source: at level 2, (40, 20) becomes (10, 5).
                    const Colour over = Transformed(source.Filtered(place * std::exp2(-level)), look);
                    // Both sides are premultiplied, so what lies below is simply weighted by the
                    // alpha that is left over.
                    for (int channel = 0; channel < 4; channel++)
                        expected[channel] = over[channel] + expected[channel] * (1 - over[3]);
                }
                const Colour found = ToColour(target->Pixel(x, y));
                for (int channel = 0; channel < 4; channel++)
                    ASSERT_NEAR(found[channel] * 255, expected[channel] * 255, 2)
                        << "round " << round << ", channel " << channel << " of " << x << ", " << y;
            }
        // Without this a round whose picture missed the target would pass by comparing bare
        // ground.
        EXPECT_GT(drawn, 10) << round;
    }
}

TEST(PicturePainter, UprightCopiesAreExact)
{
    // Nearly transparent colour survives, what is covered by nothing stays, and hidden colour is not drawn.
    const Ref<Picture> picture = Make<Picture>(3, 1);
    // At alpha 1 a detour through premultiplied bytes would leave almost nothing of the colour, so
    // equality here shows that upright pixels are carried over as they are.
    picture->SetPixel(0, 0, 0x01C86432);
    picture->SetPixel(1, 0, 0x00123456);
    picture->SetPixel(2, 0, 0xFF010203);
    const Ref<Picture> target = Make<Picture>(4, 2, 0x00FFFFFF);
    target->Draw(*Make<Bitmap>(picture), Matrix{1, 0, 0, 1, 1, 1});
    EXPECT_EQ(target->Pixel(1, 1), 0x01C86432u);
    EXPECT_EQ(target->Pixel(2, 1), 0x00FFFFFFu);
    EXPECT_EQ(target->Pixel(3, 1), 0xFF010203u);
    EXPECT_EQ(target->Find(~0u, 0x00FFFFFF, false), (Rect{1, 1, 3, 1}));

    // The same picture as source and target.
    picture->Draw(*Make<Bitmap>(picture), Matrix{1, 0, 0, 1, 1, 0});
    // Pixel 1 was hidden when the drawing began, so pixel 2 keeps its value. Reading pixels that
    // this same drawing had already changed would blend 0x01C86432 into it.
    EXPECT_EQ(picture->Pixel(1, 0), 0x01C86432u);
    EXPECT_EQ(picture->Pixel(2, 0), 0xFF010203u);
}

TEST(PicturePainter, ColourTransformsReachTheWholeRectangle)
{
    const Ref<Picture> target = Make<Picture>(10, 10);
    Picture::DrawOptions options;
    options.matrix = {1, 0, 0, 1, 2, 3};
    // Four multipliers, then four offsets. Transparent white gets alpha 0 + 255, red clamped to
    // 255, and green and blue 255 - 255 = 0, so every pixel of the bitmap turns into opaque red.
    options.colour = {1, 1, 1, 1, 255, -255, -255, 255};
    target->Draw(*Make<Bitmap>(Make<Picture>(4, 5, 0x00FFFFFF)), options);
    EXPECT_EQ(target->Find(~0u, 0xFFFF0000), (Rect{2, 3, 4, 5}));
    EXPECT_EQ(target->Find(~0u, 0, false), (Rect{2, 3, 4, 5}));

    // Of vector art only what it covers, however faintly.
    const Ref<Shape> disc = Make<Shape>();
    // An alpha of 0.02 is about 5 of 255, yet the offset lifts every covered pixel to full red.
    disc->GetDrawing().BeginFill(0x123456, 0.02);
    disc->GetDrawing().Circle(4, 3, 3);
    target->Fill(target->Bounds(), 0);
    target->Draw(*disc, options);
    // The circle spans 1 to 7 across and 0 to 6 down; moved by (2, 3) that is 3 to 9 both ways.
    // The corner at (3, 3) lies outside the curve and has to stay empty.
    EXPECT_EQ(target->Find(~0u, 0xFFFF0000), (Rect{3, 3, 6, 6}));
    EXPECT_EQ(target->Find(~0u, 0, false), (Rect{3, 3, 6, 6}));
    EXPECT_EQ(target->Pixel(3, 3), 0u);
}

TEST(PicturePainter, EveryPixelOfAMeshIsDrawnOnce)
{
    const Ref<Picture> picture = Waves(64, 64);
    std::vector<MeshPoint> points;
    std::vector<uint16_t> indices;
    constexpr int CELLS = 5;
    for (int y = 0; y <= CELLS; y++)
        for (int x = 0; x <= CELLS; x++) {
            // 64 / 5 = 12.8, so the inner corners fall between pixels. Position and picture place
            // are the same, which makes the mesh show the picture unchanged.
            const float u = x * 64.0f / CELLS, v = y * 64.0f / CELLS;
            points.push_back({u, v, u, v});
            // A row has CELLS + 1 = 6 points: from x = 0, y = 0, corner(0, 1) is 6 and corner(1,
            // 1) is 7. Points of the next row may be named before they are added, as the mesh is
            // drawn after the loops.
            const auto corner = [&](int right, int down) {
                return uint16_t((y + down) * (CELLS + 1) + x + right);
            };
            if (x < CELLS && y < CELLS)
                for (const uint16_t index :
                     {corner(0, 0), corner(1, 0), corner(1, 1), corner(0, 0), corner(1, 1), corner(0, 1)})
                    indices.push_back(index);
        }
    Matrix matrix;
    matrix.Rotate(0.4).Scale(1.3, 0.9).Translate(40, 10);
    const Ref<Picture> by_mesh = Make<Picture>(120, 120, GROUND), whole = Make<Picture>(120, 120, GROUND);
    const Area all = {0, 0, 120, 120};
    // At half opacity a pixel on a shared edge that is drawn twice comes out too strong, and one
    // left out shows the ground. Either would differ from the same picture drawn in one piece.
    PicturePainter(*by_mesh, all)
        .DrawMesh(*picture, points.data(), int(points.size()), indices.data(), int(indices.size()), matrix,
                  ColorTransform::Alpha(0.5));
    PicturePainter(*whole, all)
        .DrawPicture(*picture, picture->Bounds(), matrix, ColorTransform::Alpha(0.5), true);
    for (int y = 0; y < 120; y++)
        for (int x = 0; x < 120; x++)
            for (int shift = 0; shift < 24; shift += 8)
                ASSERT_NEAR(by_mesh->Pixel(x, y) >> shift & 255, whole->Pixel(x, y) >> shift & 255, 2)
                    << x << ", " << y;

    // Corners beyond the picture show its edge.
    const MeshPoint beyond[] = {{0, 0, 90, 70}, {120, 0, 99, 70}, {0, 120, 90, 80}};
    const uint16_t one[] = {0, 1, 2};
    // The places from 90, 70 on all lie outside the 64 x 64 picture. Pixel (20, 20) is inside the
    // triangle, since 20 + 20 is less than 120.
    PicturePainter(*whole, all).DrawMesh(*Make<Picture>(64, 64, 0xFF123456), beyond, 3, one, 3, {}, {});
    EXPECT_EQ(whole->Pixel(20, 20), 0xFF123456u);

    // There are only 36 points, so the third index points far past them and must be refused before
    // it is used.
    const uint16_t bad[] = {0, 1, 60000};
    EXPECT_THROW(
        PicturePainter(*whole, all).DrawMesh(*picture, points.data(), int(points.size()), bad, 3, {}, {}),
        Error);
}

TEST(PicturePainter, MasksNarrowEachOther)
{
    // A mask is the whole rectangle of its picture, whatever that holds.
    const auto place = [](const Ref<DisplayObject>& object, double x, double y) {
        object->SetPosition(x, y);
        return object;
    };
    const Ref<Bitmap> shown = Make<Bitmap>(Make<Picture>(20, 20, 0xFF00FF00));
    const Ref<Container> inner = Make<Container>(), outer = Make<Container>();
    inner->Add(shown);
    shown->SetMask(place(Make<Bitmap>(Make<Picture>(10, 10)), 4, 4));
    inner->Add(shown->Mask());
    outer->Add(inner);
    inner->SetMask(place(Make<Bitmap>(Make<Picture>(20, 5)), 0, 6));
    outer->Add(inner->Mask());
    // Drawn after the masked container and outside both masks: it appears only if the masks end
    // with the objects they belong to.
    const Ref<Bitmap> after = Make<Bitmap>(Make<Picture>(1, 1, 0xFF0000FF));
    outer->Add(after);

    const Ref<Picture> target = Make<Picture>(30, 30);
    target->Draw(*outer);
    // The first mask leaves 4 to 14 both ways, the second 0 to 20 across and 6 to 11 down;
    // together that is 4 to 14 across and 6 to 11 down.
    EXPECT_EQ(target->Find(~0u, 0xFF00FF00), (Rect{4, 6, 10, 5}));
    EXPECT_EQ(target->Find(~0u, 0xFF0000FF), (Rect{0, 0, 1, 1}));

    // Vector masks have smooth edges, and their opacity doesn't count.
    const Ref<Shape> half = Make<Shape>();
    half->GetDrawing().BeginFill(0, 0.1);
    // The circle's right edge is at x = 5.5 on row 5, so pixel 4 is covered, pixel 5 half covered
    // and pixel 6 not at all. The fill's opacity of 0.1 would show as a faint pixel 4 if it
    // counted.
    half->GetDrawing().Circle(0, 5.5, 5.5);
    outer->Add(half);
    inner->SetMask(half);
    target->Fill(target->Bounds(), 0);
    target->Draw(*outer);
    EXPECT_EQ(target->Pixel(4, 5), 0xFF00FF00);
    EXPECT_NEAR(target->Pixel(5, 5) >> 24, 128, 10);
    EXPECT_EQ(target->Pixel(6, 5), 0u);

    shown->Mask()->SetPosition(30, 15); // nothing is left
    target->Fill(target->Bounds(), 0);
    target->Draw(*outer);
    EXPECT_TRUE(target->Find(~0u, 0xFF00FF00).IsEmpty());
}

TEST(PicturePainter, ImpossiblePlacesDrawNothing)
{
    const Ref<Picture> picture = Waves(8, 8), target = Make<Picture>(8, 8, GROUND);
    PicturePainter painter(*target, {0, 0, 8, 8});
    // In turn: everything shrunk to a point, flattened to a line, not a number, too far away,
    // infinitely far away, and so small that the determinant 1e-400 becomes 0 in a double.
    const Matrix places[] = {{0, 0, 0, 0, 4, 4},         {1, 1, 1, 1, 0, 0},
                             {NAN, 0, 0, 1, 0, 0},       {1, 0, 0, 1, 1e300, 0},
                             {1, 0, 0, 1, 0, -INFINITY}, {1e-200, 0, 0, 1e-200, 4, 4}};
    for (const Matrix& place : places)
        for (const bool smooth : {false, true})
            painter.DrawPicture(*picture, picture->Bounds(), place, {}, smooth);
    // Every pixel still has the ground's colour, as the rectangle of matching pixels reaches all
    // edges and no failure was thrown; a hole inside it would not show here.
    EXPECT_EQ(target->Find(~0u, GROUND), target->Bounds());
    // The target's 8 pixels cover 8e-9 of a picture pixel near (1, 1). This call and the next have
    // no expected picture: they only have to return without an error.
    painter.DrawPicture(*picture, picture->Bounds(), {1e9, 0, 0, 1e9, -1e9, -1e9}, {},
                        true); // one pixel fills all
    painter.DrawPicture(*picture, {-5, NAN, 1e300, 2}, {1, 0.5, 0, 1, 0, 0}, {}, false);
}
