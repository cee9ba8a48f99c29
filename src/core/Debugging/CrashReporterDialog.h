#pragma once

#include "runtime/display/Clip.h"
#include "runtime/display/TextField.h"

namespace Velm
{

class InputPoint;

/// A dialog that shows a crash to testers.
class CrashReporterDialog : public Runtime::Clip
{
public:
    explicit CrashReporterDialog(const Runtime::Symbol& art);

    void ShowCrashDialog(const std::string& crash_title, const std::string& message);
    bool CheckTouch(const Runtime::Ref<InputPoint>& point); // returns true if it hits the close button

    const Runtime::Ref<Runtime::Clip> btn_close;
    const Runtime::Ref<Runtime::TextField> title;
    const Runtime::Ref<Runtime::TextField> msg;
};

} // namespace Velm
