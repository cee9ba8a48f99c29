#pragma once

#include "runtime/files/Files.h"

#include <memory>

namespace Runtime
{

/// Decodes an MP3 or WAV file for `SoundReader`: stereo frames at the file's own rate.
class SoundDecoder
{
public:
    static constexpr int BLOCK = 1024; // the most frames that one `Read` returns

    /// Throws if the bytes are not a valid sound file. They must outlive the decoder.
    static std::unique_ptr<SoundDecoder> Open(const Bytes& bytes);
    virtual ~SoundDecoder() = default;

    virtual int Rate() const = 0;      // frames a second
    virtual int64_t CountFrames() = 0; // may walk through the whole file
    virtual void Seek(int64_t frame) = 0;
    /// Returns the number of frames written, 0 at the end of the file.
    virtual int Read(float* out, int count) = 0;
};

} // namespace Runtime
