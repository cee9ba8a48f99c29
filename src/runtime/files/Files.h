#pragma once

#include "runtime/base/Signal.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace Runtime
{

using Bytes = std::vector<uint8_t>;

/// Files of the application folder (read-only) and the storage folder. All paths are native paths in UTF-8.
/// What fails throws an `Error` that names the file; its id tells the kind.
namespace Files
{

enum ErrorId
{
    NOT_FOUND = 3003,
    NO_ACCESS = 3012,
    NO_SPACE = 3014,
    IO_FAILED = 3001
};

struct Entry
{
    std::string name;
    bool is_folder = false;
};

void SetFolders(const std::string& application, const std::string& storage);
std::string ApplicationFolder(); // without a slash at the end
std::string StorageFolder();
std::string Join(std::string_view folder, std::string_view name);

bool Exists(const std::string& path);
bool IsFolder(const std::string& path);
uint64_t Size(const std::string& path);
Bytes Read(const std::string& path, uint64_t limit = 512u << 20);
std::string ReadText(const std::string& path);
/// Makes missing folders and replaces the file in one step: a crash leaves the old or the new content.
void Write(const std::string& path, const Bytes& bytes);
void WriteText(const std::string& path, std::string_view text);
std::vector<Entry> List(const std::string& folder); // sorted by name; empty when there is no such folder
void MakeFolder(const std::string& path);
void Delete(const std::string& path); // a file, or a folder with its contents; nothing when absent
/// A folder goes over an existing one, a file replaces one.
void Copy(const std::string& from, const std::string& to);
void Move(const std::string& from, const std::string& to);
uint64_t FreeSpace(const std::string& path); // bytes

/// Reads on a background thread; the bytes are empty and `ok` is false when it fails, and the log says why.
void ReadLater(const std::string& path, const Callback<const Bytes&, bool>& done);
/// As `Write`, on a background thread, with the same `ok`.
void WriteLater(const std::string& path, Bytes bytes, const Callback<bool>& done);

/// "file://" address of a path and back. Blanks and non-ASCII letters are encoded.
std::string ToAddress(const std::string& path);
std::string FromAddress(const std::string& address); // "" when it is no file address

/// True for a relative name that stays inside its folder: no "..", no leading slash, no drive or scheme,
/// tested after percent-decoding. Names from documents and archives pass here before they become paths.
bool IsInside(std::string_view name);

} // namespace Files
} // namespace Runtime
