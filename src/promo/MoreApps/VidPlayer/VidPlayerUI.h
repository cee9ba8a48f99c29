#pragma once

#include "core/UI/Button.h"

#include "runtime/video/Video.h"

namespace Velm::Quibbo::MoreApps::VidPlayer
{

/// Shows how far a video has played. Its origin is the bar's left end.
class SeekBar : public Runtime::Clip
{
public:
    explicit SeekBar(const Runtime::Symbol& art);

    void Show(); // empty, with its waiting sign
    void SetProgress(double percent);
    double GetValue() const { return progress_mask->Width() / bar_width * 100; }

    const Runtime::Ref<Runtime::DisplayObject> progress_mask;
    const double bar_width;
    double value = 0; // percent
};

/// The controls over a video that plays without the web view. They leave three seconds after the last touch.
class VidPlayerUI : public Runtime::Clip
{
public:
    static constexpr double SHOW_TIME = 3; // seconds

    explicit VidPlayerUI(const Runtime::Symbol& art);

    void AttachStream(const Runtime::Ref<Runtime::Video>& stream); // once its duration is known
    void Close();
    void ShowUI();
    void Seek(double x); // follows a finger on the bar
    void SetSeek();      // sends the video to where the finger left the bar
    void Update(double dt);

    const Runtime::Ref<SeekBar> seek_bar;

private:
    void SetPlaying(bool is_playing);

    const Runtime::Ref<Button> btn_play;
    const Runtime::Ref<Button> btn_pause;
    Runtime::Ref<Runtime::Video> video_stream;
    double shown_time = 0; // seconds
    bool playing = false;
    bool seeking = false;
    std::optional<double> time_before_seek; // set until the video has arrived
};

} // namespace Velm::Quibbo::MoreApps::VidPlayer
