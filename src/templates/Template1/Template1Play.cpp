/*
 * Runs a screen with a single exit button, whose click makes the scene disappear, provided that it
 * is still enabled after the base update.
 */
#include "templates/Template1/Template1Play.h"

#include "framework/GamePlay/TemplatePlayInitializer.h"

namespace Velm::Kivoro
{

using namespace Runtime;

const SceneKind<Template1Play> REGISTERED(1);

Template1Play::Template1Play(const Symbol& art)
    : TemplatePlay(art)
    , btn_exit(RequiredChild<PlayButton>("btn_exit"))
{
}

void Template1Play::Update(double dt)
{
    TemplatePlay::Update(dt);
    if (state == STAT_ENABLED && btn_exit->Clicked())
        Disappear();
}

} // namespace Velm::Kivoro
