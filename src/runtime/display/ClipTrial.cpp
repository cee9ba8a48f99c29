#include "runtime/display/ClipTrial.h"

#include "runtime/device/Device.h"

#include <spawn.h>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

namespace Runtime
{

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
    int status = -1;
    if (write(file, clip_file.data(), clip_file.size()) != ssize_t(clip_file.size()) ||
        posix_spawn(&process, program.c_str(), &files, nullptr, arguments, environ) != 0)
        Log(program + " cannot be started");
    else if (waitpid(process, &status, 0) != process)
        status = -1;
    posix_spawn_file_actions_destroy(&files);
    close(file);
    return status == 0;
}

} // namespace Runtime
