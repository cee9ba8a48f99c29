#pragma once

#include "runtime/files/Files.h"
#include "runtime/sound/SoundSource.h"

#include <memory>

namespace Runtime
{

class SoundDecoder;

/// The bytes of an MP3 or WAV file and its length in frames. It never changes, so every thread may read it.
struct SoundFile
{
    /// Throws if the bytes are not a valid sound file, or if the sound is empty or too long.
    explicit SoundFile(const Bytes& bytes);

    const Bytes bytes;
    int64_t frames = 0;
};

/// Decodes a sound file in pieces. Only one thread may use it at a time.
class SoundReader : public SoundSource
{
public:
    explicit SoundReader(std::shared_ptr<const SoundFile> file);
    ~SoundReader() override;

    /// Corrupt parts of the file are read as silence.
    int Read(float* out, int count) override;
    void Seek(int64_t frame) override;
    int64_t Position() const { return position; }

private:
    class Resampler;

    int Fetch(float* out, int count);

    std::shared_ptr<const SoundFile> file;
    std::unique_ptr<SoundDecoder> decoder;
    std::unique_ptr<Resampler> resampler; // null if the file already has `SOUND_RATE`
    int64_t position = 0;
};

} // namespace Runtime
