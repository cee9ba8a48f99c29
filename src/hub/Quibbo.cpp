/*
 * Drives the hub with two variables: `state` follows the window in charge, and `sub_state` the
 * black layer that hides a change of window. FollowWindow decides when the intro, the map or a
 * game is over, and UpdateFade acts once the screen is fully black. To open a branch, its data is
 * kept first, then the screen is covered, and only then is the game built. If building fails, the
 * error is caught and the branch is closed again. Other code reaches these steps through hooks
 * that the constructor binds.
 */
#include "hub/Quibbo.h"

#include "core/Configuration/QuibboConfig.h"
#include "core/Debugging/ErrorLog.h"
#include "core/Input/Input.h"
#include "core/Input/MultitouchInput.h"
#include "core/Storage/Data.h"
#include "framework/Intro/Intro.h"
#include "hub/AppData/AppDataBumbleglen.h"
#include "hub/AppData/BranchManager.h"
#include "hub/ChildLock/ChildLock.h"
#include "hub/EntryPoints.h"
#include "hub/GamePlayWindow.h"
#include "hub/MapTemplate/PlayMapTemplate.h"
#include "hub/MoreApps.h"
#include "hub/Resources/ResourceList.h"
#include "hub/Resources/SoundManager.h"
#include "telemetry/AnalyticsData.h"
#include "telemetry/GoogleAnalytics.h"

#include "runtime/display/Fonts.h"
#include "runtime/loop/Application.h"
#include "runtime/loop/Clock.h"
#include "runtime/picture/Drawing.h"
#include "runtime/screen/Screen.h"

#include <cmath>

