#pragma once

#include "runtime/display/Container.h"
#include "runtime/display/TextField.h"

namespace Runtime
{
struct KeyEvent;
}

namespace Velm
{

/// The testers' hidden console. Seven taps into the top left corner open a line for the access code, and
/// after that each line is a command; "show commands" lists them.
class DebugConsole : public Runtime::Object
{
public:
    enum
    {
        STAT_INACTIVE,
        STAT_WAITING, // for the taps
        STAT_CODE_INPUT,
        STAT_ACTIVE
    };

    /// Once the log and the screen's measures stand. The console shows on top of the container, and is there
    /// for as long as the result is held.
    [[nodiscard]] static Runtime::Ref<DebugConsole> Init(const Runtime::Ref<Runtime::Container>& container);
    explicit DebugConsole(const Runtime::Ref<Runtime::Container>& container);

    static void Hide();                      // ends debug mode too
    static void KeepDebugMode(bool enabled); // for this run and the next ones

    static inline int state = STAT_INACTIVE;
    static inline int add_coins = 0; // as the command of that name was told

    const Runtime::Ref<Runtime::TextField> t_text;   // what is typed
    const Runtime::Ref<Runtime::TextField> fps_text; // the status line

protected:
    ~DebugConsole() override;

private:
    static bool IsOpen() { return state == STAT_CODE_INPUT || state == STAT_ACTIVE; }
    static void TryHide();
    static void CheckCode(const std::string& code);
    void Open();
    void MouseEv(Runtime::PointerEvent& event);
    void KeyboardEv(Runtime::KeyEvent& event);
    void FrameEv(double dt);

    static inline Runtime::Weak<DebugConsole> instance;
    const Runtime::Weak<Runtime::Container> cont;
    int click_count = 0;
    double start_time; // of the status line's measurement, in milliseconds
    int frames = 0;
};

} // namespace Velm
