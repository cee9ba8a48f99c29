#pragma once

#include "runtime/base/Ref.h"
#include "runtime/files/Files.h"

#include <string>
#include <vector>

struct zip;
struct zip_source;

namespace Runtime
{

/// A zip archive, from memory or from disk. Opening reads the list of entries and throws when it is broken or
/// longer than any archive of ours; an entry is unpacked when asked for.
class Archive : public Object
{
public:
    struct Entry
    {
        std::string name;  // with "/" between folders, whatever the archive has
        uint64_t size = 0; // as the archive claims
        bool is_folder = false;
    };

    static constexpr uint64_t MOST_BYTES = 1u << 30; // of all entries together

    static Ref<Archive> Open(Bytes bytes);
    static Ref<Archive> OpenFile(const std::string& path);

    const Bytes& Source() const { return bytes; }                 // empty for an archive on disk
    const std::vector<Entry>& Entries() const { return entries; } // in the archive's order
    int Find(const std::string& name) const;                      // index, or -1
    /// Unpacks one entry; throws when it is broken, lies about its size or is larger than the limit.
    Bytes Read(int index, uint64_t limit = 256u << 20);
    /// Unpacks everything into a folder, over what is there. Throws before it writes when an entry is a link,
    /// would leave the folder, lies very deep or comes twice, or when all of them together make thousands of
    /// folders or exceed the limit or the free space. The files take their places once all of them are
    /// unpacked; a failure before that changes nothing in the folder.
    void Unpack(const std::string& folder, uint64_t limit = MOST_BYTES);

    // The two steps of `Unpack`, for a caller that spreads the work over time.
    enum class Outsiders // entries whose names lead outside the folder
    {
        REFUSE,
        SKIP
    };
    /// Throws for an archive that `Unpack` would refuse.
    void CheckForUnpacking(const std::string& folder, Outsiders outsiders, uint64_t limit = MOST_BYTES) const;
    /// Writes one entry of a checked archive into a folder that doesn't hold it yet; an entry that leads
    /// outside is skipped. It may run on a background thread while no other thread uses the archive.
    void UnpackEntry(int index, const std::string& folder);

protected:
    ~Archive() override;

private:
    template <class T, class... Args>
    friend Ref<T> Make(Args&&... args);
    Archive(zip_source* source, Bytes bytes);
    void CheckNames(Outsiders outsiders) const;
    template <class Sink>
    void Unpack(int index, uint64_t limit, Sink&& sink);

    zip* archive = nullptr;
    Bytes bytes; // what an archive from memory reads from
    std::vector<Entry> entries;
};

/// Writes an archive, the same bytes for the same files; for the content builder and tests.
Bytes MakeArchive(const std::vector<std::pair<std::string, Bytes>>& files);

} // namespace Runtime
