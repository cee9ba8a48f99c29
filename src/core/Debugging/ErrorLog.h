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

/// The application's log. It keeps the last 128 lines, shows some of them on the screen in debug mode, and
/// sends them all to the maker with the first crash of a run.
class ErrorLog
{
public:
    enum Level
    {
        BREADCRUMB = -1, // only the last one is kept, for a crash report
        LINE = 0,
        INFORMATION = 1,
        SCREEN = 2, // this level and higher ones also appear on the screen
        WARNING = 3,
        ALWAYS = 0x7FFFFFFF
    };

    /// Adds the log's text fields to the container and empties the log.
    static void Init(const Runtime::Ref<Runtime::Container>& container);

    static void Trace(const std::string& message, int level = LINE);
    static void Report(const std::string& message); // logs an error
    /// Sends the whole log with the message as its newest line. After that the log is closed for the run.
    static void Fatal(const std::string& message, const std::string& app_title);

    /// Turns debug mode on or off. In debug mode the log's last line is on the screen, and a tap on the start
    /// of that line shows the whole log.
    static void SetEnabled(bool value);
    static void PrintAllLog(); // shows the whole log on the screen
    static void FlushLog();    // empties the log

    static std::string GetAllLog(const std::string& separator = DEFAULT_MESSAGE_SPACER); // oldest first
    static void AppendLog(const std::string& line); // adds the line unchanged

    static constexpr const char* DEFAULT_MESSAGE_SPACER = "\n\n";

    static inline bool enabled = false;
    static inline bool fatal_error = false;                           // the log is closed
    static inline std::string last_message;                           // the last breadcrumb
    static inline Runtime::Weak<Runtime::TextField> error_cont;       // shows the whole log
    static inline Runtime::Weak<Runtime::TextField> error_cont_small; // shows the last line

    /// Redirects the runtime's messages, and errors thrown by its listeners, to this log.
    static void HearRuntime();
};

} // namespace Velm
