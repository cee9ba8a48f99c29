/*
 * Sets up a place as a ring that waits for its card and closes over it. AddCard() marks the place
 * as used and starts the closing frames, and Update() hides the ring at the last of them.
 */
#include "templates/Template30/Template30PlayTarget.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{
constexpr double RING_SCALE = 0.5; // it is drawn at twice its size
constexpr int CLOSING_FRAME = 2, CLOSED_FRAME = 15;
} // namespace

Template30PlayTarget::Template30PlayTarget()
    : PlayTarget(Symbol::Named("Velm.Kivoro.Template30.Template30PlayTarget"))
{
}

void Template30PlayTarget::Init(const Xml& xml)
{
    PlayTarget::Init(xml);
    // Must be read before the ring's own scale overwrites it below.
    if (xml.Child("scale_x") && xml.Child("scale_y"))
        end_scale = {transf->scale_x, transf->scale_y};
    transf->SetScale(RING_SCALE, RING_SCALE);
    animator->Init(settings);
    idle_anim = animator->GetByKeyword(SettingDataList::IDLE_ANI);
}

void Template30PlayTarget::Update(double dt)
{
    PlayTarget::Update(dt);
    if (CurrentFrame() == CLOSED_FRAME)
        SetVisible(false);
}

void Template30PlayTarget::AddCard()
{
    // From now on CanDropOn() refuses this place to other cards.
    used = true;
    GoToAndPlay(CLOSING_FRAME);
}

} // namespace Velm::Kivoro
