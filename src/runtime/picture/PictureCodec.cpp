#include "PictureCodec.h"

#include "runtime/base/Error.h"

#include <SDL_image.h>
#include <algorithm>
#include <memory>
#include <string>

namespace Runtime::PictureCodec
{

namespace
{

using Surface = std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)>;

constexpr const char* JPEG = "JPEG";

/// What a file says about itself, read before any decoder sees it.
struct Header
{
    const char* type;
    uint32_t width = 0;
    uint32_t height = 0;
    // A GIF's first picture can be a part of the whole, or larger.
    uint32_t part_width = 1;
    uint32_t part_height = 1;
    int left = 0;
    int top = 0;
};

/// Goes through a file from front to back and throws at its end.
class Reader
{
public:
    Reader(const Bytes& bytes, const char* type)
        : bytes(bytes)
        , type(type)
    {
    }

    void Skip(size_t count)
    {
        if (count > bytes.size() - at)
            throw Error(std::string("a ") + type + " picture is cut off");
        at += count;
    }
    void SkipTo(uint8_t value)
    {
        Skip(std::find(bytes.begin() + at, bytes.end(), value) - bytes.begin() - at + 1);
    }
    uint32_t Byte()
    {
        Skip(1);
        return bytes[at - 1];
    }
    uint32_t Big(int count)
    {
        uint32_t value = 0;
        while (count-- > 0)
            value = value << 8 | Byte();
        return value;
    }
    uint32_t Little16()
    {
        const uint32_t low = Byte();
        return low | Byte() << 8;
    }

private:
    const Bytes& bytes;
    const char* type;
    size_t at = 0;
};

Header ReadPng(const Bytes& bytes)
{
    Reader reader(bytes, "PNG");
    reader.Skip(16); // the signature, the first chunk's length and name
    Header header = {"PNG"};
    header.width = reader.Big(4);
    header.height = reader.Big(4);
    return header;
}

/// Looks at every segment up to the end mark: the decoder would fill up a picture that is cut off.
Header ReadJpeg(const Bytes& bytes)
{
    Reader reader(bytes, JPEG);
    Header header = {JPEG};
    for (;;) {
        reader.SkipTo(0xFF);
        uint32_t mark = 0xFF;
        while (mark == 0xFF)
            mark = reader.Byte();
        const bool is_alone = mark <= 0x01 || (mark >= 0xD0 && mark <= 0xD8);
        const bool is_size = mark >= 0xC0 && mark <= 0xCF && mark != 0xC4 && mark != 0xC8 && mark != 0xCC;
        if (mark == 0xD9)
            return header;
        if (is_alone)
            continue;
        const uint32_t length = std::max(2u, reader.Big(2));
        uint32_t read = 2;
        if (is_size) {
            reader.Skip(1);
            header.height = std::max(header.height, reader.Big(2));
            header.width = std::max(header.width, reader.Big(2));
            read += 5;
        }
        reader.Skip(length - std::min(length, read));
    }
}

/// Up to the end of the first picture.
Header ReadGif(const Bytes& bytes)
{
    Reader reader(bytes, "GIF");
    Header header = {"GIF"};
    const auto skip_colours = [&] {
        const uint32_t flags = reader.Byte();
        return flags & 0x80 ? size_t(3) << ((flags & 7) + 1) : 0;
    };
    const auto skip_blocks = [&] {
        while (const uint32_t length = reader.Byte())
            reader.Skip(length);
    };
    reader.Skip(6);
    header.width = reader.Little16();
    header.height = reader.Little16();
    const size_t colours = skip_colours();
    reader.Skip(2 + colours);
    uint32_t mark = reader.Byte();
    while (mark == '!') {
        reader.Skip(1);
        skip_blocks();
        mark = reader.Byte();
    }
    if (mark != ',')
        throw Error("a GIF file holds no picture");
    header.left = reader.Little16();
    header.top = reader.Little16();
    header.part_width = reader.Little16();
    header.part_height = reader.Little16();
    const size_t own_colours = skip_colours();
    reader.Skip(own_colours + 1);
    skip_blocks();
    return header;
}

Header ReadHeader(const Bytes& bytes)
{
    const auto begins = [&](std::string_view start) {
        return bytes.size() >= start.size() && std::equal(start.begin(), start.end(), bytes.begin(),
                                                          [](char a, uint8_t b) { return uint8_t(a) == b; });
    };
    if (begins("\x89PNG\r\n\x1A\n"))
        return ReadPng(bytes);
    if (begins("\xFF\xD8\xFF"))
        return ReadJpeg(bytes);
    if (begins("GIF87a") || begins("GIF89a"))
        return ReadGif(bytes);
    throw Error("neither a PNG, a JPEG nor a GIF picture");
}

void CheckSize(const std::string& name, uint32_t width, uint32_t height, int max_side)
{
    if (std::min(width, height) < 1 || std::max(width, height) > uint32_t(max_side))
        throw Error(name + " of " + std::to_string(width) + " x " + std::to_string(height) +
                    " pixels; a side can have 1 to " + std::to_string(max_side));
}

/// A JPEG made for print holds black, yellow, magenta and cyan, each as what it leaves of white.
uint32_t FromInks(uint32_t inks)
{
    const uint32_t black = inks >> 24;
    const auto mix = [&](int shift) { return (inks >> shift & 255) * black / 255; };
    return 0xFF000000 | mix(0) << 16 | mix(8) << 8 | mix(16);
}

/// The libraries behind SDL_image are opened once for all threads.
void OpenLibraries()
{
    static const int opened = IMG_Init(IMG_INIT_PNG | IMG_INIT_JPG);
    if (!(opened & IMG_INIT_PNG) || !(opened & IMG_INIT_JPG))
        throw Error(std::string("PNG and JPEG pictures cannot be read here: ") + IMG_GetError());
}

/// A surface over pixels that stay the caller's.
Surface Over(uint32_t* argb, int width, int height)
{
    return {SDL_CreateRGBSurfaceWithFormatFrom(argb, width, height, 32, width * 4, SDL_PIXELFORMAT_ARGB8888),
            SDL_FreeSurface};
}

/// What an encoder writes ends up in memory.
struct Writer
{
    Writer()
        : stream(SDL_AllocRW(), SDL_FreeRW)
    {
        stream->type = SDL_RWOPS_UNKNOWN;
        stream->hidden.unknown.data1 = this;
        stream->write = [](SDL_RWops* stream, const void* data, size_t size, size_t count) {
            Bytes& bytes = static_cast<Writer*>(stream->hidden.unknown.data1)->bytes;
            const uint8_t* from = static_cast<const uint8_t*>(data);
            bytes.insert(bytes.end(), from, from + size * count);
            return count;
        };
        stream->seek = [](SDL_RWops*, Sint64, int) { return Sint64(-1); };
        stream->size = [](SDL_RWops*) { return Sint64(-1); };
        stream->read = [](SDL_RWops*, void*, size_t, size_t) { return size_t(0); };
        stream->close = [](SDL_RWops*) { return 0; };
    }

