/*
 * Runs the main loop and sets up and takes down the subsystems around it. `Run` waits until a beat
 * is due, lets `TakeEvents` turn the system's events into input and state changes, and hands the
 * elapsed time to `Beat`, which advances timelines, delivers answers and input, raises `on_frame`
 * and draws. These steps share one `State`, whose flags for foreground, exit and redraw decide
 * what a beat does. `Exit` saves and sets a flag that the loop checks, so a beat under way still
 * runs to its end.
 */
#include "runtime/loop/Application.h"

#include "runtime/base/Random.h"
#include "runtime/display/Clip.h"
#include "runtime/display/Stage.h"
#include "runtime/display/TextField.h"
#include "runtime/files/Files.h"
#include "runtime/files/Store.h"
#include "runtime/input/Input.h"
#include "runtime/input/SystemInput.h"
#include "runtime/loop/Background.h"
#include "runtime/loop/Clock.h"
#include "runtime/loop/ExitSignals.h"
#include "runtime/loop/Pace.h"
#include "runtime/loop/Timer.h"
#include "runtime/net/Request.h"
#include "runtime/screen/Screen.h"
#include "runtime/sound/Sound.h"

#include <SDL.h>
#include <chrono>
#include <csignal>
#include <dlfcn.h>
#include <malloc.h>
#include <thread>

namespace Runtime
{

namespace
{

constexpr double BACKGROUND_PERIOD = 1000;
constexpr double REST_AFTER_LOADING = 4000;

Weak<Application> current;

// Real time even under the simulated clock, so pacing and costs don't depend on `Clock`.
double Now()
{
    using Milli = std::chrono::duration<double, std::milli>;
    return Milli(std::chrono::steady_clock::now().time_since_epoch()).count();
}

void SleepUntil(double time)
{
    // For a time that has passed the duration is negative and the call returns at once, so a late
    // beat starts without delay.
    std::this_thread::sleep_for(std::chrono::duration<double, std::milli>(time - Now()));
}

/// Waits for all pending work, so that it calls back in this beat and runs under the simulated clock are
/// repeatable.
void WaitForAnswers()
{
    Background::WaitUntilIdle();
    Transfers::Wait();
}

void ReportAnswers()
{
    Guarded(Background::Update);
    Guarded(Transfers::Update);
    Guarded(Audio::Update);
    Guarded(Timers::Update);
}

/// When the display goes, as at a logout, Xlib ends the program. It calls this function first.
void HearLostDisplay()
{
    using Handler = int (*)(void* display);
    // Looked up at run time, so the program needs no link to Xlib. If the function isn't loaded,
    // nothing is installed.
    if (void* set = dlsym(RTLD_DEFAULT, "XSetIOErrorHandler"))
        reinterpret_cast<Handler (*)(Handler)>(set)([](void*) {
            Log("the display has gone");
            if (const Ref<Application> application = Application::Current())
                application->Exit();
            return 0;
        });
}

} // namespace

struct Application::State
{
    explicit State(const ApplicationSettings& settings)
        : screen(settings.title, settings.width, settings.height, settings.offscreen, settings.maximized)
    {
    }

    bool TakeResized();
    void Draw();
    void ReturnMemory();

