/*
 * Tries clip files in a separate process, so that a crash, a hang or exhausted memory ends that
 * process and not this one. The bytes travel through an in-memory file that becomes the child's
 * standard input, and the child's exit status is the verdict. Folders are walked recursively, and
 * a file is tried only if `ClipReader` accepts it.
 */
#include "runtime/display/ClipTrial.h"

#include "runtime/base/Error.h"
#include "runtime/device/Device.h"
#include "runtime/display/ClipReader.h"
#include "runtime/loop/Background.h"

#include <algorithm>
#include <chrono>
#include <csignal>
#include <spawn.h>
#include <sys/mman.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

namespace Runtime::ClipTrial
{

namespace
{

bool IsClip(const Bytes& file)
{
    try {
        const ClipReader reader(file, ClipReader::Classes::NONE);
        return true;
    } catch (const std::exception&) {
        return false;
    }
}

/// Returns false if there is no such process. The closing hub doesn't wait for a trial, but ends it.
bool WaitFor(pid_t process, int& status)
{
    pid_t ended = 0;
    // With WNOHANG the result is 0 while the child runs, so the loop can notice the end of the
    // hub. After a kill it goes on until `waitpid` has reaped the child.
    while ((ended = waitpid(process, &status, WNOHANG)) == 0) {
        if (Background::IsEnding())
            kill(process, SIGKILL);
        std::this_thread::sleep_for(std::chrono::milliseconds(2));
    }
    return ended == process;
}

} // namespace

bool CanBeDrawn(const Bytes& clip_file)
{
    std::string program = Files::Join(Device::ProgramFolder(), "clip_trial");
    char* const arguments[] = {program.data(), nullptr};
    const int file = memfd_create("clip", MFD_CLOEXEC);
    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    posix_spawn_file_actions_adddup2(&files, file, STDIN_FILENO);
    posix_spawn_file_actions_addclosefrom_np(&files, STDERR_FILENO + 1);
    pid_t process = 0;
    const bool has_started = write(file, clip_file.data(), clip_file.size()) == ssize_t(clip_file.size()) &&
                             posix_spawn(&process, program.c_str(), &files, nullptr, arguments, environ) == 0;
    posix_spawn_file_actions_destroy(&files);
    close(file);
    int status = 0;
    if (!has_started || !WaitFor(process, status))
        throw Error(program + " cannot be started");
    // This comes before the verdict, since a child killed by `WaitFor` would count as a failed
    // clip and `DeleteUndrawable` would delete its file.
    if (Background::IsEnding())
        throw Error("the hub was closed during a trial");
    // The raw wait status is 0 only for a normal exit with code 0; exit code 1 gives 256 and
    // SIGKILL gives 9.
    return status == 0;
}

std::vector<std::string> DeleteUndrawable(const std::string& folder)
{
    std::vector<std::string> deleted;
    for (const Files::Entry& entry : Files::List(folder)) {
        const std::string path = Files::Join(folder, entry.name);
        if (entry.is_folder) {
            std::ranges::move(DeleteUndrawable(path), std::back_inserter(deleted));
        } else if (const Bytes file = Files::Read(path); IsClip(file) && !CanBeDrawn(file)) {
            Files::Delete(path);
            deleted.push_back(path);
        }
    }
    return deleted;
}

} // namespace Runtime::ClipTrial
