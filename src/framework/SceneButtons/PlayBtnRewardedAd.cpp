/*
 * A button that shows an ad and pays for watching it to the end. A tap starts the ad and sets
 * `local_state`; `Update` then polls `AdServices` until the ad is over and pays coins, experience
 * or a scene to open, as the settings say.
 */
#include "framework/SceneButtons/PlayBtnRewardedAd.h"

#include "ads/Ads/AdLocation.h"
#include "ads/Ads/AdServices.h"
#include "data/AppData/TemplateData.h"
#include "data/ObjectTypes.h"
#include "framework/GuiCoins/GuiCoins.h"

#include "runtime/display/Bitmap.h"

using namespace Runtime;

namespace Velm::Kivoro
{

PlayBtnRewardedAd::PlayBtnRewardedAd(const Symbol& art)
    : PlayObj(art)
    , btn_image(Symbol::Named("Velm.Kivoro.BtnLockedWithVideoSimple").New())
{
    type = ObjectTypes::TYPE_BUTTON;
    btn_image->SetVisible(true);
    Add(btn_image);
}

void PlayBtnRewardedAd::Init(const Xml& xml)
{
    PlayObj::Init(xml);
    // The object's own image takes the place of the default picture.
    if (image_obj)
        btn_image->RemoveFromParent();
    reward_open_scene =
        TemplateData::DecodeSceneID(settings->GetValue("on_ad_completion_open_scene", "value", "0"));
    reward_coins = settings->GetInt("on_ad_completion_give_coins", "value", 0);
    reward_experience = settings->GetInt("on_ad_completion_give_experience", "value", 0);
}

// The box is tested first. Within it every point counts, unless the image is a bitmap whose
// transparent parts are not clickable.
int PlayBtnRewardedAd::TestTouch(const Ref<InputPoint>& point)
{
    if (click_through || !IsVisible() || !point || !HitsBox(point->Position()))
        return TOUCH_NO;
    // NOLINTNEXTLINE(bugprone-parent-virtual-call): only the picture's pixels count here
    return clickable_transparent_part || !image_obj.As<Bitmap>() ? TOUCH_FULL : ObjectBase::TestTouch(point);
}

bool PlayBtnRewardedAd::SetClick(const Ref<InputPoint>& point)
{
    PlayObj::SetTouch(point);
    // If no ad could be shown, the state stays as it is and `Update` pays nothing.
    if (AdServices::ShowAd(AdLocation::KEYWORD_WATCH_AD_BUTTON, true))
        local_state = STAT_SHOWING_AD;
    return true;
}

void PlayBtnRewardedAd::Update(double dt)
{
    PlayObj::Update(dt);
    if (local_state != STAT_SHOWING_AD || AdServices::state == AdServices::STAT_SHOWING_AD)
        return;
    // This must come before `PayReward`, which may set `STAT_OPEN_REWARD_SCENE`; the other order
    // would overwrite that.
    local_state = STAT_ENABLED;
    if (AdServices::ad_completed)
        PayReward();
}

void PlayBtnRewardedAd::PayReward()
{
    // Without a coin display the coins and experience are skipped, but the reward scene still
    // opens.
    if (const Ref<GuiCoins> coins = GuiCoins::instance.Lock()) {
        if (reward_coins > 0)
            coins->AddCoins(reward_coins);
        if (reward_experience > 0)
            coins->AddExperience(reward_experience);
    }
    if (reward_open_scene > 0)
        local_state = STAT_OPEN_REWARD_SCENE;
}

} // namespace Velm::Kivoro
