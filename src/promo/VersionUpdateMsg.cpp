/*
 * Runs an update dialog that reports the user's choice through `state`. `Init` chooses the kind
 * and its text, `Show` starts the animation and enables the dialog, and `Update` turns clicks into
 * a new state. Once a choice is reported, `Update` ignores further clicks until `Show` is called
 * again.
 */
#include "promo/VersionUpdateMsg.h"

#include "core/UI/Button.h"
#include "promo/MoreApps/AppsData.h"

#include "runtime/device/Device.h"
#include "runtime/display/TextField.h"

namespace Velm::Quibbo
{

using namespace Runtime;

namespace
{

const ClipClass<VersionUpdateMsg> REGISTERED("Velm.Quibbo.VersionUpdateMsg");

constexpr double TWO_LINES_Y = 392;
constexpr double ONE_LINE_Y = 420;

} // namespace

VersionUpdateMsg::VersionUpdateMsg(const Symbol& art)
    : Clip(art)
    , owl_ani(RequiredChild<Clip>("owl_ani"))
    , btn_update(RequiredChild<Button>("btn_update"))
    , btn_close(RequiredChild<Button>("btn_close"))
    , btn_skip(RequiredChild<Button>("btn_skip"))
{
    Hide();
}

VersionUpdateMsg::~VersionUpdateMsg() = default;

void VersionUpdateMsg::Init(int new_type)
{
    type = new_type;
    const auto text_txt = RequiredChild<TextField>("text_txt");
    text_txt->SetText(type == TYPE_APP ? "There is a newer version\nof this app available"
                                       : "New game version available!");
    text_txt->SetY(type == TYPE_APP ? TWO_LINES_Y : ONE_LINE_Y);
    // Measured after the new text is set, because the one-line message and the two-line one need
    // different heights.
    text_txt->SetHeight(text_txt->TextHeight());
}

void VersionUpdateMsg::Show()
{
    for (const Ref<Button>& button : {btn_update, btn_close, btn_skip})
        button->Reset(); // forgets clicks from while it waited for its owner
    owl_ani->Play();
    SetVisible(true);
    state = STAT_ENABLE;
}

void VersionUpdateMsg::Hide()
{
    owl_ani->Stop();
    SetVisible(false);
    state = STAT_DISABLE;
}

void VersionUpdateMsg::Update(double /*dt*/)
{
    if (state != STAT_ENABLE)
        return;
    if (btn_close->Clicked() || btn_skip->Clicked()) {
        if (type == TYPE_APP)
            Hide();
        else
            state = STAT_SKIP;
    }
    if (btn_update->Clicked()) {
        // For the app, the store opens right here, at the address that the promo list holds at
        // that moment. For a game, only the state changes, and the owner has to act on it.
        if (type == TYPE_APP)
            Device::OpenAddress(MoreApps::AppsData::list.path_store_update);
        state = STAT_CLICKED;
    }
}

} // namespace Velm::Quibbo
