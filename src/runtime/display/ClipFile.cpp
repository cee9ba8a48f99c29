#include "runtime/display/ClipFile.h"

#include "runtime/base/Error.h"
#include "runtime/data/Digest.h"

#include <algorithm>
#include <span>

namespace Runtime
{

namespace
{

// The file is this signature and one compressed stream with the markup and the pictures, each preceded by its
// size.
constexpr std::string_view MARK = "clips 1\n";
constexpr uint64_t MARKUP_LIMIT = 4u << 20; // the application's own clips have a quarter of a megabyte
constexpr uint64_t LIMIT = 64u << 20;
constexpr size_t MOST_PICTURES = 10'000;
constexpr size_t SIZE_BYTES = 4; // little-endian

template <class Part>
void Append(Bytes& parts, const Part& part)
{
    for (size_t i = 0; i < SIZE_BYTES; i++)
        parts.push_back(uint8_t(part.size() >> 8 * i));
    parts.insert(parts.end(), part.begin(), part.end());
}

/// Removes the next part from the front of `parts` and returns it.
std::span<const uint8_t> TakePart(std::span<const uint8_t>& parts)
{
    uint64_t size = 0;
    for (size_t i = 0; i < SIZE_BYTES && i < parts.size(); i++)
        size |= uint64_t(parts[i]) << 8 * i;
    if (parts.size() < SIZE_BYTES || parts.size() - SIZE_BYTES < size)
        throw Error("the clip file is cut off");
    const auto part = parts.subspan(SIZE_BYTES, size);
    parts = parts.subspan(SIZE_BYTES + size);
    return part;
}

} // namespace

Bytes ClipFile::Pack() const
{
    Bytes parts;
    Append(parts, markup);
    for (const Bytes& picture : pictures)
        Append(parts, picture);
    const Bytes packed = Compress(parts);
    Bytes bytes(MARK.begin(), MARK.end());
    bytes.insert(bytes.end(), packed.begin(), packed.end());
    return bytes;
}

bool ClipFile::IsPacked(const Bytes& bytes)
{
    return bytes.size() > MARK.size() && std::equal(MARK.begin(), MARK.end(), bytes.begin());
}

ClipFile ClipFile::Unpack(const Bytes& bytes)
{
    const Bytes unpacked = Decompress(Bytes(bytes.begin() + MARK.size(), bytes.end()), LIMIT);
    std::span<const uint8_t> parts(unpacked);
    ClipFile file;
    const auto markup = TakePart(parts);
    if (markup.size() > MARKUP_LIMIT)
        throw Error("the clip file is too large");
    file.markup.assign(markup.begin(), markup.end());
    while (!parts.empty()) {
        if (file.pictures.size() == MOST_PICTURES)
            throw Error("the clip file has too many pictures");
        const auto picture = TakePart(parts);
        file.pictures.emplace_back(picture.begin(), picture.end());
    }
    return file;
}

} // namespace Runtime
