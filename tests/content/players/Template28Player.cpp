/*
 * Flicks the wheel if the scene is neutral, waits until spinning is not allowed, and leaves. In
 * another state it leaves at once.
 */
#include "content/Child.h"
#include "templates/Template28/Template28Play.h"

using namespace Velm::Kivoro;

namespace
{

void Spin(Child& child, Template28Play& scene)
{
    using Runtime::Point;
    if (scene.stateMachine == Template28Play::STATE_NEUTRAL) {
        child.ExpectCoins();
        child.WaitForHint();
        child.Look("hint");
        // Eleven positions with a wait after each spread the movement over time, so it is more
        // than one jump.
        for (int x = -100; x <= 100; x += 20) { // a flick across its upper half
            child.Hold(scene.wheel->Position() + Point{double(x), -150});
            child.Wait();
        }
        child.LetGo();
        child.Until([&] { return scene.stateMachine == Template28Play::STATE_NOT_ALLOWED; }, 40);
        child.Look("resting");
    }
    child.Leave();
}

const Player<Template28Play> REGISTERED(28, Spin);

} // namespace
