/*
 * Checks what the screen shows by reading its pixels back with Capture. One test builds whole
 * scenes and compares each with the same stage drawn in software, allowing for small differences
 * at edges. Other tests put a few objects on a stage, often through SmallScreen, and look at
 * single pixels. Several of them write to a picture through a pointer that Change gave earlier,
 * without telling the picture, so that the new colour appears only where pixels were sent again.
 * Because each See draws a frame, the number and order of those calls matter.
 */
#include "runtime/screen/Screen.h"

#include "Kept.h"

#include "runtime/display/ArtView.h"
#include "runtime/display/Bitmap.h"
#include "runtime/display/Stage.h"
#include "runtime/display/TextField.h"
#include "runtime/loop/Clock.h"
#include "runtime/picture/Drawing.h"
#include "runtime/picture/Painter.h"
#include "runtime/picture/ShownPicture.h"
#include "runtime/screen/Textures.h"

#include <SDL.h>
#include <SDL_opengles2.h>
#include <fstream>
#include <gtest/gtest.h>

using namespace Runtime;

namespace
{

/// Colours run across it and its edge is soft, with a hole and a margin that are transparent.
Ref<Picture> Ball(int side)
{
    const Ref<Picture> picture = Make<Picture>(side, side);
    const double radius = side / 2.0;
    for (int y = 0; y < side; y++)
        for (int x = 0; x < side; x++) {
            const double distance = std::hypot(x + 0.5 - radius, y + 0.5 - radius) / radius;
            // Distance counts in radii, so alpha is 0 up to 0.2 and from 1 on, and rises over a
            // sixth of the radius at both edges. For side 160 the hole has a radius of 16 and the
            // ring is opaque from about 29 to 67 pixels.
            const double alpha = std::min(1 - distance, distance - 0.2) * 6;
            const uint32_t share = uint32_t(std::clamp(alpha, 0.0, 1.0) * 255);
            if (share)
                picture->SetPixel(x, y,
                                  share << 24 | uint32_t(x * 255 / side) << 16 |
                                      uint32_t(y * 255 / side) << 8 | 0x60);
        }
    return picture;
}

/// Opaque, of soft colours.
Ref<Picture> Meadow(int width, int height)
{
    const Ref<Picture> picture = Make<Picture>(width, height);
    // Red changes by at most 60 * 0.02 = 1.2 from one pixel to the next and green by 50 * 0.03 =
    // 1.5. At full size that stays below STEEP, so a meadow counts as flat and is compared
    // strictly.
    for (int y = 0; y < height; y++)
        for (int x = 0; x < width; x++)
            picture->SetPixel(x, y,
                              0xFF000000 | uint32_t(120 + 60 * std::sin(x * 0.02)) << 16 |
                                  uint32_t(170 + 50 * std::cos(y * 0.03)) << 8 | 0x50);
    return picture;
}

Ref<Bitmap> Put(Stage& stage, const Ref<Picture>& picture, double x, double y)
{
    const Ref<Bitmap> bitmap = Make<Bitmap>(picture);
    bitmap->SetPosition(x, y);
    stage.Add(bitmap);
    return bitmap;
}

void Pictures(Stage& stage)
{
    // Twice 700 is 1400, so the backdrop reaches from -180 to 1220. The wide screen shows the
    // stage from -171 to 1195 and is filled from side to side.
    Put(stage, Meadow(700, 500), -180, -20)->SetScale(2, 1.7);
    const Ref<Picture> ball = Ball(160);
    Put(stage, ball, 10, 10);
    Put(stage, ball, 200.5, 20.25);
    Put(stage, ball, 460, 20)->SetRotation(30);
    Put(stage, ball, 700, 20)->SetScale(-0.7, 1.3);
    Put(stage, ball, 720, 20)->SetScale(0.31);
    Put(stage, ball, 800, 20)->SetScale(0.12, 0.4);
    Put(stage, ball, 20, 250)->SetAlpha(0.4);
    Put(stage, Ball(20), 200, 250)->SetScale(8);
    Put(stage, ball, -100, 650);                                   // in the border and beyond
    // The picture is 4e6 wide and high, so its last corner lies at -60, 300, in the left border
    // that only the wide screen has.
    Put(stage, Meadow(2, 2), -60 - 4e6, 300 - 4e6)->SetScale(2e6); // only its last corner is seen
    const Ref<Bitmap> rough = Make<Bitmap>(Ball(12), false);
    rough->SetMatrix({14, 2, -3, 12, 420, 260});
    stage.Add(rough);
    Put(stage, Meadow(300, 200), 620, 280)->SetRotation(-12);
}

void Colours(Stage& stage)
{
    Put(stage, Meadow(1024, 768), 0, 0);
    // Four factors for red, green, blue and alpha come first, then four amounts to add. The fifth
    // look inverts: a blue of 96 becomes 255 - 96 = 159.
    const ColorTransform looks[] = {
        ColorTransform::Tint(0x3060C0),   ColorTransform::Brightness(0.4),   {1, 1, 1, 1, -60, -60, -60, 0},
        {0.5, 1, 0.2, 0.8, 20, 0, 90, 0}, {-1, -1, -1, 1, 255, 255, 255, 0}, {1, 1, 1, 1, 60, 60, 60, 0},
        {1, 1, 1, 1, 0, 0, 0, -60},
    };
    const Ref<Picture> ball = Ball(150);
    const Ref<VectorArt> disc = VectorArt::FromSvg("<circle cx='70' cy='70' r='65' fill='#e07020'/>");
    double x = 5;
    for (const ColorTransform& look : looks) {
        Put(stage, ball, x, 20)->SetColour(look);
        const Ref<Bitmap> turned = Put(stage, ball, x + 60, 230);
        turned->SetColour(look);
        turned->SetRotation(20);
        turned->SetAlpha(0.6);
        const Ref<ArtView> art = Make<ArtView>(disc);
        art->SetPosition(x, 480);
        art->SetColour(look);
        stage.Add(art);
        x += 125;
    }
}

void Vectors(Stage& stage)
{
    const Ref<VectorArt> art = VectorArt::FromSvg(
        "<rect width='100' height='80' rx='20' fill='#ffcc33' stroke='#805010' stroke-width='6'/>"
        "<circle cx='50' cy='40' r='24' fill='#3388cc' opacity='0.6'/>");
    // Each view is also turned by ten degrees for each unit of scale. The gap grows with the
    // scale, which puts the views at 20, 113, 283 and 508.
    const double scales[] = {0.3, 1, 1.5, 2.6};
    double x = 20;
    for (const double scale : scales) {
        const Ref<ArtView> view = Make<ArtView>(art);
        view->SetPosition(x, 30);
        view->SetScale(scale);
        view->SetRotation(scale * 10);
        stage.Add(view);
        x += 60 + 110 * scale;
    }
    const Ref<Shape> shape = Make<Shape>();
    Drawing& drawing = shape->GetDrawing();
    drawing.BeginFill(0x209040, 0.7);
    drawing.Rectangle(30, 340, 200, 120);
    drawing.Circle(330, 400, 60);
    drawing.EndFill();
    drawing.LineStyle(15, 0xD03030);
    drawing.MoveTo(450, 350);
    drawing.LineTo(600, 450);
    drawing.LineTo(700, 360);
    stage.Add(shape);
    TextFormat format;
    format.size = 64;
    format.colour = 0xFFFFFF;
    const Ref<TextField> text = Make<TextField>(format);
    text->SetText("Hello, rabbit");
    text->SetPosition(40, 560);
    stage.Add(text);
}

Ref<Shape> Disc(double x, double y, double radius)
{
    const Ref<Shape> shape = Make<Shape>();
    shape->GetDrawing().BeginFill(0);
    // The circle is drawn around the shape's own origin, so the position is its centre. A box
    // starts at its origin and turns around that corner.
    shape->GetDrawing().Circle(0, 0, radius);
    shape->SetPosition(x, y);
    return shape;
}

Ref<Shape> Box(double x, double y, double width, double height)
{
    const Ref<Shape> shape = Make<Shape>();
    shape->GetDrawing().BeginFill(0, 0.2); // a mask's opacity doesn't matter
    shape->GetDrawing().Rectangle(0, 0, width, height);
    shape->SetPosition(x, y);
    return shape;
}

void Masks(Stage& stage)
{
    const Ref<Picture> meadow = Meadow(200, 200);
    // The mask goes onto the stage and not into the group, so its numbers are stage coordinates.
    // The first box at 30, 40 thus begins 20 right of and 30 below the corner of its group at 10,
    // 10.
    const auto put = [&](double x, double y, const Ref<DisplayObject>& mask) {
        const Ref<Container> group = Make<Container>();
        group->SetPosition(x, y);
        const Ref<Bitmap> first = Make<Bitmap>(meadow), second = Make<Bitmap>(Ball(120));
        second->SetPosition(90, 70);
        group->Add(first);
        group->Add(second);
        group->SetMask(mask);
        stage.Add(mask);
        stage.Add(group);
        return group;
    };
    put(10, 10, Box(30, 40, 150, 130));
    put(230, 10, Box(250.3, 30.6, 150.5, 140.2));
    put(450, 10, Disc(550, 110, 80));
    const Ref<Shape> turned = Box(760, 10, 140, 100);
    turned->SetRotation(35);
    put(670, 10, turned);
    put(880, 10, Make<Shape>()); // covers nothing: hides everything

    // Masks within masks
    const Ref<Container> group = put(10, 230, Disc(110, 330, 90));
    // The inner masks are put into no container, and their positions are stage coordinates too:
    // this one lies 10 to the right of the outer disc's centre.
    group->At(1)->SetMask(Disc(120, 330, 60));
    const Ref<Container> framed = put(230, 230, Box(250, 250, 150, 150));
    framed->At(0)->SetMask(Disc(330, 330, 85));
    const Ref<Container> deep = put(450, 230, Disc(550, 330, 95));
    deep->SetRotation(5);
    deep->At(0)->SetMask(Box(500, 280, 120, 120));
    deep->At(1)->SetMask(Disc(600, 330, 70));
    deep->SetAlpha(0.5);

    // A mask of several shapes, one of them masked itself, and a picture as a mask
    const Ref<Container> shapes = Make<Container>();
    shapes->Add(Disc(720, 300, 50));
    const Ref<Shape> cut = Disc(800, 350, 60), cutter = Box(780, 300, 100, 60);
    shapes->Add(cut);
    shapes->Add(cutter);
    cut->SetMask(cutter);
    put(670, 230, shapes);
    const Ref<Bitmap> picture = Make<Bitmap>(Ball(100));
    picture->SetPosition(60, 520);
    picture->SetRotation(10);
    put(10, 480, picture);
}

/// A picture on a bent band of triangles.
class Band : public DisplayObject
{
public:
    explicit Band(const Ref<Picture>& picture)
        : picture(picture)
    {
        constexpr int STEPS = 12;
        // Each step adds a point on the upper and one on the lower edge, with the place in the
        // picture as the last two numbers. Twelve steps give 26 points and 72 indices.
        for (int i = 0; i <= STEPS; i++) {
            const float along = float(i) / STEPS, y = 30 * std::sin(along * 6);
            points.push_back({along * 400, y, along * picture->Width(), 0});
            points.push_back({along * 380 + 10, y + 150, along * picture->Width(), float(picture->Height())});
            // Points 0 and 1 are this step's upper and lower one, 2 and 3 the next step's. The two
            // triangles share the edge from 1 to 2, and the last step has no successor to join.
            if (i < STEPS)
                for (const int corner : {0, 1, 2, 2, 1, 3})
                    indices.push_back(uint16_t(2 * i + corner));
        }
    }

protected:
    // Has to hold all the points: the sine moves the upper edge between -30 and 30, and the lower
    // edge lies 150 below it, so y ends at 180.
    Rect ContentBounds() const override { return {0, -30, 400, 210}; }
    void PaintContent(Painter& painter, const Matrix& matrix, const ColorTransform& colour) override
    {
        painter.DrawMesh(*picture, points.data(), int(points.size()), indices.data(), int(indices.size()),
                         matrix, colour);
    }

private:
    Ref<Picture> picture;
    std::vector<MeshPoint> points;
    std::vector<uint16_t> indices;
};

void Meshes(Stage& stage)
{
    const Ref<Picture> meadow = Meadow(600, 300), small = Meadow(200, 100);
    const auto put = [&](const Ref<Picture>& picture, double x, double y) {
        const Ref<Band> band = Make<Band>(picture);
        band->SetPosition(x, y);
        stage.Add(band);
        return band;
    };
    put(meadow, 20, 60);
    put(small, 500, 60)->SetAlpha(0.6);
    put(meadow, 60, 300)->SetScale(0.4, 0.5);
    put(small, 300, 330)->SetRotation(15);
    const Ref<Shape> mask = Disc(800, 450, 90);
    stage.Add(mask);
    put(meadow, 600, 380)->SetMask(mask);
    const Ref<Band> shape = Make<Band>(small);
    shape->SetPosition(20, 550);
    Put(stage, meadow, 0, 520)->SetMask(shape);
}

// A difference of up to 2 passes, 3 counts as unlucky, and 4 or more as wrong.
constexpr int TOLERANCE = 2;
/// Steps from one pixel to the next that are larger than this are edges.
constexpr int STEEP = 8;

/// Compares a picture of the screen with the one drawn in software. An edge may fall a part of a pixel
/// further, so next to a steep step a pixel only has to lie between its neighbours' colours; everywhere else
/// it has to be the same. Where several layers lie on each other their roundings can add up to one more; that
/// must stay as rare as it is.
struct Comparison
{
    Comparison(const Picture& screen, const Picture& drawn)
    {
        // The outermost pixels are left out, as they lack some of the eight neighbours that
        // Compare reads.
        for (int y = 1; y < drawn.Height() - 1; y++)
            for (int x = 1; x < drawn.Width() - 1; x++)
                Compare(screen.Pixel(x, y), drawn, x, y);
    }

