/*
 * Turns PNG, JPEG and GIF bytes into plain pixel arrays, and pixel arrays back into PNG or JPEG.
 * The leading bytes alone choose the decoder. Each decoder opens the file, hands the size from its
 * header to `Prepare`, which rejects it or allocates, and only then reads pixels into the result.
 * Failures travel as `Error`, except in `MemoryToDecode`, which answers them with 0.
 */
#include "PictureCodec.h"

#include "JpegFile.h"
#include "Pixels.h"
#include "PngFile.h"

#include "runtime/base/Error.h"

#include <algorithm>
#include <gif_lib.h>
#include <memory>
#include <string>

namespace Runtime::PictureCodec
{

namespace
{

// Neither mark contains a zero byte, so each literal gives the view its full length: 8 bytes here
// and 3 for JPEG.
constexpr std::string_view PNG_MARK = "\x89PNG\r\n\x1A\n";
constexpr std::string_view JPEG_MARK = "\xFF\xD8\xFF";

bool Begins(const Bytes& bytes, std::string_view start)
{
    return std::string_view(reinterpret_cast<const char*>(bytes.data()), bytes.size()).starts_with(start);
}

bool IsGif(const Bytes& bytes)
{
    return Begins(bytes, "GIF87a") || Begins(bytes, "GIF89a");
}

bool IsAllowed(uint32_t width, uint32_t height, int max_side)
{
    // A side too large for `int` becomes negative in `DecodeJpeg`, but turns back into the same
    // large unsigned value here and is rejected.
    return std::min(width, height) >= 1 && std::max(width, height) <= uint32_t(max_side);
}

[[noreturn]] void ThrowBroken(const char* type, const char* reason)
{
    // `GifErrorString` returns null for a code that it doesn't know, and a string can't be built
    // from null.
    throw Error(std::string("a broken ") + type + " picture: " + (reason ? reason : "unknown data"));
}

/// Allocates a transparent picture of that size, or half of it. Throws if the size is not allowed.
Pixels Prepare(const char* type, uint32_t width, uint32_t height, int max_side, bool halved = false)
{
    if (!IsAllowed(width, height, max_side))
        throw Error(std::string("a ") + type + " picture of " + std::to_string(width) + " x " +
                    std::to_string(height) + " pixels; a side can have 1 to " + std::to_string(max_side));
    // The limit applies to the full size. Halving rounds up, so 5 x 3 becomes 3 x 2, and a side of
    // 1 stays 1.
    if (halved) {
        width = (width + 1) / 2;
        height = (height + 1) / 2;
    }
    // The vector starts as zeros, which `GifReader` relies on for the pixels that it skips.
    return {int(width), int(height), std::vector<uint32_t>(size_t(width) * height)};
}

Pixels DecodePng(const Bytes& bytes, int max_side)
{
    PngFile file(bytes);
    Pixels pixels = Prepare("PNG", file.Width(), file.Height(), max_side);
    file.Read(pixels.argb.data());
    return pixels;
}

/// Sets `width` and `height` to the file's full size.
Pixels DecodeJpeg(const Bytes& bytes, int max_side, bool halved, int& width, int& height)
{
    JpegFile file(bytes);
    width = int(file.Width());
    height = int(file.Height());
    Pixels pixels = Prepare("JPEG", width, height, max_side, halved);
    file.Read(pixels.argb.data(), halved);
    return pixels;
}

/// Reads the first frame of a GIF and places it on the GIF's canvas.
class GifReader
{
public:
    // Opening already calls `Read` to fetch the header, so the canvas size is known after
    // construction, before any frame is read.
    explicit GifReader(const Bytes& bytes)
        : bytes(bytes)
        , file(DGifOpen(this, Read, &error), [](GifFileType* file) { return DGifCloseFile(file, nullptr); })
    {
        if (!file)
            ThrowBroken("GIF", GifErrorString(error));
    }

    uint32_t Width() const { return file->SWidth; }
    uint32_t Height() const { return file->SHeight; }

