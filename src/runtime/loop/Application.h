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
    std::string storage_folder;     // for saved files and stores
    int width = 1366;               // the window's size in device pixels
    int height = 768;
    bool maximized = false;       // that size is then the one that the window goes back to
    bool offscreen = false;       // no window; screenshots still work
    bool simulated_clock = false; // time advances only with the beats, so every run is the same
    bool silent = false;          // no sound device; sounds still take their normal time to end
};

/// The running program: one stage, one screen, 60 beats a second.
///
/// In each beat the timelines advance one frame, finished loads, requests and due timers call back, input is
/// dispatched, `on_frame` is raised, and the screen is drawn if anything changed. In the background no
/// timeline advances and nothing is drawn; callbacks and `on_frame` run once a second.
class Application : public Object
{
public:
    explicit Application(const ApplicationSettings& settings);

    /// Returns the running application.
    static Ref<Application> Current();

    /// Runs the main loop until `Exit` is called.
    void Run();
    /// Runs one beat, `seconds` after the last one; `Run` and scripts call it. Under the simulated clock it
    /// first waits for all pending loads, decodes and requests. If `draws` is false, drawing is put off to a
    /// later beat.
    void Beat(double seconds, bool draws = true);
    /// Saves and ends `Run` after this beat.
    void Exit();
    bool IsExiting() const;

    Ref<Stage> GetStage() const;
    Screen& GetScreen() const;

    /// Raised in every beat with the seconds since the last frame, clamped to the range 0.001 to 1.
    Signal<double> on_frame;
    /// Raised when the program enters or leaves the foreground.
    Signal<> on_activate;
    Signal<> on_deactivate;
    /// The last chance to save.
    Signal<> on_exit;
    /// Raised when the screen's size has changed.
    Signal<> on_resize;

    bool IsInForeground() const;
    void SetForeground(bool foreground);

    /// How long a beat took, in real milliseconds.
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
