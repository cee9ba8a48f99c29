/*
 * Turns the program's arguments into settings, secures the storage folder and creates the hub.
 * CommandLine sorts the arguments, HubSettings reads the folder and window size from them, and
 * StorageLock holds the folder for as long as the object lives. Unusable arguments and a folder
 * that is already taken are reported by throwing an Error.
 */
#include "hub/Start.h"

#include "core/Debugging/ErrorLog.h"

#include "runtime/base/Numbers.h"
#include "runtime/base/Text.h"
#include "runtime/device/Device.h"
#include "runtime/display/Clip.h"
#include "runtime/display/Stage.h"
#include "runtime/files/Files.h"

#include <cerrno>
#include <cstdlib>
#include <fcntl.h>
#include <filesystem>
#include <sys/file.h>
#include <unistd.h>

namespace Velm
{

using Runtime::Error;
namespace Numbers = Runtime::Numbers;
namespace Text = Runtime::Text;

namespace
{

constexpr int SMALLEST_SIDE = 64;
constexpr int LARGEST_SIDE = 8192;

/// The user's own folder for a program's data.
std::string DataFolder()
{
    const char* data = std::getenv("XDG_DATA_HOME");
    const char* home = std::getenv("HOME");
    // A relative or empty path is passed over in favour of HOME.
    if (data && *data == '/')
        return Runtime::Files::Join(data, "quibbo");
    if (home && *home)
        return Runtime::Files::Join(home, ".local/share/quibbo");
    throw Error("there is no home folder to keep files in; name one with --home");
}

int ReadSide(const std::string& text)
{
    const double side = text.empty() ? Numbers::NONE : Numbers::WholeReal(text);
    // Numbers::NONE is NaN, which fails both comparisons, so the negated form rejects it. Testing
    // for too small or too large instead would let it through.
    if (!(side >= SMALLEST_SIDE && side <= LARGEST_SIDE))
        throw Error("--size needs a width and a height in pixels, as 1366x768");
    return int(side);
}

} // namespace

// Given "--size 800x600 notes", the option gets "800x600" and "notes" becomes an argument. The
// word after an option is its value even if it starts with "--", and a repeated option keeps its
// last value. A flag is stored with an empty text, so test for its presence and not its value.
CommandLine::CommandLine(int argc, char** argv, const std::vector<std::string>& known_options,
                         const std::vector<std::string>& known_flags)
{
    for (int i = 1; i < argc; i++) {
        const std::string argument = argv[i];
        if (!argument.starts_with("--")) {
            arguments.push_back(argument);
            continue;
        }
        if (std::ranges::find(known_flags, argument) != known_flags.end()) {
            options[argument] = "";
            continue;
        }
        if (std::find(known_options.begin(), known_options.end(), argument) == known_options.end())
            throw Error("there is no option " + argument +
                        "; these take a value: " + Text::Join(known_options, ", "));
        if (++i == argc)
            throw Error(argument + " needs a value");
        options[argument] = argv[i];
    }
}

Runtime::ApplicationSettings HubSettings(const CommandLine& line)
{
    Runtime::ApplicationSettings settings;
    settings.title = "Quibbo";
    settings.application_folder = Runtime::Files::Join(Runtime::Device::ProgramFolder(), "app");
    const auto home = line.options.find("--home");
    // DataFolder is called only without --home, so that option also works where no home folder is
    // set. A relative folder is resolved now and no longer depends on the working directory.
    settings.storage_folder =
        home == line.options.end() ? DataFolder() : std::filesystem::absolute(home->second).string();
    const auto size = line.options.find("--size");
    settings.maximized = size == line.options.end();
    if (!settings.maximized) {
        const std::vector<std::string> sides = Text::Split(size->second, "x");
        settings.width = ReadSide(sides[0]);
        // Both "800" and "800x600x2" lead to an empty text here, which ReadSide refuses.
        settings.height = ReadSide(sides.size() == 2 ? sides[1] : "");
    }
    return settings;
}

StorageLock::StorageLock(const std::string& folder)
{
    std::error_code ignored; // a hub that can't write starts all the same
    std::filesystem::create_directories(folder, ignored);
    // Reading rights are enough for a lock. O_CLOEXEC keeps programs started from this one from
    // inheriting the descriptor, and with it the lock.
    number = ::open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    // LOCK_NB makes the call fail instead of waiting. EWOULDBLOCK means that another holder has
    // the lock; after any other failure, such as a folder that couldn't be opened, the hub runs
    // without one.
    if (::flock(number, LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK)
        return;
    ::close(number);
    throw Error("another hub is already open, with its files in " + folder);
}

// Closing the descriptor releases the lock, so the object must outlive all saving.
StorageLock::~StorageLock()
{
    ::close(number);
}

void StartHub(Runtime::Application& application)
{
    ErrorLog::HearRuntime();
    // The class is found by its name, so this code doesn't depend on its header.
    application.GetStage()->Add(Runtime::Symbol::Named("Velm.Quibbo.Quibbo").New());
}

} // namespace Velm
