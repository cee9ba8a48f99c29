/*
 * Wins by dragging the scene's tool over the correct cards or, if there is none, by tapping them
 * in turn. Win does the shared checks and waits for the hint first, then passes a scene with a
 * tool on to Rub.
 */
#include "content/Child.h"
#include "templates/Template21/Template21Play.h"

using namespace Runtime;
using namespace Velm::Kivoro;

namespace
{

void Rub(Child& child, Template21Play& scene)
{
    // The drag moves the grip, so stops are shifted by the reach. With the grip at (100, 100) and
    // the working point at (130, 80), a card at (400, 300) needs the grip at (370, 320).
    const Point grip = scene.tool->Position(), reach = scene.tool->WorkingPoint() - grip;
    std::vector<Point> way = {grip};
    if (scene.tool_part)
        way.push_back(scene.tool_part->Position() - reach);
    for (const auto& card : scene.cards)
        if (card->correct)
            way.push_back(card->Position() - reach);
    child.ExpectLargeEnough(scene.tool);
    child.Drag(way);
}

void Win(Child& child, Template21Play& scene)
{
    child.ExpectCoins();
    for (const auto& card : scene.cards)
        child.ExpectLargeEnough(card);
    child.WaitForHint();
    child.Wait(20);
    child.Look("hint");
    if (scene.tool)
        return Rub(child, scene);
    for (const auto& card : scene.cards)
        if (card->correct && child.IsPlaying())
            child.Tap(card);
}

const Player<Template21Play> REGISTERED(21, Win);

} // namespace