    void Compare(uint32_t seen, const Picture& drawn, int x, int y)
    {
        int steepest = 0, distance = 0, distance_around = 0;
        for (int channel = 0; channel < 3; channel++) {
            const auto value = [=](uint32_t pixel) { return int(pixel >> 8 * channel & 255); };
            int lowest = 255, highest = 0;
            for (int i = 0; i < 9; i++) {
                // i counts through the three by three pixels around x, y: 0 is the upper left, 4
                // the pixel itself and 8 the lower right.
                const int near = value(drawn.Pixel(x + i % 3 - 1, y + i / 3 - 1));
                lowest = std::min(lowest, near);
                highest = std::max(highest, near);
            }
            steepest = std::max(steepest, highest - lowest);
            distance = std::max(distance, std::abs(value(seen) - value(drawn.Pixel(x, y))));
            // Tells how far the colour lies outside its neighbours' range. With neighbours from 40
            // to 90, a 60 gives 0 and a 95 gives 5.
            distance_around = std::max({distance_around, lowest - value(seen), value(seen) - highest});
        }
        const bool is_at_edge = steepest > STEEP;
        compared++;
        at_edges += is_at_edge;
        const int off = is_at_edge ? distance_around : distance;
        if (off <= TOLERANCE)
            return;
        if (off == TOLERANCE + 1) {
            unlucky++;
            return;
        }
        if (wrong++ == 0)
            first =
                "first at " + std::to_string(x) + ", " + std::to_string(y) + (is_at_edge ? ", an edge" : "");
    }

