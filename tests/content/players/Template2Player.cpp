/*
 * Leaves the scene with one tap on its back button.
 */
#include "content/Child.h"
#include "templates/Template2/Template2Play.h"

using namespace Velm::Kivoro;

namespace
{

void GoBack(Child& child, Template2Play& scene)
{
    child.Tap(scene.btn_back);
}

const Player<Template2Play> REGISTERED(2, GoBack);

} // namespace
