/*
 * Runs one room of the showroom, in a window or under a script, depending on whether --room is
 * among the arguments. In a window, lines typed in the terminal are polled on each frame and
 * handed to the visit; under a script, the tell command hands it a line of the same kind. Both
 * ways check the room's name, make the Visit from the settings and then start it on an
 * Application.
 */
#include "TemporaryFolder.h"
#include "drive/HubCommands.h"
#include "drive/Program.h"
#include "drive/Session.h"
#include "showroom/Visit.h"

#include "runtime/base/Text.h"

#include <cstdio>
#include <poll.h>
#include <unistd.h>

using namespace Runtime;
using Showroom::Visit;

namespace
{

constexpr const char* USAGE = "build/showroom ROOM [--size WxH] [--home DIR]\n"
                              "./drive SCRIPT --room ROOM [--out DIR] [--size WxH] [--home DIR]\n";

/// Hands the lines that are typed in the terminal to the room.
class Terminal : public Object
{
public:
    explicit Terminal(const Ref<Visit>& visit)
        : visit(visit)
    {
    }

    // A zero timeout keeps poll from waiting, so the frame goes on when nothing is typed. Half a
    // line stays in the field until a later frame brings its newline, and the return limits a
    // frame to one command. At the end of input read gives 0, which ends the loop.
    void Update(double)
    {
        pollfd input{STDIN_FILENO, POLLIN, 0};
        char letter = 0;
        while (poll(&input, 1, 0) > 0 && read(STDIN_FILENO, &letter, 1) == 1) {
            if (letter == '\n')
                return Tell(std::exchange(line, ""));
            line += letter;
        }
    }

private:
    void Tell(const std::string& command)
    {
        // An Error from a command is only logged, so a mistyped line does not end the run.
        try {
            visit->Tell(command);
        } catch (const Error& error) {
            Log("showroom: " + error.Message());
        }
    }

    const Ref<Visit> visit;
    std::string line;
};

int RunInWindow(int argc, char** argv)
{
    const Velm::CommandLine line(argc, argv, {"--home", "--size"});
    if (line.arguments.size() != 1)
        std::fputs(USAGE, stderr);
    Visit::CheckRoom(line.arguments.size() == 1 ? line.arguments[0] : "");

    // Declared before the lock, the visit and the application, so it is destroyed after them.
    const TemporaryFolder fresh_home;
    ApplicationSettings settings = Velm::HubSettings(line);
    if (!line.options.contains("--home"))
        settings.storage_folder = fresh_home.path;
    const Velm::StorageLock lock(settings.storage_folder);
    const auto visit = Make<Visit>(line.arguments[0], settings);
    const auto application = Make<Application>(settings);
    const auto terminal = Make<Terminal>(visit);
    application->on_frame.Add(terminal.Get(), &Terminal::Update);
    visit->Start(*application);
    application->Run();
    return 0;
}

int RunScript(int argc, char** argv)
{
    // The callbacks share this by reference: prepare has to fill it before start or a tell uses
    // it, and finish lets go of it.
    Ref<Visit> visit;
    Drive::Program program;
    program.usage = USAGE;
    program.options.push_back("--room");
    program.prepare = [&](const Velm::CommandLine& line, ApplicationSettings& settings) {
        Visit::CheckRoom(line.options.at("--room"));
        visit = Make<Visit>(line.options.at("--room"), settings);
    };
    program.start = [&](Application& application) { visit->Start(application); };
    program.finish = [&] { visit = nullptr; };

    const auto tell = [&](Drive::Session& session, const Drive::Arguments& words) {
        session.ForgetLog();
        visit->Tell(Text::Join(words, " "));
    };
    program.commands.push_back({"tell", "tTTTTTTT", "server fails promo.xml",
                                "a command for the server or the room", tell, /*sets_up=*/true});
    for (const Drive::Command& command : Drive::HubCommands())
        program.commands.push_back(command);
    return program.Run(argc, argv);
}

} // namespace

int main(int argc, char** argv)
{
    try {
        // Only an argument that is exactly "--room" selects the script; "--room=name" would not.
        const bool has_script = std::count(argv, argv + argc, std::string("--room")) > 0;
        return has_script ? RunScript(argc, argv) : RunInWindow(argc, argv);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "showroom: %s\n", error.what());
        return 1;
    }
}
