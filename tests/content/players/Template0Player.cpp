/*
 * Leaves the scene with a single tap on its start button.
 */
#include "content/Child.h"
#include "templates/Template0/Template0Play.h"

using namespace Velm::Kivoro;

namespace
{

void Start(Child& child, Template0Play& scene)
{
    child.Tap(scene.btn_start);
}

const Player<Template0Play> REGISTERED(0, Start);

} // namespace
