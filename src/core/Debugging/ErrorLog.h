#pragma once

#include "runtime/base/Ref.h"

#include <string>
#include <vector>

namespace Runtime
{
class Container;
class TextField;
} // namespace Runtime

namespace Velm
{

/// The log that everything writes to. It keeps the last 128 lines, shows some of them on the screen while
/// debug mode is on, and once a run sends them all to the maker with a crash.
class ErrorLog
{
public:
    enum Level
    {
        BREADCRUMB = -1, // only the last one is kept, for a crash report
        LINE = 0,
        INFORMATION = 1,
        SCREEN = 2, // from here on it is also shown on the screen
        WARNING = 3,
        ALWAYS = 0x7FFFFFFF
    };

    /// Puts the log's texts on a container and begins with an empty log.
    static void Init(const Runtime::Ref<Runtime::Container>& container);

    static void Trace(const std::string& message, int level = LINE);
    static void Report(const std::string& message); // an error
    /// Sends the whole log with the message as its newest line. After that the log is closed for the run.
    static void Fatal(const std::string& message, const std::string& app_title);

    /// Debug mode: shows the log's last line on the screen. A tap on its beginning shows all of it.
    static void SetEnabled(bool value);
    static void PrintAllLog(); // on the screen
    static void FlushLog();    // empties it

    static std::string GetAllLog(const std::string& separator = DEFAULT_MESSAGE_SPACER); // oldest first
    static void AppendLog(const std::string& line);                                      // as it stands

    static constexpr const char* DEFAULT_MESSAGE_SPACER = "\n\n";

    static inline bool enabled = false;
    static inline bool fatal_error = false;                           // the log is closed
    static inline std::string last_message;                           // the last breadcrumb
    static inline Runtime::Weak<Runtime::TextField> error_cont;       // all of the log
    static inline Runtime::Weak<Runtime::TextField> error_cont_small; // its last line

    /// What the runtime writes and the errors that end its listeners come to this log from now on.
    static void HearRuntime();
};

} // namespace Velm
