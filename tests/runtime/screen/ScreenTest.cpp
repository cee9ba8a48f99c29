#include "runtime/screen/Screen.h"

#include "runtime/display/Bitmap.h"
#include "runtime/display/Stage.h"

#include <SDL.h>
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
    for (int y = 0; y < height; y++)
        for (int x = 0; x < width; x++)
            picture->SetPixel(x, y,
                              0xFF000000 | uint32_t(120 + 60 * std::sin(x * 0.02)) << 16 |
                                  uint32_t(170 + 50 * std::cos(y * 0.03)) << 8 | uint32_t(90 + x % 7));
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
    Put(stage, ball, -100, 650); // in the border and beyond
    const Ref<Bitmap> rough = Make<Bitmap>(Ball(12), false);
    rough->SetMatrix({14, 2, -3, 12, 420, 260});
    stage.Add(rough);
    Put(stage, Meadow(300, 200), 620, 280)->SetRotation(-12);
}

constexpr int TOLERANCE = 2;
/// Steps from one pixel to the next that are larger than this are edges.
constexpr int STEEP = 24;

/// Compares a picture of the screen with the one drawn in software. An edge may fall a part of a pixel
/// further, so next to a steep step a pixel only has to lie between its neighbours' colours; everywhere else
/// it has to be the same.
struct Comparison
{
    Comparison(const Picture& screen, const Picture& drawn)
    {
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
                const int near = value(drawn.Pixel(x + i % 3 - 1, y + i / 3 - 1));
                lowest = std::min(lowest, near);
                highest = std::max(highest, near);
            }
            steepest = std::max(steepest, highest - lowest);
            distance = std::max(distance, std::abs(value(seen) - value(drawn.Pixel(x, y))));
            distance_around = std::max({distance_around, lowest - value(seen), value(seen) - highest});
        }
        const bool is_at_edge = steepest > STEEP;
        compared++;
        at_edges += is_at_edge;
        if ((is_at_edge ? distance_around : distance) <= TOLERANCE)
            return;
        if (wrong++ == 0)
            first =
                "first at " + std::to_string(x) + ", " + std::to_string(y) + (is_at_edge ? ", an edge" : "");
    }

    int compared = 0, at_edges = 0, wrong = 0;
    std::string first;
};

/// The stage as software draws it onto black.
Ref<Picture> InSoftware(Stage& stage, const Screen& screen)
{
    const Ref<Picture> picture = Make<Picture>(screen.Width(), screen.Height(), 0xFF000000);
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
    } scenes[] = {{"pictures", Pictures}};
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
            EXPECT_EQ(comparison.wrong, 0)
                << name << ": " << comparison.first << ", of " << comparison.compared;
            if (comparison.wrong) {
                Save(*shown, name + "-screen");
                Save(*drawn, name + "-software");
            }
        }
    }
}
