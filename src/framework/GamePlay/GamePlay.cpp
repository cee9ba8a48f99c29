/*
 * Runs one branch as a window: it loads scenes, fades between them, and lays overlays, ads and
 * popups over them. Show prepares the branch and enters STAT_LOADING; from then on Update advances
 * the parts and calls Step, which acts on state. StartGame builds a scene, StepPlay watches it,
 * and ShowFadeOut and FadeOutCompleted lead to the next scene or out of the branch. The helpers
 * road, pay_out, overlays, controls, focus and services each receive this window and work with it.
 * Destroy ends the scene, saves and releases what the window holds.
 */
#include "framework/GamePlay/GamePlay.h"

#include "ads/Ads/AdServices.h"
#include "ads/PlayableAd/PlayableAdController.h"
#include "core/Configuration/Config.h"
#include "core/Debugging/ErrorLog.h"
#include "core/Input/Input.h"
#include "core/Storage/Data.h"
#include "core/Storage/SavedData.h"
#include "data/Resources/ResourceList.h"
#include "framework/CustomStatusBar/GuiStatusBar.h"
#include "framework/CustomStatusBar/PopupStatusNotEnough.h"
#include "framework/ExpandablePanel/WebViewPanel.h"
#include "framework/GamePlay/WindowPreview.h"
#include "framework/GuiCoins/GuiCoins.h"
#include "framework/GuiCoins/PopupLevelUp.h"
#include "framework/Locks/SceneLockManager.h"
#include "framework/PopUps/GuiPause.h"
#include "framework/PopUps/PopupContinue.h"
#include "framework/RateDialog/RateDialog.h"
#include "hub/EntryPoints.h"
#include "promo/Panel/MoreApps.h"
#include "promo/PromoVideoPlayer.h"
#include "telemetry/BranchAnalytics.h"
#include "telemetry/ServiceIntegrations/StatsTracker.h"
#include "telemetry/StatsTrackerV2.h"

#include "runtime/display/Stage.h"
#include "runtime/loop/Application.h"
#include "runtime/skeleton/SkeletonClock.h"

