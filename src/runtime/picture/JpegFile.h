#pragma once

#include "runtime/files/Files.h"

#include <csetjmp>
#include <cstdio>
#include <jpeglib.h>

namespace Runtime
{

/// Reads a JPEG file for `PictureCodec`. The constructor reads the header. Both it and `Read` throw if the
/// file is corrupt or truncated, but not for flaws that leave the whole picture readable. The bytes must
/// outlive the reader.
class JpegFile
{
public:
    explicit JpegFile(const Bytes& bytes);

    uint32_t Width() const { return state.jpeg.image_width; }
    uint32_t Height() const { return state.jpeg.image_height; }
    /// Returns the bytes that `Read` needs besides the pixels. A progressive file is buffered until its last
    /// scan.
    uint64_t WorkingMemory();
    /// Writes width x height pixels or, if `halved`, half the width and height, rounded up.
    void Read(uint32_t* argb, bool halved);

    static Bytes Encode(int width, int height, const uint32_t* argb, int quality);

private:
    struct State
    {
        State() = default;
        State(const State&) = delete;
        ~State() { jpeg_destroy_decompress(&jpeg); }

        jpeg_decompress_struct jpeg = {};
    };

    template <class Step>
    void Try(Step step);
    [[noreturn]] static void Fail(j_common_ptr jpeg);
    static void Warn(j_common_ptr jpeg, int level);
    static void LimitScans(j_common_ptr jpeg);

    jpeg_error_mgr errors = {};
    jpeg_progress_mgr progress = {};
    std::jmp_buf on_failure;
    char failure[JMSG_LENGTH_MAX] = "";
    State state;
};

} // namespace Runtime
