#pragma once

#include <string>
#include <string_view>

namespace Runtime::Files
{

/// An open file that closes itself; for the files room alone. What fails throws as `Files` does.
class OpenFile
{
public:
    /// `flags` as the system's own `open` takes them.
    OpenFile(const std::string& path, int flags);
    OpenFile(const OpenFile&) = delete;
    ~OpenFile();

    int Number() const { return number; }
    void Append(std::string_view bytes);
    /// Waits until the device holds what was written.
    void Sync();

private:
    std::string path;
    int number;
};

/// Throws the error that a system's error number stands for.
[[noreturn]] void Fail(const std::string& what, const std::string& path, int code);

} // namespace Runtime::Files
