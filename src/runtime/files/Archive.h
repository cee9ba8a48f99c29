#pragma once

#include "runtime/base/Ref.h"
#include "runtime/files/Files.h"

#include <string>
#include <vector>

struct zip;
struct zip_source;

namespace Runtime
{

/// A zip archive in memory or on disk. Opening reads the list of entries, and throws if it is corrupt or
/// unreasonably long. Entries are unpacked on demand.
class Archive : public Object
{
public:
    struct Entry
    {
        std::string name;  // always with "/" between folders
        uint64_t size = 0; // unpacked bytes, as the archive claims
        bool is_folder = false;
    };

    static constexpr uint64_t MOST_BYTES = 1u << 30; // for all entries together

    static Ref<Archive> Open(Bytes bytes);
    static Ref<Archive> OpenFile(const std::string& path);

    const Bytes& Source() const { return bytes; }                 // empty for an archive on disk
    const std::vector<Entry>& Entries() const { return entries; } // in the archive's order
    int Find(const std::string& name) const;                      // index, or -1
    /// Unpacks one entry. Throws if it is corrupt, doesn't have its declared size or exceeds `limit` bytes.
    Bytes Read(int index, uint64_t limit = 256u << 20);
    /// Unpacks everything into a folder and overwrites existing files. Throws before writing if an entry is a
    /// link, would leave the folder, is nested too deeply or occurs twice, or if the entries together create
    /// thousands of folders, exceed `limit` or the free space, or are much larger than the archive. The files
    /// are moved into place only when all are unpacked, so an earlier failure leaves the folder unchanged.
    void Unpack(const std::string& folder, uint64_t limit = MOST_BYTES);

    // The two steps of `Unpack`, for a caller that spreads the work over time.
    enum class Outsiders // what to do with entries whose paths lead outside the folder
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
    Bytes bytes; // the data of an archive in memory
    std::vector<Entry> entries;
};

/// Builds an archive, for the content builder and tests. The same files always give the same bytes.
Bytes MakeArchive(const std::vector<std::pair<std::string, Bytes>>& files);

} // namespace Runtime
