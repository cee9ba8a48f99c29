#pragma once

#include <functional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <typeinfo>

namespace Runtime
{

/// The exception that the runtime throws. It holds a message, an optional error number and the call stack at
/// the time it was created.
class Error : public std::runtime_error
{
public:
    explicit Error(const std::string& message, int id = 0);
    explicit Error(const std::string& name, const std::string& message, int id = 0);

    std::string Message() const { return what(); }
    const std::string& Name() const { return name; }
    int Id() const { return id; }

    /// Returns the call stack as text, one call per line, innermost first.
    std::string Stack() const;

private:
    std::string name = "Error";
    int id = 0;
    void* frames[24] = {};
    int frame_count = 0;
};

[[noreturn]] void ThrowNone(const std::type_info& type);

/// The hook is called when a listener, a callback or a step of the frame throws. There is one for the whole
/// program; until it is set, errors go to the log.
using ErrorHook = std::function<void(const Error&)>;
void SetErrorHook(ErrorHook hook);
void ReportError(const Error& error) noexcept;
void ReportException(const std::exception& error) noexcept;

/// Runs `step`, catches any standard exception and passes it to the error hook, so that the program goes on.
/// Returns true if the step finished without throwing.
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

/// `Log` writes one line of diagnostic output: to the hook if one is set, otherwise to standard error.
using LogHook = std::function<void(std::string_view line)>;
void SetLogHook(LogHook hook);
void Log(std::string_view line) noexcept;
/// The listener also receives every line, whether or not a hook is set. There is one for the whole program.
void SetLogListener(LogHook listener);

} // namespace Runtime
