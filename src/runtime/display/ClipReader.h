#pragma once

#include "runtime/data/Xml.h"
#include "runtime/files/Files.h"

#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

namespace Runtime
{

class Picture;
struct Timeline;

/// Makes timelines of a clip file, each when it is first asked for. Whatever is wrong with a clip is an
/// `Error` that names it.
class ClipReader
{
public:
    enum class Classes
    {
        NONE, // data: plain clips, but for names that a class has claimed
        REGISTERED
    };
    /// Takes packed files and plain XML text.
    ClipReader(const Bytes& bytes, Classes classes);
    ~ClipReader();

    const std::vector<std::string>& Names() const { return names; }
    std::shared_ptr<const Timeline> Find(const std::string& name); // none for an unknown name

    /// "Velm.Hub" of "Velm.Hub.Button", "" of "Button".
    static std::string NamespaceOf(const std::string& name);

private:
    friend class TimelineReader;

    struct Entry
    {
        Xml element;
        std::shared_ptr<const Timeline> timeline;
        bool is_open = false;
    };
    struct PictureEntry
    {
        Bytes bytes;
        Ref<Picture> picture;
    };

    Ref<Picture> PictureAt(const std::string& index);

    Classes classes;
    std::vector<std::string> names;
    std::unordered_map<std::string, Entry> entries;
    std::unordered_map<std::string, Xml> motions;
    std::vector<PictureEntry> pictures;
    int64_t pixels = 0; // of the pictures that were decoded
    int parts = 0;      // elements and keys that were read
    int depth = 0;      // of clips within clips, while reading
};

} // namespace Runtime
