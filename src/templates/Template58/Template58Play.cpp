/*
 * Runs the award as a chain of freezes: `local_state` names the step that `FreezeEnded` takes when
 * the present freeze is over, and `GiveAward` starts a second freeze if a button is to follow.
 * After that, `Update` polls the buttons and the video ad, with `state` telling which of the two
 * it waits for. `PrepareToDisappear` and `KeepWork` also call `PayAward`, so an award that is
 * still due is paid then, and `is_paid` keeps it from being paid twice.
 */
#include "templates/Template58/Template58Play.h"

#include "ads/Ads/AdLocation.h"
#include "ads/Ads/AdServices.h"
#include "data/ObjectSubType.h"
#include "framework/GamePlay/TemplatePlayInitializer.h"
#include "framework/GuiCoins/GuiCoins.h"
#include "framework/Locks/SceneLockManager.h"

#include "runtime/base/Numbers.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

const SceneKind<Template58Play> REGISTERED(58);

constexpr int DEFAULT_COINS = 10;
constexpr double PAUSE = 1; // seconds after a payment

} // namespace

void Template58Play::Init(const Ref<TemplateData>& data)
{
    TemplatePlay::Init(data);
    const double pause = settings->GetReal("award_timeout", "value", 0);
    TemplatePlay::ReadStatusBarsSettings();
    local_state = STAT_WAITING_FOR_COINS;
    FreezeFor(pause);
}

void Template58Play::InitObject(const Xml& xml)
{
    // The doubling button is only kept as data here; `FreezeEnded` creates it when its turn comes.
    if (Numbers::Integer(xml.Child("subtype").Text()) == ObjectSubType::TYPE_GAME_OBJECT)
        btn_double_coins_data = xml;
    else
        TemplatePlay::InitObject(xml);
}

Ref<PlayObj> Template58Play::CheckTouch(const Ref<InputPoint>& touch)
{
    if (!btn_double_coins || btn_double_coins->TestTouch(touch) == PlayObj::TOUCH_NO)
        return TemplatePlay::CheckTouch(touch);
    btn_double_coins->SetTouch(touch);
    return btn_double_coins;
}

void Template58Play::FreezeEnded()
{
    state = STAT_ENABLED;
    // The step is cleared before it is acted on, because `GiveAward` stores the next one in the
    // same field.
    const LocalState step = std::exchange(local_state, STAT_NONE);
    if (step == STAT_WAITING_FOR_COINS)
        return GiveAward();
    if (step == STAT_DOUBLE_COINS_BTN)
        btn_double_coins = AddObject<PlayObj>(btn_double_coins_data);
    // Reached after either button step, so a next button appears together with the doubling offer.
    btn_next->SetVisible(next_button);
}

void Template58Play::GiveAward()
{
    PayAward();
    if (btn_double_coins_data || next_button) {
        local_state = btn_double_coins_data ? STAT_DOUBLE_COINS_BTN : STAT_NEXT_BTN;
        FreezeFor(PAUSE);
    } else {
        EndSoon();
    }
    SceneLockManager::CheckScene(template_data);
}

void Template58Play::Update(double dt)
{
    TemplatePlay::Update(dt);
    if (state == STAT_ENABLED)
        ReadButtons();
    else if (state == STAT_SHOWING_VIDEO_AD)
        WaitForVideo();
}

void Template58Play::ReadButtons()
{
    if (btn_next->Clicked())
        return Disappear();
    if (awarded || !btn_double_coins || btn_double_coins->state != PlayObj::STAT_CLICKED)
        return;
    // Resetting the button makes one click count once, and lets the player try again if no ad is
    // shown or it isn't completed.
    btn_double_coins->state = PlayObj::STAT_ENABLED;
    if (AdServices::ShowAd(AdLocation::KEYWORD_DOUBLE_COINS, true))
        state = STAT_SHOWING_VIDEO_AD;
}

void Template58Play::WaitForVideo()
{
    if (AdServices::state == AdServices::STAT_SHOWING_AD)
        return;
    state = STAT_ENABLED;
    // Clearing the flag as it is read keeps one completed ad from paying for a later one.
    if (!std::exchange(AdServices::ad_completed, false))
        return;
    // Pays the same amount again: with the default, 10 and 10 make 20.
    PayCoins();
    awarded = true;
    if (!next_button)
        EndSoon();
}

void Template58Play::PayAward()
{
    if (!std::exchange(is_paid, true))
        PayCoins();
}

void Template58Play::PayCoins()
{
    gui_coins->AddCoins(settings->GetInt("give_coins", "value", DEFAULT_COINS));
}

void Template58Play::EndSoon()
{
    TimeOut();
    timeout = PAUSE; // also in a scene without a transition
}

void Template58Play::PrepareToDisappear()
{
    // A freeze that ends after this neither pays nor adds the doubling button.
    local_state = STAT_NONE;
    PayAward();
}

void Template58Play::KeepWork()
{
    PayAward();
    TemplatePlay::KeepWork();
}

} // namespace Velm::Kivoro