    Pixels Decode(int max_side)
    {
        GoToPicture();
        const GifImageDesc& part = file->Image;
        const ColorMapObject* colours = part.ColorMap ? part.ColorMap : file->SColorMap;
        if (!colours)
            ThrowBroken("GIF", "it has no colours");
        Pixels pixels = Prepare("GIF", Width(), Height(), max_side);
        std::vector<uint8_t> line(part.Width);
        const auto read_row = [&](int row) {
            // Rows below the canvas are read too, because the frame is one compressed stream that
            // can only be read in sequence.
            Check(DGifGetLine(file.get(), line.data(), part.Width));
            const int y = part.Top + row;
            // A frame may stick out of the canvas, and an index may lie beyond the colour table.
            // Such pixels stay 0.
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
        // For a frame of 10 rows, the stream holds rows 0 and 8, then 4, then 2 and 6, then 1, 3,
        // 5, 7 and 9.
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
    // At the end of the bytes it returns fewer than asked for. The library reports that as an
    // error, so a truncated file ends in an exception.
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
        // The comma makes `Check` run before `record` is compared, so a failed read never leaves
        // an unset value in use.
        while (Check(DGifGetRecordType(file.get(), &record)), record == EXTENSION_RECORD_TYPE) {
            int code = 0;
            GifByteType* block = nullptr;
            Check(DGifGetExtension(file.get(), &code, &block));
            while (block) {
                GraphicsControlBlock control;
                // The first byte of a block is its length, which the library checks before it
                // interprets the rest.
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
    // Declared last, so that the members that `Read` uses during opening are initialised before
    // it.
    std::unique_ptr<GifFileType, int (*)(GifFileType*)> file;
};

void CheckNotFreed(int width, int height)
{
    if (width < 1 || height < 1)
        throw Error("a freed picture cannot be encoded");
}

// Averages in premultiplied colour, so that the hidden colour of transparent pixels doesn't tint
// their neighbours. Each pass packs the smaller picture at the start of the same array and updates
// the size, so the rest can be cut off afterwards.
void Halve(Pixels& pixels, int times)
{
    namespace Rows = Runtime::Pixels;
    uint32_t* argb = pixels.argb.data();
    Rows::Premultiply(argb, argb, int(pixels.argb.size()));
    for (int i = 0; i < times; i++)
        Rows::Halve(argb, pixels.width, pixels.height);
    pixels.argb.resize(size_t(pixels.width) * pixels.height);
    pixels.argb.shrink_to_fit();
    Rows::Unpremultiply(pixels.argb.data(), pixels.argb.data(), int(pixels.argb.size()));
}

} // namespace

Pixels Decode(const Bytes& bytes, int max_side)
{
    if (Begins(bytes, PNG_MARK))
        return DecodePng(bytes, max_side);
    if (int width = 0, height = 0; Begins(bytes, JPEG_MARK))
        return DecodeJpeg(bytes, max_side, false, width, height);
    if (IsGif(bytes))
        return GifReader(bytes).Decode(max_side);
    throw Error("neither a PNG, a JPEG nor a GIF picture");
}

Pixels DecodeHalved(const Bytes& bytes, int max_side, int& width, int& height)
{
    if (Begins(bytes, JPEG_MARK)) // JPEG can be decoded directly at half size
        return DecodeJpeg(bytes, max_side, true, width, height);
    Pixels pixels = Decode(bytes, max_side);
    // The full size must be noted before `Halve` overwrites it.
    width = pixels.width;
    height = pixels.height;
    Halve(pixels, 1);
    return pixels;
}

void Shrink(Pixels& pixels, int enough)
{
    // Counting first means that the colours are converted only once, however many halvings follow.
    // With 1000 x 600 pixels and an `enough` of 100, the shorter side gives 300, 150 and 75, so
    // the picture is halved twice. `enough` must be at least 1, or the loop would not end.
    int times = 0;
    while (std::min(pixels.width, pixels.height) >> (times + 1) >= enough)
        times++;
    if (times > 0)
        Halve(pixels, times);
}

uint64_t MemoryToDecode(const Bytes& bytes, int max_side)
{
    const auto memory = [&](const auto& file, uint64_t besides = 0) -> uint64_t {
        if (!IsAllowed(file.Width(), file.Height(), max_side))
            return 0;
        // For 1000 x 500 pixels this is 2,000,000 bytes, plus what the JPEG decoder needs for
        // itself.
        return uint64_t(file.Width()) * file.Height() * sizeof(uint32_t) + besides;
    };
    try {
        if (Begins(bytes, PNG_MARK))
            return memory(PngFile(bytes));
        if (Begins(bytes, JPEG_MARK)) {
            JpegFile file(bytes);
            return memory(file, file.WorkingMemory());
        }
        return IsGif(bytes) ? memory(GifReader(bytes)) : 0;
    } catch (const Error&) {
        return 0;
    }
}

Bytes EncodePng(int width, int height, const uint32_t* argb)
{
    CheckNotFreed(width, height);
    return PngFile::Encode(width, height, argb);
}

Bytes EncodeJpeg(int width, int height, const uint32_t* argb, int quality)
{
    CheckNotFreed(width, height);
    return JpegFile::Encode(width, height, argb, quality);
}

} // namespace Runtime::PictureCodec
