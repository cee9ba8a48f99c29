#pragma once

#include "runtime/files/Files.h"

#include <memory>

namespace Runtime
{

/// Every sound is heard, and read, as stereo frames at this rate.
constexpr int SOUND_RATE = 44100;
constexpr double FRAMES_PER_MILLISECOND = SOUND_RATE / 1000.0;

/// The bytes of an MP3 or WAV file and its length in frames. It never changes, so every thread may read it.
struct SoundFile
{
    /// Throws for bytes that are no sound, and for one that is empty or too long.
    explicit SoundFile(const Bytes& bytes);

    const Bytes bytes;
    int64_t frames = 0;
};

/// Decodes a sound in pieces: stereo frames at `SOUND_RATE`, amplitudes of -1 to 1, left and right in turn.
/// It belongs to one thread at a time.
class SoundReader
{
public:
    explicit SoundReader(std::shared_ptr<const SoundFile> file);
    ~SoundReader();

    /// Reads the next frames and tells how many: fewer than asked for only at the sound's end. What is broken
    /// within the file reads as silence.
    int Read(float* out, int count);
    void Seek(int64_t frame);
    int64_t Position() const { return position; }

private:
    class Decoder;
    class Resampler;
    friend struct SoundFile;

    int Fetch(float* out, int count);

    std::shared_ptr<const SoundFile> file;
    std::unique_ptr<Decoder> decoder;
    std::unique_ptr<Resampler> resampler; // none for a file of the right rate
    int64_t position = 0;
};

} // namespace Runtime
