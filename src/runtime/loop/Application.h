#pragma once

#include "runtime/base/Signal.h"

#include <memory>
#include <string>

namespace Runtime
{

class Screen;
class Stage;

/// How the program was started.
struct ApplicationSettings
{
    std::string title;
    std::string application_folder; // read-only content
    std::string storage_folder;     // the device's own files and stores
    int width = 1366;               // device pixels of the window
    int height = 768;
    bool offscreen = false;       // no window; pictures of the screen can still be taken
    bool simulated_clock = false; // time moves with the beats alone and every run is the same
    bool silent = false;          // no sound device; sounds run out in real time all the same
};

/// The running program: one stage, one screen, 60 beats a second.
///
/// In a beat the timelines advance one frame; loads, answers and timers that are due report; touches are
/// handed out; `on_frame` runs; the screen is drawn if anything changed. In the background no timeline
/// advances and nothing is drawn: once a second answers are delivered and `on_frame` runs.
class Application : public Object
{
public:
    explicit Application(const ApplicationSettings& settings);

    /// The one application that runs now.
    static Ref<Application> Current();

    /// Beats until `Exit`.
    void Run();
    /// One beat, `seconds` after the last one; `Run` and scripts call it. Under the simulated clock it first
    /// waits for all loads, decodes and requests under way. A beat that leaves out its drawing leaves it to
    /// the next.
    void Beat(double seconds, bool draws = true);
    /// Saves and ends `Run` after this beat.
    void Exit();
    bool IsExiting() const;

    Ref<Stage> GetStage() const;
    Screen& GetScreen() const;

    /// Seconds since the last frame, 0.001 to 1.
    Signal<double> on_frame;
    /// The program came to the foreground or left it.
    Signal<> on_activate;
    Signal<> on_deactivate;
    /// The last chance to save.
    Signal<> on_exit;
    /// The screen's size or shape has changed.
    Signal<> on_resize;

    bool IsInForeground() const;
    void SetForeground(bool foreground);

    /// What the last beat cost, in real milliseconds.
    struct Cost
    {
        double update = 0;
        double draw = 0; // 0 when nothing was drawn
    };
    Cost LastCost() const;

protected:
    ~Application() override;

private:
    void TakeEvents();
    void TakeWindowEvent(int event);

    struct State;
    std::unique_ptr<State> state;
};

} // namespace Runtime
