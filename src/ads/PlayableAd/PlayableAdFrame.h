#pragma once

#include "core/UI/Button.h"

#include "runtime/display/TextField.h"

namespace Velm::Kivoro
{

/// The countdown bar and the close button of a playable ad.
class PlayableAdCloseController : public Runtime::Clip
{
public:
    static constexpr const char* TIMER_POSTFIX = "s";
    static constexpr const char* END_TEXT = "Finished";

    explicit PlayableAdCloseController(const Runtime::Symbol& art);

    /// With `force_time` the button only works once the time has finished, unless none is counted.
    void Init(const Runtime::Callback<Button&>& close_handler = nullptr, bool counts = true,
              bool force_time = true);
    void SetTimeLeft(double seconds);
    void SetEndText();
    void Reposition(double x); // its right end goes there

    void EnableCounter() { SetCounter(true); }
    void DisableCounter() { SetCounter(false); }
    void EnabledCloseBtn() { SetCloseBtn(true); }
    void DisableCloseBtn() { SetCloseBtn(false); }

    bool counter_enabled = true;
    bool force_show_time = true;
    bool time_finished = false;

    const Runtime::Ref<Button> btn_close;
    const Runtime::Ref<Runtime::DisplayObject> bar_progress;
    const Runtime::Ref<Runtime::DisplayObject> bar_progress_mask;
    const Runtime::Ref<Runtime::TextField> txt_timer;

private:
    void SetCounter(bool on);
    void SetCloseBtn(bool active);

    const double full_width; // of the mask
    const double drawn_width;
};

/// What lies over the scenes of a playable ad: its title, a countdown, and buttons to close it and to get the
/// advertised game.
class PlayableAdFrame : public Runtime::Clip
{
public:
    static constexpr const char* DEFAULT_TITLE = "Game Advertisement";

    /// It is made hidden. `finished` is called when the countdown lets the first scene start.
    PlayableAdFrame(const Runtime::Callback<>& close, const Runtime::Callback<>& download,
                    const Runtime::Callback<>& finished);

    void SetTitle(const std::optional<std::string>& title);
    void RepositionCloseController(double x) { close_controller->Reposition(x); }
    void Start();
    void Update();
    void SetTimeLeft(double seconds) { close_controller->SetTimeLeft(seconds); }
    void ShowEndUI(); // only once after each start
    void Close(Button&);

    void Show() { SetVisible(true); }
    void Hide() { SetVisible(false); }
    void PlayCountdown();
    void SkipCountdown();
    bool TimeFinished() const { return close_controller->time_finished; }
    bool ShowTimer() const { return close_controller->counter_enabled; }

    bool end_ui_showing = false;
    const Runtime::Ref<PlayableAdCloseController> close_controller;
    const Runtime::Ref<Runtime::Clip> ad_overlay; // the countdown
    const Runtime::Ref<Button> btn_download;
    const Runtime::Ref<Runtime::TextField> txt_title;

private:
    void OnDownload(Button&) { download_callback(); }
    void HideCountdown();

    const Runtime::Callback<> close_callback, download_callback, finished_callback;
};

} // namespace Velm::Kivoro
