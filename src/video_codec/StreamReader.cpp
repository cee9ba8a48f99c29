/*
 * Pulls packets out of a file or a byte vector through FFmpeg's demuxer and decodes those of one
 * stream. The constructor's steps build on one another: the bytes reveal the container, its
 * packets reveal the stream, and the stream decides the decoder. Afterwards `Next` calls
 * `ReadPacket` whenever the decoder wants more input. `ReadPacket` also maintains `origin`, from
 * which times are counted, and `read_until`, which takes in packets of the other streams too.
 */
#include "video_codec/StreamReader.h"

#include <algorithm>
#include <cstring>
#include <filesystem>

namespace Ffmpeg
{

namespace
{

constexpr double LATEST_STREAM_START = 10; // seconds; an FLV's streams are only found by their packets
constexpr int MAX_STREAMS = 16;

/// The usual codecs of the two containers. FFmpeg's hundreds of other decoders never see untrusted data.
constexpr AVCodecID CODECS[] = {AV_CODEC_ID_H264,       AV_CODEC_ID_MPEG4,     AV_CODEC_ID_FLV1,
                                AV_CODEC_ID_VP6F,       AV_CODEC_ID_AAC,       AV_CODEC_ID_MP3,
                                AV_CODEC_ID_NELLYMOSER, AV_CODEC_ID_ADPCM_SWF, AV_CODEC_ID_PCM_S16LE};

// In a stream that counts milliseconds, 2500 gives 2.5. A missing timestamp counts as 0.
double Seconds(int64_t timestamp, const AVStream& stream)
{
    return timestamp == AV_NOPTS_VALUE ? 0 : double(timestamp) * av_q2d(stream.time_base);
}

int RefuseToOpen(AVFormatContext*, AVIOContext**, const char*, int, AVDictionary**)
{
    return AVERROR(EPERM);
}

} // namespace

StreamReader::StreamReader(const Runtime::VideoInput& input, AVMediaType type)
{
    OpenBytes(input);
    OpenContainer();
    FindStream(type);
    OpenDecoder();
    // `FindStream` has already taken this packet from the file. Without it the decoder would miss
    // the start of the stream, usually a key frame.
    Check(avcodec_send_packet(decoder.get(), packet.get()), "the video is broken");
}

void StreamReader::OpenBytes(const Runtime::VideoInput& input)
{
    bytes = input.bytes;
    // Bytes in memory take precedence over the path. `file_size` throws if there is no such file.
    size = int64_t(bytes ? bytes->size() : std::filesystem::file_size(input.path));
    if (!bytes)
        file.open(input.path, std::ios::binary);
}

int StreamReader::ReadBytes(void* reader, uint8_t* out, int count)
{
    StreamReader& self = *static_cast<StreamReader*>(reader);
    // With 10 bytes left, a request for 32768 becomes 10. At the end the callback must return
    // `AVERROR_EOF`, not 0.
    count = int(std::min<int64_t>(count, self.size - self.position));
    if (count <= 0)
        return AVERROR_EOF;
    if (self.bytes)
        std::memcpy(out, self.bytes->data() + self.position, size_t(count));
    else if (!self.file.seekg(self.position).read(reinterpret_cast<char*>(out), count))
        return AVERROR(EIO);
    self.position += count;
    return count;
}

int64_t StreamReader::SeekBytes(void* reader, int64_t offset, int whence)
{
    StreamReader& self = *static_cast<StreamReader*>(reader);
    if (whence == AVSEEK_SIZE)
        return self.size;
    const int64_t target = SeekTarget(offset, whence, self.position, self.size);
    // A refused seek leaves the position as it was. Seeking exactly to the end is allowed, and the
    // next read then reports the end.
    return target < 0 ? target : self.position = target;
}

/// Picks the container from the first bytes, so that FFmpeg never probes its other demuxers.
const char* StreamReader::ContainerName()
{
    // In a file of fewer than 8 bytes the rest stays zero.
    uint8_t start[8] = {};
    ReadBytes(this, start, sizeof(start));
    // The demuxer has to see these bytes again.
    position = 0;
    if (const char* container = Runtime::VideoCodec::ContainerOf(start, sizeof(start)))
        return container;
    throw std::runtime_error("the video is neither FLV nor MP4");
}

void StreamReader::OpenContainer()
{
    const AVInputFormat* container = av_find_input_format(ContainerName());
    auto* buffer = static_cast<uint8_t*>(av_malloc(IO_BUFFER_SIZE));
    io = Own(avio_alloc_context(buffer, IO_BUFFER_SIZE, 0, this, ReadBytes, nullptr, SeekBytes));
    AVFormatContext* opened = Own(avformat_alloc_context()).release(); // freed by FFmpeg when opening fails
    // FFmpeg doesn't free an I/O context that it was given, so `io` keeps it. This and the next
    // two settings must precede the opening.
    opened->pb = io.get();
    opened->io_open = RefuseToOpen;
    opened->max_streams = MAX_STREAMS;
    Check(avformat_open_input(&opened, "", container, nullptr), "the video is broken");
    format.reset(opened);
}

/// Reads up to the stream's first packet. FFmpeg's own search would decode pictures of any size.
void StreamReader::FindStream(AVMediaType type)
{
    while (ReadPacket()) {
        // Looked up for each packet, as an FLV's streams may appear while reading. Cover art
        // counts as a video stream in FFmpeg, hence the test for attached pictures.
        stream = format->streams[packet->stream_index];
        if (stream->codecpar->codec_type == type && !(stream->disposition & AV_DISPOSITION_ATTACHED_PIC))
            return;
        // In an FLV with sound alone, the search for pictures stops here instead of reading the
        // whole file.
        if (read_until > LATEST_STREAM_START)
            break;
    }
    throw std::runtime_error("the video has nothing to play");
}

void StreamReader::OpenDecoder()
{
    const AVCodecID id = stream->codecpar->codec_id;
    const AVCodec* codec = std::ranges::count(CODECS, id) ? avcodec_find_decoder(id) : nullptr;
    if (!codec)
        throw std::runtime_error("the video's encoding is not supported");
    decoder = Own(avcodec_alloc_context3(codec));
    // The decoder needs all of this before it is opened: the parameters include the codec's setup
    // data, and `max_pixels` makes it refuse larger pictures.
    Check(avcodec_parameters_to_context(decoder.get(), stream->codecpar), "the video is broken");
    decoder->max_pixels = Runtime::VideoCodec::MAX_PIXELS;
    decoder->pkt_timebase = stream->time_base;
    Check(avcodec_open2(decoder.get(), codec, nullptr), "the video cannot be decoded");
}

bool StreamReader::ReadPacket()
{
    // Releases the previous packet, so its data is valid only until the next call.
    av_packet_unref(packet.get());
    const int result = av_read_frame(format.get(), packet.get());
    if (result == AVERROR_EOF)
        return false;
    Check(result, "the video is broken");
    // FFmpeg sets this flag when, for example, the file ends in the middle of a packet.
    if (packet->flags & AV_PKT_FLAG_CORRUPT)
        throw std::runtime_error("the video is cut off");
    const AVStream& owner = *format->streams[packet->stream_index];
    // Set once, by the first packet of any stream. A negative start becomes 0, or the next packet
    // would set it again.
    if (origin < 0)
        origin = std::max(Seconds(packet->dts, owner), 0.0);
    // A packet at 9.96 that lasts 0.04 ends at 9.5 if the origin is 0.5. The maximum is kept
    // because packets may come out of display order, and a seek back doesn't lower it.
    read_until =
        std::max(read_until, Seconds(packet->pts, owner) + Seconds(packet->duration, owner) - origin);
    return true;
}

bool StreamReader::Next()
{
    for (;;) {
        const int result = avcodec_receive_frame(decoder.get(), frame.get());
        if (result == AVERROR_EOF)
            return false;
        if (result != AVERROR(EAGAIN)) {
            Check(result, "the video is broken");
            return true;
        }
        // A null packet tells the decoder to hand out the frames it still holds. Once they are
        // out, it reports the end on every call until a seek.
        if (!ReadPacket())
            Check(avcodec_send_packet(decoder.get(), nullptr), "the video is broken");
        else if (packet->stream_index == stream->index && packet->size > 0)
            Check(avcodec_send_packet(decoder.get(), packet.get()), "the video is broken");
    }
}

double StreamReader::FrameTime() const
{
    return Seconds(frame->best_effort_timestamp, *stream) - origin;
}

void StreamReader::Seek(double time)
{
    // With an origin of 0.5, time 2 is 2500000 microseconds in the file, or 2500 in a stream that
    // counts milliseconds.
    const int64_t timestamp =
        av_rescale_q(int64_t((time + origin) * AV_TIME_BASE), {1, AV_TIME_BASE}, stream->time_base);
    // No key frame lies at or before a time that precedes the stream's first packet.
    if (av_seek_frame(format.get(), stream->index, timestamp, AVSEEK_FLAG_BACKWARD) < 0)
        Check(av_seek_frame(format.get(), stream->index, timestamp, 0), "the video cannot be sought");
    // Drops frames from the old position and lets a decoder that had reached the end accept
    // packets again.
    avcodec_flush_buffers(decoder.get());
}

double StreamReader::Duration() const
{
    if (format->duration > 0)
        return double(format->duration) / AV_TIME_BASE;
    // Without a total, the longest stream counts. If no length is known the result is 0, which
    // `Pictures` rejects.
    double longest = 0;
    for (unsigned i = 0; i < format->nb_streams; i++)
        longest = std::max(longest, Seconds(format->streams[i]->duration, *format->streams[i]));
    return longest;
}

double StreamReader::FrameRate() const
{
    // 30000/1001 gives about 29.97; 0 means that the rate is unknown.
    return stream->avg_frame_rate.den > 0 ? av_q2d(stream->avg_frame_rate) : 0;
}

} // namespace Ffmpeg
