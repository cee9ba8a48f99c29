/*
 * Plays one educational video at a time, downloading it first if it is not stored. Show leads to
 * PlayVideo directly or through LoadVideo and DownloadCompleted, and playback runs either in a
 * stream on the stage or in a PlayerPage. The end of a video leaves the player waiting for a Show
 * in next mode, while Hide drops the stream, page and loader. Update must run each frame, since
 * the buttons, the seek touch and the progress are polled there.
 */
#include "promo/MoreApps/VidPlayer/VidPlayer.h"

#include "core/Configuration/QuibboConfig.h"
#include "core/Debugging/ErrorLog.h"
#include "core/Input/Input.h"
#include "core/Storage/Data.h"
#include "core/UI/GlobalMessage.h"
#include "promo/MoreApps/Analytics.h"
#include "telemetry/AnalyticsData.h"

#include "runtime/base/Numbers.h"
#include "runtime/device/Device.h"
#include "runtime/loop/Clock.h"

#include <cmath>

namespace Velm::Quibbo::MoreApps::VidPlayer
{

using namespace Runtime;

using Numbers::ToText;

namespace
{

const ClipClass<VidPlayer> REGISTERED("Velm.Quibbo.MoreApps.VidPlayer.VidPlayer");

constexpr double CLOSE_MARGIN = 12;
constexpr double LOGO_ROOM_END = 285;
constexpr double MILLISECONDS_A_MINUTE = 60'000;

} // namespace

VidPlayer::VidPlayer(const Symbol& art)
    : Clip(art)
    , cancel_popup(RequiredChild<Details::CancelPopup>("cancel_popup"))
    , btn_close(RequiredChild<Button>("btn_close"))
    , player_gui(RequiredChild<VidPlayerUI>("player_gui"))
    , download_bar(RequiredChild<GameLoader::DownloadBar>("download_bar"))
{
    download_bar->Hide();
    player_gui->SetVisible(false);
    SetVisible(false);
    Velm::Input::override_back_button = true;
}

void VidPlayer::Show(const Ref<AppData>& app, bool next_mode)
{
    state = STAT_ENABLED;
    app_data = app;
    ErrorLog::Trace("VidPlayer. Show: " + ToText(app->data_id));
    Resize();
    // A next video carries on the session, so the start time stays and the play time covers the
    // whole series.
    if (!next_mode) {
        start_play_time = Clock::Milliseconds();
        Device::KeepAwake(true);
    }
    file = VideoLoader::FileOf(*app);
    ErrorLog::Trace("VidPlayer. File: " + file);
    const bool is_stored = !file.empty() && Files::Exists(file);
    // In next mode a video that is not stored is not downloaded; the player goes back to waiting.
    if (!is_stored && next_mode) {
        state = STAT_WAITING_NEXT;
    } else if (!is_stored && !QuibboConfig::internet_connection) {
        GlobalMessage::Show("An internet connection is required");
    } else {
        SetVisible(true); // first, since either may fail at once and hide the player
        is_stored ? PlayVideo() : LoadVideo();
    }
}

void VidPlayer::Hide()
{
    Device::KeepAwake(false);
    // Must come before the counter and the state are reset, since the report uses views_counter.
    if (state == STAT_PLAYING)
        TrackSession();
    views_counter = 0;
    SetVisible(false);
    CloseStream();
    if (page)
        std::exchange(page, nullptr)->Close();
    if (loader)
        std::exchange(loader, nullptr)->Close();
    download_bar->Hide();
    cancel_popup->Hide();
    btn_close->Reset(); // the finger that is still on it must not close the next video
    state = STAT_DISABLED;
}

void VidPlayer::TrackSession() const
{
    constexpr const char* EVENT = "EDUCATIONAL VIDEOS | Play session ended";
    // A minute that has begun counts in full: 61,000 ms is about 1.02 minutes and is reported as
    // 2.
    const double minutes = std::ceil((Clock::Milliseconds() - start_play_time) / MILLISECONDS_A_MINUTE);
    TrackHubEvent(EVENT, "Play time", "", minutes);
    TrackHubEvent(EVENT, "Video views", "", views_counter);
    AnalyticsData::AddVideoPlayTime(Numbers::ToInt(minutes));
}

void VidPlayer::BackClicked()
{
    // loader is set only from the start of a download until PlayVideo or Hide clears it, so the
    // question comes up only while there is a download to give up.
    loader ? cancel_popup->Show() : Hide();
}

void VidPlayer::Resize()
{
    btn_close->SetVisible(true);
    btn_close->SetX(CLOSE_MARGIN - Data::border_x);
    const auto logo = RequiredChild("kivo_logo");
    // Centres the logo between the close button's right edge and LOGO_ROOM_END. With no border, a
    // button 60 wide ends at 72, so a logo 97 wide gets x = (72 + 285 - 97) / 2 = 130, with 58
    // free on both sides.
    logo->SetX((btn_close->X() + btn_close->Width() + LOGO_ROOM_END - logo->Width()) / 2);
    cancel_popup->Hide(false);
    if (page)
        page->Resize();
}

// The download

void VidPlayer::LoadVideo()
{
    state = STAT_LOADING;
    download_bar->Show();
    watch.Start(app_data->Describe());
    // The local reference keeps the loader alive if Load fails or finishes at once, when a
    // callback clears the member.
    const auto started = loader = Make<VideoLoader>();
    started->CallbackLoaded = {this, &VidPlayer::DownloadCompleted};
    started->CallbackError = {this, &VidPlayer::DownloadError};
    started->Load(app_data);
}

void VidPlayer::DownloadCompleted()
{
    modified = true;
    watch.Track("downloaded");
    AnalyticsData::AddDownloadedVideo();
    app_data->SetDownloaded(true);
    app_data->AddToDownloads();
    // A popup left open would still offer to cancel, and its yes would hide the player during
    // playback.
    cancel_popup->Hide(false);
    PlayVideo();
}

void VidPlayer::DownloadError()
{
    Hide();
    ErrorLog::Trace("VidPlayer. VideoLoader ERROR");
}

void VidPlayer::UpdateCancelPopup()
{
    if (!cancel_popup->IsEnabled())
        return;
    if (cancel_popup->btn_yes->down) {
        watch.Track("download canceled");
        Hide();
    } else if (cancel_popup->btn_no->down) {
        cancel_popup->Hide();
    }
}

// Playing

void VidPlayer::PlayVideo()
{
    ErrorLog::Trace("VidPlayer. PlayVideo()" + Files::ToAddress(file));
    download_bar->Hide();
    loader = nullptr;
    if (stage_video_on) {
        StartStream();
    } else if (!StartPage()) {
        return VideoFailed();
    }
    state = STAT_PLAYING;
    player_gui->ShowUI();
    player_gui->SetVisible(true);
    TrackHubEvent("EDUCATIONAL VIDEOS | Video started", app_data->Describe());
    views_counter++;
    AnalyticsData::AddVideoPlayed(ToText(app_data->app_id));
}

bool VidPlayer::StartPage()
{
    // The page outlives the end of a video, so the next one plays in the same page. Open can
    // throw, hence Guarded.
    if (!page)
        Guarded([this] { page = PlayerPage::Open(); });
    if (!page)
        return false;
    page->on_back = {this, &VidPlayer::Hide};
    page->on_ended = {this, &VidPlayer::VideoEnded};
    page->on_failed = {this, &VidPlayer::VideoFailed};
    page->Play(file);
    return true;
}

void VidPlayer::StartStream()
{
    CloseStream();
    ErrorLog::Trace("VidPlayer. StageVideos count: 1");
    stream = Make<Video>(Data::default_width, Data::default_height);
    stream->on_ready.Add(this, &VidPlayer::OnMetaData);
    stream->on_end.Add(this, &VidPlayer::VideoEnded);
    stream->on_error.Add(this, &VidPlayer::StreamFailed);
    stream->PlayFile(file);
    // Takes the index of the controls, so that they stay in front of the picture.
    AddAt(stream, IndexOf(player_gui.Get()));
}

void VidPlayer::OnMetaData()
{
    ErrorLog::Trace("VidPlayer. metadata: duration=" + ToText(stream->Info().duration) +
                    " framerate=" + ToText(stream->Info().frame_rate));
    player_gui->AttachStream(stream);
}

void VidPlayer::CloseStream()
{
    // The controls and the touch let go first, so that Update can't go on seeking in a stream that
    // is gone.
    player_gui->Close();
    touch = nullptr;
    if (!stream)
        return;
    stream->Close();
    std::exchange(stream, nullptr)->RemoveFromParent();
}

void VidPlayer::VideoEnded()
{
    TrackHubEvent("EDUCATIONAL VIDEOS | Video ended", app_data->Describe());
    CloseStream();
    state = STAT_WAITING_NEXT;
}

void VidPlayer::VideoFailed()
{
    GlobalMessage::Show("Failed to load video");
    Hide();
}

void VidPlayer::StreamFailed(const std::string& reason)
{
    ErrorLog::Trace("VidPlayer. Stream error: " + reason);
    VideoFailed();
}

// Each frame

bool VidPlayer::CheckTouch(const Ref<InputPoint>& point)
{
    if (cancel_popup->IsEnabled())
        return true;
    if (state != STAT_PLAYING)
        return false;
    // A touch during playback brings up the controls, but only one on the seek bar is kept, for
    // Update to follow. With a PlayerPage there is no stream, so the touch is not taken.
    player_gui->ShowUI();
    if (!stream || !player_gui->seek_bar->HitsBox(point->Position()))
        return false;
    touch = point;
    return true;
}

void VidPlayer::Update(double dt)
{
    player_gui->Update(dt);
    // The seek position follows the finger each frame; SetSeek is called once, when the point is
    // deleted.
    if (touch) {
        player_gui->Seek(player_gui->FromStage(touch->Position()).x);
        if (touch->deleted) {
            player_gui->SetSeek();
            touch = nullptr;
        }
    }
    if (loader) {
        download_bar->SetProgress(loader->percents_completed);
        watch.Update(loader->percents_completed, dt);
    }
    if (btn_close->down || Velm::Input::clicked_back)
        BackClicked();
    UpdateCancelPopup();
}

} // namespace Velm::Quibbo::MoreApps::VidPlayer
