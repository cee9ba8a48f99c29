/*
 * Encodes a film in memory as MP4 or FLV, with H.264 pictures and, if there are samples, AAC
 * sound. The constructor prepares the muxer and the codecs; `Run` then writes the header, each
 * picture followed by the sound up to its end, and the trailer. Pictures and sound both go through
 * `Write`, which passes the encoder's packets to the muxer. The muxer's output comes back through
 * `WriteBytes` and `SeekBytes` into `bytes`.
 */
#include "video_codec/Ffmpeg.h"

#include <algorithm>

extern "C" {
#include <libavutil/opt.h>
}

namespace Ffmpeg
{

using Runtime::Film;

namespace
{

constexpr int SOUND_BIT_RATE = 96000;
constexpr const char* FAILED = "the video cannot be encoded";

// Good for one `Run`, which moves the bytes out. FFmpeg keeps `this` for its callbacks, so the
// object must stay where it is, and the film must outlive it.
class Encoder
{
public:
    explicit Encoder(const Film& film)
        : film(film)
    {
        // The buffer has to come from `av_malloc`, as FFmpeg may replace it and `Free` releases it
        // with `av_free`.
        auto* buffer = static_cast<uint8_t*>(av_malloc(IO_BUFFER_SIZE));
        io = Own(avio_alloc_context(buffer, IO_BUFFER_SIZE, 1, this, nullptr, WriteBytes, SeekBytes));
        format->oformat = av_guess_format(film.is_mp4 ? "mp4" : "flv", nullptr, nullptr);
        format->pb = io.get();
        AddPictureStream();
        if (!film.samples.empty())
            AddSoundStream();
    }

    std::vector<uint8_t> Run()
    {
        // All streams must exist by now. The muxer may change their time bases here, which is why
        // `Write` converts every timestamp.
        Check(avformat_write_header(format.get(), nullptr), FAILED);
        for (int frame = 0; frame < film.frames; frame++) {
            WritePicture(frame);
            // At 44100 Hz and 25 pictures a second, the first picture allows sound up to 1764,
            // which is one block of 1024; the second allows 3528, which adds two more. The cast
            // comes before the multiplication so that long films don't overflow an `int`.
            WriteSoundUntil(int64_t(frame + 1) * film.sound_rate / film.frame_rate);
        }
        // The encoders may still hold packets, which must be out before the trailer is written.
        Write(pictures, nullptr);
        if (sound.codec)
            Write(sound, nullptr);
        Check(av_write_trailer(format.get()), FAILED);
        return std::move(bytes);
    }

private:
    struct Stream
    {
        Owned<AVCodecContext> codec;
        AVStream* stream = nullptr;
    };

    template <typename Byte> // `uint8_t`, and from FFmpeg 7 on `const uint8_t`
    static int WriteBytes(void* encoder, Byte* data, int count)
    {
        Encoder& self = *static_cast<Encoder*>(encoder);
        // Bytes may be overwritten after a seek back, so the size only grows when needed: with 100
        // bytes, writing 10 at 40 keeps the size, while writing 10 at 95 makes it 105.
        self.bytes.resize(std::max(self.bytes.size(), size_t(self.position + count)));
        std::copy_n(data, count, self.bytes.begin() + self.position);
        self.position += count;
        return count;
    }

    static int64_t SeekBytes(void* encoder, int64_t offset, int whence)
    {
        Encoder& self = *static_cast<Encoder*>(encoder);
        const int64_t size = int64_t(self.bytes.size());
        if (whence == AVSEEK_SIZE)
            return size;
        const int64_t target = SeekTarget(offset, whence, self.position, size);
        return target < 0 ? target : self.position = target;
    }

    void AddPictureStream()
    {
        pictures.codec = Own(avcodec_alloc_context3(avcodec_find_encoder(AV_CODEC_ID_H264)));
        AVCodecContext& codec = *pictures.codec;
        codec.width = film.width;
        codec.height = film.height;
        codec.pix_fmt = AV_PIX_FMT_YUV420P;
        // One tick is one picture, so a picture's number serves as its timestamp.
        codec.time_base = {1, film.frame_rate};
        codec.gop_size = film.frame_rate; // a key frame every second, for seeking
        codec.max_b_frames = 0;
        codec.thread_count = 1;
        // Private options must be set before the encoder is opened. One that lacks this option
        // goes on with its default.
        av_opt_set(codec.priv_data, "preset", "veryfast", 0);
        Open(pictures);
        pictures.stream->avg_frame_rate = {film.frame_rate, 1};
        scaler = Own(sws_getContext(film.width, film.height, AV_PIX_FMT_RGB32, film.width, film.height,
                                    codec.pix_fmt, SWS_BILINEAR, nullptr, nullptr, nullptr));
    }

