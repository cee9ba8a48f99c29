/*
 * Runs a screen with three buttons, for start, about and rating. `Init` hides the about button
 * when the app data names no about scene, and `InitObject` filters out objects that this screen
 * leaves unbuilt. In a frame the base class updates first, and then the buttons are read if the
 * scene is still enabled. A click ends in a new `state` or in `TimeOut`; what follows from that is
 * up to the base class.
 */
#include "templates/Template0/Template0Play.h"

#include "core/Configuration/Config.h"
#include "core/UI/GlobalMessage.h"
#include "data/AppData/AppData.h"
#include "data/ObjectAlign.h"
#include "framework/GamePlay/TemplatePlayInitializer.h"
#include "framework/RateDialog/RateDialog.h"

#include "runtime/base/Numbers.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

const SceneKind<Template0Play> REGISTERED(0);

constexpr double HINT_DELAY = 12;             // seconds
constexpr int UNBUILT_SUBTYPES[] = {99, 100}; // of objects that a start screen never shows

} // namespace

Template0Play::Template0Play(const Symbol& art)
    : TemplatePlay(art)
    , btn_start(RequiredChild<PlayButton>("btn_start"))
    , btn_about(RequiredChild<PlayButton>("btn_about"))
    , btn_rate_us(RequiredChild<PlayButton>("btn_rate_us"))
{
    btn_rate_us->alignment = ObjectAlign::ALIGN_LEFT;
    btn_rate_us->SetVisible(RateDialog::rate_button_visible || Config::editor_mode);
    can_show_banner_ad = false;
}

void Template0Play::Init(const Ref<TemplateData>& data)
{
    TemplatePlay::Init(data);
    hint->SetTimeDelay(HINT_DELAY);
    btn_about->SetVisible(bool(data->app_data.Lock()->template_about));
}

void Template0Play::InitObject(const Xml& xml)
{
    // An object with subtype 99 or 100 is dropped before the base class sees it, so nothing is
    // created for it.
    if (!std::ranges::count(UNBUILT_SUBTYPES, Numbers::Integer(xml.Child("subtype").Text())))
        TemplatePlay::InitObject(xml);
}

void Template0Play::Update(double dt)
{
    TemplatePlay::Update(dt);
    kidoz_panel.Update(*this);
    btn_rate_us->SetVisible(RateDialog::rate_button_visible);
    if (state == STAT_ENABLED)
        ReadButtons();
}

void Template0Play::ReadButtons()
{
    const bool wants_about = btn_about->Clicked(); // read first, since the end of the scene retires it
    if (btn_rate_us->Clicked()) {
        if (Config::editor_mode)
            GlobalMessage::Show("This feature only works in released game");
        else
            state = STAT_RATE_POP_UP;
    }
    if (btn_start->Clicked()) {
        PlayTemplateCompleteEffect(); // twice as much as other scenes get
        TimeOut();
    }
    // Assigned last, so about wins when several buttons were clicked within one frame.
    if (wants_about)
        state = STAT_ABOUT;
}

} // namespace Velm::Kivoro
