#pragma once

#include <string>
#include <string_view>

namespace Runtime::Files
{

/// A file descriptor that closes itself, for use inside `runtime/files` only. It throws like `Files`.
class OpenFile
{
public:
    /// `flags` are those of the system call `open`.
    OpenFile(const std::string& path, int flags);
    OpenFile(const OpenFile&) = delete;
    ~OpenFile();

    int Number() const { return number; }
    void Append(std::string_view bytes);
    /// Blocks until the written data has reached the storage device.
    void Sync();

private:
    std::string path;
    int number;
};

/// Throws the `Error` that corresponds to the errno value `code`.
[[noreturn]] void Fail(const std::string& what, const std::string& path, int code);

} // namespace Runtime::Files
