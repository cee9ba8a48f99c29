/*
 * Captures the call stack when an error is created, and carries errors and log lines to
 * replaceable hooks. An exception reaches `ReportError`, which calls the error hook or, without
 * one, writes the error and its stack with `Log`. The hooks are globals of the whole program, and
 * setting one replaces the previous one.
 */
#include "runtime/base/Error.h"

#include <cstdio>
#include <cstdlib>
#include <cxxabi.h>
#include <execinfo.h>

namespace Runtime
{

namespace
{

ErrorHook error_hook;
LogHook log_hook;
LogHook log_listener;

std::string Readable(const std::string& symbol)
{
    // "program(_ZN3Foo3BarEv+0x12) [0x...]"
    const size_t start = symbol.find('(');
    const size_t end = symbol.find('+', start);
    // Without a "(", both searches give `npos`. An entry such as "program(+0x12)" has an empty
    // name. Both are returned unchanged.
    if (start == std::string::npos || end == std::string::npos || end == start + 1)
        return symbol;
    const std::string mangled = symbol.substr(start + 1, end - start - 1);
    int status = 0;
    char* name = abi::__cxa_demangle(mangled.c_str(), nullptr, nullptr, &status);
    std::string readable = status == 0 ? name : mangled;
    std::free(name);
    return readable;
}

} // namespace

Error::Error(const std::string& message, int id)
    : Error("Error", message, id)
{
}

// `frames` is declared before `frame_count`, so it is zeroed before `backtrace` fills it. In the
// opposite order the zeroing would erase the stack.
Error::Error(const std::string& name, const std::string& message, int id)
    : std::runtime_error(message)
    , name(name)
    , id(id)
    , frame_count(backtrace(frames, int(std::size(frames))))
{
}

std::string Error::Stack() const
{
    char** symbols = backtrace_symbols(frames, frame_count);
    std::string stack;
    // Frame 0 is the constructor that called `backtrace`, so it is left out. If `symbols` is null,
    // the result is empty.
    for (int i = 1; symbols && i < frame_count; i++)
        stack += Readable(symbols[i]) + "\n";
    std::free(symbols);
    return stack;
}

void ThrowNone(const std::type_info& type)
{
    int status = 0;
    char* name = abi::__cxa_demangle(type.name(), nullptr, nullptr, &status);
    const std::string message =
        std::string("no object where a ") + (status == 0 ? name : type.name()) + " is needed";
    std::free(name);
    throw Error("TypeError", message, 1009);
}

void SetErrorHook(ErrorHook hook)
{
    error_hook = std::move(hook);
}

void ReportError(const Error& error) noexcept
{
    try {
        if (error_hook)
            error_hook(error);
        else
            Log(error.Name() + ": " + error.Message() + "\n" + error.Stack());
    } catch (const std::exception& failure) {
        Log(failure.what());
    }
}

void ReportException(const std::exception& error) noexcept
{
    try {
        // The stack in this `Error` is that of the report, not of the original throw. Copying the
        // message can itself run out of memory, hence the `try`.
        ReportError(Error(error.what()));
    } catch (const std::exception&) {
        Log("an error could not be reported: out of memory");
    }
}

void SetLogHook(LogHook hook)
{
    log_hook = std::move(hook);
}

void SetLogListener(LogHook listener)
{
    log_listener = std::move(listener);
}

void Log(std::string_view line) noexcept
{
    try {
        if (log_listener)
            log_listener(line);
        if (log_hook) {
            log_hook(line);
            return;
        }
    } catch (const std::exception&) {
        // The line still goes to the standard error stream.
    }
    // A `string_view` need not end in a zero byte, so the length is passed explicitly.
    std::fprintf(stderr, "%.*s\n", int(line.size()), line.data());
}

} // namespace Runtime
