/*
 * Runs one frame of everything the window owns, and takes it all down at the end. The scene is
 * advanced only while no overlay state covers it, whereas pop-ups, coins, services and loaders
 * advance in every state. Teardown stops the scene first and requests the save last, so that
 * whatever the steps between them change is included.
 */
#include "framework/GamePlay/WindowParts.h"

#include "ads/PlayableAd/PlayableAdController.h"
#include "core/Configuration/Config.h"
#include "core/Storage/SavedData.h"
#include "framework/CustomStatusBar/GuiStatusBar.h"
#include "framework/CustomStatusBar/PopupStatusNotEnough.h"
#include "framework/GamePlay/GamePlay.h"
#include "framework/GamePlay/WindowPreview.h"
#include "framework/GuiCoins/GuiCoins.h"
#include "framework/PopUps/PopUpBase.h"
#include "promo/PromoVideoPlayer.h"
#include "telemetry/BranchAnalytics.h"
#include "telemetry/StatsTrackerV2.h"

#include "runtime/skeleton/SkeletonClock.h"

namespace Velm::Kivoro::WindowParts
{

namespace
{

bool IsSceneCovered(int state)
{
    return state == GamePlay::STAT_LEVEL_UP || state == GamePlay::STAT_STICKER_BOOK_LOADING ||
           state == GamePlay::STAT_STICKER_BOOK || state == GamePlay::STAT_REWARDS_LOADING ||
           state == GamePlay::STAT_REWARDS || state == GamePlay::STAT_CONTINUE_POPUP ||
           state == GamePlay::STAT_MORE_APPS_LIST;
}

} // namespace

void Update(GamePlay& window, double dt)
{
    PopUpBase::UpdateActive(dt);
    window.Window::Update(dt);
    PopupStatusNotEnough::Update(dt);
    window.pay_out.SettleStatusPrice();
    StatsTrackerV2::Update(dt);
    window.promo_video_player->Update(dt);
    if (Config::custom_status_bar_enabled)
        GuiStatusBar::Update(dt);
    window.services->UpdatePrivacy();

    const bool is_covered = IsSceneCovered(window.state);
    // Called in uncovered frames too, since that is what resumes the held sounds.
    window.focus.HoldSceneSounds(is_covered);
    if (window.game && !is_covered) // the exit button still works if the scene throws in every frame
        Runtime::Guarded([&] { window.game->Update(dt); });
    // Follows the scene's update and stands outside its guard, so payments posted in this frame
    // are handled even if the scene threw.
    window.pay_out.PayPosted();

    window.gui_coins->Update(dt);
    window.services->Update(dt);
    window.web_view_controller->Update(dt);
    window.template_loader->Update(dt);
    BranchAnalytics::Update(dt);
    window.services->HandlePanel();
}

void StopAndSave(GamePlay& window)
{
    window.road.StopScene();
    // A window that is no longer the current instance must leave the playable ad alone.
    if (GamePlay::instance == &window)
        PlayableAdController::Abandon();
    window.services->SceneCompleted();
    Runtime::SkeletonClock::Clear();
    window.web_view_controller->Hide();
    PopUpBase::RemoveActive();
    // Dropping an overlay makes it keep its work and pays what is posted, so it has to come before
    // the save.
    window.overlays.Drop();
    WindowPreview::End(window);
    SavedData::EndScratch(); // not earlier: a scene saves what a replayed player did each time it is stopped
    SavedData::SaveLater();
}

} // namespace Velm::Kivoro::WindowParts
