#include "JpegFile.h"

#include "runtime/base/Error.h"

#include <algorithm>
#include <jerror.h>
#include <memory>
#include <turbojpeg.h>

namespace Runtime
{

namespace
{

constexpr int MOST_SCANS = 500; // each takes a few bytes in the file and a pass over the whole picture

/// Converts a pixel of a CMYK JPEG, which holds the inverted amounts of black, yellow, magenta and cyan.
uint32_t FromInks(uint32_t inks)
{
    const uint32_t black = inks >> 24;
    const auto mix = [&](int shift) { return (inks >> shift & 255) * black / 255; };
    return 0xFF000000 | mix(0) << 16 | mix(8) << 8 | mix(16);
}

} // namespace

/// The library reports errors with longjmp, so `step` must not hold anything with a destructor.
template <class Step>
void JpegFile::Try(Step step)
{
    if (setjmp(on_failure))
        throw Error(std::string("a broken JPEG picture: ") + failure);
    step();
}

void JpegFile::Fail(j_common_ptr jpeg)
{
    JpegFile& file = *static_cast<JpegFile*>(jpeg->client_data);
    jpeg->err->format_message(jpeg, file.failure);
    std::longjmp(file.on_failure, 1);
}

/// The library only warns about a truncated file and fills the rest with grey, so make that an error.
void JpegFile::Warn(j_common_ptr jpeg, int)
{
    if (jpeg->err->msg_code == JWRN_JPEG_EOF)
        Fail(jpeg);
}

void JpegFile::LimitScans(j_common_ptr jpeg)
{
    JpegFile& file = *static_cast<JpegFile*>(jpeg->client_data);
    if (file.state.jpeg.input_scan_number <= MOST_SCANS)
        return;
    std::snprintf(file.failure, sizeof(file.failure), "it has more than %d scans", MOST_SCANS);
    std::longjmp(file.on_failure, 1);
}

JpegFile::JpegFile(const Bytes& bytes)
{
    jpeg_decompress_struct& jpeg = state.jpeg;
    jpeg.err = jpeg_std_error(&errors);
    jpeg.client_data = this;
    errors.error_exit = Fail;
    errors.emit_message = Warn;
    progress.progress_monitor = LimitScans;
    Try([&] {
        jpeg_create_decompress(&jpeg);
        jpeg.progress = &progress;
        jpeg_mem_src(&jpeg, bytes.data(), bytes.size());
        jpeg_read_header(&jpeg, true);
    });
}

uint64_t JpegFile::WorkingMemory()
{
    jpeg_decompress_struct& jpeg = state.jpeg;
    uint64_t blocks = 0;
    if (jpeg_has_multiple_scans(&jpeg))
        for (int i = 0; i < jpeg.num_components; i++)
            blocks += uint64_t(jpeg.comp_info[i].width_in_blocks) * jpeg.comp_info[i].height_in_blocks;
    return blocks * sizeof(JBLOCK);
}

void JpegFile::Read(uint32_t* argb, bool halved)
{
    jpeg_decompress_struct& jpeg = state.jpeg;
    const bool has_inks = jpeg.jpeg_color_space == JCS_CMYK || jpeg.jpeg_color_space == JCS_YCCK;
    jpeg.out_color_space = has_inks ? JCS_CMYK : JCS_EXT_BGRA;
    jpeg.scale_denom = halved ? 2 : 1;
    Try([&] {
        jpeg_start_decompress(&jpeg);
        while (jpeg.output_scanline < jpeg.output_height) {
            auto row = reinterpret_cast<JSAMPROW>(argb + size_t(jpeg.output_scanline) * jpeg.output_width);
            jpeg_read_scanlines(&jpeg, &row, 1);
        }
        jpeg_finish_decompress(&jpeg);
    });
    if (has_inks)
        std::transform(argb, argb + size_t(jpeg.output_width) * jpeg.output_height, argb, FromInks);
}

Bytes JpegFile::Encode(int width, int height, const uint32_t* argb, int quality)
{
    const std::unique_ptr<void, decltype(&tjDestroy)> handle(tjInitCompress(), tjDestroy);
    uint8_t* jpeg = nullptr;
    unsigned long size = 0;
    const int result = tjCompress2(handle.get(), reinterpret_cast<const uint8_t*>(argb), width, 0, height,
                                   TJPF_BGRX, &jpeg, &size, TJSAMP_420, std::clamp(quality, 1, 100), 0);
    const std::unique_ptr<uint8_t, decltype(&tjFree)> closing(jpeg, tjFree);
    if (result != 0)
        throw Error(std::string("a picture could not be encoded as JPEG: ") + tjGetErrorStr2(handle.get()));
    return Bytes(jpeg, jpeg + size);
}

} // namespace Runtime
