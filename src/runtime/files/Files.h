#pragma once

#include "runtime/base/Signal.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace Runtime
{

using Bytes = std::vector<uint8_t>;

/// Access to the application folder (read-only) and the storage folder. All paths are native paths in UTF-8.
/// A failure throws an `Error` that names the file and has an `ErrorId` as its id.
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
/// Creates missing folders and replaces the file atomically: a crash leaves the old or the new content.
void Write(const std::string& path, const Bytes& bytes);
void WriteText(const std::string& path, std::string_view text);
std::vector<Entry> List(const std::string& folder); // sorted by name; empty when there is no such folder
void MakeFolder(const std::string& path);
void Delete(const std::string& path); // a file, or a folder with its contents; it need not exist
/// A folder is merged into an existing folder, and a file replaces an existing file.
void Copy(const std::string& from, const std::string& to);
void Move(const std::string& from, const std::string& to);
uint64_t FreeSpace(const std::string& path); // bytes

/// Reads on a background thread. On failure it logs the reason and calls `done` with no bytes and false.
void ReadLater(const std::string& path, const Callback<const Bytes&, bool>& done);
/// Like `Write`, but on a background thread. `done` gets false if it failed.
void WriteLater(const std::string& path, Bytes bytes, const Callback<bool>& done);

/// These convert between a path and its "file://" URL, in which spaces and non-ASCII characters are encoded.
std::string ToAddress(const std::string& path);
std::string FromAddress(const std::string& address); // "" if it isn't a file URL

/// Returns true for a relative name that stays inside its folder: after percent-decoding it has no "..",
/// leading slash, drive or scheme. Check names from documents and archives with this before using them as
/// paths.
bool IsInside(std::string_view name);

} // namespace Files
} // namespace Runtime
