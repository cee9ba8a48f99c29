/*
 * Plays one rewarded video within a scene. The button is made hidden, then shown or dropped once
 * the settings are known. When it asks for an advert, the scene's state is set aside in
 * `next_state` and the scene waits, until the end of the advert puts that state back. A null
 * button means no video, and both polling methods then do nothing.
 */
#include "framework/Scene/SceneVideo.h"

#include "ads/Ads/AdLocation.h"
#include "ads/Ads/AdServices.h"
#include "framework/IAPShop/IAPList.h"
#include "framework/Scene/TemplatePlay.h"

namespace Velm::Kivoro
{

using namespace Runtime;

void SceneVideo::AddButton()
{
    watch_ad_btn = Make<WatchAdButtonPlay>();
    watch_ad_btn->SetVisible(false);
    scene.Add(watch_ad_btn);
}

void SceneVideo::ShowOrRemoveButton()
{
    if (scene.settings->IsOn("show_ad_button", false) && IAPList::ads_enabled) {
        watch_ad_btn->SetVisible(true);
        return;
    }
    watch_ad_btn->StopSounds();
    watch_ad_btn->RemoveFromParent();
    std::erase(scene.buttons->buttons, Ref<PlayButton>(watch_ad_btn));
    watch_ad_btn = nullptr;
}

void SceneVideo::StartWhenAsked()
{
    if (!watch_ad_btn || watch_ad_btn->state != WatchAdButtonPlay::SHOW_AD)
        return;
    if (AdServices::ShowAd(AdLocation::KEYWORD_WATCH_AD_BUTTON, true)) {
        next_state = std::exchange(scene.state, TemplatePlay::STAT_SHOWING_VIDEO_AD);
        watch_ad_btn->state = WatchAdButtonPlay::SHOWING_AD;
    } else {
        watch_ad_btn->state = WatchAdButtonPlay::NONE;
    }
}

void SceneVideo::WaitForEnd()
{
    if (!watch_ad_btn || watch_ad_btn->state != WatchAdButtonPlay::SHOWING_AD ||
        AdServices::state == AdServices::STAT_SHOWING_AD)
        return;
    // Clears the flag while reading it, so one finished video is paid for once. A video that
    // wasn't completed brings no reward but still restores the scene.
    if (std::exchange(AdServices::ad_completed, false)) {
        const Reward defaults = {scene.initial_coin_value, scene.initial_exp_value, "0", 0};
        scene.PostSilentReward(Reward::Of(*watch_ad_btn, defaults), watch_ad_btn->Position());
    }
    scene.state = next_state;
    watch_ad_btn->state = PlayObj::STAT_ENABLED;
}

} // namespace Velm::Kivoro