    Bytes bytes;
    std::unique_ptr<SDL_RWops, decltype(&SDL_FreeRW)> stream;
};

template <class Save>
Bytes Encode(int width, int height, const uint32_t* argb, Save save)
{
    if (width < 1 || height < 1)
        throw Error("a freed picture cannot be encoded");
    OpenLibraries();
    const Surface surface = Over(const_cast<uint32_t*>(argb), width, height);
    Writer writer;
    if (!surface || save(surface.get(), writer.stream.get()) != 0)
        throw Error(std::string("a picture could not be encoded: ") + SDL_GetError());
    return std::move(writer.bytes);
}

} // namespace

Pixels Decode(const Bytes& bytes, int max_side)
{
    const Header header = ReadHeader(bytes);
    const std::string name = std::string("a ") + header.type + " picture";
    CheckSize(name, header.width, header.height, max_side);
    CheckSize(name, header.part_width, header.part_height, max_side);
    OpenLibraries();
    SDL_RWops* stream = SDL_RWFromConstMem(bytes.data(), int(bytes.size()));
    const Surface decoded = {IMG_LoadTyped_RW(stream, 1, header.type), SDL_FreeSurface};
    if (!decoded)
        throw Error(name + " is broken: " + SDL_GetError());

    Pixels pixels = {int(header.width), int(header.height), {}};
    pixels.argb.resize(size_t(pixels.width) * pixels.height);
    const Surface surface = Over(pixels.argb.data(), pixels.width, pixels.height);
    SDL_Rect place = {header.left, header.top, decoded->w, decoded->h};
    SDL_SetSurfaceBlendMode(decoded.get(), SDL_BLENDMODE_NONE);
    if (!surface || SDL_BlitSurface(decoded.get(), nullptr, surface.get(), &place) != 0)
        throw Error(name + " could not be read: " + SDL_GetError());
    const bool has_inks = header.type == JPEG && decoded->format->BytesPerPixel == 4;
    for (uint32_t& pixel : pixels.argb)
        pixel = has_inks ? FromInks(pixel) : pixel >> 24 ? pixel : 0;
    return pixels;
}

Bytes EncodePng(int width, int height, const uint32_t* argb)
{
    return Encode(width, height, argb,
                  [](SDL_Surface* surface, SDL_RWops* to) { return IMG_SavePNG_RW(surface, to, 0); });
}

Bytes EncodeJpeg(int width, int height, const uint32_t* argb, int quality)
{
    return Encode(width, height, argb, [&](SDL_Surface* surface, SDL_RWops* to) {
        return IMG_SaveJPG_RW(surface, to, 0, std::clamp(quality, 0, 100));
    });
}

} // namespace Runtime::PictureCodec
