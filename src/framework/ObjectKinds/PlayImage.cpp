/*
 * Decides whether a picture's lock, its reward button or the picture itself answers a touch or
 * click. Init loads the settings first, because the button and the lock are built from them.
 * Update then handles the click and takes over the scene that the button opens, using `scene_link`
 * and `goto_link` to say where to go.
 */
#include "framework/ObjectKinds/PlayImage.h"

#include "core/Storage/Data.h"
#include "data/AppData/AppData.h"
#include "framework/CustomStatusBar/PlayStatusBar.h"
#include "framework/IAPShop/IAPList.h"
#include "framework/Locks/LockController.h"
#include "framework/Locks/PromoTemplateData.h"
#include "framework/Object/ObjectRules.h"
#include "framework/SceneButtons/PlayBtnRewardedAd.h"

using namespace Runtime;

namespace Velm::Kivoro
{

PlayImage::PlayImage(const Symbol& art)
    : PlayObj(art)
{
}

PlayImage::~PlayImage() = default;

void PlayImage::Init(const Xml& xml)
{
    PlayObj::Init(xml);
    correct_sound = AddSound("correct_sound");
    wrong_sound = AddSound("wrong_sound");

    is_mutable = settings->IsOn("mute_sound");
    if (is_mutable && idle_sound)
        idle_sound->SetVolume(0);
    InitRewardButton(xml);
    show_lock = settings->IsOn("show_lock");
    InitLinkLock();
}

void PlayImage::InitRewardButton(const Xml& xml)
{
    give_reward_after_ad_data = xml.Child("give_reward_after_ad_obj");
    give_reward_after_ad = settings->IsOn("give_reward_after_ad");
    if (!give_reward_after_ad)
        return;
    btn_give_reward_after_ad = Make<PlayBtnRewardedAd>();
    btn_give_reward_after_ad->Init(give_reward_after_ad_data);
    Add(btn_give_reward_after_ad);
    // With ads disabled there is no reward to offer, so the picture and its button are both hidden
    // and let touches through.
    if (IAPList::ads_enabled)
        return;
    click_through = btn_give_reward_after_ad->click_through = true;
    SetVisible(false);
    btn_give_reward_after_ad->SetVisible(false);
}

// Tries the locks in order: a promo lock, then a level lock with promo data, both for an active
// promo only, and finally a scene lock. The first that initialises wins, and if none does
// `lock_controller` stays null.
void PlayImage::InitLinkLock()
{
    const Ref<TemplateData> scene =
        Data::current_app ? Data::current_app->GetTemplateById(scene_link) : nullptr;
    const Ref<PromoTemplateData> promo = scene && scene->IsPromo() ? Make<PromoTemplateData>(scene) : nullptr;
    const auto lock = Make<LockController>(this);

    lock_controller = nullptr;
    if (promo && promo->promo_is_active &&
        (lock->InitPromoLock(lock_promo_data, promo, true) ||
         lock->InitLevelLockWithPromoData(lock_level_data, promo))) {
        lock_controller = lock;
        // Without `show_lock` the lock still works on clicks but isn't displayed.
        if (show_lock)
            Add(lock);
    } else if (lock->InitSceneLockWithState(lock_scene_data, rules.GetSceneLockState())) {
        lock_controller = lock;
        Add(lock);
    }
}

void PlayImage::RenewLock(const Xml& xml, const SettingDataList& next)
{
    // The old lock has to leave the display here, since InitLinkLock only replaces the reference.
    // The lock data must also be renewed before that call, which reads it.
    if (lock_controller)
        lock_controller->RemoveFromParent();
    lock_promo_data = xml.Child("lock_obj");
    lock_level_data = xml.Child("lock_level_obj");
    lock_scene_data = xml.Child("scene_lock_obj");
    show_lock = next.IsOn("show_lock");
    InitLinkLock();
}

int PlayImage::TestTouch(const Ref<InputPoint>& point)
{
    if (const int score = hand.TestLock(point))
        return score;
    // Inside the button's box its answer is final, even if it refuses the touch.
    if (btn_give_reward_after_ad && hand.IsShown() && point &&
        btn_give_reward_after_ad->HitsBox(point->Position()))
        return btn_give_reward_after_ad->TestTouch(point);
    return PlayObj::TestTouch(point);
}

void PlayImage::Update(double dt)
{
    PlayObj::Update(dt);
    if (state == STAT_CLICKED)
        HandleClick();
    if (!btn_give_reward_after_ad)
        return;
    PlayBtnRewardedAd& button = *btn_give_reward_after_ad;
    button.Update(dt);
    // Resetting the button's state makes sure that one reward opens its scene once and not again
    // in the next frame.
    if (button.local_state == PlayBtnRewardedAd::STAT_OPEN_REWARD_SCENE) {
        scene_link = button.reward_open_scene;
        goto_link = true;
        button.local_state = PlayBtnRewardedAd::STAT_ENABLED;
    }
}

void PlayImage::HandleClick()
{
    // Leaving STAT_CLICKED at once keeps Update from handling the same click twice.
    state = STAT_ENABLED;
    if (status_locked)
        not_enough_status = status; // the scene then shows what the image offers for it
    if (lock_controller && lock_controller->IsLocked()) {
        lock_controller->SetClicked();
        const Ref<PromoTemplateData> promo = lock_controller->GetPromoData();
        // Such a promo is unlocked directly, without following the link. Other locks follow the
        // link unless they shut it.
        if (promo && promo->do_not_show_promo)
            lock_controller->TryUnlock();
        else
            goto_link = !lock_controller->ShutsLink();
    } else if (btn_give_reward_after_ad && touch) {
        btn_give_reward_after_ad->SetClick(touch);
    } else if (is_mutable && idle_sound) {
        idle_sound->SetVolume(idle_sound->Volume() == 0 ? 1 : 0);
    }
}

} // namespace Velm::Kivoro
