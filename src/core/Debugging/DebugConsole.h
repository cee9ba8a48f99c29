#pragma once

#include "runtime/display/Container.h"
#include "runtime/display/TextField.h"

namespace Runtime
{
struct KeyEvent;
}

namespace Velm
{

/// The testers' hidden console. Seven taps in the top left corner open an input line for the access code.
/// After that each line is a command; "show commands" lists them.
class DebugConsole : public Runtime::Object
{
public:
    enum
    {
        STAT_INACTIVE,
        STAT_WAITING, // waiting for the taps
        STAT_CODE_INPUT,
        STAT_ACTIVE
    };

    /// Call this after the log is set up and the screen is measured. The console is shown on top of the
    /// container and lives as long as the caller holds the result.
    [[nodiscard]] static Runtime::Ref<DebugConsole> Init(const Runtime::Ref<Runtime::Container>& container);
    explicit DebugConsole(const Runtime::Ref<Runtime::Container>& container);

    static void Hide();                      // also ends debug mode
    static void KeepDebugMode(bool enabled); // applies to this run and is saved for later ones

    static inline int state = STAT_INACTIVE;
    static inline int add_coins = 0; // the last amount given to the command that adds coins

    const Runtime::Ref<Runtime::TextField> t_text;   // the input line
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
    double start_time; // when the status line's measurement began, in milliseconds
    int frames = 0;
};

} // namespace Velm
