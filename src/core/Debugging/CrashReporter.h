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

/// Turns an error caught anywhere into the run's one crash report, with the title of the branch in play.
class CrashReporter
{
public:
    static void Init(const std::string& default_title = "-"); // names reports while no branch is current

    static void Report(const Runtime::Error& error, const Kivoro::AppData* app = nullptr);
    static void Report(const std::exception& error);

    /// Runs a step and reports the error that ends it. False when there was one.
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

    /// Shows crashes to testers in the maker's office; none unless somebody sets it.
    static inline Runtime::Weak<CrashReporterDialog> crash_dialog;
    static inline std::string default_app_title = "-";
};

} // namespace Velm