    int compared = 0, at_edges = 0, unlucky = 0, wrong = 0;
    std::string first;
};

/// The stage as software draws it onto black.
Ref<Picture> InSoftware(Stage& stage, const Screen& screen)
{
    const Ref<Picture> picture = Make<Picture>(screen.Width(), screen.Height(), 0xFF000000);
    // The unit square on the device gives scale and offset in one: on a screen of 1366 by 768 it
    // is 1 by 1 at 171, 0, since (1366 - 1024) / 2 = 171.
    const Rect place = screen.ToDevice({0, 0, 1, 1});
    picture->Draw(stage, Matrix{place.width, 0, 0, place.height, place.x, place.y});
    return picture;
}

void Save(const Picture& picture, const std::string& name)
{
    const Bytes bytes = picture.EncodePng();
    std::ofstream file(testing::TempDir() + name + ".png", std::ios::binary);
    file.write(reinterpret_cast<const char*>(bytes.data()), std::streamsize(bytes.size()));
}

} // namespace

TEST(Screen, ShowsWhatSoftwareDraws)
{
    const struct
    {
        const char* name;
        void (*build)(Stage&);
    } scenes[] = {{"pictures", Pictures},
                  {"colours", Colours},
                  {"vectors", Vectors},
                  {"masks", Masks},
                  {"meshes", Meshes}};
    // The first size has borders at the left and right at scale 1; the second shrinks the stage to
    // 900 / 1024 and has them above and below.
    const std::pair<int, int> sizes[] = {{1366, 768}, {900, 1000}};

    for (const auto& [width, height] : sizes) {
        Screen screen("test", width, height, true);
        for (const auto& scene : scenes) {
            const Ref<Stage> stage = Make<Stage>();
            scene.build(*stage);
            screen.Draw(*stage);
            const Ref<Picture> shown = screen.Capture(), drawn = InSoftware(*stage, screen);
            ASSERT_EQ(shown->Width(), width);
            ASSERT_EQ(shown->Height(), height);
            const Comparison comparison(*shown, *drawn);
            const std::string name = std::string(scene.name) + std::to_string(width);
            // Edges are judged leniently, so they have to stay below a tenth of the pixels or the
            // comparison would say little.
            EXPECT_LT(comparison.at_edges, comparison.compared / 10) << name;
            // The first size compares 1364 * 766 = 1,044,824 pixels, which allows 103 unlucky
            // ones.
            EXPECT_LT(comparison.unlucky, comparison.compared / 10'000) << name;
            EXPECT_EQ(comparison.wrong, 0)
                << name << ": " << comparison.first << ", of " << comparison.compared;
            if (comparison.wrong) {
                Save(*shown, name + "-screen");
                Save(*drawn, name + "-software");
            }
        }
    }
}

namespace
{

/// A stage that is as large as its screen, pixel for pixel.
struct SmallScreen
{
    SmallScreen()
        : screen("test", Stage::WIDTH, Stage::HEIGHT, true)
    {
    }

    uint32_t See(int x, int y)
    {
        // Every call draws a frame of its own and reads the whole screen back for one pixel.
        screen.Draw(*stage);
        return screen.Capture()->Pixel(x, y);
    }
    /// Lets each channel differ by one, since drivers round differently where a picture is filtered.
    void ExpectToSee(uint32_t colour, int x, int y)
    {
        const uint32_t seen = See(x, y);
        for (int shift = 0; shift < 32; shift += 8)
            EXPECT_NEAR(int(seen >> shift & 255), int(colour >> shift & 255), 1) << "at " << x << ", " << y;
    }

    Screen screen;
    Ref<Stage> stage = Make<Stage>();
};

} // namespace

TEST(Screen, FollowsThePixels)
{
    SmallScreen test;
    // One shares a texture with others, one has its own.
    const Ref<Picture> pictures[] = {Make<Picture>(90, 90, 0xFF102030), Make<Picture>(900, 600, 0xFF405060)};
    double y = 0;
    for (const Ref<Picture>& picture : pictures) {
        Put(*test.stage, picture, 10, y);
        // Pixel 40 of the picture lies at 950 + 10 here, so the red square filled below covers 960
        // to 970 and is met at 965, y + 15.
        Put(*test.stage, picture, 950, y)->SetScale(0.25); // read from halved copies
        test.ExpectToSee(picture->Pixel(5, 5), 15, int(y) + 5);

        picture->SetPixel(5, 5, 0xFFFFFFFF);
        picture->SetPixel(0, 0, 0xFF00FF00);
        picture->Fill({40, 40, 40, 40}, 0xFFFF0000);
        test.ExpectToSee(0xFFFFFFFF, 15, int(y) + 5);
        test.ExpectToSee(0xFF00FF00, 10, int(y));
        test.ExpectToSee(picture->Pixel(6, 5), 16, int(y) + 5);
        test.ExpectToSee(0xFFFF0000, 965, int(y) + 15);

        // With alpha 0 the black behind must show through, so whatever the screen knew of the
        // picture being opaque has to be renewed.
        picture->Fill(picture->Bounds(), 0);
        test.ExpectToSee(0xFF000000, 50, int(y) + 50); // opaque no more
        picture->Fill(picture->Bounds(), 0xFF0000FF);
        test.ExpectToSee(0xFF0000FF, 50, int(y) + 50);
        picture->Free();
        test.ExpectToSee(0xFF000000, 50, int(y) + 50);
        y += 100;
    }
}

TEST(Screen, FindsOneTransparentPixelAnywhereInABackdrop)
{
    SmallScreen test;
    for (const Point hole : {Point{0, 0}, Point{450, 300}, Point{900, 600}}) {
        const Ref<Picture> picture = Make<Picture>(901, 601, 0xFF0000FF);
        // The hole is white with alpha 0: if alpha were ignored, white would appear and not the
        // black behind.
        picture->SetPixel(int(hole.x), int(hole.y), 0x00FFFFFF);
        test.stage->RemoveAll();
        Put(*test.stage, picture, 0, 0);
        test.ExpectToSee(0xFF000000, int(hole.x), int(hole.y));
        test.ExpectToSee(0xFF0000FF, 1, 1);
    }
}

TEST(Screen, SendsOnlyTheChangedRectangleOfAPicture)
{
    SmallScreen test;
    constexpr uint32_t BLUE = 0xFF0000FF, RED = 0xFFFF0000;
    const Ref<Picture> picture = Make<Picture>(900, 600, BLUE);
    Put(*test.stage, picture, 0, 0);
    Put(*test.stage, picture, 0, 600)->SetScale(0.25); // read from a halved copy
    // Change marks the rectangle as changed and gives a pointer to the pixels. The draw after it
    // sends them all, so later writes through the pointer go unnoticed.
    uint32_t* pixels = picture->Change(picture->Bounds());
    test.See(0, 0);

    // The picture isn't told of this change, so red on the screen shows what has been sent since.
    std::fill_n(pixels, 900 * 600, RED);
    EXPECT_EQ(test.See(0, 0), BLUE);
    EXPECT_EQ(test.screen.Capture()->Find(0xFFFFFFFF, RED), Rect{});

    // The pixels are red already; this call only tells which rectangle to send.
    picture->Change({200, 100, 80, 40});
    test.See(0, 0);
    const Ref<Picture> shown = test.screen.Capture();
    // Looks at the top bit of red only, so a pixel mixed at an edge counts from 128 on. In the
    // copy at a quarter of the size the rectangle starts at 200 / 4 = 50 and 100 / 4 = 25 and is
    // 20 by 10.
    const auto reddish = [&](const Rect& part) { return shown->Part(part)->Find(0x800000, 0x800000); };
    EXPECT_EQ(reddish({0, 0, 900, 600}), (Rect{200, 100, 80, 40}));
    EXPECT_EQ(reddish({0, 600, 225, 150}), (Rect{50, 25, 20, 10}));
}

TEST(Screen, TexturesStayWithinTheirLimits)
{
    constexpr uint32_t BLACK = 0xFF000000, WHITE = 0xFFFFFFFF, RED = 0xFFFF0000;
    constexpr int WIDTH = 600, HEIGHT = 200, BYTES = WIDTH * HEIGHT * 4;
    const Kept<uint64_t> frame_limit(Textures::frame_limit), limit(Textures::limit);
    // A picture takes 600 * 200 * 4 = 480,000 bytes, so a frame may use 720,000 and all textures
    // 960,000. The first picture fits at full size, and a second beside it has to be halved.
    Textures::frame_limit = BYTES * 3 / 2;
    Textures::limit = BYTES * 2;
    SmallScreen test;
    const auto striped = [&] {
        const Ref<Picture> picture = Make<Picture>(WIDTH, HEIGHT, BLACK);
        for (double x = 0; x < WIDTH; x += 2)
            picture->Fill({x, 0, 1, HEIGHT}, WHITE);
        return picture;
    };
    const Ref<Picture> picture = striped();
    uint32_t* pixels = picture->Change(picture->Bounds());
    const Ref<Bitmap> first = Put(*test.stage, picture, 0, 0), twin = Put(*test.stage, picture, 0, 200);
    Put(*test.stage, striped(), 0, 400);
    EXPECT_EQ(test.See(10, 10), WHITE);
    EXPECT_EQ(test.See(10, 210), WHITE) << "a picture counts once";
    EXPECT_NEAR(test.See(10, 410) & 0xFF, 128, 2) << "halved stripes are grey";

    // The picture isn't told of this change, so red shows that its texture was dropped and made again.
    std::fill_n(pixels, WIDTH * HEIGHT, RED);
    // Hiding the first picture leaves the frame to the other one, which then fits at full size.
    // Two full textures alone take up the 960,000, so the first picture's has to go, and it is
    // made from the red pixels when the picture shows again.
    for (const bool visible : {false, true}) {
        first->SetVisible(visible);
        twin->SetVisible(visible);
        EXPECT_EQ(test.See(10, 410) == WHITE, !visible) << "it is sharp while there is room";
    }
    EXPECT_EQ(test.See(10, 10), RED);
}

TEST(Screen, AFrameFillsTheScreenOnlySoOftenButKeepsItsButtons)
{
    SmallScreen test;
    const Ref<Picture> red = Make<Picture>(1024, 768, 0xFFFF0000),
                       blue = Make<Picture>(1024, 768, 0xFF0000FF);
    // With the blue one these are 100 layers as large as the screen, and the hundredth still
    // shows. The red one after it is skipped, but the small green one is drawn.
    for (int i = 0; i < 99; i++)
        Put(*test.stage, red, 0, 0);
    Put(*test.stage, blue, 0, 0);
    EXPECT_EQ(test.See(100, 100), 0xFF0000FF);
    Put(*test.stage, red, 0, 0);
    Put(*test.stage, Make<Picture>(60, 60, 0xFF00FF00), 0, 0);
    EXPECT_EQ(test.See(100, 100), 0xFF0000FF);
    EXPECT_EQ(test.See(30, 30), 0xFF00FF00);

    SmallScreen masked; // each of these masks needs a sheet as large as the screen
    // Sixteen masked layers are drawn and the seventeenth, which is blue, is not.
    for (int i = 0; i < 17; i++) {
        const Ref<Shape> disc = Disc(512, 384, 380);
        masked.stage->Add(disc);
        Put(*masked.stage, i < 16 ? red : blue, 0, 0)->SetMask(disc);
    }
    EXPECT_EQ(masked.See(512, 384), 0xFFFF0000);
}

TEST(Screen, RaisedAlphaShowsAPicturesRectangleButOnlyCoveredArt)
{
    SmallScreen test;
    // Alpha is multiplied by 0 and raised by 255, and blue is raised by 255 too. An empty picture
    // becomes opaque blue over its whole rectangle, and the red disc becomes magenta.
    const ColorTransform raised = {1, 1, 1, 0, 0, 0, 255, 255};
    Put(*test.stage, Make<Picture>(50, 50), 0, 0)->SetColour(raised);
    const Ref<ArtView> disc =
        Make<ArtView>(VectorArt::FromSvg("<circle cx='50' cy='50' r='40' fill='red'/>"));
    disc->SetPosition(100, 0);
    disc->SetColour(raised);
    test.stage->Add(disc);
    EXPECT_EQ(test.See(25, 25), 0xFF0000FF);
    EXPECT_EQ(test.See(150, 50), 0xFFFF00FF);
    EXPECT_EQ(test.See(105, 5), 0xFF000000);
}

TEST(Screen, PicturesOutliveTheScreenAndItsContext)
{
    const Ref<Picture> small = Make<Picture>(40, 40, 0xFF00FF00), large = Make<Picture>(800, 40, 0xFF0000FF);
    const auto see = [&](SmallScreen& test) {
        Put(*test.stage, small, 0, 0);
        Put(*test.stage, large, 0, 100);
        EXPECT_EQ(test.See(20, 20), 0xFF00FF00);
        EXPECT_EQ(test.See(20, 120), 0xFF0000FF);
    };
    {
        // The first screen ends with this block and takes its textures along, so the second has to
        // get the pictures' pixels again.
        SmallScreen first;
        see(first);
    }
    SmallScreen second;
    see(second);

    // A device takes the context away; the system makes another and tells.
    SDL_Window* window = static_cast<SDL_Window*>(second.screen.Window());
    SDL_GL_DeleteContext(SDL_GL_GetCurrentContext());
    // Creating a context also makes it the current one. No event loop runs here, so the screen has
    // to hear of the event by the push or the next draw.
    ASSERT_TRUE(SDL_GL_CreateContext(window));
    SDL_Event event = {};
    event.type = SDL_RENDER_DEVICE_RESET;
    SDL_PushEvent(&event);
    see(second);
}

TEST(Screen, APictureThatIsOnlyShownHasPixelsOnlyWhileAPainterLacksThem)
{
    struct View : DisplayObject
    {
        Rect ContentBounds() const override { return picture->Bounds(); }
        void PaintContent(Painter& painter, const Matrix& matrix, const ColorTransform& colour) override
        {
            painter.DrawShown(*picture, matrix, colour);
        }
        Ref<ShownPicture> picture;
    };
    int makings = 0;
    const auto make = [&] { return makings++, Meadow(800, 400); }; // sent in several strips
    const auto view = Make<View>();
    view->picture = Make<ShownPicture>(make(), make);
    // The weak reference doesn't keep the pixels, and the corner is read before a screen can drop
    // them.
    const Weak<Picture> first = view->picture->Pixels();
    const uint32_t corner = view->picture->Pixels()->Pixel(799, 399);
    // The pixels go once they are sent, and the second draw does without them. The second screen
    // has no texture yet, so make runs a second time.
    for (const int expected : {1, 2}) {
        SmallScreen test;
        test.stage->Add(view);
        for (int drawing = 0; drawing < 2; drawing++)
            EXPECT_EQ(test.See(799, 399), corner);
        EXPECT_EQ(makings, expected);
        EXPECT_FALSE(first);
    }
    // A software painter needs the pixels themselves, and gets them although both screens are
    // gone.
    const Ref<Picture> photo = Make<Picture>(800, 400);
    photo->Draw(*view);
    EXPECT_EQ(photo->Pixel(799, 399), corner);
}

TEST(Screen, ShowsTheWholeStageInTheMiddle)
{
    // At scale 1 the stage of 1024 lies between borders of (2048 - 1024) / 2 = 512.
    Screen screen("test", 2048, 768, true);
    EXPECT_EQ(screen.Scale(), 1);
    EXPECT_EQ(screen.FromDevice({2048, 768}), (Point{1536, 768}));
    EXPECT_EQ(screen.ToDevice({-512, 0, 10, 20}), (Rect{0, 0, 10, 20}));
    EXPECT_EQ(screen.FromDevice({512, 100}), (Point{0, 100}));

    // Now the width decides: 512 / 1024 = 0.5. The stage is 384 pixels high, which leaves 192
    // above it, or 384 in stage units.
    screen.Resize(512, 768);
    EXPECT_EQ(screen.Scale(), 0.5);
    EXPECT_EQ(screen.FromDevice({0, 0}), (Point{0, -384}));
    const Ref<Stage> stage = Make<Stage>();
    Put(*stage, Make<Picture>(100, 100, 0xFFFFFFFF), 0, -384);
    screen.Draw(*stage);
    const Ref<Picture> shown = screen.Capture();
    EXPECT_EQ(shown->Height(), 768);
    EXPECT_EQ(shown->Find(0xFFFFFFFF, 0xFFFFFFFF), (Rect{0, 0, 50, 50}));
}

TEST(Screen, ArtKeepsItsPixelsWhileItIsShownAndForAWhileAfter)
{
    Clock::Simulate();
    Screen screen("test", 1024, 768, true);
    const Ref<Stage> stage = Make<Stage>();
    const Ref<VectorArt> art = VectorArt::FromSvg("<circle r='40'/>");
    stage->Add(Make<ArtView>(art));
    // The art itself is held by the test, so when the weak reference ends it is the raster that
    // was dropped.
    const Weak<Picture> pixels = art->At(1).picture;
    const auto draw_after = [&](double seconds) {
        Clock::Advance(seconds * 1000);
        screen.Draw(*stage);
    };
    draw_after(0);
    draw_after(60);
    stage->RemoveAll();
    // Not shown for 6 seconds in all, the pixels still outlast the draw at that time and are gone
    // after the next, for which no time has passed.
    draw_after(4);
    draw_after(2);
    EXPECT_TRUE(pixels);
    draw_after(0);
    EXPECT_FALSE(pixels);
    Clock::Reset();
}

TEST(Screen, FreesUnusedArtAndSheetsAtOnceWhenAskedAndKeepsWhatIsShown)
{
    constexpr uint32_t BLUE = 0xFF0000FF, RED = 0xFFFF0000;
    SmallScreen test;
    const Ref<VectorArt> gone = VectorArt::FromSvg("<circle r='41'/>"),
                         stays = VectorArt::FromSvg("<circle r='42'/>");
    const Weak<Picture> gone_pixels = gone->At(1).picture, staying_pixels = stays->At(1).picture;
    test.stage->Add(Make<ArtView>(gone));
    const Ref<Picture> first = Make<Picture>(50, 50, BLUE), last = Make<Picture>(290, 290, BLUE);
    Put(*test.stage, first, 0, 0);
    for (int i = 0; i < 12; i++) // more than one sheet holds
        Put(*test.stage, Meadow(290, 290), 0, 0);
    Put(*test.stage, last, 0, 0);
    uint32_t *first_pixels = first->Change(first->Bounds()), *last_pixels = last->Change(last->Bounds());
    test.See(0, 0);

    // The pictures aren't told of this change, so red shows which of them was uploaded again.
    std::fill_n(first_pixels, 50 * 50, RED);
    std::fill_n(last_pixels, 290 * 290, RED);
    // The art called gone is still referenced here but no longer on the stage, so its raster ends
    // through the freeing and not with the art.
    test.stage->RemoveAll();
    test.stage->Add(Make<ArtView>(stays));
    Put(*test.stage, first, 100, 100);
    Put(*test.stage, last, 200, 200);
    DisplayObject::FreeReleased();
    test.screen.FreeUnused();
    // The two calls look alike but are two frames: the first still reads the old blue copy, the
    // second the one sent anew.
    EXPECT_EQ(test.See(210, 210), BLUE);
    EXPECT_EQ(test.See(210, 210), RED) << "it has moved to the first sheet";
    EXPECT_EQ(test.See(110, 110), RED) << "the first sheet is packed anew";
    EXPECT_FALSE(gone_pixels);
    EXPECT_TRUE(staying_pixels);
}

TEST(Screen, AStretchedTriangleOfALargePictureIsReadLikeMostOfItsMesh)
{
    /// Three squares of the picture, side by side; so many of them at full size and the others at a third.
    struct Squares : DisplayObject
    {
        Rect ContentBounds() const override { return {0, 0, 400, 90}; }
        void PaintContent(Painter& painter, const Matrix& matrix, const ColorTransform& colour) override
        {
            std::vector<MeshPoint> points;
            std::vector<uint16_t> indices;
            for (int i = 0; i < 3; i++) {
                const float x = 100.0f * i, side = i < at_full_size ? 90 : 30;
                points.insert(
                    points.end(),
                    {{x, 0, 0, 0}, {x + side, 0, 90, 0}, {x, side, 0, 90}, {x + side, side, 90, 90}});
                for (const int corner : {0, 1, 2, 2, 1, 3})
                    indices.push_back(uint16_t(4 * i + corner));
            }
            painter.DrawMesh(*picture, points.data(), int(points.size()), indices.data(), int(indices.size()),
                             matrix, colour);
        }
        Ref<Picture> picture;
        int at_full_size = 0;
    };
    // The pixel looked at is in the first square, which has full size in every case. Two squares
    // at a third turn it grey with the large picture, two at full size keep it sharp, and the
    // small picture stays sharp although two of its squares are reduced.
    const struct
    {
        int picture_side, at_full_size;
        int brightness; // of a white stripe; halved stripes are grey
    } cases[] = {{300, 1, 128}, {300, 2, 255}, {100, 1, 255}};
    SmallScreen test;
    for (const auto& each : cases) {
        const auto squares = Make<Squares>();
        squares->at_full_size = each.at_full_size;
        squares->picture = Make<Picture>(each.picture_side, each.picture_side, 0xFF000000);
        for (double x = 0; x < each.picture_side; x += 2)
            squares->picture->Fill({x, 0, 1, 90}, 0xFFFFFFFF);
        test.stage->RemoveAll();
        test.stage->Add(squares);
        EXPECT_NEAR(test.See(10, 10) & 0xFF, each.brightness, 3)
            << each.picture_side << ", " << each.at_full_size;
    }
}

TEST(Screen, TellsThatThereIsNoDisplay)
{
    // The override priority makes the hint win over the environment variable of the same name.
    SDL_SetHintWithPriority(SDL_HINT_VIDEODRIVER, "none of all", SDL_HINT_OVERRIDE);
    try {
        Screen screen("test", 100, 100, false);
        ADD_FAILURE();
    } catch (const Error& error) {
        EXPECT_EQ(error.Message().rfind("no display", 0), 0u) << error.Message();
    }
    // Otherwise screens made later in the same process would fail as well.
    SDL_ResetHint(SDL_HINT_VIDEODRIVER);
}
