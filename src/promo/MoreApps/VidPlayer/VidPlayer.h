#pragma once

#include "promo/Downloads/DownloadBar.h"
#include "promo/Downloads/DownloadWatch.h"
#include "promo/Downloads/VideoLoader.h"
#include "promo/MoreApps/Details/CancelPopup.h"
#include "promo/MoreApps/VidPlayer/PlayerPage.h"
#include "promo/MoreApps/VidPlayer/VidPlayerUI.h"

namespace Velm::Quibbo::MoreApps::VidPlayer
{

/// Plays an educational video of the game list on the whole screen, downloading it the first time. Its owner
/// may show the next video in `STAT_WAITING_NEXT`, and refreshes the list when `modified` is set.
class VidPlayer : public Runtime::Clip
{
public:
    enum
    {
        STAT_DISABLED = 0,
        STAT_LOADING = 1,
        STAT_PLAYING = 2,
        STAT_ENABLED = 3, // and invisible: the video is not on the device, which is offline
        STAT_WAITING_NEXT = 5
    };

    explicit VidPlayer(const Runtime::Symbol& art); // hidden

    /// In next mode the play session goes on, and a video that is not on the device is not downloaded.
    void Show(const Runtime::Ref<AppData>& app, bool next_mode = false);
    void Hide(); // ends the play session
    void BackClicked();
    void Resize();
    bool CheckTouch(const Runtime::Ref<InputPoint>& point);
    void Update(double dt);

    int state = STAT_DISABLED;
    bool stage_video_on =
        false;             // plays the file directly, with controls of its own, instead of in a web view
    bool modified = false; // a video has been downloaded
    Runtime::Ref<AppData> app_data;

private:
    void LoadVideo();
    void DownloadCompleted();
    void DownloadError();
    void UpdateCancelPopup();

    void PlayVideo();
    bool StartPage();
    void StartStream();
    void OnMetaData();
    void CloseStream();
    void VideoEnded();
    void VideoFailed();
    void StreamFailed(const std::string& reason);
    void TrackSession() const;

    const Runtime::Ref<Details::CancelPopup> cancel_popup;
    const Runtime::Ref<Button> btn_close;
    const Runtime::Ref<VidPlayerUI> player_gui;
    const Runtime::Ref<GameLoader::DownloadBar> download_bar;
    Runtime::Ref<VideoLoader> loader; // while downloading
    DownloadWatch watch{"EDUCATIONAL VIDEOS | Video", "VidPlayer"};
    std::string file;
    Runtime::Ref<PlayerPage> page;       // stays open from one video to the next
    Runtime::Ref<Runtime::Video> stream; // with `stage_video_on`
    Runtime::Ref<InputPoint> touch;      // on the seek bar
    int views_counter = 0;               // videos started in this play session
    double start_play_time = 0;          // milliseconds
};

} // namespace Velm::Quibbo::MoreApps::VidPlayer
