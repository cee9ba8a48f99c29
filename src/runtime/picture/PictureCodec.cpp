#include "PictureCodec.h"

#include "Pixels.h"

#include "runtime/base/Error.h"

#include <algorithm>
#include <array>
#include <gif_lib.h>
#include <memory>
#include <png.h>
#include <string>
#include <turbojpeg.h>

namespace Runtime::PictureCodec
{

namespace
{

constexpr std::string_view JPEG_MARK = "\xFF\xD8\xFF";

bool Begins(const Bytes& bytes, std::string_view start)
{
    return std::string_view(reinterpret_cast<const char*>(bytes.data()), bytes.size()).starts_with(start);
}

Pixels Halve(Pixels whole)
{
    namespace Rows = Runtime::Pixels;
    Pixels half = {(whole.width + 1) / 2, (whole.height + 1) / 2, {}};
    half.argb.resize(size_t(half.width) * half.height);
    Rows::Premultiply(whole.argb.data(), whole.argb.data(), int(whole.argb.size()));
    const auto row = [&](int y) { return &whole.argb[size_t(std::min(y, whole.height - 1)) * whole.width]; };
    for (int y = 0; y < half.height; y++)
        Rows::Halve(row(2 * y), row(2 * y + 1), whole.width, &half.argb[size_t(y) * half.width]);
    Rows::Unpremultiply(half.argb.data(), half.argb.data(), int(half.argb.size()));
    return half;
}

[[noreturn]] void ThrowBroken(const char* type, const char* reason)
{
    throw Error(std::string("a broken ") + type + " picture: " + (reason ? reason : "unknown data"));
}

/// Room for a picture of that size, or for its half, all transparent.
Pixels Prepare(const char* type, uint32_t width, uint32_t height, int max_side, bool halved = false)
{
    if (std::min(width, height) < 1 || std::max(width, height) > uint32_t(max_side))
        throw Error(std::string("a ") + type + " picture of " + std::to_string(width) + " x " +
                    std::to_string(height) + " pixels; a side can have 1 to " + std::to_string(max_side));
    if (halved) {
        width = (width + 1) / 2;
        height = (height + 1) / 2;
    }
    return {int(width), int(height), std::vector<uint32_t>(size_t(width) * height)};
}

Pixels DecodePng(const Bytes& bytes, int max_side)
{
    png_image image = {};
    image.version = PNG_IMAGE_VERSION;
    const std::unique_ptr<png_image, decltype(&png_image_free)> closing(&image, png_image_free);
    if (!png_image_begin_read_from_memory(&image, bytes.data(), bytes.size()))
        ThrowBroken("PNG", image.message);
    Pixels pixels = Prepare("PNG", image.width, image.height, max_side);
    image.format = PNG_FORMAT_BGRA;
    if (!png_image_finish_read(&image, nullptr, pixels.argb.data(), 0, nullptr))
        ThrowBroken("PNG", image.message);
    for (uint32_t& pixel : pixels.argb)
        pixel = pixel >> 24 ? pixel : 0;
    return pixels;
}

using JpegHandle = std::unique_ptr<void, decltype(&tjDestroy)>;

/// A JPEG made for print holds black, yellow, magenta and cyan, each as what it leaves of white.
uint32_t FromInks(uint32_t inks)
{
    const uint32_t black = inks >> 24;
    const auto mix = [&](int shift) { return (inks >> shift & 255) * black / 255; };
    return 0xFF000000 | mix(0) << 16 | mix(8) << 8 | mix(16);
}

/// `width` and `height` are set to the file's.
Pixels DecodeJpeg(const Bytes& bytes, int max_side, bool halved, int& width, int& height)
{
    const JpegHandle handle(tjInitDecompress(), tjDestroy);
    int sampling = 0, colours = 0;
    if (tjDecompressHeader3(handle.get(), bytes.data(), bytes.size(), &width, &height, &sampling, &colours) !=
        0)
        ThrowBroken("JPEG", tjGetErrorStr2(handle.get()));
    Pixels pixels = Prepare("JPEG", width, height, max_side, halved);
    const bool has_inks = colours == TJCS_CMYK || colours == TJCS_YCCK;
    const int result = tjDecompress2(handle.get(), bytes.data(), bytes.size(),
                                     reinterpret_cast<uint8_t*>(pixels.argb.data()), pixels.width, 0,
                                     pixels.height, has_inks ? TJPF_CMYK : TJPF_BGRA, TJFLAG_LIMITSCANS);
    // Oddities that leave the whole picture readable are mere warnings, and so is its early end.
    const std::string_view problem = result ? tjGetErrorStr2(handle.get()) : "";
    if (result && (tjGetErrorCode(handle.get()) != TJERR_WARNING || problem.starts_with("Premature end")))
        ThrowBroken("JPEG", problem.data());
    if (has_inks)
        std::transform(pixels.argb.begin(), pixels.argb.end(), pixels.argb.begin(), FromInks);
    return pixels;
}

/// The first picture of a GIF, laid on its canvas.
class GifReader
{
public:
    explicit GifReader(const Bytes& bytes)
        : bytes(bytes)
        , file(DGifOpen(this, Read, &error), [](GifFileType* file) { return DGifCloseFile(file, nullptr); })
    {
        if (!file)
            ThrowBroken("GIF", GifErrorString(error));
    }

