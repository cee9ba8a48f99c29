/*
 * Joins the game window to ads, the rate dialog, the list of other games and the privacy page. The
 * constructor hooks up callbacks, Open prepares the shop data, and the scene methods follow a
 * scene from SceneStarts through SceneStarted to SceneCompleted. Decisions rest on
 * window.template_current together with static state in AdServices, IAPList and Config. Ads
 * between scenes pass through ShowAd, while panel ads go through ShowAdPanels and ShowPanelAd
 * under conditions of their own. The flag privacy_policy_expanded ties the privacy page to the
 * ads: while it is set, ShowAdPanels does nothing.
 */
#include "framework/GamePlay/WindowServices.h"

#include "ads/Ads/AdLocation.h"
#include "ads/Ads/AdServices.h"
#include "ads/PlayableAd/PlayableAdController.h"
#include "core/Configuration/Config.h"
#include "core/Storage/SavedData.h"
#include "data/Resources/Resource.h"
#include "framework/ExpandablePanel/WebViewPanel.h"
#include "framework/GamePlay/GamePlay.h"
#include "framework/IAPShop/IAPList.h"
#include "framework/RateDialog/RateDialog.h"
#include "promo/Panel/MoreApps.h"
#include "telemetry/ConfigLoader.h"
#include "telemetry/GameTimeTracker.h"
#include "telemetry/SceneTesting/PreviewControl.h"
#include "telemetry/ServiceIntegrations/FlurryAnalytics.h"

#include "runtime/base/Numbers.h"

