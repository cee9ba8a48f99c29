#pragma once

#include "core/Input/InputPoint.h"

#include "runtime/display/Clip.h"

namespace Velm
{

class DebugConsole;
class DynamicMask;
class GlobalMessage;

/// The root of a program's display list. It starts the services that every program needs (log, settings,
/// saved data, input) and runs the one frame loop. A subclass decides which windows are shown.
class Document : public Runtime::Clip
{
public:
    const Runtime::Ref<DynamicMask> dynamic_mask;
    const Runtime::Ref<GlobalMessage> global_message;

protected:
    /// The art must hold the two children above.
    explicit Document(const Runtime::Symbol& art);
    ~Document() override;

    // The steps of a frame in the foreground, in the order in which they run.
    virtual void UpdateWindows(double dt) = 0; // and offer them the new touches
    virtual void UpdateManagers(double /*dt*/) {}
    virtual void UpdateState(double /*dt*/) {}
    /// Runs once a second in the background, in place of those steps.
    virtual void Sleep(double /*dt*/) {}

    virtual void ActivateWindows() = 0;
    virtual void DeactivateWindows() = 0;
    virtual void ResizeWindows() = 0; // the size of the visible area has changed
    /// Returns what the program was doing, for a crash report.
    virtual std::string DescribeState() const = 0;

    /// Runs `step` and reports any error that it throws as a crash. Returns false in that case.
    bool Guard(const std::function<void()>& step);

private:
    void StartServices();
    void Update(double dt);
    void ReportFailure(const Runtime::Error& error);
    void OnActivate();
    void OnDeactivate();
    void Measure();
    void FollowSize();
    void OnExit();

    bool in_background = false;
    Runtime::Point placed_border; // the borders by which the windows were last placed
    std::string last_failure;     // the message of the last error
    Runtime::Ref<DebugConsole> console;
};

} // namespace Velm
