/*
 * Runs a script against an application, in one session for each stretch between restarts.
 * Program::Run reads and checks the whole script and prepares the settings, then Runner takes the
 * steps apart. Each stretch before a restart runs in a forked process, and the last one runs in
 * the program's own. RunSession does the work in both cases and turns errors into an exit code.
 */
#include "drive/Program.h"

#include "TemporaryFolder.h"
#include "drive/Session.h"

#include "runtime/base/Error.h"
#include "runtime/files/Files.h"
#include "runtime/loop/Clock.h"
#include "runtime/loop/ExitSignals.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <optional>
#include <span>
#include <sys/wait.h>
#include <unistd.h>

namespace Drive
{

using namespace Runtime;

namespace
{

constexpr const char* DRAW_ALL = "--draw-all";

int Fail(const std::exception& error)
{
    std::fprintf(stderr, "drive: %s\n", error.what());
    return 1;
}

void PrintUsage(const Program& program)
{
    std::fprintf(stderr, "%s\nA script has one command a line; # begins a comment.\n\n",
                 program.usage.c_str());
    for (const Command& command : program.commands)
        std::fprintf(stderr, "    %-32s%s\n", (command.name + " " + command.example).c_str(),
                     command.help.c_str());
}

/// Runs the parts of a script between its restarts.
struct Runner
{
    int RunScript(std::span<const Step> steps);
    int RunInNewProcess(std::span<const Step> steps);
    int RunSession(std::span<const Step> steps);

    const Program& program;
    const Velm::CommandLine& line;
    ApplicationSettings settings;
    double date = 0; // at which the last session ended, in milliseconds since 1970; 0 before the first
};

int Runner::RunScript(std::span<const Step> steps)
{
    // A command without a function marks a restart. For the steps A, restart, B, a child runs A,
    // and the recursive call runs B here, but only if A succeeded.
    const auto restart = std::ranges::find_if(steps, [](const Step& step) { return !step.command.run; });
    if (restart == steps.end())
        return RunSession(steps);
    return RunInNewProcess({steps.begin(), restart}) == 0 ? RunScript({restart + 1, steps.end()}) : 1;
}

/// Runs the steps before a restart in their own process, so that only the files and the date survive.
int Runner::RunInNewProcess(std::span<const Step> steps)
{
    int ends[2] = {};
    // If the pipe can't be made, process is -1, just as after a failed fork, and one check below
    // covers both.
    const pid_t process = pipe(ends) == 0 ? fork() : -1;
    if (process == 0) {
        // The child must end here, or it would return and run the later steps as well. std::exit
        // doesn't unwind the stack, so the lock and the temporary folder in Program::Run are not
        // destroyed in the child; they still belong to the parent.
        const int exit_code = RunSession(steps);
        std::exit(write(ends[1], &date, sizeof(date)) == sizeof(date) ? exit_code : 1);
    }
    int status = 0;
    if (process < 0 || waitpid(process, &status, 0) < 0)
        throw Error("no process for the hub");
    // The read comes only after a status of 0, which means that the child has written the whole
    // date. The parent still holds the writing end, so reading an empty pipe would block forever.
    const bool succeeded = status == 0 && read(ends[0], &date, sizeof(date)) == sizeof(date);
    close(ends[0]);
    close(ends[1]);
    return succeeded ? 0 : 1;
}

int Runner::RunSession(std::span<const Step> steps)
{
    const auto out = line.options.find("--out");
    std::optional<Session> session;
    int exit_code = 0;
    try {
        if (program.prepare)
            program.prepare(line, settings);
        session.emplace(settings, out == line.options.end() ? "." : out->second);
        session->draws_all = line.options.contains(DRAW_ALL);
        // A session after a restart goes on at the date where the last one ended. This comes
        // before start, so that whatever goes onto the stage begins with that date.
        if (date != 0)
            Clock::Simulate(date);
        program.start(*session->application);
        // Cuts the steps that it runs off the front, so the loop below doesn't repeat them. It
        // stops at the first command that doesn't set up; a later one that does runs in its normal
        // turn.
        for (; !steps.empty() && steps.front().command.sets_up; steps = steps.subspan(1))
            steps.front().Run(*session);
        session->Beat();
        for (const Step& step : steps)
            step.Run(*session);
        session->application->Exit();
        date = Clock::UnixMilliseconds();
    } catch (const std::exception& error) {
        exit_code = Fail(error);
    }
    // Runs after a failure too, and while the session still exists.
    if (program.finish)
        program.finish();
    // The session is declared outside the try block, so a failed script still prints its figures.
    // There are none if the session could not be made.
    if (session) {
        session->figures.Print(session->draws_all);
        std::printf("memory  %.0f MB peak\n", Memory::Now().peak);
    }
    return exit_code;
}

} // namespace

int Program::Run(int argc, char** argv) const
{
    ExitSignals::Hear();
    setenv("LC_ALL", "C.UTF-8", 1); // the same screenshots in every locale
    try {
        const Velm::CommandLine line(argc, argv, options, {DRAW_ALL});
        if (line.arguments.size() != 1) {
            PrintUsage(*this);
            return 1;
        }
        // The script is read before any folder is made, so a mistake in it ends the program early.
        const std::vector<Step> steps = ReadScript(Files::ReadText(line.arguments[0]), commands);

        // Declared outside the condition so that the folder lasts until all sessions are over. The
        // lock is made later and therefore released before the folder goes.
        std::optional<TemporaryFolder> fresh_home;
        ApplicationSettings settings = Velm::HubSettings(line);
        if (!line.options.contains("--home"))
            settings.storage_folder = fresh_home.emplace().path;
        const Velm::StorageLock lock(settings.storage_folder);
        settings.offscreen = settings.simulated_clock = settings.silent = true;
        return Runner{*this, line, settings}.RunScript(steps);
    } catch (const std::exception& error) {
        return Fail(error);
    }
}

} // namespace Drive
