#pragma once

#include "runtime/video/VideoCodec.h"

#include <stdexcept>

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libswresample/swresample.h>
#include <libswscale/swscale.h>
}

/// Owning pointers for FFmpeg's objects, and its errors as exceptions.
namespace Ffmpeg
{

struct Free
{
    void operator()(AVCodecContext* codec) const { avcodec_free_context(&codec); }
    void operator()(AVFrame* frame) const { av_frame_free(&frame); }
    void operator()(AVPacket* packet) const { av_packet_free(&packet); }
    void operator()(SwsContext* scaler) const { sws_freeContext(scaler); }
    void operator()(SwrContext* resampler) const { swr_free(&resampler); }
    void operator()(AVFormatContext* format) const
    {
        format->iformat ? avformat_close_input(&format) : avformat_free_context(format);
    }
    void operator()(AVIOContext* io) const
    {
        av_free(io->buffer);
        avio_context_free(&io);
    }
};

template <class T>
using Owned = std::unique_ptr<T, Free>;

/// Takes ownership of an object that FFmpeg has just allocated. Throws if it is null.
template <class T>
Owned<T> Own(T* object)
{
    if (!object)
        throw std::runtime_error("the video library cannot handle this video");
    return Owned<T>(object);
}

/// Throws if `result` is negative. The message is `what` followed by FFmpeg's error text.
inline void Check(int result, const char* what)
{
    char reason[AV_ERROR_MAX_STRING_SIZE];
    if (result < 0)
        throw std::runtime_error(std::string(what) + ": " +
                                 av_make_error_string(reason, sizeof(reason), result));
}

constexpr int IO_BUFFER_SIZE = 32768;

/// Returns the position that an FFmpeg seek leads to in a stream of `size` bytes, or a negative error code if
/// that is outside the stream.
inline int64_t SeekTarget(int64_t offset, int whence, int64_t position, int64_t size)
{
    whence &= ~AVSEEK_FORCE;
    const int64_t base = whence == SEEK_CUR ? position : whence == SEEK_END ? size : 0;
    return offset < -base || offset > size - base ? AVERROR(EINVAL) : base + offset;
}

std::unique_ptr<Runtime::PictureTrack> OpenPictures(const Runtime::VideoInput& input);
std::unique_ptr<Runtime::SoundTrack> OpenSound(const Runtime::VideoInput& input, int rate);
std::vector<uint8_t> Encode(const Runtime::Film& film);

} // namespace Ffmpeg
