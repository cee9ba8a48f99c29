/*
 * Slices correct objects one at a time until play ends, and expects that lives are left. An object
 * is taken once its Y is below EASY_HEIGHT, as Y grows downwards.
 */
#include "content/Child.h"
#include "templates/Template41/Template41Play.h"

#include <algorithm>

using namespace Runtime;
using namespace Velm::Kivoro;

namespace
{

constexpr double EASY_HEIGHT = 420; // above it an object has slowed down

void Win(Child& child, Template41Play& scene)
{
    child.ExpectCoins();
    child.WaitForHint();
    child.Wait(25);
    child.Look("hint");
    for (int slices = 0; child.IsPlaying(); child.Wait()) {
        const auto found = std::ranges::find_if(scene.objects_in_stage, [](const auto& object) {
            return object->correct && object->Y() < EASY_HEIGHT;
        });
        if (found == scene.objects_in_stage.end())
            continue;
        child.ExpectLargeEnough(*found);
        const Point middle = (*found)->Position();
        // Nine held points run from (-48, 24) to (48, -24) around the middle, which is read once,
        // so the stroke stays straight even if the object moves.
        for (int step = -4; step <= 4; step++) {
            child.Hold(middle + Point{12, -6} * step);
            child.Wait();
        }
        child.LetGo();
        child.Wait(6);
        if (++slices == 3)
            child.Look("sliced");
    }
    EXPECT_FALSE(scene.lives.AreUsedUp());
}

const Player<Template41Play> REGISTERED(41, Win);

} // namespace