namespace Velm::Kivoro
{

using namespace Runtime;
using Panel = MoreApps::MoreApps;

namespace
{

// Ads between scenes and both ways of opening the rate dialog ask this first, so a preview is not
// interrupted by them.
bool IsPreviewed()
{
    return SceneTesting::PreviewControl::tracking_mode != SceneTesting::PreviewControl::TRACK_NONE;
}

/// A gift card can only offer a product whose picture is already loaded, and a gift may be opened at any
/// time.
void LoadProductPictures()
{
    for (const Ref<IAPData>& product : IAPList::products) {
        if (const Ref<Resource> picture = product->promo_data->purchase_resource) {
            // Set before the load starts, so that a load begun here already carries the flag.
            picture->do_not_age = true;
            picture->TryLoad();
        }
    }
}

void MuteAppSounds()
{
    Audio::SetVolume(0);
    GamePlay::PauseSounds();
}

void ResumeAppSounds()
{
    // The volume goes back to full, whatever it was before the mute.
    Audio::SetVolume(1);
    GamePlay::ResumeSounds();
}

} // namespace

WindowServices::WindowServices(GamePlay& window)
    : window(window)
{
    // Both are free functions that use static calls alone, so they need no window and stay
    // callable after this object is gone.
    AdServices::mute_app_sounds_function = &MuteAppSounds;
    AdServices::resume_app_sounds_function = &ResumeAppSounds;
    // This goes straight to ShowPanelAd, so closing the web view leaves the expand button as it
    // was.
    window.web_view_controller->closed_callback = {this, &WindowServices::ShowPanelAd};
}

WindowServices::~WindowServices() = default;

void WindowServices::Open()
{
    if (window.is_quibbo)
        return;
    // Must run before LoadProductPictures, which walks IAPList::products.
    IAPList::Init(window.app_data);
    LoadProductPictures();
    window.rate_dialog->InitRateUs();
}

void WindowServices::Update(double dt)
{
    if (window.is_quibbo)
        return;
    Guarded([&] { AdServices::Update(dt); }); // an unreadable configuration only disables the ads
    GameTimeTracker::AddGamePlayTime(dt);
    Panel::UpdateInstance(dt);
    window.rate_dialog->Update(dt);
    // Play in the hub does not count towards the rate dialog, because the hub has already returned
    // above.
    rate_timer += dt;
}

void WindowServices::SceneStarts()
{
    // window.game is read without a null test, so the scene must exist before this is called.
    if (window.game->can_show_banner_ad && AreAdsAllowed())
        AdServices::ShowAd(AdLocation::KEYWORD_SCENE_BANNER);
    else
        AdServices::HideAdsForLocation(AdLocation::KEYWORD_SCENE_BANNER);

    // The exchange clears the request even if the ad cannot be shown, so a request lasts for one
    // scene start and does not surface later.
    if (std::exchange(show_more_apps_on_start, false) &&
        AdServices::CanShowAd(AdLocation::KEYWORD_CUSTOM_MORE_APPS)) {
        AdServices::ShowAd(AdLocation::KEYWORD_CUSTOM_MORE_APPS);
        Panel::ExpandInstance();
        Panel::ForceStaticAnim();
    }
}

void WindowServices::SceneStarted()
{
    if (window.template_current->IsStart())
        SetupPrivacyWebView();
    ShowAdPanels();
}

void WindowServices::SceneCompleted()
{
    // This also clears is_privacy_set, so the next start scene loads the page again.
    DestroyPrivacyPanel();
    if (window.web_view_panel)
        window.web_view_panel->Destroy();
}

void WindowServices::BackKeyPressed()
{
    // The key gives up a wait only while an ad is pending or showing; a running playable ad is
    // left alone.
    if (PlayableAdController::playing || AdServices::state != AdServices::STAT_SHOWING_AD)
        return;
    AdServices::state = AdServices::STAT_ENABLED;
    StopWaiting();
}

void WindowServices::HideWaiting()
{
    if (window.gui_waiting)
        window.gui_waiting->SetVisible(false);
}

void WindowServices::CloseWaiting()
{
    StopWaiting();
    // Unlike the back key, this leaves AdServices::state untouched and passes the wish to close on
    // through the flag.
    AdServices::closing = true;
}

/// The ad manager has muted the game and does not undo that for an ad that the player gives up on.
void WindowServices::StopWaiting()
{
    // HideWaiting deals with gui_waiting alone, so the button has to be hidden here.
    window.controls.btn_waiting_close->SetVisible(false);
    HideWaiting();
    ResumeAppSounds();
}

// Ads

bool WindowServices::AreAdsAllowed() const
{
    return IAPList::ads_enabled && !window.app_data->child_mode;
}

/// This is never called at the end of a branch, because the window closes before that.
bool WindowServices::ShowAdBetweenScenes()
{
    // The order is the priority, and short-circuiting lets at most one ad open. With the start ad
    // already shown, going from a map to a game tries KEYWORD_BRANCH_START_END and, if that is
    // refused, KEYWORD_BETWEEN_SCENES.
    const bool started = (!AdServices::start_ad_shown && ShowAd(AdLocation::KEYWORD_START)) ||
                         (LeavesMapForGame() && ShowAd(AdLocation::KEYWORD_BRANCH_START_END)) ||
                         ShowAd(AdLocation::KEYWORD_BETWEEN_SCENES);
    if (started)
        AdServices::HideAdsForLocation(AdLocation::KEYWORD_SCENE_BANNER);
    return started;
}

bool WindowServices::LeavesMapForGame() const
{
    // The scene being left is looked up through the next scene's prev_scene_id; a missing scene or
    // an unknown id gives false.
    const Ref<TemplateData> next = window.template_current;
    const Ref<TemplateData> previous = next ? window.app_data->GetTemplateById(next->prev_scene_id) : nullptr;
    return previous && previous->IsMap() && !next->IsMap() && !next->IsPromo() && !next->IsShop() &&
           !next->IsMovieTheater();
}

bool WindowServices::ShowAd(const std::string& placement)
{
    // Here window.game is still the scene being left, while template_current is already the one to
    // come.
    const Ref<TemplatePlay> scene = window.game;
    const Ref<TemplateData> next = window.template_current;
    if (!window.ads_quibbo || !scene || !next || scene->template_data->transition == 0 || Config::editor_mode)
        return false;
    if (next->IsPromo() || next->IsMovieTheater())
        return false;
    // A scene with an intro sound is not interrupted while the window fades in or plays.
    if (scene->intro_sound && (window.state == GamePlay::STAT_FADE_IN || window.state == GamePlay::STAT_PLAY))
        return false;
    // AdServices::ShowAd has to stay last: it opens the ad, so each other condition must have
    // passed by then.
    if (!AreAdsAllowed() || IsPreviewed() || !scene->can_show_ad || !AdServices::ShowAd(placement))
        return false;
    FlurryAnalytics::TrackEvent("show ad");
    window.soundtracksList->Pause();
    return true;
}

bool WindowServices::ProcessPlayableAds()
{
    if (!PlayableAdController::playing)
        return false;
    const Ref<TemplateData> next = PlayableAdController::ProcessSequence();
    // SetScene receives the result even when it is null, so it must accept null.
    window.SetScene(next);
    return bool(next);
}

void WindowServices::HideAdPanels()
{
    AdServices::HidePanelAds();
}

void WindowServices::ShowAdPanels()
{
    const Ref<TemplateData> scene = window.template_current;
    if (privacy_policy_expanded || !scene)
        return;
    // A scene that allows no panel also loses the expand button; the button and the panel ad are
    // switched together.
    if (!scene->AllowMoreAppsPanel() || !(scene->IsMap() || scene->IsStart() || scene->IsMainMap()))
        return Panel::DisableExpandButton();
    Panel::EnableExpandButton();
    ShowPanelAd();
}

void WindowServices::ShowPanelAd()
{
    const Ref<TemplateData> scene = window.template_current;
    if (!scene)
        return;
    // The first placement that both fits and is available wins. A scene that is both main map and
    // map tries KEYWORD_MAIN_MAP_PANEL and falls back to KEYWORD_MAP_PANEL.
    for (const auto& [fits, placement] : {std::pair(scene->IsMainMap(), AdLocation::KEYWORD_MAIN_MAP_PANEL),
                                          std::pair(scene->IsMap(), AdLocation::KEYWORD_MAP_PANEL),
                                          std::pair(scene->IsStart(), AdLocation::KEYWORD_START_PANEL)}) {
        if (fits && AdServices::CanShowAd(placement)) {
            AdServices::ShowAd(placement);
            return;
        }
    }
}

void WindowServices::HandlePanel()
{
    // Catches a start panel ad that becomes available only after SceneStarted has run. The flag is
    // not cleared again, so this happens once in the life of the object.
    if (panel_shown_first_time || !window.template_current || !window.template_current->IsStart() ||
        !AdServices::CanShowAd(AdLocation::KEYWORD_START_PANEL))
        return;
    panel_shown_first_time = true;
    ShowAdPanels();
}

// The rate dialog

bool WindowServices::ShowRatePopUp()
{
    const Ref<TemplateData> next = window.template_current;
    if (Config::editor_mode || !Config::ENABLE_SOCIAL_FEATURES || !Config::show_rate_us || IsPreviewed() ||
        SavedData::GetInt("RatePopUp") == 1)
        return false;
    // A daily bonus that is also the start scene does not count as a break.
    const bool is_break = next && (next->IsMap() || (next->IsDailybonus() && !next->IsStart()));
    // At least half the ad interval must have passed since the last completed ad. Dividing by 2.0
    // keeps the fraction: an interval of 45 needs 22.5.
    const bool is_long_after_ad =
        AdServices::ad_completed_timer >= Numbers::ToInt(AdServices::ad_show_interval) / 2.0;
    if (!is_break || !is_long_after_ad || !window.road.IsBranchCompleted() || window.app_data->child_mode ||
        rate_timer <= Config::rate_dialog_interval)
        return false;
    window.rate_dialog->ShowRateAuto();
    return true;
}

bool WindowServices::ShowRateManual()
{
    // A request by the player skips the timer, the scene and the stored "RatePopUp" value that
    // ShowRatePopUp checks.
    if (Config::ENABLE_SOCIAL_FEATURES && !IsPreviewed())
        window.rate_dialog->ShowRateManual();
    return window.rate_dialog->IsVisible(); // it may have refused
}

bool WindowServices::RateDialogEnded()
{
    RateDialog& dialog = *window.rate_dialog;
    // A cancelled dialog ends at once, any other when its fade reaches "completed". Visibility is
    // not tested, so ask only while a dialog is open.
    if (!dialog.canceled && dialog.fade->FrameLabel() != "completed")
        return false;
    dialog.SetVisible(false);
    dialog.local_state = RateDialog::INACTIVE;
    return true;
}

// The privacy policy

void WindowServices::SetupPrivacyWebView()
{
    if (!Config::show_privacy_policy)
        return;
    // Created once and then reused by later start scenes, since DestroyPrivacyPanel keeps the
    // reference.
    if (!privacy_web_view)
        privacy_web_view = Symbol::Named("Velm.Kivoro.WebViewPanelPrivacy").New<WebViewPanel>();
    DestroyPrivacyPanel(); // removes what the previous start scene left
    // The panel is attached without an address; UpdatePrivacy sets that and shows it once the
    // configuration has loaded.
    window.Add(privacy_web_view);
    privacy_web_view->expand_callback = {this, &WindowServices::PrivacyPanelExpanded};
    privacy_web_view->collapse_callback = {this, &WindowServices::PrivacyPanelCollapsed};
    privacy_web_view->InitContent();
    privacy_web_view->AlignLeft();
}

void WindowServices::UpdatePrivacy()
{
    // Without a parent the panel is not attached to the window, so there is nothing to update.
    if (!window.template_current || !privacy_web_view || !privacy_web_view->Parent())
        return;
    if (!window.template_current->IsStart())
        return DestroyPrivacyPanel();
    // The address comes from the configuration, so this waits until that is loaded, and
    // is_privacy_set keeps it from running again afterwards.
    if (is_privacy_set || ConfigLoader::state != ConfigLoader::STAT_LOADED || !Config::show_privacy_policy)
        return;
    privacy_web_view->url = Config::privacy_policy_link;
    privacy_web_view->Show();
    is_privacy_set = true;
}

void WindowServices::DestroyPrivacyPanel()
{
    if (privacy_web_view)
        privacy_web_view->Destroy();
    is_privacy_set = false;
}

void WindowServices::PrivacyPanelExpanded()
{
    // Set before anything else, so that ShowAdPanels cannot bring the panels back while the policy
    // is open.
    privacy_policy_expanded = true;
    HideAdPanels();
    if (window.game)
        window.game->Deactivate();
}

void WindowServices::PrivacyPanelCollapsed()
{
    // A collapse without an earlier expansion is ignored, which keeps Activate paired with
    // Deactivate. The flag must be cleared before ShowAdPanels, which would otherwise return at
    // once.
    if (!std::exchange(privacy_policy_expanded, false))
        return;
    ShowAdPanels();
    if (window.game)
        window.game->Activate();
}

} // namespace Velm::Kivoro
