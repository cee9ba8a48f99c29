/*
 * Runs a playable ad inside the game window, from its registration to the return to the branch.
 * Show picks and checks an ad, and BeginAd makes its first scene the window's current one; after
 * that ProcessSequence supplies the following scenes, while Update drives the countdown and the
 * time limit. The frame reports back through CancelAd, NavigateToDownload and CountdownFinished.
 * All of these share one static state, whose flags postpone a step until the window is free. Once
 * CloseAd has set is_closed, ProcessSequence hands back the entry scene instead of another ad
 * scene.
 */
#include "ads/PlayableAd/PlayableAdController.h"

#include "ads/PlayableAd/AdZipLoader.h"
#include "ads/PlayableAd/PlayableAdFrame.h"
#include "core/Configuration/Config.h"
#include "core/Debugging/ErrorLog.h"
#include "core/Storage/Data.h"
#include "framework/GamePlay/GamePlay.h"
#include "framework/GamePlay/TemplatePlayInitializer.h"
#include "framework/PopUps/PopUpBase.h"
#include "framework/Scene/SceneLinks.h"
#include "promo/Panel/MoreApps.h"
#include "telemetry/GoogleAnalytics.h"

#include "runtime/base/Numbers.h"
#include "runtime/loop/Clock.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

// Reset assigns an empty value to the whole, so each field needs a default that means "no ad".
struct State
{
    std::vector<Ref<PlayableAdData>> ads; // in the order of their registration
    Ref<PlayableAdData> current_show_data;
    Ref<PlayableAdData> current_load_data;
    Ref<TemplateData> entry_scene;
    Ref<PlayableAdFrame> frame;
    double ad_start_time = 0; // milliseconds
    bool timer_active = false;
    bool must_start = false;    // the countdown has finished while the window was busy
    bool is_closed = false;     // the entry scene comes next
    bool must_complete = false; // the closed ad's scene is still to be left
} state;

Ref<GamePlay> Window()
{
    return GamePlay::instance.Lock();
}

/// The scene may only be replaced while it is on the screen with nothing over it. Otherwise a fade or a
/// pop-up would be left standing, or the ad would play unseen beneath the panel of other games.
bool IsWindowFree()
{
    const Ref<GamePlay> window = Window();
    return (window->state == GamePlay::STAT_PLAY || window->state == GamePlay::STAT_FADE_IN) &&
           !window->focus.paused && !MoreApps::MoreApps::CoversGame();
}

double SecondsPlayed()
{
    return (Clock::Milliseconds() - state.ad_start_time) / 1000;
}

Ref<PlayableAdData> FindAd(const std::string& id)
{
    for (const Ref<PlayableAdData>& ad : state.ads)
        if (ad->game_ad_id == id)
            return ad;
    return nullptr;
}

// The list must not be empty, which Show checks beforehand. On a tie the ad registered earliest
// wins: of the counts 2, 1, 1 the second is taken.
Ref<PlayableAdData> LeastShownAd()
{
    return *std::ranges::min_element(state.ads, {},
                                     [](const Ref<PlayableAdData>& ad) { return ad->times_shown; });
}

/// Replaces the running scene by the window's current one, without a fade.
void StartScene()
{
    const Ref<GamePlay> window = Window();
    window->road.StopScene();
    window->Finalize();
    window->StartGame();
}

// While the window is busy this only sets the flag, and Update tries again. The comparison of
// scenes keeps a repeated call from starting a scene over that is already running.
void CountdownFinished()
{
    state.must_start = !IsWindowFree();
    if (!state.must_start && Window()->game->template_data != Window()->template_current)
        StartScene();
}

// The counterpart of what BeginAd hides and disables. The window may be gone by now, so it is
// tested here, unlike elsewhere.
void GiveControlsBack()
{
    state.timer_active = false;
    if (const Ref<GamePlay> window = Window())
        window->ShowUI();
    PopUpBase::Enable();
    if (state.frame)
        state.frame->Hide();
}

// Throws before anything has been changed, so a refused ad leaves nothing to undo.
void CheckPlayable(const PlayableAdData& ad)
{
    if (!ad.initialized)
        throw Error("it has no start scene or no end scene");
    const std::vector<int> kinds = TemplatePlayInitializer::Kinds();
    for (const auto& [id, scene] : ad.templates_assoc)
        if (std::ranges::count(kinds, scene->template_number) == 0) // the window would close on it
            throw Error("its scene " + std::to_string(id) + " is of an unknown kind");
    if (PlayableAdController::playing || !IsWindowFree())
        throw Error("the game window is busy");
}

