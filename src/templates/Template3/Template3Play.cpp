/*
 * Runs the promo scene around its buttons. Init() hands them the offer, and each Update() steps
 * them and then carries their combined state over to the scene: enabled, purchasing while a video
 * runs, then the padlock's animation, and completed once that animation reaches its end label. The
 * buttons get touches only while the scene is enabled.
 */
#include "templates/Template3/Template3Play.h"

#include "ads/Ads/AdServices.h"
#include "core/Debugging/ErrorLog.h"
#include "framework/BranchMap/Template25PlayButton.h"
#include "framework/GamePlay/TemplatePlayInitializer.h"
#include "framework/IAPShop/IAPList.h"
#include "telemetry/ServiceIntegrations/FlurryAnalytics.h"

namespace Velm::Kivoro
{

using namespace Runtime;

const SceneKind<Template3Play> REGISTERED(3);

Template3Play::Template3Play(const Symbol& art)
    : TemplatePlay(art)
    , buy_buttons(RequiredChild<Template3Buttons>("buy_buttons"))
{
    can_show_banner_ad = false;
}

void Template3Play::Init(const Ref<TemplateData>& data)
{
    TemplatePlay::Init(data);
    ErrorLog::Trace("Template3Play::Init() Promo scene opened", ErrorLog::INFORMATION);
    Value properties = Value::NewMap();
    properties.Entries().Set("action", "opened");
    FlurryAnalytics::TrackEvent("promo screen", properties);
    ShowWaiting(false);

    const auto promo_data = Make<PromoTemplateData>(data);
    buy_buttons->Init({promo_data, IAPList::GetProduct(promo_data->ProductId()), gui_coins});
    // Taking the override also clears it, so it redirects one promo only; 0 leaves `next_scene` as
    // it is.
    if (const int linked = std::exchange(Template25PlayButton::override_next_scene, 0))
        next_scene = linked;
    if (IAPList::all_purchased)
        GoToAndPlay("anim_in_small");
}

Ref<PlayObj> Template3Play::CheckTouch(const Ref<InputPoint>& touch)
{
    // Null here means that a button took the touch, so no object of the scene gets it too.
    if (state == STAT_ENABLED && buy_buttons->CheckTouch(touch))
        return nullptr;
    return TemplatePlay::CheckTouch(touch);
}

void Template3Play::Activate()
{
    TemplatePlay::Activate();
    buy_buttons->Activate();
}

void Template3Play::Update(double dt)
{
    TemplatePlay::Update(dt);
    buy_buttons->Update(dt);
    // Comes after the buttons' step, so that what they did takes effect in the same frame.
    if (state == STAT_ENABLED || state == STAT_PURCHASING)
        FollowButtons();
    else if (state == STAT_PURCHASED_TIMEOUT && (CurrentLabel() == "anim_purchased_completed" ||
                                                 CurrentLabel() == "anim_purchase_small_completed"))
        state = STAT_COMPLETED;
}

void Template3Play::FollowButtons()
{
    if (buy_buttons->state == Template3Buttons::STAT_PURCHASED)
        return SetPurchased();
    const bool is_busy = buy_buttons->state == Template3Buttons::STAT_PURCHASING;
    // Acts only on a change, so the waiting sign isn't set again in each frame. The casts give
    // both arms one type, as the constants come from different enums.
    if (is_busy != (state == STAT_PURCHASING)) {
        ShowWaiting(is_busy);
        state = is_busy ? int(STAT_PURCHASING) : int(STAT_ENABLED);
    }
}

void Template3Play::SetPurchased()
{
    // Each of these animations has to arrive at a label that Update() waits for, or the scene
    // would stay in STAT_PURCHASED_TIMEOUT.
    GoToAndPlay(IAPList::all_purchased ? "anim_purchase_small" : "anim_purchased");
    state = STAT_PURCHASED_TIMEOUT;
    ShowWaiting(false);
    AdServices::ResetForcedAdTimeout();
}

void Template3Play::ShowWaiting(bool shown)
{
    if (gui_waiting)
        gui_waiting->SetVisible(shown);
}

} // namespace Velm::Kivoro