namespace Velm::Quibbo
{

using namespace Runtime;
using Bumbleglen::AppDataBumbleglen;
using Bumbleglen::BranchManager;
using Bumbleglen::PlayMapTemplate;

namespace
{

const ClipClass<Quibbo> REGISTERED("Velm.Quibbo.Quibbo");

constexpr Rect FADE_AREA = {-500, 0, 2024, 780}; // with the side borders
// A full fade takes 34 frames: 33 steps reach 0.99, and the next is clamped to 1.
constexpr double FADE_STEP = 0.03;               // per frame

} // namespace

// Start-up

Quibbo::Quibbo(const Symbol& art)
    : Document(art)
    , fade_cont(RequiredChild<Container>("fade_cont"))
    , child_lock(RequiredChild<ChildLock>("child_lock"))
    , intro(RequiredChild<Intro>("intro"))
    , game_list(RequiredChild<MoreApps::MoreApps>("game_list"))
    , game_play(RequiredChild<GamePlayWindow>("game_play"))
{
    ShowWindow(STAT_INTRO);
    AnalyticsData::Init();

    Drawing& black = fade_cont->GetDrawing();
    black.BeginFill(0x000000);
    black.Rectangle(FADE_AREA.x, FADE_AREA.y, FADE_AREA.width, FADE_AREA.height);
    black.EndFill();
    // Puts the new layer in its resting state, transparent and hidden.
    EndFade();
    BindHooks();

    google_analytics = Make<GoogleAnalytics>(QuibboConfig::google_analytics_id);
    google_analytics->TrackEvent("App", "Started");
}

Quibbo::~Quibbo()
{
    AppDataBumbleglen::Destroy();
    BranchManager::Reset();
}

void Quibbo::BindHooks()
{
    Hooks::open_branch = {this, &Quibbo::OpenBranch};
    Hooks::open_next_branch = {this, &Quibbo::OpenNextBranch};
    Hooks::close_branch = {this, &Quibbo::CloseBranch};
    Hooks::show_fade_in = {this, &Quibbo::ShowFadeIn};
    Hooks::show_fade_out = {this, &Quibbo::ShowFadeOut};
}

// The frame

/// Each step has its own guard, so that the back key still leaves a scene that throws in every frame.
void Quibbo::UpdateWindows(double dt)
{
    if (!curr_window)
        return;
    // Points are guarded one by one, so that an error in one doesn't keep the others from being
    // offered. While the child lock is enabled it gets them instead of the window.
    MultitouchInput::OfferNewPoints([&](const Ref<InputPoint>& point) {
        Guard([&] {
            if (ChildLock::state == ChildLock::STAT_ENABLED)
                child_lock->CheckTouch(point);
            else
                curr_window->CheckTouch(point);
        });
    });
    Guard([&] { curr_window->Update(dt); });
}

void Quibbo::UpdateManagers(double dt)
{
    BranchManager::Update(dt);
    Bumbleglen::SoundManager::Update(dt);
    Bumbleglen::ResourceList::Update(dt);
}

void Quibbo::UpdateState(double dt)
{
    // Runs before the fade, so that a fade started by the back key takes its first step in the
    // same frame.
    FollowWindow(dt);
    UpdateFade();
}

void Quibbo::FollowWindow(double dt)
{
    switch (state) {
    case STAT_INTRO:
        AppDataBumbleglen::ReadAhead();
        AppDataBumbleglen::Update(dt);
        // Init runs once, when the intro has reached "in". The map is shown only after the data is
        // ready, however long that takes.
        if (wait_for_intro && intro->FrameLabel() == "in") {
            AppDataBumbleglen::Init();
            wait_for_intro = false;
        }
        if (AppDataBumbleglen::state == AppDataBumbleglen::STAT_READY)
            ShowWindow(STAT_GAME_LIST);
        break;
    case STAT_GAME_LIST:
        // The intro is no longer the current window here, so UpdateWindows doesn't update it. This
        // case does so until its exit has ended.
        if (intro->state == Window::STAT_DISABLED)
            break;
        intro->Update(dt);
        if (intro->state == Window::STAT_DISABLED) // it has just ended, and is never shown again
            Application::Current()->GetScreen().FreeUnused();
        if (intro->FrameLabel() == "out") {
            // ShowWindow has already made the game list create its main map, so there is one to
            // start.
            game_list->StartMainMap();
            game_list->ShowPopups();
        } else if (intro->FrameLabel() == "in") {
            ErrorLog::Trace("Quibbo::Update() Intro close", ErrorLog::INFORMATION);
            intro->Close();
            Fonts::LoadLater(); // the first touch needs them
        }
        break;
    case STAT_GAME_PLAY:
        if (game_play->ShouldClose()) {
            // A game that asks to close goes straight back to the map, without a fade.
            CloseBranch();
            PlayMapTemplate::ReturnedToMap();
        } else if (Input::clicked_back) {
            // This state has no case above, so another press of the back key can't restart the
            // fade.
            state = STAT_RETURNING_TO_MAP;
            StartFade(STAT_FADE_IN_CLOSE, 0);
        }
        break;
    }
}

void Quibbo::UpdateFade()
{
    if (sub_state == STAT_NONE)
        return;
    const bool covers = sub_state == STAT_FADE_IN_OPEN || sub_state == STAT_FADE_IN_CLOSE;
    // The clamp gives exactly 0 or 1 at the end, so the comparison below is reliable.
    const double alpha = std::clamp(fade_cont->Alpha() + (covers ? FADE_STEP : -FADE_STEP), 0.0, 1.0);
    fade_cont->SetAlpha(alpha);
    if (alpha != (covers ? 1 : 0))
        return;

    // Advance the fade's state first, so that a step that throws is not repeated in every frame.
    if (sub_state == STAT_FADE_IN_CLOSE) {
        // The layer stays black while the game is replaced by the map, and then clears from the
        // next frame on.
        sub_state = STAT_FADE_OUT_CLOSE;
        CloseBranch();
        PlayMapTemplate::ReturnedToMap();
        return;
    }
    // Reached when the layer has cleared, or when it is black for an opening. In the second case
    // the layer is hidden at once and the game is built in the same call.
    EndFade();
    if (covers)
        OpenKeptBranch();
}

void Quibbo::StartFade(int fade_state, double alpha)
{
    sub_state = fade_state;
    fade_cont->SetAlpha(alpha);
    fade_cont->SetVisible(true);
}

void Quibbo::EndFade()
{
    sub_state = STAT_NONE;
    fade_cont->SetAlpha(0);
    fade_cont->SetVisible(false);
}

void Quibbo::ShowFadeOut()
{
    PlayMapTemplate::ReturnedToMap();
    // Starts from full black and only clears.
    StartFade(STAT_FADE_OUT_OPEN, 1);
}

// Windows and branches

void Quibbo::ShowWindow(int new_state)
{
    ErrorLog::Trace("ShowWindow: " + std::to_string(new_state), ErrorLog::INFORMATION);
    Data::CalcSize();
    Ref<Window> window;
    if (new_state == STAT_INTRO)
        window = intro;
    else if (new_state == STAT_GAME_LIST)
        window = game_list;
    else if (new_state == STAT_GAME_PLAY)
        window = game_play;

    // The pointer is cleared before the new window is shown. If Show throws, there is no current
    // window and `state` keeps its old value, until a caller such as OpenKeptBranch closes the
    // branch and shows the map.
    if (curr_window && curr_window != intro.Get()) // the intro plays its own exit animation
        std::exchange(curr_window, nullptr)->SetVisible(false);
    if (window) {
        window->Show();
        curr_window = window;
    }
    state = new_state;
    ErrorLog::Trace("Window: " + (window ? window->name : "null") + " stat: " + std::to_string(state),
                    ErrorLog::INFORMATION);
}

void Quibbo::OpenBranch(const Branch& branch)
{
    // Without its data the branch is only told to load it. Nothing is kept and no fade starts, so
    // opening it takes another call.
    if (!branch->app_data_xml)
        return branch->LoadData();
    // Must come before the fade, because OpenKeptBranch reads `branch_data` when the screen is
    // black.
    KeepBranch(branch);
    Hooks::show_fade_in();
}

void Quibbo::OpenKeptBranch()
{
    // A copy, because CloseBranch lets go of the branch before the failure is reported.
    const std::string keyword = branch_data->keyword;
    if (StartKeptBranch())
        return BranchOpened(keyword);
    CloseBranch();
    BranchOpenFailed(keyword);
}

// Goes from one game to the next without a fade or a stop at the map.
void Quibbo::OpenNextBranch(const Branch& branch)
{
    PlayMapTemplate::DeactivateIcons();
    KeepBranch(branch);
    if (StartKeptBranch())
        return BranchOpened(branch->keyword);
    TryCloseBranch();
}

/// Returns false if it failed, which leaves a half-built game.
bool Quibbo::StartKeptBranch()
{
    // The same window serves each branch, so the previous game has to go before the next one
    // opens.
    game_play->Destroy();
    return Guard([&] {
        game_play->Open(branch_data);
        ShowWindow(STAT_GAME_PLAY);
    });
}

// Also cleans up after a failed opening, when the map may still be the current window; ShowWindow
// then hides it and shows it again. The game is destroyed before its branch is released, and
// unused resources are freed last, when the map is back.
void Quibbo::CloseBranch()
{
    game_play->Destroy();
    KeepBranch(nullptr);
    PlayMapTemplate::DeactivateIcons();
    ShowWindow(STAT_GAME_LIST);
    Application::Current()->GetScreen().FreeUnused();
}

void Quibbo::KeepBranch(const Branch& branch)
{
    // The old flag is cleared before the new one is set, so that keeping the same branch twice
    // leaves it in play. Null just releases the current branch.
    if (branch_data)
        branch_data->in_play = false;
    branch_data = branch;
    if (branch)
        branch->in_play = true;
}

// Application events

void Quibbo::Sleep(double dt)
{
    sleep_time += dt;
    // The time counts for one stay in the background, since DeactivateWindows resets it. Two stays
    // of 70 seconds don't add up to an exit, but a single one of 120 does.
    if (sleep_time >= LONGEST_SLEEP)
        CloseApplication();
}

void Quibbo::ActivateWindows()
{
    game_play->Activate();
}

void Quibbo::DeactivateWindows()
{
    sleep_time = 0;
    game_play->Deactivate(); // also while the back key's fade hides it
}

void Quibbo::ResizeWindows()
{
    if (curr_window)
        curr_window->Resized();
}

std::string Quibbo::DescribeState() const
{
    return "Quibbo state: " + std::to_string(state);
}

void Quibbo::CloseApplication()
{
    // The event has to be tracked before the application is told to exit.
    google_analytics->TrackEvent("App", "Closed", "Play time", std::ceil(Clock::Milliseconds() / 1000));
    Application::Current()->Exit();
}

} // namespace Velm::Quibbo
