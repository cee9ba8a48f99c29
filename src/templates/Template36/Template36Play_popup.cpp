/*
 * A popup clip that needs two buttons in its art, stays hidden after construction, and becomes
 * visible and plays when it is shown.
 */
#include "templates/Template36/Template36Play_popup.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{
const ClipClass<Template36Play_popup> REGISTERED(Template36Play_popup::SYMBOL);
}

Template36Play_popup::Template36Play_popup(const Symbol& art)
    : Clip(art)
    , next_btn(RequiredChild<Button>("next_btn"))
    , restart_btn(RequiredChild<Button>("restart_btn"))
{
    SetVisible(false);
}

void Template36Play_popup::Show()
{
    SetVisible(true);
    Play();
}

} // namespace Velm::Kivoro
