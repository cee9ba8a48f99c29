#include "runtime/display/ClipTrial.h"

#include "runtime/base/Error.h"
#include "runtime/device/Device.h"
#include "runtime/display/ClipReader.h"

#include <spawn.h>
#include <sys/mman.h>
#include <sys/wait.h>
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
    if (!has_started || waitpid(process, &status, 0) != process)
        throw Error(program + " cannot be started");
    return status == 0;
}

void DeleteUndrawable(const std::string& folder)
{
    for (const Files::Entry& entry : Files::List(folder)) {
        const std::string path = Files::Join(folder, entry.name);
        if (entry.is_folder)
            DeleteUndrawable(path);
        else if (const Bytes file = Files::Read(path); IsClip(file) && !CanBeDrawn(file))
            Files::Delete(path);
    }
}

} // namespace Runtime::ClipTrial
