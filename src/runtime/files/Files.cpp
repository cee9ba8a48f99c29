/*
 * Wraps the file system for the rest of the program: paths, whole-file reads and writes, folder
 * operations, background jobs, file addresses and a check of relative names. Failures are reported
 * through `Fail` with the path and the system's error number. Writes go through `WriteText`, which
 * replaces a file by renaming a finished temporary one, so readers see either the old or the new
 * content. `ReadLater` and `WriteLater` run the same functions through a shared `Job`, which
 * carries the bytes or the error message to the callback. Background writes also share a table of
 * sequence numbers, which keeps an older write from replacing a newer one.
 */
#include "runtime/files/Files.h"

#include "runtime/base/Text.h"
#include "runtime/files/OpenFile.h"
#include "runtime/loop/Background.h"

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <fcntl.h>
#include <filesystem>
#include <map>
#include <mutex>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

namespace Runtime::Files
{

namespace
{

constexpr size_t CHUNK = 1 << 20;

// Both are the current folder until `SetFolders` is called.
std::string application_folder = ".";
std::string storage_folder = ".";

void Check(const std::error_code& error, const std::string& what, const std::string& path)
{
    if (error)
        Fail(what, path, error.value());
}

std::string Absolute(const std::string& path)
{
    // Needs no existing file and resolves no links. If the current folder can't be determined, the
    // path is returned as it was.
    std::error_code error;
    const std::string absolute = std::filesystem::absolute(path, error).string();
    return error ? path : absolute;
}

std::string ParentOf(const std::string& path)
{
    // "a/b.txt" gives "a", "/b.txt" gives "/", and "b.txt" gives ".". A path that is empty or
    // consists only of slashes gives "." as well.
    const size_t slash = path.find_last_not_of('/') == path.npos ? path.npos : path.rfind('/');
    if (slash == path.npos)
        return ".";
    return slash == 0 ? "/" : path.substr(0, slash);
}

/// Returns true if `path` still refers to the open file.
bool IsFileOf(const OpenFile& file, const std::string& path)
{
    // Inode and device together identify a file. `lstat` is used so that a link put at `path`
    // isn't mistaken for the file it points to.
    struct stat opened, named;
    return ::fstat(file.Number(), &opened) == 0 && ::lstat(path.c_str(), &named) == 0 &&
           opened.st_ino == named.st_ino && opened.st_dev == named.st_dev;
}

// A rename changes the folder, not the file, so the folder must be synced too if the new name is
// to survive a power failure.
void SyncFolder(const std::string& folder)
{
    try {
        OpenFile(folder, O_RDONLY | O_DIRECTORY).Sync();
    } catch (const Error&) {
        // Some file systems can't sync a folder. The file itself already has its new content.
    }
}

/// Returns true for a folder, but not for a link to one.
bool IsRealFolder(const std::string& path)
{
    struct stat facts;
    return ::lstat(path.c_str(), &facts) == 0 && S_ISDIR(facts.st_mode);
}

// The second error arises when a parent in the path is a file, as in "a.txt/b". Nothing can exist
// there either, so `List` returns no entries and `Delete` has nothing to do.
bool IsAbsent(const std::error_code& error)
{
    return error == std::errc::no_such_file_or_directory || error == std::errc::not_a_directory;
}

} // namespace

void SetFolders(const std::string& application, const std::string& storage)
{
    // Makes the path absolute, so a later change of the current folder has no effect, and drops
    // slashes at the end, except for the root "/".
    const auto plain = [](const std::string& folder) {
        std::string path = Absolute(folder);
        while (path.size() > 1 && path.back() == '/')
            path.pop_back();
        return path;
    };
    application_folder = plain(application);
    storage_folder = plain(storage);
}

std::string ApplicationFolder()
{
    return application_folder;
}

std::string StorageFolder()
{
    return storage_folder;
}

std::string Join(std::string_view folder, std::string_view name)
{
    // Adds a slash only where one is missing: "a" and "b" give "a/b", as do "a/" and "b". An empty
    // folder or name adds none.
    std::string path(folder);
    if (!path.empty() && path.back() != '/' && !name.empty())
        path += '/';
    return path.append(name);
}

bool Exists(const std::string& path)
{
    // `stat` follows links, so a link whose target is missing counts as absent.
    struct stat facts;
    return ::stat(path.c_str(), &facts) == 0;
}

bool IsFolder(const std::string& path)
{
    struct stat facts;
    return ::stat(path.c_str(), &facts) == 0 && S_ISDIR(facts.st_mode);
}

uint64_t Size(const std::string& path)
{
    struct stat facts;
    if (::stat(path.c_str(), &facts) != 0)
        Fail("cannot read", path, errno);
    return S_ISREG(facts.st_mode) ? uint64_t(facts.st_size) : 0;
}

Bytes Read(const std::string& path, uint64_t limit)
{
    // The checks below use the open file rather than its path, so they concern the same file that
    // is then read.
    const OpenFile file(path, O_RDONLY | O_NONBLOCK); // don't block if it is a pipe
    struct stat facts;
    if (::fstat(file.Number(), &facts) != 0)
        Fail("cannot read", path, errno);
    if (!S_ISREG(facts.st_mode))
        Fail("cannot read", path, S_ISDIR(facts.st_mode) ? EISDIR : EINVAL);

    // A file of 10 bytes gets a buffer of 11: the first read normally fills 10, and the second
    // finds room but returns 0. With a limit of 4 the buffer has 5 bytes, and a fifth byte read
    // proves that the file is too large.
    Bytes bytes(size_t(std::min(uint64_t(facts.st_size), limit)) + 1); // one extra byte, to detect the end
    size_t size = 0;
    for (;;) {
        const ssize_t count = ::read(file.Number(), bytes.data() + size, bytes.size() - size);
        if (count < 0 && errno == EINTR)
            continue;
        if (count < 0)
            Fail("cannot read", path, errno);
        size += size_t(count);
        if (size > limit)
            Fail("cannot read", path, EFBIG);
        if (count == 0)
            break;
        // With a full buffer the next read would ask for 0 bytes and return 0, which looks just
        // like the end of the file.
        if (size == bytes.size())
            bytes.resize(size + CHUNK); // the file is growing while it is read
    }
    bytes.resize(size);
    return bytes;
}

std::string ReadText(const std::string& path)
{
    const Bytes bytes = Read(path);
    return {bytes.begin(), bytes.end()};
}

void Write(const std::string& path, const Bytes& bytes)
{
    WriteText(path, {reinterpret_cast<const char*>(bytes.data()), bytes.size()});
}

void WriteText(const std::string& path, std::string_view text)
{
    const std::string folder = ParentOf(path);
    MakeFolder(folder);
    // The temporary name is fixed, so a killed program leaves at most one such file, which the next write
    // reuses. The lock keeps out a second program that writes the same file.
    const std::string fresh = path + ".new";
    for (;;) {
        // Opened without `O_TRUNC`, because another program may hold the lock and be in the middle
        // of writing. The file is emptied only once the lock is held.
        OpenFile file(fresh, O_WRONLY | O_CREAT | O_NOFOLLOW);
        ::flock(file.Number(), LOCK_EX);
        // While this waited for the lock, the other program may have moved the file to `path`.
        // Going on would then empty the finished file, so the loop opens the temporary name again.
        if (!IsFileOf(file, fresh))
            continue; // the other program has just renamed it
        try {
            if (::ftruncate(file.Number(), 0) != 0)
                Fail("cannot write", path, errno);
            file.Append(text);
            // Must come before the rename. Otherwise a power failure could leave `path` naming a
            // file whose content never reached the disk.
            file.Sync();
            if (::rename(fresh.c_str(), path.c_str()) != 0)
                Fail("cannot replace", path, errno);
        } catch (...) {
            ::unlink(fresh.c_str());
            throw;
        }
        SyncFolder(folder);
        return;
    }
}

std::vector<Entry> List(const std::string& folder)
{
    std::vector<Entry> entries;
    std::error_code error;
    // An error ends the loop and is examined after it. A missing folder gives an empty list, while
    // other errors throw.
    for (std::filesystem::directory_iterator at(folder, error), end; !error && at != end;
         at.increment(error)) {
        std::error_code unknown;
        // An entry whose type can't be determined is listed as a file. A link to a folder is
        // listed as a folder.
        entries.push_back({at->path().filename().string(), at->is_directory(unknown)});
    }
    if (!IsAbsent(error))
        Check(error, "cannot list", folder);
    // The file system returns entries in no fixed order, so sorting makes the result repeatable.
    std::sort(entries.begin(), entries.end(), [](const Entry& a, const Entry& b) { return a.name < b.name; });
    return entries;
}

void MakeFolder(const std::string& path)
{
    std::error_code error;
    std::filesystem::create_directories(path, error);
    Check(error, "cannot make the folder", path);
}

void Delete(const std::string& path)
{
    std::error_code error;
    // Removes a link itself, not what it points to. A path that doesn't exist is no error.
    std::filesystem::remove_all(path, error);
    if (!IsAbsent(error))
        Check(error, "cannot delete", path);
}

void Copy(const std::string& from, const std::string& to)
{
    MakeFolder(ParentOf(to));
    std::error_code error;
    std::filesystem::copy(
        from, to,
        std::filesystem::copy_options::recursive | std::filesystem::copy_options::overwrite_existing, error);
    Check(error, "cannot copy", from + " to " + to);
}

// Merges a folder into an existing one and replaces anything else. Moving a folder with "a" and
// "b" onto one with "b" and "c" leaves "a", the new "b" and the old "c". A merge proceeds entry by
// entry, so a failure halfway leaves some entries moved.
void Move(const std::string& from, const std::string& to)
{
    const bool is_folder = IsRealFolder(from);
    if (is_folder && IsRealFolder(to)) {
        for (const Entry& entry : List(from))
            Move(Join(from, entry.name), Join(to, entry.name));
        ::rmdir(from.c_str());
        return;
    }
    // `rename` can't put a folder in place of a file or the reverse, so the old target goes first.
    // A link to a folder counts as a file here, so it is deleted rather than followed.
    if (is_folder != IsRealFolder(to))
        Delete(to);
    MakeFolder(ParentOf(to));
    if (::rename(from.c_str(), to.c_str()) != 0)
        Fail("cannot move " + from + " to", to, errno);
}

uint64_t FreeSpace(const std::string& path)
{
    // The folder may not have been made yet.
    std::string existing = path;
    // Climbs to the nearest folder that exists: for "/data/new/sub" with only "/data" present, it
    // asks about "/data".
    while (!Exists(existing) && existing != "." && existing != "/")
        existing = ParentOf(existing);
    std::error_code error;
    const std::filesystem::space_info space = std::filesystem::space(existing, error);
    Check(error, "cannot ask for the free space of", path);
    return space.available;
}

namespace
{

/// A file's bytes on their way to or from a background thread.
struct Job
{
    // `fault` stays empty on success, and the callbacks derive their success flag from that.
    std::string path;
    Bytes bytes;
    std::string fault;
    uint64_t number = 0; // the sequence number of a write
};

/// Background writes can finish out of order, so a write is skipped if a later one has already been done.
void WriteUnlessOvertaken(Job& job)
{
    // Never destroyed: a thread may still write while the program ends.
    static auto& written = *new std::map<std::string, uint64_t>;
    static std::mutex writing;
    const std::lock_guard lock(writing);
    // A path not yet in the table reads as 0, and numbers start at 1, so a first write passes. If
    // write 6 finishes before write 5 to the same path, 5 is skipped and still reports success.
    // Paths are compared as spelled.
    if (written[job.path] > job.number)
        return;
    Write(job.path, job.bytes);
    // Recorded only after `Write` has succeeded, so a failed newer write doesn't suppress an older
    // one that is still waiting.
    written[job.path] = job.number;
}

void RunLater(const std::shared_ptr<Job>& job, void (*work)(Job&), std::function<void()> done,
              const Ref<Object>& keep)
{
    // Turns an exception into a message in the job, so that it doesn't leave the background thread
    // and `report` can log it.
    const auto guarded = [job, work] {
        try {
            work(*job);
        } catch (const std::exception& error) {
            job->fault = error.what();
        }
    };
    const auto report = [job, done = std::move(done)] {
        if (!job->fault.empty())
            Log(job->fault);
        done();
    };
    Background::Run(guarded, report, keep);
}

} // namespace

void ReadLater(const std::string& path, const Callback<const Bytes&, bool>& done)
{
    const auto job = std::make_shared<Job>(Job{path, {}, {}});
    // If reading throws, `bytes` is never assigned, so the callback gets empty bytes along with
    // false.
    RunLater(
        job, [](Job& reading) { reading.bytes = Read(reading.path); },
        [job, done] { done(job->bytes, job->fault.empty()); }, done.Owner());
}

void WriteLater(const std::string& path, Bytes bytes, const Callback<bool>& done)
{
    // Numbers follow the order of the calls, not the order in which threads get to run. The
    // counter has no lock, so calls must not overlap.
    static uint64_t writes = 0;
    const auto job = std::make_shared<Job>(Job{path, std::move(bytes), {}, ++writes});
    RunLater(
        job, WriteUnlessOvertaken, [job, done] { done(job->fault.empty()); }, done.Owner());
}

std::string ToAddress(const std::string& path)
{
    return "file://" + Text::EncodePath(Absolute(path));
}

std::string FromAddress(const std::string& address)
{
    constexpr std::string_view SCHEME = "file://";
    constexpr std::string_view HOST = "localhost/";
    if (Text::Lower(address.substr(0, SCHEME.size())) != SCHEME)
        return "";
    std::string_view rest = std::string_view(address).substr(SCHEME.size());
    // The query and fragment are cut off before decoding, so an encoded "?" or "#" remains part of
    // the file name.
    rest = rest.substr(0, rest.find_first_of("?#"));
    // Keeps the slash that ends the host: "localhost/a" becomes "/a". With another host the rest
    // doesn't start with a slash, and the result is empty.
    if (rest.starts_with(HOST))
        rest.remove_prefix(HOST.size() - 1);
    const std::string path = Text::Decode(rest);
    return path.starts_with("/") && path.find('\0') == path.npos ? path : "";
}

namespace
{

bool StaysInside(std::string_view name)
{
    if (name.empty() || name.find('\0') != name.npos)
        return false;
    std::string slashes(name);
    std::replace(slashes.begin(), slashes.end(), '\\', '/');
    const std::vector<std::string> steps = Text::Split(slashes, "/");
    // The first step is empty for "/a" and contains a colon for "C:/a". A colon in a later step is
    // allowed.
    if (steps[0].empty() || steps[0].find(':') != std::string::npos)
        return false; // a root, a drive or a scheme
    bool leads_somewhere = false;
    for (const std::string& step : steps) {
        // Some systems drop dots and blanks at the end of a name: "..  ." is ".." there.
        const bool is_dots = step.find_first_not_of(". ") == std::string::npos;
        // Refuses ".." even where the path would come back inside, as in "a/../b". Single dots and
        // empty steps pass, but a name made only of them leads nowhere and is refused at the end.
        if (is_dots && step.find("..") != std::string::npos)
            return false;
        leads_somewhere |= !is_dots;
    }
    return leads_somewhere;
}

} // namespace

bool IsInside(std::string_view name)
{
    // Later code may decode the name again, so check every level of decoding.
    std::string current(name);
    // For "%252e%252e/a" the first two rounds see harmless names, and the third sees "../a" and
    // refuses it. The loop ends when decoding changes nothing more.
    for (;;) {
        if (!StaysInside(current))
            return false;
        std::string decoded = Text::Decode(current);
        if (decoded == current)
            return true;
        current = std::move(decoded);
    }
}

} // namespace Runtime::Files
