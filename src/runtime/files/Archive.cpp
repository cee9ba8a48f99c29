/*
 * Reads zip archives through libzip, unpacks them, and builds new ones in memory. Both ways of
 * opening hand a libzip source to one constructor, which refuses an excessive Zip64 entry count
 * before libzip opens the archive and then copies names and sizes into `entries`. A position in
 * `entries` equals libzip's index, so a result of `Find` fits `Read` and `UnpackEntry`. Unpacking
 * a whole archive checks names, sizes and free space, then writes entry by entry into a temporary
 * folder, then moves that into place. A caller that takes these steps itself must call
 * `CheckForUnpacking` first, because `UnpackEntry` looks neither at links nor at the total size.
 */
#include "runtime/files/Archive.h"

#include "runtime/files/OpenFile.h"

#include <algorithm>
#include <cerrno>
#include <fcntl.h>
#include <set>
#include <sys/stat.h>
#include <zip.h>

namespace Runtime
{

namespace
{

constexpr time_t ENTRY_TIME = 1'600'000'000; // the same files give the same archive

// Pictures and sounds hardly shrink in an archive. One that holds much more than it weighs would fill the
// device, and later the memory.
constexpr uint64_t SMALL = 64 << 20; // bytes, which any archive may hold
constexpr uint64_t LARGEST_RATIO = 16;

// Folders take disk space that the entries' sizes don't include, and a very deep tree can't be deleted again.
constexpr size_t LONGEST_NAME = 512;
// Counted in slashes: a name with 32 of them passes, one with 33 is refused.
constexpr int DEEPEST_FOLDER = 32;
// Distinct folders, including parents that have no entry of their own.
constexpr size_t MOST_FOLDERS = 4096;
constexpr uint64_t MOST_ENTRIES = 65535; // as in an archive without a Zip64 record

constexpr std::string_view OWN_FOLDER = "./";

/// Owns a `zip_error_t`.
struct ZipError
{
    ZipError() { zip_error_init(&error); }
    ~ZipError() { zip_error_fini(&error); }
    [[noreturn]] void Throw(const std::string& what)
    {
        throw Error(what + ": " + zip_error_strerror(&error));
    }

