/*
 * Catches correct objects while play lasts, by holding the tool over them or, without a tool, by
 * tapping them. Win asks Prey for a new object in each round, as the objects can change between
 * rounds.
 */
#include "content/Child.h"
#include "templates/Template37/Template37Play.h"

using namespace Runtime;
using namespace Velm::Kivoro;

namespace
{

/// Returns a right object that is well inside the screen and clear of wrong ones, or null.
Ref<Template37RoadObj> Prey(const Template37Play& scene)
{
    const Rect reach = {150, 180, 724, 500};
    for (const auto& object : scene.road_objects) {
        // A correct object never counts as in the way, so the candidate does not rule itself out.
        const auto is_in_the_way = [&](const auto& other) {
            return !other->correct && other->HitsBox(*object);
        };
        if (object->correct && !object->is_caught && reach.Contains(object->Position()) &&
            std::ranges::none_of(scene.road_objects, is_in_the_way))
            return object;
    }
    return nullptr;
}

void Win(Child& child, Template37Play& scene)
{
    child.ExpectCoins();
    child.Until([&] { return bool(Prey(scene)); });
    child.Wait(120);
    child.WaitForHint();
    child.Wait(20);
    child.Look("hint");

    // What is held is the tool's own position, so the offset to its working point is subtracted
    // from each goal.
    const Point reach = scene.tool ? scene.tool->WorkingPoint() - scene.tool->Position() : Point{};
    if (scene.tool)
        child.Hold(scene.tool->Position());
    for (child.Wait(5); child.IsPlaying(); child.Wait(20)) {
        const Ref<Template37RoadObj> prey = Prey(scene);
        // Nothing suitable is there at the moment; the loop waits 20 and looks again.
        if (!prey)
            continue;
        child.ExpectLargeEnough(prey);
        if (scene.tool)
            child.Hold(prey->Position() - reach);
        else
            child.Tap(prey);
    }
    if (scene.tool)
        child.LetGo();
}

const Player<Template37Play> REGISTERED(37, Win);

} // namespace
