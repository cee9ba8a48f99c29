/*
 * Wraps the POSIX calls on a file descriptor, so that a failure to open, write or sync becomes an
 * exception. The constructor opens the descriptor and the destructor closes it; in between, Append
 * and Sync pass errno to Fail, which picks the ErrorId.
 */
#include "runtime/files/OpenFile.h"

#include "runtime/files/Files.h"

#include <cerrno>
#include <cstring>
#include <fcntl.h>
#include <unistd.h>

namespace Runtime::Files
{

namespace
{

ErrorId IdOf(int code)
{
    switch (code) {
    case ENOENT:
    case ENOTDIR:
        return NOT_FOUND;
    case EACCES:
    case EPERM:
    case EROFS:
        return NO_ACCESS;
    case ENOSPC:
    case EDQUOT:
        return NO_SPACE;
    default:
        return IO_FAILED;
    }
}

} // namespace

void Fail(const std::string& what, const std::string& path, int code)
{
    throw Error("IOError", what + " " + path + ": " + std::strerror(code), IdOf(code));
}

OpenFile::OpenFile(const std::string& path, int flags)
    : path(path)
    , number(::open(path.c_str(), flags | O_CLOEXEC, 0666))
{
    // The destructor doesn't run after a constructor that throws, so the -1 is never closed.
    if (number < 0)
        Fail("cannot open", path, errno);
}

OpenFile::~OpenFile()
{
    ::close(number);
}

void OpenFile::Append(std::string_view bytes)
{
    while (!bytes.empty()) {
        const ssize_t written = ::write(number, bytes.data(), bytes.size());
        if (written < 0 && errno == EINTR)
            continue;
        if (written < 0)
            Fail("cannot write", path, errno);
        // The system may take only a part: after 4096 of 10000 bytes, the loop goes on with the
        // other 5904.
        bytes.remove_prefix(size_t(written));
    }
}

void OpenFile::Sync()
{
    if (::fsync(number) != 0)
        Fail("cannot write", path, errno);
}

} // namespace Runtime::Files
