/*
 * Gives no input until play has ended, then taps the next button if it is visible.
 */
#include "content/Child.h"
#include "templates/Template22/Template22Play.h"

using namespace Velm::Kivoro;

namespace
{

void Listen(Child& child, Template22Play& scene)
{
    child.Until([&] { return !child.IsPlaying(); }, 60);
    child.Look("told");
    if (scene.btn_next->IsVisible())
        child.Tap(scene.btn_next);
}

const Player<Template22Play> REGISTERED(22, Listen);

} // namespace