void BeginAd()
{
    const Ref<GamePlay> window = Window();
    // ProcessSequence returns null unless this is set, so it has to come before the first scene is
    // fetched.
    PlayableAdController::playing = true;
    state.must_start = state.is_closed = state.must_complete = false;
    state.current_show_data->ResetSequence();
    window->SetScene(PlayableAdController::ProcessSequence());
    window->HideUI();
    state.current_show_data->times_shown++;
    GamePlay::StopSounds();
    PopUpBase::CloseActive();
    PopUpBase::RemoveActive(); // disabled pop-ups get no frames in which to leave
    PopUpBase::Disable();
    // With a frame, the branch's scene stays in place until the frame reports the end of the
    // countdown, or at once if the countdown is skipped. Without a frame there is nothing to wait
    // for.
    if (state.frame) {
        state.frame->SetTitle(state.current_show_data->title);
        state.frame->RepositionCloseController(Data::default_width + Data::border_x);
        state.frame->Start();
    } else {
        StartScene();
    }
    state.ad_start_time = Clock::Milliseconds();
    state.timer_active = true;
}

// Clears playing first, then makes the earlier scene's data current again and starts that scene
// anew.
void UndoBeginning(const Ref<TemplatePlay>& scene_before)
{
    const Ref<GamePlay> window = Window();
    PlayableAdController::playing = false;
    GiveControlsBack();
    window->SetScene(scene_before->template_data);
    StartScene();
}

void ReachEnd()
{
    if (state.frame)
        state.frame->ShowEndUI();
    PlayableAdController::callback_completed(state.current_show_data->game_ad_id);
}

void CountTime()
{
    if (!state.timer_active || !state.frame || !state.frame->ShowTimer())
        return;
    // With a limit of 20 seconds and 12.5 played, 7.5 are left. The time counts from BeginAd, so a
    // running countdown uses some of it up.
    const double left = PlayableAdController::MAX_PLAY_TIME - SecondsPlayed();
    state.frame->SetTimeLeft(left);
    // If the time runs out while the window is busy, the timer stays active and a later update
    // gets here again. Clearing it before the jump makes the timer force the end only once.
    if (left <= 0 && IsWindowFree()) {
        state.timer_active = false;
        PlayableAdController::ForceEnd();
    }
}

} // namespace

// For its owner

void PlayableAdController::Init(const Ref<Container>& stage)
{
    state.ads.clear();
    // A second call replaces the frame, so the old one must leave the stage first.
    if (state.frame)
        state.frame->RemoveFromParent();
    state.frame = Make<PlayableAdFrame>(&CancelAd, &NavigateToDownload, &CountdownFinished);
    stage->Add(state.frame);
    state.frame->RepositionCloseController(Data::default_width + Data::border_x);
    MAX_PLAY_TIME = Numbers::Or(Config::playable_ad_time, MAX_PLAY_TIME);
}

// Returns true only for an ad that is registered already, and remembers it for HasAd. Otherwise it
// may start a loader but still returns false, so the caller has to ask again after Register.
bool PlayableAdController::Load(const Value& request)
{
    if (request["id"].IsNone() || request["file"].IsNone() || request["click"].IsNone())
        return false;
    const std::string id = request["id"].ToText();
    if (const Ref<PlayableAdData> ad = FindAd(id)) {
        state.current_load_data = ad;
        return true;
    }
    if (AdZipLoader::CanLoadAd(id)) {
        const Ref<AdZipLoader> loader = AdZipLoader::GetNew();
        // AdZipLoader::Update marks an archive as loaded only if there is a handler, and an empty
        // one is enough for that.
        loader->CallbackLoaded = +[](AdZipLoader&) {};
        loader->Load(request);
    }
    return false;
}

void PlayableAdController::Register(const Ref<PlayableAdData>& ad)
{
    // An ad with the same id is replaced, and the new one goes to the end of the list. For a new
    // id FindAd returns null, which matches no entry.
    std::erase(state.ads, FindAd(ad->game_ad_id));
    state.ads.push_back(ad);
}

bool PlayableAdController::HasAd()
{
    return bool(state.current_load_data);
}

bool PlayableAdController::Show(const std::string& id, const Ref<TemplateData>& entry_scene)
{
    if (state.ads.empty())
        return false;
    const Ref<PlayableAdData> ad = id.empty() || id == "no_key" ? LeastShownAd() : FindAd(id);
    if (!ad) {
        ErrorLog::Trace("PlayableAdController.Show: Ad id: <" + id + "> is not loaded.", ErrorLog::SCREEN);
        return false;
    }
    // Stays null until the checks have passed, which tells the handler below whether there is a
    // beginning to undo.
    Ref<TemplatePlay> scene_before;
    try {
        CheckPlayable(*ad);
        scene_before = Window()->game;
        state.current_show_data = ad;
        // Has to be read before BeginAd, which makes the ad's first scene the current one.
        state.entry_scene = entry_scene ? entry_scene : Window()->template_current;
        BeginAd();
        return true;
    } catch (const std::exception& error) {
        if (scene_before)
            UndoBeginning(scene_before);
        callback_error(ad->game_ad_id, error.what());
        return false;
    }
}

