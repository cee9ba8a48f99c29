// A hub that is closed from outside, in a process of its own.

#include "TemporaryFolder.h"

#include "runtime/device/Device.h"
#include "runtime/files/Store.h"
#include "runtime/web/VirtualDisplay.h"

#include <csignal>
#include <fcntl.h>
#include <gtest/gtest.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

using namespace Runtime;

namespace
{

constexpr int CLOSING_SIGNALS[] = {SIGTERM, SIGINT, SIGHUP}; // the last comes from a terminal that closes

/// A program of the project. Its log goes into a file.
class Process
{
public:
    // The spawn call wants writable, null-terminated words. They point into the arguments, so the
    // program's path has to be inserted before the pointers are collected; inserting later could
    // move the strings.
    Process(const std::string& program, std::vector<std::string> arguments, const std::string& log)
        : log(log)
    {
        arguments.insert(arguments.begin(), Device::ProgramFolder() + "/" + program);
        std::vector<char*> words;
        for (std::string& argument : arguments)
            words.push_back(argument.data());
        words.push_back(nullptr);
        posix_spawn_file_actions_t files;
        posix_spawn_file_actions_init(&files);
        // The child's error output opens the log and its standard output then becomes a duplicate
        // of it. The order matters, and sharing one opened file keeps the two from writing over
        // each other.
        posix_spawn_file_actions_addopen(&files, STDERR_FILENO, log.c_str(), O_WRONLY | O_CREAT | O_TRUNC,
                                         0600);
        posix_spawn_file_actions_adddup2(&files, STDERR_FILENO, STDOUT_FILENO);
        // Handing on environ lets variables that a test sets beforehand reach the program.
        if (posix_spawn(&id, words[0], &files, nullptr, words.data(), environ) != 0)
            throw Error(program + " did not start");
        posix_spawn_file_actions_destroy(&files);
    }
    ~Process()
    {
        // An id of 0 means that the process was never started or has already been waited for. One
        // that still runs is killed and then collected, so that a failed test leaves no program
        // behind.
        if (id > 0) {
            kill(id, SIGKILL);
            End();
        }
    }

    // Only for use before End: afterwards id is 0, and kill would address the test's own process
    // group.
    void Signal(int signal) const { kill(id, signal); }
    /// Returns the exit code, or minus the signal that has ended it.
    int End()
    {
        int status = 0;
        // Forgets the id while waiting, so the destructor neither signals nor waits a second time.
        waitpid(std::exchange(id, 0), &status, 0);
        // An exit with 1 gives 1, while an end by SIGKILL gives -9.
        return WIFEXITED(status) ? WEXITSTATUS(status) : -WTERMSIG(status);
    }
    std::string Log() const { return Files::ReadText(log); }

private:
    const std::string log;
    pid_t id = 0;
};

struct ClosedHub : testing::Test
{
    std::string PlayScript(const std::string& name, const std::string& script)
    {
        Files::WriteText(folder / name, script);
        return folder / name;
    }
    Process Drive(const std::string& name, const std::string& script)
    {
        // The braces build the Process directly in the caller's variable. A temporary copy would
        // kill the program when it was destroyed.
        return {
            "drive",
            {PlayScript(name, script), "--size", "512x384", "--out", folder.path, "--home", folder / "home"},
            folder / (name + ".log")};
    }
    static void Await(const std::string& file, const Process& process)
    {
        // Looks every 10 milliseconds, up to 6000 times, so it gives up after about a minute and
        // then shows the program's log.
        for (int i = 0; i < 6000 && !Files::Exists(file); i++)
            usleep(10'000);
        ASSERT_TRUE(Files::Exists(file)) << process.Log();
    }

    const TemporaryFolder folder;
};

} // namespace

TEST_F(ClosedHub, KeepsTheSceneThatWasOpen)
{
    for (const int signal : CLOSING_SIGNALS) {
        SCOPED_TRACE(strsignal(signal));
        // Without these two deletions the next signal would start with the saved scene, and the
        // old picture would end the waiting at once.
        Files::Delete(folder / "home");
        Files::Delete(folder / "planted.png");
        // The picture is taken after the tap, so its file tells that the scene has changed. The
        // huge wait then keeps the program alive until the signal comes.
        Process hub =
            Drive("plant", "open house garden\nwait 2\ntap 244 190\nwait 1.5\nshot planted\nwait 1000000\n");
        Await(folder / "planted.png", hub);
        hub.Signal(signal);
        EXPECT_EQ(hub.End(), 1) << hub.Log(); // the script was not finished

        // Uses the same home as the closed program, so the item can only come from what that one
        // saved.
        Process again = Drive("look", "open house garden\nwait 1\ntree garden\n");
        EXPECT_EQ(again.End(), 0) << again.Log();
        EXPECT_NE(Files::ReadText(folder / "garden.txt").find("Template33Item  at 662,384"),
                  std::string::npos);
    }
}

TEST_F(ClosedHub, EndsInOrderAtEverySignal)
{
    // Lets SDL run without a screen or a sound device. The started hub inherits both variables.
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    setenv("SDL_AUDIODRIVER", "dummy", 1);
    for (const int signal : CLOSING_SIGNALS) {
        SCOPED_TRACE(strsignal(signal));
        // Each signal gets its own home, so the store file awaited below is a new one and shows
        // that this hub is up.
        const std::string home = folder / std::to_string(signal);
        Process hub("hub", {"--home", home, "--size", "512x384"}, home + ".log");
        Await(home + "/stores/global.store", hub);
        hub.Signal(signal);
        EXPECT_EQ(hub.End(), 0) << hub.Log();
    }
}

TEST_F(ClosedHub, SavesAlsoWhenItsDisplayGoes)
{
    ApplicationSettings settings{
        .title = "test", .application_folder = folder.path, .storage_folder = folder.path, .silent = true};
    // EXPECT_EXIT runs this in a child process, so losing the display cannot end the test itself.
    // The coins are set without an explicit flush, which leaves the saving to the way the
    // application ends.
    const auto lose_display = [&] {
        const VirtualDisplay display;
        const auto application = Make<Application>(settings);
        Store::Open("global")->Set("coins", 9);
        kill(display.process, SIGTERM);
        application->Run();
    };
    // Any exit code will do, but an end by a signal will not.
    EXPECT_EXIT(
        lose_display(), [](int status) { return WIFEXITED(status); }, "");
    // Changed only after the child has ended. Reading the store back needs no display.
    settings.offscreen = true;
    const auto application = Make<Application>(settings);
    EXPECT_EQ(Store::Open("global")->Get("coins").Whole(), 9);
}
