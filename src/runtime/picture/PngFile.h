#pragma once

#include "runtime/files/Files.h"

#include <png.h>

namespace Runtime
{

/// Reads a PNG file for `PictureCodec`. The constructor reads the header; both it and `Read` throw for a
/// broken file. The bytes must outlive the reader.
class PngFile
{
public:
    explicit PngFile(const Bytes& bytes);

    uint32_t Width() const { return png_get_image_width(state.png, state.info); }
    uint32_t Height() const { return png_get_image_height(state.png, state.info); }
    void Read(uint32_t* argb); // width x height pixels

    static Bytes Encode(int width, int height, const uint32_t* argb);

private:
    struct State
    {
        State() = default;
        State(const State&) = delete;
        ~State() { png_destroy_read_struct(&png, &info, nullptr); }

        png_structp png = nullptr;
        png_infop info = nullptr;
    };

    template <class Step>
    void Try(Step step);
    static void Fail(png_structp png, const char* reason);
    static void Fetch(png_structp png, png_bytep to, size_t count);

    const Bytes& bytes;
    size_t position = 0;
    std::string failure;
    State state;
};

} // namespace Runtime
