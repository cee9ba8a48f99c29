#include "hub/Document.h"

#include "core/Configuration/Config.h"
#include "core/Configuration/MakerSettings.h"
#include "core/Configuration/QuibboConfig.h"
#include "core/Debugging/CrashReporter.h"
#include "core/Debugging/DebugConsole.h"
#include "core/Debugging/ErrorLog.h"
#include "core/Debugging/Watermark.h"
#include "core/Input/Input.h"
#include "core/Input/MultitouchInput.h"
#include "core/Storage/Data.h"
#include "core/Storage/SavedData.h"
#include "core/UI/Button.h"
#include "core/UI/ButtonsController.h"
#include "core/UI/DynamicMask.h"
#include "core/UI/GlobalMessage.h"
#include "data/AppData/AppData.h"
#include "framework/CustomStatusBar/GuiStatusBar.h"
#include "framework/GamePlay/GamePlay.h"
#include "telemetry/ConfigLoader.h"

#include "runtime/display/Stage.h"
#include "runtime/loop/Application.h"
#include "runtime/screen/Screen.h"
#include "runtime/skeleton/SkeletonClock.h"

namespace Velm
{

using namespace Runtime;

namespace
{

constexpr double STALL = 0.1; // seconds; a longer frame is shortened so that figures don't jump
constexpr double STEP_AFTER_STALL = 0.03;

void CheckIfFirstLaunch()
{
    constexpr const char* KEY = "returning_user";
    QuibboConfig::first_time_user = SavedData::GetGlobalInt(KEY) != 1;
    if (!QuibboConfig::first_time_user)
        return;
    SavedData::SetGlobal(KEY, 1);
    SavedData::SaveLater();
}

} // namespace

Document::Document(const Symbol& art)
    : Clip(art)
    , dynamic_mask(RequiredChild<DynamicMask>("dynamic_mask"))
    , global_message(RequiredChild<GlobalMessage>("global_message"))
{
    StartServices();

    const Ref<Application> application = Application::Current();
    application->on_frame.Add(this, &Document::Update);
    application->on_activate.Add(this, &Document::OnActivate);
    application->on_deactivate.Add(this, &Document::OnDeactivate);
    application->on_resize.Add(this, &Document::Measure);
    application->on_exit.Add(this, &Document::OnExit);

    Button::sound_click = Sound::Named("SoundClick");
}

Document::~Document()
{
    Input::Destroy();
    MultitouchInput::Init(nullptr);
    ButtonsController::Init();
    Button::sound_click = nullptr;
    Data::current_app = nullptr;
}

void Document::StartServices()
{
    const Ref<Application> application = Application::Current();
    const Ref<Stage> stage = application->GetStage();
    Config::original_width = application->GetScreen().Width();
    Config::original_height = application->GetScreen().Height();
    CrashReporter::Init("Quibbo");
    ErrorLog::Init(this);
    MakerSettings::Load();
    SavedData::InitGlobal();
    CheckIfFirstLaunch();
    Data::Initialize();
    dynamic_mask->Resize();
    console = DebugConsole::Init(this);
    Input::Init(stage);
    MultitouchInput::Init(stage);
    Watermark::Init(stage);
}

// The frame

void Document::Update(double dt)
{
    Guard([&] {
        if (in_background)
            return Sleep(dt);
        MultitouchInput::Prepare();
        UpdateWindows(dt);

        global_message->Update(dt);
        ButtonsController::Update(dt);
        UpdateManagers(dt);
        Guard([&] { SkeletonClock::Advance(dt < STALL ? dt : STEP_AFTER_STALL); }); // it calls into scenes

        UpdateState(dt);
        FollowSize();

        ConfigLoader::Update(dt);
        Input::Update();
        MultitouchInput::Update();
    });
}

/// The visible area changes with the window, and with the branch that is open.
void Document::FollowSize()
{
    const Point border = {Data::border_x, Data::border_y};
    if (std::exchange(placed_border, border) == border)
        return;
    dynamic_mask->Resize();
    ResizeWindows();
}

bool Document::Guard(const std::function<void()>& step)
{
    try {
        step();
        return true;
    } catch (const Error& error) {
        ReportFailure(error);
    } catch (const std::exception& error) {
        ReportFailure(Error(error.what()));
    }
    return false;
}

void Document::ReportFailure(const Error& error)
{
    const bool is_new = std::exchange(last_failure, error.Message()) != error.Message();
    if (ErrorLog::fatal_error) { // the log is closed, but developers still see each new error
        if (is_new)
            ReportError(error);
        return;
    }
    const std::string where = DescribeState();
    ErrorLog::Trace(where);
    ErrorLog::Trace(where + "  " + error.Stack(), ErrorLog::INFORMATION);
    CrashReporter::Report(error);
}

// Application events

void Document::OnActivate()
{
    in_background = false;
    Audio::SetVolume(1);
    if (Config::custom_status_bar_enabled)
        Kivoro::GuiStatusBar::Activate();
    ActivateWindows();
    Measure();
}

void Document::OnDeactivate()
{
    in_background = true;
    Audio::SetVolume(0);
    if (Config::custom_status_bar_enabled)
        Guard(Kivoro::GuiStatusBar::Deactivate);
    Guard([&] { DeactivateWindows(); });
    SavedData::Save(); // the application may never come back
}

/// A program that ends leaves its scene as one that goes to the background does.
void Document::OnExit()
{
    if (!in_background)
        OnDeactivate();
}

/// A scene is laid out once, for the size that the window has at its start. Until the next scene, the picture
/// is only scaled to fit into the window.
void Document::Measure()
{
    if (!Kivoro::GamePlay::IsSceneOpen())
        Data::CalcSize();
    dynamic_mask->Resize();
}

} // namespace Velm