    zip_error_t error;
};

/// Reads from an open source. What lies beyond its end reads as zeros.
std::string ReadAt(zip_source_t* source, uint64_t offset, size_t size)
{
    // The string starts as zeros, so a failed seek or a short read leaves zeros behind, and a
    // number taken from there is 0.
    std::string part(size, '\0');
    if (zip_source_seek(source, zip_int64_t(offset), SEEK_SET) == 0)
        zip_source_read(source, part.data(), part.size());
    return part;
}

uint64_t LittleEndian(std::string_view bytes)
{
    // The first byte is the lowest: the bytes 02 01 give 2 + 1 * 256 = 258. More than 8 bytes
    // would shift beyond the width of the result.
    uint64_t number = 0;
    for (size_t i = 0; i < bytes.size(); i++)
        number |= uint64_t(uint8_t(bytes[i])) << 8 * i;
    return number;
}

/// Returns the number of entries that the Zip64 end record claims, or 0 if there is no such record. It is
/// checked before the library opens the archive, because the library allocates memory for every entry
/// claimed.
uint64_t EntriesInZip64Record(zip_source_t* source)
{
    // A locator right before the ordinary end record says where the Zip64 one is.
    constexpr std::string_view LOCATOR_MARK = "PK\x06\x07", END_MARK = "PK\x05\x06";
    constexpr size_t LOCATOR_SIZE = 20, END_SIZE = 22, LONGEST_COMMENT = 65535;
    constexpr size_t OFFSET_IN_LOCATOR = 8, COUNT_IN_RECORD = 32, NUMBER_SIZE = 8;

    zip_stat_t facts;
    if (zip_source_stat(source, &facts) != 0 || zip_source_open(source) != 0)
        return 0; // opening the archive will report the error
    // The archive's comment comes last and has a variable length, so the end record can start
    // anywhere in this tail of at most 20 + 22 + 65535 = 65577 bytes.
    const size_t tail_size = std::min<size_t>(facts.size, LOCATOR_SIZE + END_SIZE + LONGEST_COMMENT);
    const std::string tail = ReadAt(source, facts.size - tail_size, tail_size);
    // The comment may contain the same marks by chance, so every candidate in the tail is examined
    // and the highest claim counts.
    uint64_t most = 0;
    for (size_t at = tail.find(LOCATOR_MARK); at != tail.npos; at = tail.find(LOCATOR_MARK, at + 1)) {
        // `compare` throws for a start beyond the end of the string, hence the `min`. A match also
        // proves that the whole locator lies within the tail, so the `substr` below gets all its
        // bytes.
        if (tail.compare(std::min(at + LOCATOR_SIZE, tail.size()), END_MARK.size(), END_MARK) != 0)
            continue;
        const uint64_t record = LittleEndian(tail.substr(at + OFFSET_IN_LOCATOR, NUMBER_SIZE));
        most = std::max(most, LittleEndian(ReadAt(source, record + COUNT_IN_RECORD, NUMBER_SIZE)));
    }
    zip_source_close(source);
    return most;
}

/// Some tools write backslashes between folders, and some begin every name with "./".
std::string PlainName(std::string name)
{
    std::replace(name.begin(), name.end(), '\\', '/');
    if (name.starts_with(OWN_FOLDER) && name != OWN_FOLDER)
        name.erase(0, OWN_FOLDER.size());
    return name;
}

bool LeadsOutside(std::string_view name)
{
    // `IsInside` refuses "./" because it names nothing below the folder, but as an entry it is
    // just the target folder itself.
    return name != OWN_FOLDER && !Files::IsInside(name);
}

} // namespace

Ref<Archive> Archive::Open(Bytes bytes)
{
    if (bytes.empty()) // the library would take this for a new archive
        throw Error("the archive is empty");
    ZipError fault;
    // The 0 tells libzip not to free the buffer. It doesn't copy the data either, so the bytes
    // must live as long as the source.
    zip_source_t* source = zip_source_buffer_create(bytes.data(), bytes.size(), 0, &fault.error);
    if (!source)
        fault.Throw("the archive cannot be opened");
    return Make<Archive>(source, std::move(bytes)); // moving a vector keeps its buffer's address
}

Ref<Archive> Archive::OpenFile(const std::string& path)
{
    ZipError fault;
    // `Files::Size` also returns 0 for anything that isn't a regular file, so a folder ends here
    // too.
    if (Files::Size(path) == 0)
        throw Error(path + " is empty");
    zip_source_t* source = zip_source_file_create(path.c_str(), 0, -1, &fault.error);
    if (!source)
        fault.Throw("cannot open " + path);
    // The constructor doesn't know the path, so it is added to its message here.
    try {
        return Make<Archive>(source, Bytes());
    } catch (const Error& error) {
        throw Error(path + ": " + error.Message());
    }
}

// Takes over `source`: libzip owns it once the archive is open, and until then each failure must
// free it here.
Archive::Archive(zip_source* source, Bytes bytes)
    : bytes(std::move(bytes))
{
    ZipError fault;
    if (EntriesInZip64Record(source) > MOST_ENTRIES) {
        zip_source_free(source);
        throw Error("the archive is larger than any of ours");
    }
    archive = zip_open_from_source(source, ZIP_RDONLY, &fault.error);
    if (!archive) {
        zip_source_free(source);
        fault.Throw("the archive is broken");
    }
    const zip_int64_t count = zip_get_num_entries(archive, 0);
    for (zip_int64_t index = 0; index < count; index++) {
        zip_stat_t facts;
        Entry entry;
        // An entry without a readable name is still added, with an empty name, so that later
        // positions keep matching libzip's indexes. `LeadsOutside` is true for an empty name, so
        // unpacking refuses or skips it.
        if (zip_stat_index(archive, zip_uint64_t(index), 0, &facts) == 0 && facts.valid & ZIP_STAT_NAME) {
            entry.name = PlainName(facts.name);
            // An unknown size counts as 0, and `Unpack` then throws as soon as the entry yields a
            // byte.
            entry.size = facts.valid & ZIP_STAT_SIZE ? facts.size : 0;
        }
        entry.is_folder = !entry.name.empty() && entry.name.back() == '/';
        entries.push_back(std::move(entry));
    }
}

Archive::~Archive()
{
    // Runs before the members are destroyed, so `bytes` still exists while libzip lets go of the
    // source that reads from it.
    if (archive)
        zip_discard(archive);
}

int Archive::Find(const std::string& name) const
{
    // With duplicate names the first entry wins. The name must have the form that `PlainName`
    // gives, with "/" between folders and no leading "./".
    for (size_t index = 0; index < entries.size(); index++)
        if (entries[index].name == name)
            return int(index);
    return -1;
}

// Feeds the entry to `sink` in chunks of up to 64 KiB. If a later chunk turns out to be broken,
// the sink has already received the earlier ones, so callers must discard what they collected when
// this throws.
template <class Sink>
void Archive::Unpack(int index, uint64_t limit, Sink&& sink)
{
    if (index < 0 || size_t(index) >= entries.size())
        throw Error("the archive has no entry " + std::to_string(index));
    const Entry& entry = entries[size_t(index)];
    if (entry.size > limit)
        throw Error("the archive's entry " + entry.name + " is too large");
    const std::unique_ptr<zip_file_t, int (*)(zip_file_t*)> file(
        zip_fopen_index(archive, zip_uint64_t(index), 0), zip_fclose);
    if (!file)
        throw Error("the archive's entry " + entry.name + " cannot be read: " + zip_strerror(archive));

    uint64_t size = 0;
    char chunk[64 << 10];
    for (;;) {
        const zip_int64_t count = zip_fread(file.get(), chunk, sizeof(chunk));
        if (count < 0)
            throw Error("the archive's entry " + entry.name + " is broken: " + zip_file_strerror(file.get()));
        size += uint64_t(count);
        // Checked before the chunk is passed on, so the sink never gets more than the declared
        // size, which is itself within `limit`. The loop reads on until a read returns 0, since
        // only that shows that nothing follows.
        if (size > entry.size || (count == 0 && size < entry.size))
            throw Error("the archive's entry " + entry.name + " lies about its size");
        if (count == 0)
            return;
        sink(std::string_view(chunk, size_t(count)));
    }
}

Bytes Archive::Read(int index, uint64_t limit)
{
    Bytes unpacked;
    Unpack(index, limit,
           [&](std::string_view part) { unpacked.insert(unpacked.end(), part.begin(), part.end()); });
    return unpacked;
}

void Archive::CheckNames(Outsiders outsiders) const
{
    // The views point into the names in `entries`, which don't change meanwhile.
    std::set<std::string_view> names, folders;
    for (size_t index = 0; index < entries.size(); index++) {
        const Entry& entry = entries[index];
        const std::string_view name = entry.name;
        if (name.size() > LONGEST_NAME || std::count(name.begin(), name.end(), '/') > DEEPEST_FOLDER)
            throw Error("the path of the archive's entry " + std::to_string(index) + " is too long");
        // Collects every parent: "a/b/c.png" adds "a" and "a/b". This happens before outsiders are
        // skipped, so their folders count towards the maximum too.
        for (size_t slash = name.find('/'); slash != name.npos; slash = name.find('/', slash + 1))
            folders.insert(name.substr(0, slash));
        if (folders.size() > MOST_FOLDERS)
            throw Error("the archive has too many folders");
        if (LeadsOutside(name) && outsiders == Outsiders::SKIP)
            continue;
        if (LeadsOutside(name))
            throw Error("the archive's entry \"" + entry.name + "\" leads outside its folder");
        // Folders may be listed repeatedly, but a second file of the same name would fail in
        // `UnpackEntry`, which opens files with `O_EXCL`.
        if (!entry.is_folder && !names.insert(entry.name).second)
            throw Error("the archive's entry " + entry.name + " comes twice");
        zip_uint8_t system = 0;
        zip_uint32_t attributes = 0;
        zip_file_get_external_attributes(archive, index, 0, &system, &attributes);
        // Archives made on Unix keep the file mode in the upper 16 bits. A kind of 0 means that
        // the tool recorded no file type, which is accepted.
        const mode_t kind = attributes >> 16 & S_IFMT;
        if (system == ZIP_OPSYS_UNIX && kind != 0 && kind != S_IFREG && kind != S_IFDIR)
            throw Error("the archive's entry " + entry.name + " is a link or a device");
    }
}

void Archive::CheckForUnpacking(const std::string& folder, Outsiders outsiders, uint64_t limit) const
{
    CheckNames(outsiders);
    // For example, 10 MiB in memory may unpack to 64 + 16 * 10 = 224 MiB. From 60 MiB on, the
    // default limit of 1 GiB is the lower one. An archive on disk has no `bytes`, so only `limit`
    // applies to it.
    if (!bytes.empty())
        limit = std::min(limit, SMALL + LARGEST_RATIO * bytes.size());
    uint64_t total = 0;
    for (const Entry& entry : entries) {
        // `total` never exceeds `limit`, so this subtraction can't wrap around, whereas adding a
        // huge claimed size to `total` could.
        if (entry.size > limit - total)
            throw Error("the archive unpacks to more than " + std::to_string(limit) + " bytes");
        total += entry.size;
    }
    if (total > Files::FreeSpace(folder))
        Files::Fail("cannot unpack into", folder, ENOSPC);
}

void Archive::UnpackEntry(int index, const std::string& folder)
{
    const Entry& entry = entries.at(size_t(index));
    if (LeadsOutside(entry.name))
        return;
    const std::string path = Files::Join(folder, entry.name);
    // Cuts at the last slash: "out/a/b.png" makes "out/a", and the folder entry "out/a/b/" makes
    // "out/a/b". Files therefore don't depend on a folder entry that comes before them.
    Files::MakeFolder(path.substr(0, path.rfind('/')));
    if (entry.is_folder)
        return;
    Files::OpenFile file(path, O_WRONLY | O_CREAT | O_EXCL | O_NOFOLLOW);
    Unpack(index, entry.size, [&](std::string_view part) { file.Append(part); });
    file.Sync();
}

void Archive::Unpack(const std::string& folder, uint64_t limit)
{
    CheckForUnpacking(folder, Outsiders::REFUSE, limit);
    // A sibling of the target, because `Files::Move` renames, and a rename can't cross file
    // systems.
    const std::string fresh = folder + ".unpacking";
    Files::Delete(fresh); // left over from a program that was killed
    try {
        Files::MakeFolder(fresh);
        for (size_t index = 0; index < entries.size(); index++)
            UnpackEntry(int(index), fresh);
        Files::Move(fresh, folder);
    } catch (...) {
        Files::Delete(fresh);
        throw;
    }
}

Bytes MakeArchive(const std::vector<std::pair<std::string, Bytes>>& files)
{
    ZipError fault;
    zip_source_t* target = zip_source_buffer_create(nullptr, 0, 0, &fault.error);
    zip_t* archive = target ? zip_open_from_source(target, ZIP_TRUNCATE, &fault.error) : nullptr;
    if (!archive) {
        zip_source_free(target);
        fault.Throw("no archive could be made");
    }
    // Closing or discarding the archive gives up its reference to the target. The extra reference
    // taken below keeps the finished bytes readable, and `kept` releases it on every way out.
    const std::unique_ptr<zip_source_t, void (*)(zip_source_t*)> kept(target, zip_source_free);
    zip_source_keep(target);

    const auto fail = [&](const std::string& what) {
        // The message belongs to the archive, so it is copied before the archive is discarded.
        const std::string reason = zip_strerror(archive);
        zip_discard(archive);
        throw Error(what + " cannot be put into an archive: " + reason);
    };
    for (const auto& [name, bytes] : files) {
        zip_source_t* source = zip_source_buffer(archive, bytes.data(), bytes.size(), 0);
        // A name that occurs twice fails here, since overwriting isn't requested. libzip owns the
        // source only if adding succeeds.
        const zip_int64_t index = zip_file_add(archive, name.c_str(), source, ZIP_FL_ENC_UTF_8);
        if (index < 0) {
            zip_source_free(source);
            fail(name);
        }
        zip_file_set_mtime(archive, zip_uint64_t(index), ENTRY_TIME, 0);
    }
    // The contents are read only now, so the buffers in `files` must stay unchanged until here. A
    // failed close leaves the archive open, and `fail` discards it.
    if (zip_close(archive) != 0)
        fail("the files");

    zip_stat_t facts;
    if (zip_source_stat(target, &facts) != 0 || zip_source_open(target) != 0)
        throw Error("an archive that was made cannot be read");
    Bytes bytes(size_t(facts.size));
    const zip_int64_t size = zip_source_read(target, bytes.data(), bytes.size());
    zip_source_close(target);
    if (size != zip_int64_t(bytes.size()))
        throw Error("an archive that was made cannot be read");
    return bytes;
}

} // namespace Runtime
