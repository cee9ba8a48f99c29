/*
 * Moves a console between waiting, code input and active. Presses in the corner open the code
 * input, a matching code makes the console active, and a wrong code, the timeout or the close
 * command lead back to waiting. The pointer, key and frame listeners are added in the constructor
 * and check the state themselves. The state is static, so that timers and commands can act without
 * holding a console, and the weak `instance` leads them to its fields.
 */
#include "core/Debugging/DebugConsole.h"

#include "core/Configuration/Config.h"
#include "core/Configuration/MakerSettings.h"
#include "core/Debugging/DebugCommands.h"
#include "core/Debugging/ErrorLog.h"
#include "core/Fields.h"
#include "core/Storage/Data.h"

#include "runtime/data/Digest.h"
#include "runtime/device/Device.h"
#include "runtime/display/Stage.h"
#include "runtime/files/Store.h"
#include "runtime/input/Input.h"
#include "runtime/loop/Application.h"
#include "runtime/loop/Clock.h"
#include "runtime/loop/Timer.h"

#include <cmath>

namespace Velm
{

using namespace Runtime;

namespace
{

constexpr int CORNER_PRESSES = 7;
constexpr double CORNER_SHARE = 0.1;     // of the design's width and height
constexpr double TIME_FOR_CODE = 21'000; // milliseconds
constexpr const char* DEBUG_KEY = "debug_enabled";

constexpr double LINE_WIDTH = 400;
constexpr double LINE_HEIGHT = 17;
constexpr double LINE_Y = Data::default_height - 21;
constexpr double INPUT_X = 10;
constexpr double STATUS_FROM_RIGHT = 550;

Ref<Store> OpenStore()
{
    // A null store only costs the saved debug mode; both callers check for it.
    try {
        return Store::Open("debugstate");
    } catch (const Error&) {
        ErrorLog::Trace("DebugConsole.Init shared object not created");
        return nullptr;
    }
}

Ref<TextField> NewLine(const TextFormat& format, double x)
{
    auto line = Make<TextField>(format);
    line->SetBox(LINE_WIDTH, LINE_HEIGHT);
    line->SetPosition(x, LINE_Y);
    line->SetBackground(true); // readable over every game
    return line;
}

// Shifting by 20 bits divides by 1,048,576 and rounds down, so 5,000,000 bytes give "4".
std::string InMebibytes(uint64_t bytes)
{
    return std::to_string(bytes >> 20);
}

} // namespace

Ref<DebugConsole> DebugConsole::Init(const Ref<Container>& container)
{
    if (const Ref<Store> store = OpenStore(); store && store->Has(DEBUG_KEY))
        ErrorLog::SetEnabled(Numbers::Integer(store->Get(DEBUG_KEY).ToText()) > 0);
    return Make<DebugConsole>(container);
}

DebugConsole::DebugConsole(const Ref<Container>& container)
    : t_text(NewLine({.font = "_sans", .size = 12, .colour = 0x00AA00}, INPUT_X))
    , fps_text(NewLine({.size = 12}, Data::default_width + Data::border_x - STATUS_FROM_RIGHT))
    , cont(container)
    , start_time(Clock::Milliseconds())
{
    instance = this;
    state = STAT_WAITING;
    t_text->SetInput(true);
    t_text->SetBorder(true);

    const Ref<Application> application = Application::Current();
    application->GetStage()->Pointer().press.Add(this, &DebugConsole::MouseEv);
    application->on_frame.Add(this, &DebugConsole::FrameEv);
    Runtime::Input::on_key_press.Add(this, &DebugConsole::KeyboardEv);
}

DebugConsole::~DebugConsole()
{
    // If a newer console has taken over `instance`, the state belongs to that one and must stay.
    if (!instance)
        state = STAT_INACTIVE;
}

void DebugConsole::KeepDebugMode(bool enabled)
{
    // Set before the store is opened, so the mode applies to this run even if there is no store.
    ErrorLog::SetEnabled(enabled);
    if (const Ref<Store> store = OpenStore()) {
        store->Set(DEBUG_KEY, enabled ? "1" : "0");
        Guarded([&] { store->Flush(); });
    }
}

void DebugConsole::MouseEv(PointerEvent& event)
{
    if (state != STAT_WAITING || MakerSettings::console_digest.empty()) // no code could match
        return;
    // There is no lower limit, so presses at negative positions count too. A press elsewhere sets
    // the count back to zero.
    const bool in_corner = event.position.x <= CORNER_SHARE * Data::default_width &&
                           event.position.y <= CORNER_SHARE * Data::default_height;
    click_count = in_corner ? click_count + 1 : 0;
    if (click_count == CORNER_PRESSES)
        Open();
}

void DebugConsole::Open()
{
    state = STAT_CODE_INPUT;
    t_text->SetText("");
    cont.Lock()->Add(fps_text);
    cont.Lock()->Add(t_text);
    Application::Current()->GetStage()->SetFocus(t_text);
    // The timer isn't cancelled when the code is accepted; TryHide checks the state and leaves an
    // active console open.
    Timers::After(TIME_FOR_CODE, &TryHide);
}

void DebugConsole::TryHide()
{
    if (state == STAT_CODE_INPUT)
        Hide();
}

void DebugConsole::Hide()
{
    if (!IsOpen())
        return;
    state = STAT_WAITING;
    // The destructor resets the state, so an open console implies a living instance, and Lock
    // needs no null check.
    const Ref<DebugConsole> console = instance.Lock();
    console->t_text->RemoveFromParent();
    console->fps_text->RemoveFromParent();
    // Leaves the store alone, so a mode saved by KeepDebugMode returns in the next run.
    ErrorLog::SetEnabled(false);
}

void DebugConsole::KeyboardEv(KeyEvent& event)
{
    if (event.code != Key::ENTER || Application::Current()->GetStage()->Focus() != t_text)
        return;
    event.PreventDefault();
    const std::string line = t_text->Text();
    if (state == STAT_CODE_INPUT)
        CheckCode(line);
    else if (state == STAT_ACTIVE)
        DebugCommands::Run(line);
    t_text->SetText("");
}

void DebugConsole::CheckCode(const std::string& code)
{
    // The settings hold the digest of a digest, so the entered code must be hashed twice before
    // the comparison.
    if (Md5(Md5(code)) != MakerSettings::console_digest)
        return Hide();
    state = STAT_ACTIVE;
    // Must precede the message, which reaches the screen only in debug mode.
    ErrorLog::SetEnabled(true);
    ErrorLog::Trace("DebugConsole activated, type \"show commands\" to show available commands. v" +
                        Numbers::ToText(Config::version) + "." + Numbers::ToText(Config::minor_version),
                    ErrorLog::ALWAYS);
}

void DebugConsole::FrameEv(double /*dt*/)
{
    if (!IsOpen())
        return;
    frames++;
    const double seconds = (Clock::Milliseconds() - start_time) / 1000;
    if (seconds <= 1)
        return;
    // 61 frames in 1.02 seconds are about 59.804 per second; times 10, rounded down and divided by
    // 10, that shows as 59.8.
    std::string status = "Scene title: " + FieldText(Data::current_scene_title) +
                         ", FPS: " + Numbers::ToText(std::floor(frames / seconds * 10) / 10) +
                         " mem free: " + InMebibytes(Device::MemoryFree());
    if (Config::print_memory_usage)
        status += ", mem used: " + InMebibytes(Device::MemoryUsed());
    fps_text->SetText(status);
    start_time = Clock::Milliseconds();
    frames = 0;
}

} // namespace Velm
