/*
 * Reads packed or hand-written clip files and hands out timelines and pictures on demand. The
 * constructor brings both forms to the same plain markup and indexes its elements by name, without
 * building any timeline. `Find` builds a clip's timeline at the first request and keeps it,
 * passing this reader to `TimelineReader`. `PictureAt` likewise decodes a picture once and counts
 * it against a limit for the whole file.
 */
#include "runtime/display/ClipReader.h"

#include "runtime/base/Numbers.h"
#include "runtime/display/ClipFile.h"
#include "runtime/display/ClipMarkup.h"
#include "runtime/display/TimelineReader.h"
#include "runtime/picture/Picture.h"
#include "runtime/picture/PictureCodec.h"

namespace Runtime
{

namespace
{

constexpr int64_t MOST_PIXELS = 32 << 20; // in all pictures of a file
constexpr size_t LONGEST_TEXT = 4u << 20; // bytes of an unpacked clip file
constexpr int GROWTH = 20;                // of the markup's size when it is parsed

void CollectShapes(const Xml& element, std::vector<std::string>& shapes)
{
    if (element.Name() == "shape")
        shapes.push_back(element.Text());
    for (const Xml& child : element.Children())
        CollectShapes(child, shapes);
}

} // namespace

ClipReader::ClipReader(const Bytes& bytes, Classes classes)
    : classes(classes)
{
    Xml document;
    if (ClipFile::IsPacked(bytes)) {
        ClipFile file = ClipFile::Unpack(bytes);
        document = Xml::Read(file.markup);
        length = file.markup.size();
        // Keeps the file's order, because the markup refers to pictures by their position.
        for (Bytes& picture : file.pictures)
            pictures.push_back({std::move(picture), nullptr});
    } else {
        if (bytes.size() > LONGEST_TEXT)
            throw Error("ClipError", "the clip file is too large");
        const Xml file = Xml::Read({reinterpret_cast<const char*>(bytes.data()), bytes.size()});
        // It has no source of icons or pictures, so unpacked text that uses either is refused with
        // an error.
        ClipMarkup markup;
        markup.AddPalette(file);
        markup.AddClips(file);
        document = markup.Plain();
        length = bytes.size();
    }
    if (document.Name() != "clips")
        throw Error("ClipError", "the file holds no clips");
    for (const Xml& element : document.Children()) {
        const std::string name = element.Attribute("name");
        if (element.Name() == "motion") {
            motions.emplace(name, element);
            continue;
        }
        if (element.Name() != "clip" || name.empty())
            throw Error("ClipError", "<" + element.Name() + "> with the name \"" + name + "\" is no clip");
        if (!entries.emplace(name, Entry{element, nullptr}).second)
            throw Error("ClipError", "there are two clips " + name);
        // Keeps document order, which matters because the last clip is the root of a packed file.
        names.push_back(name);
    }
}

ClipReader::~ClipReader() = default;

// Estimates the cost from sizes alone: 100,000 bytes of markup count as 2,000,000. Ask before
// `PictureAt`, which discards the encoded bytes that this measures.
uint64_t ClipReader::Memory() const
{
    uint64_t bytes = uint64_t(length) * GROWTH;
    for (const PictureEntry& picture : pictures)
        bytes += PictureCodec::MemoryToDecode(picture.bytes, Picture::MAX_SIDE);
    return bytes;
}

std::vector<std::string> ClipReader::Shapes() const
{
    std::vector<std::string> shapes;
    for (const auto& [name, entry] : entries)
        CollectShapes(entry.element, shapes);
    return shapes;
}

std::string ClipReader::NamespaceOf(const std::string& name)
{
    const size_t dot = name.rfind('.');
    return dot == std::string::npos ? "" : name.substr(0, dot);
}

std::shared_ptr<const Timeline> ClipReader::Find(const std::string& name)
{
    const auto found = entries.find(name);
    if (found == entries.end())
        return nullptr;
    Entry& entry = found->second;
    if (entry.timeline)
        return entry.timeline;
    // Still open means that building this clip led back to it, as when A holds B and B holds A.
    // Without the check the calls would recurse without end.
    if (entry.is_open)
        throw Error("ClipError", "the clip " + name + " contains itself");
    entry.is_open = true;
    try {
        entry.timeline = TimelineReader(*this, entry.element, name, NamespaceOf(name)).Read(name);
    } catch (...) {
        // Otherwise a second request for a clip that failed would wrongly report that it contains
        // itself.
        entry.is_open = false;
        throw;
    }
    entry.is_open = false;
    return entry.timeline;
}

Ref<Picture> ClipReader::PictureAt(const std::string& index)
{
    const double number = index.empty() ? Numbers::NONE : Numbers::WholeReal(index);
    // Written as a negation so that NaN is refused too. With three pictures, "2" gives the last
    // one and "3" gives null.
    if (!(number >= 0 && number < double(pictures.size())))
        return nullptr;
    PictureEntry& entry = pictures[size_t(number)];
    if (!entry.picture) {
        // Charged before decoding, so a picture over the limit throws before its pixels are
        // unpacked. A picture that needs 4 MiB counts as 1,048,576 pixels; 32 of them just fit.
        pixels += int64_t(PictureCodec::MemoryToDecode(entry.bytes, Picture::MAX_SIDE) / sizeof(uint32_t));
        if (pixels > MOST_PIXELS)
            throw Error("ClipError", "the pictures of a clip file are too large");
        entry.picture = Picture::Decode(entry.bytes);
        entry.bytes = Bytes();
    }
    return entry.picture;
}

} // namespace Runtime