void PlayableAdController::Reset()
{
    // The frame must leave the stage before the state is cleared, because that drops the reference
    // to it.
    if (state.frame)
        state.frame->RemoveFromParent();
    state = {};
    playing = false;
    AdZipLoader::instances.clear();
}

// For the game window

void PlayableAdController::Update()
{
    AdZipLoader::UpdateInstances();
    if (!playing)
        return;
    // Catches up on an ad that was closed while the window was busy. ProcessSequence clears
    // playing afterwards, so this isn't reached again for the same ad.
    if (state.must_complete && IsWindowFree())
        return Window()->GameCompleted();
    if (state.must_start)
        CountdownFinished();
    CountTime();
    if (state.frame && state.frame->IsVisible())
        state.frame->Update();
}

// For a chain of scenes 1, 2 and 3, BeginAd gets 1 and the next two calls give 2 and 3, the last
// also reporting the end. One more call finds no scene, completes the ad and returns the entry
// scene.
Ref<TemplateData> PlayableAdController::ProcessSequence()
{
    if (!playing)
        return nullptr;
    const Ref<PlayableAdData> ad = state.current_show_data;
    if (!ad) {
        ErrorLog::Trace("PlayableAdController.ProcessSequence(): current scene data is not set.",
                        ErrorLog::SCREEN);
        return nullptr;
    }
    Ref<TemplateData> scene = state.is_closed ? nullptr : ad->NextScene();
    if (ad->IsEndScene(scene))
        ReachEnd();
    if (scene)
        return scene;
    // Must be cleared before CompleteAd, because CloseAd would otherwise ask the window to
    // complete a scene that it is completing already.
    playing = false;
    if (!state.is_closed)
        CompleteAd();
    return std::exchange(state.entry_scene, nullptr);
}

bool PlayableAdController::CoversScene()
{
    return playing && state.frame && state.frame->IsVisible() && state.frame->ad_overlay->IsVisible();
}

void PlayableAdController::Abandon()
{
    // The owner gets no callback for an ad that is abandoned.
    if (std::exchange(playing, false))
        GiveControlsBack();
    state.entry_scene = nullptr;
}

// The ways in which an ad ends

void PlayableAdController::ForceEnd()
{
    if (!state.current_show_data)
        return ErrorLog::Trace("PlayableAdController.ForceEnd(): current_show_data is not set!",
                               ErrorLog::WARNING);
    ReachEnd();
    const Ref<GamePlay> window = Window();
    // This also moves the ad's own position to the end, so the next ProcessSequence finds the
    // chain finished. If the end scene is running already, it is left alone.
    const Ref<TemplateData> end_scene = state.current_show_data->EndScene();
    if (window->game->template_data == end_scene)
        return;
    window->SetScene(end_scene);
    StartScene();
}

void PlayableAdController::NavigateToDownload()
{
    const std::string link = state.current_show_data->referrer_link;
    if (link.empty()) {
        ErrorLog::Trace(
            "PlayableAdController.NavigateToDownload: unable to navigate, no link for current device.",
            ErrorLog::WARNING);
        // Without a link the press counts as a cancellation, so the owner gets callback_closed and
        // not callback_clicked.
        return CancelAd();
    }
    // The link is opened through the running scene, so this has to happen before CompleteAd, which
    // may replace that scene.
    Window()->game->scene_links.OpenLink(link);
    CompleteAd();
}

void PlayableAdController::CompleteAd()
{
    CloseAd();
    callback_clicked(state.current_show_data->game_ad_id);
}

void PlayableAdController::CancelAd()
{
    const Ref<PlayableAdData> ad = state.current_show_data;
    CloseAd();
    // A closed ad's chain is not advanced, so the id is still that of the scene in which the
    // player cancelled.
    if (Data::app_analytics)
        Data::app_analytics->TrackEvent("Playable Ad", ANALYTICS_CANCELED_ACTION,
                                        "scene_id:" + Numbers::ToText(ad->current_scene_id), SecondsPlayed());
    callback_closed(ad->game_ad_id);
}

/// At the end of the chain `playing` is false already, and the window is completing the scene by itself.
void PlayableAdController::CloseAd()
{
    GiveControlsBack();
    // Has to be set before GameCompleted, so that ProcessSequence skips the remaining ad scenes.
    // If the window is busy, must_complete leaves the call to Update.
    state.is_closed = true;
    state.must_complete = playing;
    if (playing && IsWindowFree())
        Window()->GameCompleted();
}

} // namespace Velm::Kivoro
