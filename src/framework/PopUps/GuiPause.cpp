/*
 * Shows and hides the pause cover, which starts hidden.
 */
#include "framework/PopUps/GuiPause.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{
const ClipClass<GuiPause> REGISTERED("Velm.Kivoro.GuiPause");
}

GuiPause::GuiPause(const Symbol& art)
    : Clip(art)
    , btn_continue(RequiredChild<Button>("btn_continue"))
{
    Hide();
}

void GuiPause::Show()
{
    btn_continue->Reset();
    SetVisible(true);
    // Starting from frame 1 replays the clip at each pause.
    GoToAndPlay(1);
}

void GuiPause::Hide()
{
    SetVisible(false);
}

} // namespace Velm::Kivoro
