#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Runtime
{

/// Where a video's bytes are: in memory, or else in a file.
struct VideoInput
{
    std::shared_ptr<const std::vector<uint8_t>> bytes;
    std::string path;
};

struct VideoInfo
{
    int width = 0;
    int height = 0;
    double duration = 0;   // seconds
    double frame_rate = 0; // pictures a second; 0 when the file doesn't say
};

struct VideoFrame
{
    double time = 0;              // seconds
    std::vector<uint32_t> pixels; // opaque 0xAARRGGBB, always of the size in `VideoInfo`
};

/// Decodes the pictures of a video. Only one thread may use it at a time.
class PictureTrack
{
public:
    virtual ~PictureTrack() = default;

    virtual VideoInfo Info() const = 0;
    /// Moves on to the next picture. Returns false after the last one; throws when the video is broken or cut
    /// off.
    virtual bool Next() = 0;
    virtual double Time() const = 0;    // of the current picture
    virtual VideoFrame GetFrame() = 0;  // converts the current picture, which is most of the work
    virtual void Seek(double time) = 0; // to a picture at or before that time, which `Next` then decodes
};

/// Decodes the sound of a video. Only one thread may use it at a time.
class SoundTrack
{
public:
    virtual ~SoundTrack() = default;

    /// Writes exactly `count` stereo frames, beginning with frame `first`. Whatever is missing or broken
    /// reads as silence.
    virtual void Read(int64_t first, float* out, int count) = 0;
};

/// A video to be encoded.
struct Film
{
    bool is_mp4 = false; // else FLV
    int width = 0;       // width and height must be even
    int height = 0;
    int frame_rate = 30;
    int frames = 0;
    std::function<const uint32_t*(int frame)> draw; // called for each frame in order; returns its pixels
    std::vector<float> samples;                     // stereo frames; empty for a video without sound
    int sound_rate = 0;
};

/// The interface of the library "video_codec.so". It throws only standard exceptions, and any thread may call
/// it.
class VideoCodec
{
public:
    static constexpr int MAX_PIXELS = 1920 * 1088;
    static constexpr int MAX_SIDE = 4096;
    static constexpr double MAX_DURATION = 4 * 3600; // seconds

    /// Loads the library at the first call. Returns null where it is not installed.
    static const VideoCodec* Load();
    static std::string LibraryPath();

    /// Returns "flv" or "mp4", judging by the first bytes, or null for any other file.
    static const char* ContainerOf(const uint8_t* start, size_t size)
    {
        const std::string_view text(reinterpret_cast<const char*>(start), size);
        return text.starts_with("FLV") ? "flv" : text.substr(0, 8).ends_with("ftyp") ? "mp4" : nullptr;
    }
    /// Throws for anything but FLV and MP4, and for a video beyond the limits above.
    virtual std::unique_ptr<PictureTrack> OpenPictures(const VideoInput& input) const = 0;
    /// The track gives `rate` frames a second. Returns null for a video without a sound that can be played.
    virtual std::unique_ptr<SoundTrack> OpenSound(const VideoInput& input, int rate) const = 0;
    /// Encodes H.264 and AAC; for the content builder and tests.
    virtual std::vector<uint8_t> Encode(const Film& film) const = 0;

protected:
    ~VideoCodec() = default;
};

} // namespace Runtime

/// The one function that the library exports.
extern "C" const Runtime::VideoCodec* GetVideoCodec();