    Pixels Decode(int max_side)
    {
        GoToPicture();
        const GifImageDesc& part = file->Image;
        const ColorMapObject* colours = part.ColorMap ? part.ColorMap : file->SColorMap;
        if (!colours)
            ThrowBroken("GIF", "it has no colours");
        Pixels pixels = Prepare("GIF", file->SWidth, file->SHeight, max_side);
        std::vector<uint8_t> line(part.Width);
        const auto read_row = [&](int row) {
            Check(DGifGetLine(file.get(), line.data(), part.Width));
            const int y = part.Top + row;
            for (int x = 0; x < part.Width; x++)
                if (y < pixels.height && part.Left + x < pixels.width && line[x] < colours->ColorCount &&
                    line[x] != transparent) {
                    const GifColorType& colour = colours->Colors[line[x]];
                    pixels.argb[size_t(y) * pixels.width + part.Left + x] =
                        0xFF000000 | colour.Red << 16 | colour.Green << 8 | colour.Blue;
                }
        };
        // Interlaced: every eighth row, those halfway between them, and so on.
        constexpr int PASSES[][2] = {{0, 8}, {4, 8}, {2, 4}, {1, 2}};
        if (part.Interlace)
            for (const auto& [first, step] : PASSES)
                for (int row = first; row < part.Height; row += step)
                    read_row(row);
        else
            for (int row = 0; row < part.Height; row++)
                read_row(row);
        return pixels;
    }

private:
    static int Read(GifFileType* file, GifByteType* to, int count)
    {
        GifReader& reader = *static_cast<GifReader*>(file->UserData);
        const size_t read = std::min(size_t(count), reader.bytes.size() - reader.at);
        std::copy_n(reader.bytes.begin() + reader.at, read, to);
        reader.at += read;
        return int(read);
    }

    void Check(int result)
    {
        if (result == GIF_ERROR)
            ThrowBroken("GIF", GifErrorString(file->Error));
    }

    void GoToPicture()
    {
        GifRecordType record;
        while (Check(DGifGetRecordType(file.get(), &record)), record == EXTENSION_RECORD_TYPE) {
            int code = 0;
            GifByteType* block = nullptr;
            Check(DGifGetExtension(file.get(), &code, &block));
            while (block) {
                GraphicsControlBlock control;
                if (code == GRAPHICS_EXT_FUNC_CODE &&
                    DGifExtensionToGCB(block[0], block + 1, &control) == GIF_OK)
                    transparent = control.TransparentColor;
                Check(DGifGetExtensionNext(file.get(), &block));
            }
        }
        if (record != IMAGE_DESC_RECORD_TYPE)
            ThrowBroken("GIF", "it holds none");
        Check(DGifGetImageDesc(file.get()));
    }

    const Bytes& bytes;
    size_t at = 0;
    int error = 0;
    int transparent = NO_TRANSPARENT_COLOR;
    std::unique_ptr<GifFileType, int (*)(GifFileType*)> file;
};

void CheckNotFreed(int width, int height)
{
    if (width < 1 || height < 1)
        throw Error("a freed picture cannot be encoded");
}

} // namespace

Pixels Decode(const Bytes& bytes, int max_side)
{
    if (Begins(bytes, "\x89PNG\r\n\x1A\n"))
        return DecodePng(bytes, max_side);
    if (int width = 0, height = 0; Begins(bytes, JPEG_MARK))
        return DecodeJpeg(bytes, max_side, false, width, height);
    if (Begins(bytes, "GIF87a") || Begins(bytes, "GIF89a"))
        return GifReader(bytes).Decode(max_side);
    throw Error("neither a PNG, a JPEG nor a GIF picture");
}

Pixels DecodeHalved(const Bytes& bytes, int max_side, int& width, int& height)
{
    if (Begins(bytes, JPEG_MARK)) // it gives its half without the whole ever being made
        return DecodeJpeg(bytes, max_side, true, width, height);
    Pixels whole = Decode(bytes, max_side);
    width = whole.width;
    height = whole.height;
    return Halve(std::move(whole));
}

Bytes EncodePng(int width, int height, const uint32_t* argb)
{
    CheckNotFreed(width, height);
    png_image image = {};
    image.version = PNG_IMAGE_VERSION;
    image.width = width;
    image.height = height;
    image.format = PNG_FORMAT_BGRA;
    image.flags = PNG_IMAGE_FLAG_FAST; // photos are saved while the child looks on
    png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(image);
    Bytes bytes(size);
    if (!png_image_write_to_memory(&image, bytes.data(), &size, 0, argb, 0, nullptr))
        throw Error(std::string("a picture could not be encoded as PNG: ") + image.message);
    bytes.resize(size);
    return bytes;
}

Bytes EncodeJpeg(int width, int height, const uint32_t* argb, int quality)
{
    CheckNotFreed(width, height);
    const JpegHandle handle(tjInitCompress(), tjDestroy);
    uint8_t* jpeg = nullptr;
    unsigned long size = 0;
    const int result = tjCompress2(handle.get(), reinterpret_cast<const uint8_t*>(argb), width, 0, height,
                                   TJPF_BGRX, &jpeg, &size, TJSAMP_420, std::clamp(quality, 1, 100), 0);
    const std::unique_ptr<uint8_t, decltype(&tjFree)> closing(jpeg, tjFree);
    if (result != 0)
        throw Error(std::string("a picture could not be encoded as JPEG: ") + tjGetErrorStr2(handle.get()));
    return Bytes(jpeg, jpeg + size);
}

} // namespace Runtime::PictureCodec
