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

/// Builds the timelines of a clip file, each on first use. A faulty clip throws an `Error` that names it.
class ClipReader
{
public:
    enum class Classes
    {
        NONE, // for data: plain `Clip`s, unless the name matches a pattern in `ClipClasses`
        REGISTERED
    };
    /// Accepts a packed file or plain XML text.
    ClipReader(const Bytes& bytes, Classes classes);
    ~ClipReader();

    /// Returns the bytes of memory that the clips and their pictures take.
    uint64_t Memory() const;
    /// Returns the SVG markup of all shapes.
    std::vector<std::string> Shapes() const;

    const std::vector<std::string>& Names() const { return names; }
    std::shared_ptr<const Timeline> Find(const std::string& name); // null for an unknown name

    /// Returns "Velm.Hub" for "Velm.Hub.Button", and "" for "Button".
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
    size_t length = 0; // of the markup, in bytes
    std::vector<std::string> names;
    std::unordered_map<std::string, Entry> entries;
    std::unordered_map<std::string, Xml> motions;
    std::vector<PictureEntry> pictures;
    int64_t pixels = 0; // the total of all pictures decoded so far
    int parts = 0;      // the number of elements and keys read so far
    int depth = 0;      // the current nesting depth of clips while reading
};

} // namespace Runtime
