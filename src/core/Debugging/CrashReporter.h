#pragma once

#include "runtime/base/Error.h"
#include "runtime/base/Ref.h"

#include <string>

namespace Velm
{

class CrashReporterDialog;

namespace Kivoro
{
class AppData;
}

/// Reports a caught error as a crash, with the title of the current branch. Only one report is sent per run.
class CrashReporter
{
public:
    /// The title for reports when no branch is current.
    static void Init(const std::string& default_title = "-");

    static void Report(const Runtime::Error& error, const Kivoro::AppData* app = nullptr);
    static void Report(const std::exception& error);

    /// Runs `step` and reports any error that it throws. Returns false in that case.
    template <class Step>
    static bool Guard(Step&& step)
    {
        try {
            step();
            return true;
        } catch (const Runtime::Error& error) {
            Report(error);
        } catch (const std::exception& error) {
            Report(error);
        }
        return false;
    }

    /// Shows crashes to testers in the maker's office. Null by default.
    static inline Runtime::Weak<CrashReporterDialog> crash_dialog;
    static inline std::string default_app_title = "-";
};

} // namespace Velm
