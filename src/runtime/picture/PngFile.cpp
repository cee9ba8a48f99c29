/*
 * Decodes PNG files with libpng into 0xAARRGGBB pixels, and encodes such pixels as PNG. Decoding
 * steps run inside `Try`, which turns libpng's error jump into an exception, while `Fetch`
 * supplies the bytes. `Read` continues where the constructor stopped in the file, so an object
 * decodes its picture once.
 */
#include "PngFile.h"

#include "runtime/base/Error.h"

#include <algorithm>

namespace Runtime
{

/// The library reports errors with longjmp, so `step` must not hold anything with a destructor.
template <class Step>
void PngFile::Try(Step step)
{
    if (setjmp(png_jmpbuf(state.png)))
        throw Error("a broken PNG picture: " + failure);
    step();
}

void PngFile::Fail(png_structp png, const char* reason)
{
    // The text is copied because the jump abandons the stack frames that `reason` may point into.
    static_cast<PngFile*>(png_get_error_ptr(png))->failure = reason;
    png_longjmp(png, 1);
}

void PngFile::Fetch(png_structp png, png_bytep to, size_t count)
{
    PngFile& file = *static_cast<PngFile*>(png_get_io_ptr(png));
    // `position` never exceeds the size, so this subtraction cannot wrap, whereas adding a huge
    // `count` to it could.
    if (count > file.bytes.size() - file.position)
        png_error(png, "it is cut off");
    std::copy_n(file.bytes.data() + file.position, count, to);
    file.position += count;
}

PngFile::PngFile(const Bytes& bytes)
    : bytes(bytes)
{
    const auto ignore_warning = [](png_structp, const char*) {};
    state.png = png_create_read_struct(PNG_LIBPNG_VER_STRING, this, Fail, ignore_warning);
    state.info = png_create_info_struct(state.png);
    // libpng also returns null here if the reader is null, so one test covers both. `state` is
    // already constructed, so its destructor frees what exists when this throws.
    if (!state.info)
        throw std::bad_alloc();
    Try([&] {
        png_set_read_fn(state.png, this, Fetch);
        // Texts and colour profiles can unpack to any size. Of the optional chunks only the gamma is read.
        static constexpr png_byte GAMMA_CHUNKS[] = "gAMA\0sRGB";
        png_set_keep_unknown_chunks(state.png, PNG_HANDLE_CHUNK_NEVER, nullptr, -1);
        // This must come second, as it overrides the call above for two names of five bytes each,
        // including their final zeros.
        png_set_keep_unknown_chunks(state.png, PNG_HANDLE_CHUNK_AS_DEFAULT, GAMMA_CHUNKS, 2);
        png_read_info(state.png, state.info);
    });
}

void PngFile::Read(uint32_t* argb)
{
    Try([&] {
        png_structp png = state.png;
        png_set_alpha_mode(png, PNG_ALPHA_PNG, PNG_DEFAULT_sRGB); // also for a file that names no gamma
        png_set_expand(png);
        png_set_scale_16(png);
        png_set_gray_to_rgb(png);
        png_set_add_alpha(png, 0xFF, PNG_FILLER_AFTER);
        png_set_bgr(png);
        const int passes = png_set_interlace_handling(png);
        png_read_update_info(png, state.info);
        // This is tested before any row is written, since longer rows would run past the caller's
        // buffer.
        if (png_get_rowbytes(png, state.info) != Width() * sizeof(uint32_t))
            png_error(png, "its pixels cannot be converted");
        // Each pass of an interlaced file fills in more of the same rows, so `argb` must keep its
        // content between passes.
        for (int pass = 0; pass < passes; pass++)
            for (size_t y = 0; y < Height(); y++)
                png_read_row(png, reinterpret_cast<png_bytep>(argb + y * Width()), nullptr);
    });
    std::replace_if(
        argb, argb + size_t(Width()) * Height(), [](uint32_t pixel) { return pixel >> 24 == 0; }, 0);
}

Bytes PngFile::Encode(int width, int height, const uint32_t* argb)
{
    png_image image = {};
    image.version = PNG_IMAGE_VERSION;
    image.width = width;
    image.height = height;
    image.format = PNG_FORMAT_BGRA;
    image.flags = PNG_IMAGE_FLAG_FAST; // the child is waiting while a photo is saved
    // With room for the worst case, one call is enough; it then sets `size` to the real length.
    png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(image);
    Bytes bytes(size);
    if (!png_image_write_to_memory(&image, bytes.data(), &size, 0, argb, 0, nullptr))
        throw Error(std::string("a picture could not be encoded as PNG: ") + image.message);
    bytes.resize(size);
    return bytes;
}

} // namespace Runtime
