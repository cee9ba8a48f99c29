/*
 * Cuts the picture with up to six straight strokes through its middle, with the tool or the bare
 * finger, and stops early when play ends. By then the scene must have given its award.
 */
#include "content/Child.h"
#include "templates/Template42/Template42Play.h"

#include <cmath>

using namespace Runtime;
using namespace Velm::Kivoro;

namespace
{

constexpr int MOST_STROKES = 6;

/// Cuts right across the picture, from another side each time.
void Win(Child& child, Template42Play& scene)
{
    child.ExpectCoins();
    if (scene.show_hints) // otherwise it has a hand of its own
        child.WaitForHint();
    child.Wait(scene.show_hints ? 25 : 150);
    child.Look("hint");
    const Point middle = scene.layers.at(0)->Position();
    // The extra 50 puts both ends of a stroke beyond half the width: a picture 400 wide gives 250.
    const double reach = scene.layers.at(0)->Width() / 2 + 50;
    for (int stroke = 0; stroke < MOST_STROKES && child.IsPlaying(); stroke++) {
        // The angles are 20, 80, 140, 200, 260 and 320 degrees, so the last three strokes follow
        // the first three lines in the opposite direction.
        const double angle = ToRadians(20 + 60 * stroke);
        const Point half = Point{std::cos(angle), std::sin(angle)} * reach;
        if (scene.tool) {
            child.ExpectLargeEnough(scene.tool);
            const Point grip = scene.tool->Position(), blade = scene.tool->WorkingPoint() - grip;
            child.Drag({grip, middle + half - blade, middle - half - blade}, 24);
        } else {
            child.Drag({middle + half, middle - half}, 24);
        }
        child.Wait(45);
        child.Look("cut" + std::to_string(stroke));
    }
    EXPECT_TRUE(scene.awarded);
}

const Player<Template42Play> REGISTERED(42, Win);

} // namespace