    void AddSoundStream()
    {
        sound.codec = Own(avcodec_alloc_context3(avcodec_find_encoder(AV_CODEC_ID_AAC)));
        AVCodecContext& codec = *sound.codec;
        codec.ch_layout = AV_CHANNEL_LAYOUT_STEREO;
        // Planar: each channel has a plane of its own, unlike the film's interleaved samples.
        codec.sample_fmt = AV_SAMPLE_FMT_FLTP;
        codec.sample_rate = film.sound_rate;
        codec.time_base = {1, film.sound_rate};
        codec.bit_rate = SOUND_BIT_RATE;
        av_opt_set(codec.priv_data, "aac_coder", "fast", 0);
        Open(sound);
    }

    void Open(Stream& out)
    {
        // Puts the codec's setup data into its parameters rather than into the packets, as MP4 and
        // FLV store it separately. It must be set before opening, and the parameters copied
        // afterwards, for the data to be there.
        out.codec->flags |= AV_CODEC_FLAG_GLOBAL_HEADER;
        Check(avcodec_open2(out.codec.get(), nullptr, nullptr), FAILED);
        out.stream = avformat_new_stream(format.get(), nullptr);
        Check(out.stream ? avcodec_parameters_from_context(out.stream->codecpar, out.codec.get())
                         : AVERROR(ENOMEM),
              FAILED);
        out.stream->time_base = out.codec->time_base;
    }

    void WritePicture(int number)
    {
        const Owned<AVFrame> frame = Own(av_frame_alloc());
        frame->width = film.width;
        frame->height = film.height;
        frame->format = pictures.codec->pix_fmt;
        frame->pts = number;
        Check(av_frame_get_buffer(frame.get(), 0), FAILED);
        // RGB32 is packed, so only the first plane is used. A row of 640 pixels takes 2560 bytes.
        const uint8_t* const planes[4] = {reinterpret_cast<const uint8_t*>(film.draw(number))};
        const int strides[4] = {film.width * int(sizeof(uint32_t))};
        Check(sws_scale(scaler.get(), planes, strides, 0, film.height, frame->data, frame->linesize), FAILED);
        Write(pictures, frame.get());
    }

    /// Writes whole blocks; beyond the film's samples there is silence.
    void WriteSoundUntil(int64_t end)
    {
        // `frame_size` is known once the encoder is open. A film without samples has no codec, so
        // the loop ends at once.
        while (sound.codec && sound_written + sound.codec->frame_size <= end) {
            const Owned<AVFrame> frame = Own(av_frame_alloc());
            frame->ch_layout = AV_CHANNEL_LAYOUT_STEREO;
            frame->format = sound.codec->sample_fmt;
            frame->nb_samples = sound.codec->frame_size;
            frame->pts = sound_written;
            Check(av_frame_get_buffer(frame.get(), 0), FAILED);
            for (int i = 0; i < 2 * frame->nb_samples; i++) {
                // Sample 5 of a block goes to plane 1 at index 2. If one block of 1024 has been
                // written, it is read from 2 * 1024 + 5 = 2053.
                const size_t sample = size_t(2 * sound_written + i);
                reinterpret_cast<float*>(frame->data[i % 2])[i / 2] =
                    sample < film.samples.size() ? film.samples[sample] : 0;
            }
            sound_written += frame->nb_samples;
            Write(sound, frame.get());
        }
    }

    /// A null frame ends the stream.
    void Write(Stream& out, const AVFrame* frame)
    {
        Check(avcodec_send_frame(out.codec.get(), frame), FAILED);
        const Owned<AVPacket> packet = Own(av_packet_alloc());
        // Taking out every finished packet makes room for the next frame. The loop normally ends
        // when the encoder wants more input or, after a null frame, has nothing left.
        while (avcodec_receive_packet(out.codec.get(), packet.get()) == 0) {
            if (&out == &pictures)
                packet->duration = 1;
            // With 25 pictures a second and a stream that counts milliseconds, timestamp 3 becomes
            // 120 and a duration of 1 becomes 40.
            av_packet_rescale_ts(packet.get(), out.codec->time_base, out.stream->time_base);
            packet->stream_index = out.stream->index;
            // The muxer takes over the packet's data and leaves the packet blank, ready for the
            // next round.
            Check(av_interleaved_write_frame(format.get(), packet.get()), FAILED);
        }
    }

    const Film& film;
    std::vector<uint8_t> bytes;
    int64_t position = 0;
    // Declared before `format` so that it is destroyed after it: `format->pb` points here.
    Owned<AVIOContext> io;
    Owned<AVFormatContext> format = Own(avformat_alloc_context());
    Owned<SwsContext> scaler;
    Stream pictures;
    Stream sound;
    int64_t sound_written = 0; // frames
};

} // namespace

std::vector<uint8_t> Encode(const Film& film)
{
    return Encoder(film).Run();
}

} // namespace Ffmpeg