    Screen screen;
    // The size that `TakeResized` last reported. Both are initialised from `screen`, so they must
    // stay declared after it.
    int width = screen.Width();
    int height = screen.Height();
    Ref<Stage> stage;
    Cost cost;
    bool in_foreground = true;
    bool exiting = false;
    bool screen_changed = true; // it was resized, or the system needs it redrawn
    bool shows_hand = false;
    bool has_loaded = false; // since memory was last returned
    double last_load = 0;
};

bool Application::State::TakeResized()
{
    if (width == screen.Width() && height == screen.Height())
        return false;
    width = screen.Width();
    height = screen.Height();
    return screen_changed = true;
}

void Application::State::Draw()
{
    if (shows_hand != stage->ShowsHand()) {
        shows_hand = !shows_hand;
        screen.SetHandCursor(shows_hand);
    }
    // Called before the test, since `&&` would skip it whenever the screen itself has changed.
    const bool stage_changed = DisplayObject::TakeStageChanged();
    if (!std::exchange(screen_changed, false) && !stage_changed)
        return;
    const double start = Now();
    screen.Draw(*stage);
    cost.draw = Now() - start;
}

/// What a new screen needs is loaded into memory that the old one has freed. Returning that memory and
/// getting it back are slow, so it is returned only once the screen stands.
void Application::State::ReturnMemory()
{
    // Each beat that finds work pending restarts the rest. If the last such beat was at 10000 ms,
    // memory is returned in the first idle beat from 14000 ms on, and then not again until new
    // work has been seen.
    if (!Background::IsIdle()) {
        has_loaded = true;
        last_load = Clock::Milliseconds();
    } else if (has_loaded && Clock::Milliseconds() - last_load >= REST_AFTER_LOADING) {
        has_loaded = false;
#ifdef __GLIBC__
        malloc_trim(0);
#endif
    }
}

Application::Application(const ApplicationSettings& settings)
{
    if (settings.simulated_clock) {
        Clock::Simulate();
        Random::Seed(1);
    } else {
        ExitSignals::Hear();
        HearLostDisplay();
    }
    std::signal(SIGCHLD, SIG_DFL); // if the parent ignores it, no other program can be waited for
    SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1"); // it would miss the signal of a closed terminal
    SDL_SetHint(SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "1");
#ifdef __GLIBC__
    mallopt(M_ARENA_MAX, 1); // or memory freed by one thread would be of no use to the others
#endif
    // Must come before `State` is made, because its `Screen` creates the window.
    SystemInput::SetUp();
    Files::SetFolders(settings.application_folder, settings.storage_folder);
    state = std::make_unique<State>(settings);
    Audio::Open(settings.silent);
    current = this;
    state->stage = Make<Stage>();
}

Application::~Application()
{
    // The stage goes first, and released objects are freed only after the resets, which drop
    // pending callbacks and the objects they hold. `state` itself, and with it the screen, is
    // destroyed after this body has ended.
    state->stage = nullptr;
    Input::Reset();
    Timers::Reset();
    Transfers::Reset();
    Background::Reset();
    DisplayObject::FreeReleased();
    Audio::SetVolume(1);
    Audio::Pause(false);
    Audio::Close();
    Store::Reset();
    Clock::Reset();
}

Ref<Application> Application::Current()
{
    return current.Lock();
}

void Application::Run()
{
    Pace pace(Now());
    double last = Now();
    while (!IsExiting()) {
        // In the background an event ends the wait early, and the null pointer leaves it in the
        // queue for `TakeEvents`. The added 1 rounds up: a rest of 0.4 ms waits 1 ms instead of
        // not at all.
        if (IsInForeground())
            SleepUntil(pace.Due());
        else if (const double rest = last + BACKGROUND_PERIOD - Now(); rest > 0)
            SDL_WaitEventTimeout(nullptr, int(rest) + 1);

        const bool was_in_foreground = IsInForeground();
        TakeEvents();
        const double now = Now();
        // An event that wakes the background loop early is handled but brings no beat. `last`
        // stays as it was, so the next beat gets the whole elapsed time.
        if (IsExiting() || (!IsInForeground() && now < last + BACKGROUND_PERIOD))
            continue;
        // The old schedule has fallen behind during the background time, so pacing starts afresh.
        if (!was_in_foreground)
            pace = Pace(now);
        Beat((now - last) / 1000, pace.Start(now));
        last = now;
    }
    // `Exit` has saved already, but the rest of its beat may have changed stores since.
    Store::FlushAll();
}

void Application::TakeEvents()
{
    if (ExitSignals::HasCome())
        return Exit();
    SystemInput::SetTyping(bool(state->stage->Focus()));
    SDL_Event event;
    while (SDL_PollEvent(&event)) {
        if (event.type == SDL_QUIT || event.type == SDL_APP_TERMINATING)
            Exit();
        else if (event.type == SDL_WINDOWEVENT)
            TakeWindowEvent(event.window.event);
        else if (event.type == SDL_APP_WILLENTERBACKGROUND || event.type == SDL_APP_DIDENTERFOREGROUND)
            SetForeground(event.type == SDL_APP_DIDENTERFOREGROUND);
        else
            SystemInput::Take(event, state->screen);
    }
    SystemInput::Finish();
}

void Application::TakeWindowEvent(int event)
{
    switch (event) {
    case SDL_WINDOWEVENT_HIDDEN:
    case SDL_WINDOWEVENT_MINIMIZED:
        return SetForeground(false);
    case SDL_WINDOWEVENT_SHOWN:
    case SDL_WINDOWEVENT_RESTORED:
    case SDL_WINDOWEVENT_MAXIMIZED:
        return SetForeground(true);
    case SDL_WINDOWEVENT_EXPOSED:
        state->screen_changed = true;
        return;
    case SDL_WINDOWEVENT_FOCUS_LOST:
        return Input::LiftMouse();
    case SDL_WINDOWEVENT_LEAVE:
        return Input::MouseLeave();
    }
}

void Application::Beat(double seconds, bool draws)
{
    // The waiting ends before `start` is taken, so it doesn't count as cost.
    if (Clock::IsSimulated()) {
        WaitForAnswers();
        Clock::Advance(seconds * 1000);
    }
    const double start = Now();
    if (state->in_foreground)
        Guarded(Clip::AdvanceAll);
    ReportAnswers();
    if (state->TakeResized())
        on_resize();
    if (state->in_foreground)
        Guarded(Input::Update);
    // A beat after 1.5 s passes on 1, and one after 0 s passes on 0.001, so handlers can divide by
    // it. The simulated clock above advances by the unclamped time.
    on_frame(std::clamp(seconds, 0.001, 1.0));
    DisplayObject::FreeReleased();

    // The draw cost stays 0 unless `State::Draw` really draws. Returning memory is added to the
    // update cost below, while drawing is kept out of it.
    state->cost = {Now() - start, 0};
    if (state->in_foreground && draws)
        Guarded([&] { state->Draw(); });

    const double end = Now();
    state->ReturnMemory();
    state->cost.update += Now() - end;
}

void Application::Exit()
{
    // The flag is set before the handlers run, so one that calls `Exit` again doesn't raise
    // `on_exit` twice. Saving happens here and not only in `Run`, because after a lost display the
    // loop doesn't get to continue.
    if (std::exchange(state->exiting, true))
        return;
    on_exit();
    Store::FlushAll();
}

bool Application::IsExiting() const
{
    return state->exiting;
}

Ref<Stage> Application::GetStage() const
{
    return state->stage;
}

Screen& Application::GetScreen() const
{
    return state->screen;
}

bool Application::IsInForeground() const
{
    return state->in_foreground;
}

void Application::SetForeground(bool foreground)
{
    // A repeated report, such as hidden after minimized, raises no second signal. Handlers already
    // see the new state.
    if (std::exchange(state->in_foreground, foreground) == foreground)
        return;
    if (foreground) {
        state->screen_changed = true;
        return on_activate();
    }
    // Stores are flushed last, so that what the `on_deactivate` handlers write is saved too.
    Input::LiftFingers();
    on_deactivate();
    Store::FlushAll();
}

Application::Cost Application::LastCost() const
{
    return state->cost;
}

} // namespace Runtime