namespace Velm::Kivoro
{

using namespace Runtime;
using Outcome = WindowOverlays::Outcome;

namespace
{

constexpr const char* ART = "Velm.Kivoro.GamePlay.GamePlay";
const ClipClass<GamePlay> REGISTERED(ART);
const ClipClass<SceneFade> REGISTERED_FADE("Velm.Kivoro.SceneFade");

// While one of these states lasts, UpdateParts withholds the scene's updates and has its sounds
// held. The loading states aren't among them, so a scene still moves while the curtain closes
// before an overlay.
bool IsSceneCovered(int state)
{
    return state == GamePlay::STAT_LEVEL_UP || state == GamePlay::STAT_STICKER_BOOK ||
           state == GamePlay::STAT_REWARDS || state == GamePlay::STAT_CONTINUE_POPUP ||
           state == GamePlay::STAT_MORE_APPS_LIST;
}

} // namespace

Ref<GamePlay> GamePlay::New(Mode mode)
{
    return Make<GamePlay>(Symbol::Named(ART), mode);
}

GamePlay::GamePlay(const Symbol& art, Mode mode)
    : Window(art)
    , soundtracksList(Make<SoundtrackList>())
    , is_quibbo(mode == Mode::HUB)
    , game_cont(RequiredChild<Container>("game_cont"))
    , gui_fade(RequiredChild<SceneFade>("gui_fade"))
    , template_loader(RequiredChild<TemplateLoader>("template_loader"))
    , gui_coins(RequiredChild<GuiCoins>("gui_coins"))
    , gui_pause(RequiredChild<GuiPause>("gui_pause"))
    , rate_dialog(RequiredChild<RateDialog>("rate_dialog"))
    , web_view_controller(RequiredChild<Controllers::WebViewController>("web_view_controller"))
    , promo_video_player(RequiredChild<Quibbo::PromoVideoPlayer>("promo_video_player"))
    , level_up(Child<PopupLevelUp>("level_up"))
    , continue_popup(Child<PopupContinue>("continue_popup"))
    , gui_waiting(Child<Clip>("gui_waiting"))
    , web_view_panel(Child<WebViewPanel>("web_view_panel"))
    , road(*this)
    , pay_out(*this)
    , overlays(*this)
    , controls(*this)
    , focus(*this)
    , services(Make<WindowServices>(*this))
{
    // The static functions reach the window through this. Destroy clears it only if it still
    // points to this window, so a newer window keeps its place.
    instance = this;
    const Ref<Application> application = Application::Current();
    if (!application)
        return;
    if (!is_quibbo)
        MoreApps::MoreApps::Init(this); // not the stage, where the panel would cover the toast
    PopUpBase::Init(application->GetStage());
}

GamePlay::~GamePlay() = default;

void GamePlay::Show()
{
    // If template_data is set, its branch replaces whatever app_data held, even when the reference
    // has expired and yields null.
    if (template_data)
        app_data = template_data->app_data.Lock();
    if (!app_data) {
        ErrorLog::Trace("GamePlay.Show app_data is null");
        // The next Step then drops the scenes and sets should_close.
        state = STAT_DISABLED;
        return;
    }
    ErrorLog::Trace("GamePlay.Show app title: " + app_data->title +
                        ", template_data: " + (template_data ? template_data->title : "null") +
                        ", app_data.id: " + std::to_string(app_data->id),
                    ErrorLog::SCREEN);
    Data::current_app = app_data;
    SceneLockManager::Init(app_data);
    app_data->ReadSettings();

    Window::Show();
    SetMatrix({});
    Data::CalcSize();
    template_loader->Init();
    controls.Init();
    overlays.DoNotAgeRewardResources();
    road.Open();

    focus.paused = false;
    state = STAT_LOADING;
    game_cont->RemoveAll();
    services->Open();
    // A positive value makes StartGame lift the curtain for the first scene and makes STAT_FADE_IN
    // wait for it.
    transition = 1;
    ErrorLog::Trace("GamePlay.Init", ErrorLog::BREADCRUMB);
    gui_fade->Uncover();
}

// The frame

void GamePlay::Update(double dt)
{
    PlayableAdController::Update();
    if (PlayableAdController::playing || (template_current && template_current->IsStart()))
        GuiStatusBar::Display(false);
    // While the window stays paused, nothing below runs: no scene, no buttons and no change of
    // state.
    if (focus.StaysPaused())
        return;
    UpdateParts(dt);
    if (controls.btn_exit->Clicked()) {
        // Set before Step, which therefore no longer handles the state the window was in when the
        // button was clicked.
        state = STAT_FADE_OUT_CLOSE;
        gui_fade->Cover();
        GoToAndPlay(anim_out);
    }
    Step(dt);
    // Step may just have ended the branch, and the buttons then get no further update.
    if (state != STAT_DISABLED)
        controls.buttons->Update(dt);
    WindowPreview::Update(*this, dt);
}

/// Advances what the window holds or drives, whatever its state. The scene stands still while an overlay
/// covers it.
void GamePlay::UpdateParts(double dt)
{
    PopUpBase::UpdateActive(dt);
    Window::Update(dt);
    PopupStatusNotEnough::Update(dt);
    pay_out.SettleStatusPrice();
    StatsTrackerV2::Update(dt);
    promo_video_player->Update(dt);
    if (Config::custom_status_bar_enabled)
        GuiStatusBar::Update(dt);
    services->UpdatePrivacy();

    const bool is_covered = IsSceneCovered(state);
    focus.HoldSceneSounds(is_covered);
    if (game && !is_covered) // the exit button still works if the scene throws in every frame
        Guarded([&] { game->Update(dt); });
    pay_out.PayPosted();

    gui_coins->Update(dt);
    services->Update(dt);
    web_view_controller->Update(dt);
    template_loader->Update(dt);
    BranchAnalytics::Update(dt);
    services->HandlePanel();
}

/// The usual order is LOADING, FADE_IN, PLAY, FADE_OUT, and then FADE_IN of the next scene, or LOADING first
/// if its resources aren't ready.
void GamePlay::Step(double dt)
{
    switch (state) {
    case STAT_ENABLED:
        state = STAT_LOADING;
        break;
    case STAT_LOADING:
        if (!template_loader->IsLoading())
            StartGame();
        // Checked during loading as well, so that btn_back can end a load that takes too long.
        ClosedByBuilder();
        break;
    case STAT_FADE_IN:
        // Without a transition there is no curtain to wait for. The state changes along with the
        // call, so the intro sound is started once per scene.
        if (game && (transition == 0 || !gui_fade->IsUncovering())) {
            game->PlayIntroSound();
            state = STAT_PLAY;
        }
        break;
    case STAT_PLAY:
        return StepPlay(dt);
    case STAT_FADE_OUT:
        // With transition 0 ShowFadeOut raised no curtain, so waiting for it would never end.
        if (transition == 0 || gui_fade->IsCovering())
            FadeOutCompleted();
        break;
    case STAT_FADE_OUT_CLOSE:
        if (gui_fade->IsCovering())
            CloseBGLBranch(false);
        break;

    case STAT_LEVEL_UP:
        return StepLevelUp(dt);
    case STAT_CONTINUE_POPUP:
        return StepContinue(dt);
    case STAT_STICKER_BOOK_LOADING:
    case STAT_REWARDS_LOADING:
        // Once the curtain covers, FadeOutCompleted is called in every step. It leaves the state
        // alone while the loader is busy and shows the overlay when it is done.
        if (gui_fade->IsCovering())
            FadeOutCompleted();
        break;
    case STAT_STICKER_BOOK:
        return StepStickerBook(dt);
    case STAT_REWARDS:
        return StepRewards(dt);

    case STAT_AD_SHOWING:
    case STAT_SHOWING_FORCED_AD:
        if (AdServices::state != AdServices::STAT_SHOWING_AD) {
            services->HideWaiting();
            // After a forced ad the argument is true, so that the end of one ad doesn't bring up
            // the next. The argument is worked out before the call changes the state.
            FadeOutCompleted(state == STAT_SHOWING_FORCED_AD);
        }
        break;
    case STAT_RATE_POP_UP:
        if (services->RateDialogEnded())
            RateFinished();
        break;

    case STAT_DISABLED:
        DropScenes();
        should_close = true;
    }
}

/// Leaves out what the curtain hides. A new scene is thus built in one beat and first drawn in the next.
void GamePlay::PaintContent(Painter& painter, const Matrix& matrix, const ColorTransform& colour)
{
    // With an opaque curtain at index 3, children 0 to 2 are skipped. A colour transform could let
    // them show through, so then all are painted, and a negative index is raised to 0 below.
    const int first = gui_fade->IsOpaque() && colour.IsPlain() ? IndexOf(gui_fade.Get()) : 0;
    for (int i = std::max(first, 0); i < Count(); i++)
        At(i)->PaintInParent(painter, matrix, colour);
}

// A scene starts and is played

void GamePlay::StartGame()
{
    // Holds on to the data for the whole function, whatever the calls below do to
    // template_current.
    const Ref<TemplateData> data = template_current;
    if (!data) {
        ErrorLog::Report("GamePlay.StartGame: no data");
        return Close();
    }
    if (transition > 0 && (gui_fade->IsCovering() || road.IsAtFirstScene()))
        gui_fade->Uncover();
    state = STAT_FADE_IN;
    // Must come before the controls and the scene are laid out, since it refreshes Data::border_x.
    MeasureScreen();
    if (!game) // the branch's own pictures and sounds have been loaded with its first scene
        controls.InitButtons(app_data->buttons_data);
    controls.ShowFor(*data);
    road.Announce(*data);

    // Until the assignment below, game is still the previous scene, or null at the first scene of
    // the branch.
    overlays.Drop();
    game = road.MakeScene(data);
    // With game null, GameCompleted pays nothing, chooses no scene and closes the window.
    if (!game)
        return GameCompleted();
    road.PutOnStage(data);
    road.Connect(*data);

    controls.SetHomeBtnVisibility();
    controls.ShowCoins();
    controls.ShowPauseButton();
    Input::override_back_button = true;
    StatsTracker::TrackPlayer();
    services->SceneStarts();
    SavedData::SaveLater();
    // Reading the flag also clears it, so the animation plays for one restart only. FollowScene
    // sets it.
    if (std::exchange(scene_is_restarted, false))
        game->PlayAnimationOnSceneRestart();
    services->SceneStarted();
}

/// The window may have got another shape since the last scene was laid out.
void GamePlay::MeasureScreen()
{
    const double border = Data::border_x;
    Data::CalcSize();
    // An unchanged border keeps the reusable objects, and the next scene can take them over.
    if (Data::border_x == border)
        return;
    controls.Resized();
    // Silenced before the list is emptied, because afterwards they can't be reached from here.
    for (const Ref<PlayObj>& object : reusable_objects) // they stand where the edges were
        object->StopSounds();
    FinalizeReusableObjects();
}

void GamePlay::StepPlay(double dt)
{
    if (ClosedByBuilder())
        return;
    if (controls.btn_use && controls.btn_use->Clicked()) {
        // Stays true after closing, whereas a scene that closes the window by completing resets it
        // in FollowScene.
        use_example = true;
        return Close();
    }
    if (Input::clicked_back) // the hub then leaves the branch
        return services->BackKeyPressed();
    if (controls.btn_pause->Clicked()) {
        focus.ShowPause(); // a scene that is just ending waits, or its fade would cover the pause screen
        return;
    }
    controls.btn_pause->Update(dt);

    // Comes before FollowScene, so a scene that has just completed isn't acted on until the
    // level-up is over and the state is STAT_PLAY again.
    if (overlays.OpenLevelUp()) {
        state = STAT_LEVEL_UP;
        return;
    }
    FollowScene();
}

void GamePlay::FollowScene()
{
    // The scene makes its requests through its own state, which is read in each step of STAT_PLAY.
    // The navigation arrows count only while the scene requests none of the cases listed.
    switch (game->state) {
    case TemplatePlay::STAT_COMPLETED:
        // Only a saved scene that isn't shown as an example leads on to another. Otherwise the
        // window closes.
        if (!show_example && game->template_data->saved)
            return GameCompleted();
        use_example = false;
        return Close();
    case TemplatePlay::STAT_FAILED:
    case TemplatePlay::STAT_RESTART:
        // Failing and restarting are handled alike. No other scene is chosen here, so StartGame
        // builds from template_current again and sees this flag.
        scene_is_restarted = true;
        road.GetReusableObjects();
        return LeaveForChosenScene();
    case TemplatePlay::STAT_EXIT:
        if (!game->home_button_disabled)
            Exit();
        break;
    case TemplatePlay::STAT_ABOUT:
        return ShowAbout();
    case TemplatePlay::STAT_RATE_POP_UP:
        // If the dialog isn't shown, the window stays in STAT_PLAY.
        if (services->ShowRateManual())
            state = STAT_RATE_POP_UP;
        break;
    case TemplatePlay::STAT_PURCHASE_LIVE:
        if (overlays.OpenContinue())
            state = STAT_CONTINUE_POPUP;
        break;
    default:
        if (controls.btn_nav_back->Clicked())
            Navigate(false);
        else if (controls.btn_nav_forward->Clicked())
            Navigate(true);
    }
}

// A scene ends

void GamePlay::GameCompleted()
{
    services->HideAdPanels();
    if (game) {
        // Paid while game is still the finished scene, and before the next one is chosen.
        pay_out.PayCompletion();
        road.GetReusableObjects();
        // When this returns true, no next scene is chosen here.
        if (!services->ProcessPlayableAds())
            road.ChooseNext(*game);
    }
    if (!game || !template_current) {
        Close();
    } else if (PlayableAdController::playing) {
        // Fades without LoadForward, unlike the ordinary way to the next scene.
        ShowFadeOut();
    } else {
        LeaveForChosenScene();
        // Must follow LeaveForChosenScene: LoadRewardTemplate replaces STAT_FADE_OUT with
        // STAT_REWARDS_LOADING, so the rewards open before the map does. A rewards scene doesn't
        // lead to another one.
        if (overlays.IsRewardPending() && template_current->IsMap() && !game->template_data->IsRewards())
            LoadRewardTemplate();
    }
    services->SceneCompleted();
}

void GamePlay::ShowAbout()
{
    if (!app_data->template_about) {
        // Without this, FollowScene would find the same request again in every step.
        game->state = TemplatePlay::STAT_ENABLED;
        return;
    }
    // The scene is given its successor and then ends like a completed one, so payment and the
    // choice of scene take the usual path.
    game->next_scene = app_data->template_about->scene_id;
    game->go_to_link = true;
    GameCompleted();
}

// Leaves the scene without PayCompletion, which only GameCompleted calls. If ChooseExit leaves no
// scene in template_current, the window closes instead of fading.
void GamePlay::Exit()
{
    road.GetReusableObjects();
    game->ForceStopObjectSounds();
    StatsTrackerV2::TrackExitScene();
    road.ChooseExit();
    if (template_current)
        LeaveForChosenScene();
    else
        Close();
}

void GamePlay::Navigate(bool forward)
{
    road.GetReusableObjects();
    road.ChooseByArrow(forward);
    LeaveForChosenScene();
}

/// The next scene loads during the fade. This also keeps a restarting scene's resources from ageing.
void GamePlay::LeaveForChosenScene()
{
    road.LoadForward();
    ShowFadeOut();
}

void GamePlay::ShowFadeOut()
{
    state = STAT_FADE_OUT;
    if (game) {
        // The work is kept before the scene is stopped. The transition is that of the scene being
        // left, not of the next one.
        KeepWork();
        transition = game->template_data->transition;
        game->Stop();
    }
    // A value of -1, or a branch with transitions turned off, ends up as 0, and Step then goes on
    // without a curtain.
    if (!app_data->transition_enabled || transition < 0)
        transition = 0;
    if (transition > 0) {
        gui_fade->Cover();
        // The window's own exit animation is played only when no further scene of the branch
        // follows.
        if (road.IsBranchCompleted())
            GoToAndPlay(anim_out);
    }
    PopUpBase::CloseActive();
    services->HideWaiting();
    template_loader->LoadResource(controls.btn_home->img_res, true, true);
}

// Decides what follows the fade, and the first match wins: the end of the branch, an ad, the rate
// popup, a waiting overlay, the next scene, or the loading screen. The ad and the popup come back
// here or to RateFinished when they are done.
void GamePlay::FadeOutCompleted(bool skip_ads)
{
    const bool opens_overlay = state == STAT_STICKER_BOOK_LOADING || state == STAT_REWARDS_LOADING;
    if (!opens_overlay) // the scene beneath an overlay may be resumed
        Finalize();
    if (road.IsBranchCompleted()) {
        CloseBGLBranch(true);
    } else if (!skip_ads && !opens_overlay && services->ShowAdBetweenScenes()) { // a scene follows an ad
        state = STAT_SHOWING_FORCED_AD;
        // Loading goes on behind the ad, which shortens the wait after it.
        road.LoadForward();
    } else if (services->ShowRatePopUp()) {
        state = STAT_RATE_POP_UP;
        road.LoadForward();
        ErrorLog::Trace("Rate Show success", ErrorLog::BREADCRUMB);
    } else if (opens_overlay) {
        if (!template_loader->IsLoading())
            ShowOverlay();
    } else if (!template_loader->IsLoading()) {
        // With the resources ready, the scene starts in this same step and the loading screen is
        // never shown.
        StartGame();
    } else {
        state = STAT_LOADING;
        template_loader->Show();
    }
}

void GamePlay::KeepWork()
{
    // Once the branch is disabled nothing more is kept, so work has to be kept before that state
    // is set.
    if (!game || state == STAT_DISABLED)
        return;
    // Each part is guarded by itself, so that an error in the scene doesn't cost the overlay's
    // work or the payment.
    Guarded([&] { game->KeepWork(); });
    if (const Ref<TemplatePlay> overlay = overlays.Front())
        Guarded([&] { overlay->KeepWork(); });
    Guarded([&] { pay_out.PayAll(); });
}

void GamePlay::Finalize()
{
    if (game)
        game->FinalizeAndCleanUp();
}

// Overlays

void GamePlay::StepLevelUp(double dt)
{
    const Outcome outcome = overlays.StepLevelUp(dt);
    // The sticker book is tried only on ONWARD. If it can't be loaded, the player returns to the
    // scene just as after BACK, while OPEN keeps the popup up.
    if (outcome == Outcome::ONWARD && overlays.LoadStickerBook()) {
        state = STAT_STICKER_BOOK_LOADING;
        gui_fade->Cover();
    } else if (outcome != Outcome::OPEN) {
        game->Activate();
        BackToPlay();
    }
}

void GamePlay::StepContinue(double dt)
{
    if (overlays.StepContinue(dt) == Outcome::BACK)
        BackToPlay();
    // Checked after the popup's own step, so btn_back works over it too. The popup is then hidden
    // here.
    if (ClosedByBuilder())
        continue_popup->Hide();
}

void GamePlay::LoadRewardTemplate()
{
    if (!overlays.LoadRewardTemplate())
        return;
    state = STAT_REWARDS_LOADING;
    gui_fade->Cover();
}

void GamePlay::ShowOverlay()
{
    gui_fade->Uncover();
    // FadeOutCompleted calls this in the two overlay loading states only, so the other case is
    // STAT_REWARDS_LOADING.
    if (state == STAT_STICKER_BOOK_LOADING) {
        state = STAT_STICKER_BOOK;
        overlays.ShowStickerBook();
    } else {
        state = STAT_REWARDS;
        overlays.ShowRewards();
    }
}

void GamePlay::StepStickerBook(double dt)
{
    if (ClosedByBuilder())
        return;
    const Outcome outcome = overlays.StepStickerBook(dt);
    // OPEN matches neither case and leaves the book up. ONWARD completes the scene that lies
    // beneath it.
    if (outcome == Outcome::BACK)
        BackToPlay();
    else if (outcome == Outcome::ONWARD)
        GameCompleted();
}

void GamePlay::StepRewards(double dt)
{
    if (ClosedByBuilder())
        return;
    const Outcome outcome = overlays.StepRewards(dt);
    if (outcome == Outcome::OPEN)
        return;
    if (outcome == Outcome::BACK)
        return BackToPlay();
    // On ONWARD the rewards scene decides what follows; on any other outcome left here, the scene
    // beneath it does.
    road.ChooseNext(outcome == Outcome::ONWARD ? *overlays.game_rewards : *game);
    if (template_current)
        LeaveForChosenScene();
    else
        GameCompleted();
}

void GamePlay::RateFinished()
{
    state = STAT_PLAY;
    // StartGame replaces STAT_PLAY with STAT_FADE_IN. A start scene isn't built again and simply
    // plays on.
    if (!template_current->IsStart())
        StartGame();
    services->HideWaiting();
}

void GamePlay::BackToPlay()
{
    state = STAT_PLAY;
    controls.ShowPauseButton();
}

// The branch ends

void GamePlay::CloseBGLBranch(bool next)
{
    next ? Quibbo::TryOpenNextBranch() : Quibbo::TryCloseBranch();
    soundtracksList->Stop();
    road.StopScene();
    // Set after the scene has been stopped, because KeepWork does nothing in this state. The next
    // Step drops the scenes and asks for the window to be closed.
    state = STAT_DISABLED;
}

// Returns true after closing the window, and the caller should then leave the rest of its step
// undone. btn_back may be null, which counts as not clicked.
bool GamePlay::ClosedByBuilder()
{
    if (!controls.btn_back || !controls.btn_back->Clicked())
        return false;
    gui_coins->ResetCoinPopUp();
    Close();
    return true;
}

void GamePlay::Close(double timeout)
{
    // The scene and the overlays are stopped but not released; the references are dropped in
    // DropScenes.
    road.StopScene();
    overlays.Stop();
    PopUpBase::CloseActive();
    WindowPreview::End(*this);
    Window::Close(timeout);
    soundtracksList->Stop();
    if (controls.btn_use)
        controls.btn_use->SetVisible(false);
    GuiStatusBar::ResetContainer();
}

void GamePlay::Destroy()
{
    road.StopScene();
    // If another window has become the instance, the playable ad is left alone.
    if (instance == this)
        PlayableAdController::Abandon();
    services->SceneCompleted();
    SkeletonClock::Clear();
    web_view_controller->Hide();
    PopUpBase::RemoveActive();
    overlays.Drop();
    WindowPreview::End(*this);
    SavedData::EndScratch(); // not earlier: a scene saves what a replayed player did each time it is stopped
    SavedData::SaveLater();

    DropScenes();
    FinalizeReusableObjects();
    RemoveAll();
    ResourceList::Destroy();
    soundtracksList->Destroy();
    state = STAT_DISABLED;
    if (instance == this)
        instance = nullptr;
}

void GamePlay::DropScenes()
{
    overlays.Drop();
    game_cont->RemoveAll();
    // With both references cleared, another Show needs app_data or template_data to be set first.
    app_data = nullptr;
    template_data = nullptr;
    game = nullptr;
}

// Queries

std::string GamePlay::GetStatusString() const
{
    return Window::GetStatusString() + (game ? ", scene state: " + std::to_string(game->state) : "");
}

bool GamePlay::IsSceneOpen()
{
    const Ref<GamePlay> window = instance.Lock();
    return window && window->game;
}

int GamePlay::GetTemplateID(int scene_id)
{
    // Gives -1 if there is no window, no branch or no scene with this id. If ids repeat, the first
    // scene in the list wins.
    if (const Ref<GamePlay> window = instance.Lock(); window && window->app_data)
        for (const Ref<TemplateData>& scene : window->app_data->templates)
            if (scene->scene_id == scene_id)
                return scene->template_number;
    return -1;
}

void GamePlay::PauseSounds()
{
    // Lock gives null once the window is gone, so the call then has no effect.
    if (const Ref<GamePlay> window = instance.Lock())
        window->focus.SetSoundsPaused(true);
}

void GamePlay::ResumeSounds()
{
    if (const Ref<GamePlay> window = instance.Lock())
        window->focus.SetSoundsPaused(false);
}

void GamePlay::StopSounds()
{
    if (const Ref<GamePlay> window = instance.Lock())
        window->soundtracksList->Stop();
}

void GamePlay::FinalizeReusableObjects()
{
    // The objects and the background are what scenes hand on to each other. They are dropped
    // together when the border changes or the window is destroyed.
    reusable_objects.clear();
    background_res = nullptr;
    background_obj = nullptr;
}

} // namespace Velm::Kivoro
