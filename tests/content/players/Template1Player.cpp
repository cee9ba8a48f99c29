/*
 * Lets the stars appear and looks at them before tapping the exit button.
 */
#include "content/Child.h"
#include "templates/Template1/Template1Play.h"

using namespace Velm::Kivoro;

namespace
{

void GoOn(Child& child, Template1Play& scene)
{
    child.Wait(130); // the stars come out
    child.Look("stars");
    child.Tap(scene.btn_exit);
}

const Player<Template1Play> REGISTERED(1, GoOn);

} // namespace
