#pragma once

#include <functional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <typeinfo>

namespace Runtime
{

/// What the runtime throws: a message, a number where one is told, and the stack as it stood at the throw.
class Error : public std::runtime_error
{
public:
    explicit Error(const std::string& message, int id = 0);
    explicit Error(const std::string& name, const std::string& message, int id = 0);

    std::string Message() const { return what(); }
    const std::string& Name() const { return name; }
    int Id() const { return id; }

    /// The calls that led here, one a line, innermost first.
    std::string Stack() const;

private:
    std::string name = "Error";
    int id = 0;
    void* frames[24] = {};
    int frame_count = 0;
};

[[noreturn]] void ThrowNone(const std::type_info& type);

/// Who is told when a listener, an answer or a frame step ends in an error. One hook for the whole program;
/// until one is set, errors go to the log.
using ErrorHook = std::function<void(const Error&)>;
void SetErrorHook(ErrorHook hook);
void ReportError(const Error& error) noexcept;
void ReportException(const std::exception& error) noexcept;

/// Runs a step under a guard of its own: an error ends the step and reaches the hook, the program goes on.
/// True when the step ran to its end.
template <class Step>
bool Guarded(Step&& step) noexcept
{
    try {
        step();
        return true;
    } catch (const Error& error) {
        ReportError(error);
    } catch (const std::exception& error) {
        ReportException(error);
    }
    return false;
}

/// One line to the diagnostic output. Until a hook takes the lines they go to the standard error stream.
using LogHook = std::function<void(std::string_view line)>;
void SetLogHook(LogHook hook);
void Log(std::string_view line) noexcept;
/// Hears every line as well, wherever the lines go. One listener for the whole program.
void SetLogListener(LogHook listener);

} // namespace Runtime
