/*
 * Draws the progress bar and the play and pause buttons over a running video, and turns finger
 * moves on the bar into jumps in it. `AttachStream` hands over the stream, and `Update` then moves
 * the bar and reads the buttons until `Close`. A jump starts with `Seek`, while the finger moves,
 * goes on with `SetSeek`, and ends in `Update` once the stream's time has changed.
 */
#include "promo/MoreApps/VidPlayer/VidPlayerUI.h"

namespace Velm::Quibbo::MoreApps::VidPlayer
{

using namespace Runtime;

namespace
{
const ClipClass<SeekBar> REGISTERED_BAR("Velm.Quibbo.MoreApps.VidPlayer.SeekBar");
const ClipClass<VidPlayerUI> REGISTERED("Velm.Quibbo.MoreApps.VidPlayer.VidPlayerUI");
} // namespace

SeekBar::SeekBar(const Symbol& art)
    : Clip(art)
    , progress_mask(RequiredChild("progress_mask"))
    , bar_width(progress_mask->Width())
{
    RequiredChild("gui_wait")->SetVisible(false);
    SetProgress(0);
}

void SeekBar::Show()
{
    SetVisible(true);
    RequiredChild("gui_wait")->SetVisible(true);
    progress_mask->SetWidth(0);
}

void SeekBar::SetProgress(double percent)
{
    value = percent;
    // The mask's width is the filled part: with a `bar_width` of 400, 25 percent gives 100, and
    // the point sits at that edge.
    progress_mask->SetWidth(bar_width * percent / 100);
    RequiredChild("point")->SetX(progress_mask->Width());
}

VidPlayerUI::VidPlayerUI(const Symbol& art)
    : Clip(art)
    , seek_bar(RequiredChild<SeekBar>("seek_bar"))
    , btn_play(RequiredChild<Button>("btn_play"))
    , btn_pause(RequiredChild<Button>("btn_pause"))
{
}

void VidPlayerUI::AttachStream(const Ref<Video>& stream)
{
    video_stream = stream;
    SetPlaying(true);
}

// Needs a stream, which both callers make sure of.
void VidPlayerUI::SetPlaying(bool is_playing)
{
    playing = is_playing;
    btn_play->SetVisible(!playing);
    btn_pause->SetVisible(playing);
    playing ? video_stream->Resume() : video_stream->Pause();
}

void VidPlayerUI::Close()
{
    video_stream = nullptr;
    seeking = playing = false;
    time_before_seek.reset();
}

void VidPlayerUI::ShowUI()
{
    if (video_stream && CurrentLabel() == "out")
        GoToAndPlay("anim_in");
    shown_time = 0;
}

void VidPlayerUI::Seek(double x)
{
    seeking = true;
    shown_time = 0;
    // With the bar at 100 and 400 wide, an x of 300 gives 50 percent. Past either end the bar
    // keeps its last value.
    const double percent = (x - seek_bar->X()) / seek_bar->bar_width * 100;
    if (percent >= 0 && percent <= 100)
        seek_bar->SetProgress(percent);
}

void VidPlayerUI::SetSeek()
{
    if (!video_stream)
        return;
    // `playing` is left alone through this pause, so that `Update` knows whether to resume
    // afterwards.
    time_before_seek = video_stream->Time();
    video_stream->Pause();
    video_stream->Seek(video_stream->Info().duration * seek_bar->value / 100);
}

void VidPlayerUI::Update(double dt)
{
    if (shown_time < SHOW_TIME)
        shown_time += dt;
    else if (FrameLabel() == "in")
        GoToAndPlay("anim_out");
    if (!video_stream)
        return;

    // While `seeking`, the stream's time must not pull the bar away from the finger. The check of
    // the duration keeps 0 out of the division.
    if (!seeking && video_stream->Info().duration > 0)
        seek_bar->SetProgress(std::min(100.0, video_stream->Time() / video_stream->Info().duration * 100));
    if (time_before_seek && *time_before_seek != video_stream->Time()) {
        time_before_seek.reset();
        seeking = false;
        SetPlaying(playing);
    }
    if (btn_play->Clicked())
        SetPlaying(true);
    if (btn_pause->Clicked())
        SetPlaying(false);
}

} // namespace Velm::Quibbo::MoreApps::VidPlayer
