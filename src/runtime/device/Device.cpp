/*
 * Answers questions about the Linux system from `/proc`, the environment and SDL, and hands links
 * to the desktop. `OpenAddress` first filters by scheme, then either logs the address or starts
 * `xdg-open` through `Launch`, which doesn't wait for the program to end.
 */
#include "runtime/device/Device.h"

#include "runtime/base/Error.h"
#include "runtime/base/Numbers.h"
#include "runtime/base/Text.h"
#include "runtime/loop/Clock.h"

#include <SDL.h>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <malloc.h>
#include <spawn.h>
#include <sys/utsname.h>
#include <sys/wait.h>
#include <unistd.h>

namespace Runtime::Device
{

namespace
{

bool only_logs_addresses = false;

/// Returns the value from a "Name: value" or NAME="value" line of a file, or "" if there is no such line.
std::string ValueIn(const char* file, std::string_view name)
{
    // The match is by prefix, so `name` must include the separator. The first match wins, and a
    // file that can't be opened gives "".
    std::ifstream lines(file);
    for (std::string line; std::getline(lines, line);)
        if (line.starts_with(name))
            return Text::Replace(std::string(Text::Trim(line.substr(name.size()))), "\"", "");
    return "";
}

// For files that state sizes in kilobytes: "VmRSS: 5120 kB" becomes 5120 * 1024 = 5242880. A
// missing line counts as 0.
uint64_t BytesIn(const char* file, std::string_view name)
{
    constexpr uint64_t KILOBYTE = 1024;
    return uint64_t(Numbers::Or(Numbers::LeadingInteger(ValueIn(file, name)), 0)) * KILOBYTE;
}

bool IsAllowed(const std::string& address)
{
    const std::string lower = Text::Lower(address);
    for (const char* scheme : {"http://", "https://", "market://", "amzn://", "itms-apps://"})
        if (lower.starts_with(scheme))
            return true;
    return false;
}

void Launch(const char* program, const std::string& argument)
{
    static std::vector<pid_t> launched;
    // Collects programs that have ended since the last call, so they don't remain as zombies.
    // `waitpid` returns 0 only for those still running.
    std::erase_if(launched, [](pid_t pid) { return waitpid(pid, nullptr, WNOHANG) != 0; });
    // The argument array needs writable strings, hence the copies.
    std::string name = program, copy = argument;
    char* const arguments[] = {name.data(), copy.data(), nullptr};
    pid_t pid = 0;
    if (const int error = posix_spawnp(&pid, program, nullptr, nullptr, arguments, environ))
        throw Error(std::string("cannot start ") + program + ": " + std::strerror(error), error);
    launched.push_back(pid);
}

} // namespace

std::string PlatformCode()
{
    return "and";
}

std::string Language()
{
    // In order of precedence. The first variable that isn't empty decides, even if it only leads
    // to "en".
    for (const char* name : {"LC_ALL", "LC_MESSAGES", "LANG"}) {
        const char* value = std::getenv(name);
        if (!value || !*value)
            continue;
        // "de_AT.UTF-8" becomes "de_at_utf-8" in effect, of which "de" is kept; "C.UTF-8" leaves
        // "c", which is too short.
        const std::string language = Text::Lower(Text::Split(Text::Replace(value, ".", "_"), "_").front());
        return language.size() == 2 ? language : "en"; // "C" and "POSIX"
    }
    return "en";
}

std::string SystemVersion()
{
    const std::string name = ValueIn("/etc/os-release", "PRETTY_NAME=");
    return name.empty() ? "Linux" : name;
}

std::string Model()
{
    utsname system{};
    uname(&system);
    return system.machine;
}

uint64_t MemoryUsed()
{
    return BytesIn("/proc/self/status", "VmRSS:");
}

uint64_t MemoryFree()
{
    return mallinfo2().fordblks;
}

double DotsPerInch()
{
    constexpr float USUAL = 96;
    float dots = 0;
    // Asks for the horizontal density of the first display.
    return SDL_GetDisplayDPI(0, nullptr, &dots, nullptr) == 0 && dots > 0 ? dots : USUAL;
}

std::string ProgramFolder()
{
    return std::filesystem::read_symlink("/proc/self/exe").parent_path();
}

void KeepAwake(bool awake)
{
    if (awake)
        SDL_DisableScreenSaver();
    else
        SDL_EnableScreenSaver();
}

void OnlyLogAddresses()
{
    only_logs_addresses = true;
}

bool OpenAddress(const std::string& address)
{
    if (!IsAllowed(address)) {
        Log("ignores a link that leads neither to the web nor to a store: " + address);
        return false;
    }
    // Reports success although nothing opens, so callers go on as they would after a real launch.
    if (only_logs_addresses || Clock::IsSimulated()) {
        Log("opens " + address);
        return true;
    }
    return Guarded([&] { Launch("xdg-open", Text::EncodeAddress(address)); });
}

} // namespace Runtime::Device
