#pragma once

#include "runtime/display/DisplayObject.h"
#include "runtime/files/Files.h"
#include "runtime/video/VideoCodec.h"

#include <deque>
#include <optional>

namespace Runtime
{

class Channel;
class Picture;

/// Plays an FLV or MP4 video with its sound. The picture keeps its shape and is centred in a box whose
/// top-left corner is the object's origin.
///
///     video = Make<Video>(480, 360);
///     video->on_end.Add(this, &VideoHolder::Ended);
///     video->on_error.Add(this, &VideoHolder::Failed);
///     video->Play(bytes);
///     cont->Add(video);
///
/// It plays by itself, even off the stage, until it is closed or its last `Ref` is gone. It pauses while the
/// application is in the background. Signals are never raised from inside one of its methods.
class Video : public DisplayObject
{
public:
    Video(double box_width, double box_height);

    /// Closes what played before, opens the video in the background and starts it. The bytes are shared, so
    /// that the caller can keep them for a replay.
    void Play(std::shared_ptr<const Bytes> bytes);
    void PlayFile(const std::string& path);
    void Pause();
    void Resume();
    /// Jumps to a time in seconds and stays playing or paused; a video that has ended counts as paused.
    /// `Time` changes once the picture there has been decoded.
    void Seek(double seconds);
    void Close(); // stops it and shows nothing

    bool IsPlaying() const { return decoder && !paused; }
    double Time() const { return time; }                // seconds, the position of the sound
    double PictureTime() const { return picture_time; } // the timestamp of the picture being shown
    const VideoInfo& Info() const { return info; }      // all 0 until `on_ready`
    /// Returns the seconds left to play. It is infinite while the video is being opened, so that callers
    /// don't mistake that for its end.
    double BufferedLength() const;

    Signal<> on_ready; // `Info` is known and the first picture shows
    Signal<> on_end;   // the last picture stays
    /// Raised if the video is corrupt, truncated, too large or in an unsupported format, or if the video
    /// library is not installed. The video has been closed by then.
    Signal<const std::string&> on_error;

protected:
    ~Video() override;
    Rect ContentBounds() const override { return box; }
    void PaintContent(Painter& painter, const Matrix& matrix, const ColorTransform& colour) override;
    bool ContentHits(Point) override { return bool(picture); }

private:
    class Decoder;
    struct Job;

    void Open(const VideoInput& input);
    bool StandsStill() const;
    void Update(double dt);
    void StartSound();
    void StopSound();
    void DecodeAhead();
    void TakeDecoded(Job& job);
    void ShowDueFrame();
    void Show(const VideoFrame& frame);
    void Fail(std::string reason);

    Rect box;
    VideoInfo info;
    Ref<Picture> picture;
    Ref<Channel> channel;
    std::shared_ptr<Decoder> decoder; // null while closed
    std::deque<VideoFrame> ahead;
    std::optional<double> target; // the time of the pending seek; opening counts as a seek to 0
    std::string failure; // an error found while decoding ahead; reported after the pictures before it
    double time = 0;
    double picture_time = 0;
    int seeks = 0; // counted, so that pictures from before a seek can be dropped
    bool must_seek = false;
    bool paused = false;
    bool is_decoding = false;
    bool is_decoded = false; // true once the last picture has been decoded
};

} // namespace Runtime
