#include "content/Child.h"
#include "templates/Template55/Template55Play.h"

using namespace Runtime;
using namespace Velm::Kivoro;

namespace
{

/// Taps the button that is lit, or in free mode the first that hasn't been tapped.
void Win(Child& child, Template55Play& scene)
{
    child.ExpectCoins();
    const auto due =
        scene.sequence ? Template55PlayButton::STATE_WAITING_FOR_TOUCH : Template55PlayButton::STATE_IDLE;
    for (int taps = 0; child.IsPlaying(); child.Wait(20)) {
        const auto button = std::ranges::find_if(scene.btns, [&](auto& b) { return b->local_state == due; });
        if (button == scene.btns.end())
            continue;
        if (++taps == 5)
            child.Look("halfway");
        child.ExpectLargeEnough(*button);
        child.Tap(*button);
    }
}

const Player<Template55Play> REGISTERED(55, Win);

} // namespace
