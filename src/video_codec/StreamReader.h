#pragma once

#include "video_codec/Ffmpeg.h"

#include <fstream>

namespace Ffmpeg
{

/// Decodes the first video or audio stream of an FLV or MP4 file. FFmpeg gets its bytes from this class and
/// may not open anything itself. All times are in seconds from the file's first packet.
class StreamReader
{
public:
    /// Throws for any other container format, and if no stream of that type can be decoded.
    StreamReader(const Runtime::VideoInput& input, AVMediaType type);
    StreamReader(const StreamReader&) = delete;

    /// Decodes the next frame. Returns false at the end of the file; throws for broken data.
    bool Next();
    const AVFrame& Frame() const { return *frame; }
    double FrameTime() const;
    /// Goes to the key frame at or before a time.
    void Seek(double time);

    double Duration() const; // as the file claims it
    double FrameRate() const;
    double ReadUntil() const { return read_until; } // the end of the latest packet of any stream

private:
    static int ReadBytes(void* reader, uint8_t* out, int count);
    static int64_t SeekBytes(void* reader, int64_t offset, int whence);

    void OpenBytes(const Runtime::VideoInput& input);
    const char* ContainerName();
    void OpenContainer();
    void FindStream(AVMediaType type);
    void OpenDecoder();
    bool ReadPacket();

    std::shared_ptr<const std::vector<uint8_t>> bytes;
    std::ifstream file;
    int64_t size = 0;
    int64_t position = 0;

    Owned<AVIOContext> io;
    Owned<AVFormatContext> format;
    Owned<AVCodecContext> decoder;
    Owned<AVPacket> packet = Own(av_packet_alloc());
    Owned<AVFrame> frame = Own(av_frame_alloc());
    AVStream* stream = nullptr;
    double origin = -1; // negative until the first packet has been read
    double read_until = 0;
};

} // namespace Ffmpeg
