/*
 * Shows the controls around a playable ad: the countdown, a close button with a timer and a
 * progress bar, and the download button. PlayableAdController starts the frame, passes it the
 * seconds left and updates it, and the frame answers through callbacks for closing, downloading
 * and the end of the countdown. Start must come before the other calls for an ad, because it
 * resets the timer and the end controls. When the time is up, the close controller unlocks its
 * button by itself.
 */
#include "ads/PlayableAd/PlayableAdFrame.h"

#include "ads/PlayableAd/PlayableAdController.h"
#include "core/Configuration/Config.h"

#include "runtime/base/Numbers.h"

#include <cmath>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

/// A button that has sprung has taken its children off its timeline, so its two looks are those of its face.
class CloseButton : public Button
{
public:
    explicit CloseButton(const Symbol& art)
        : Button(art)
        , face(Child<Clip>("face"))
    {
        // On reaching frame 1 or 2 the button sends its face to the same frame, so both show the
        // same look.
        for (const int frame : {1, 2})
            AddFrameAction(frame, {this, &CloseButton::ShowFace});
    }

private:
    void ShowFace() { face->GoToAndStop(CurrentFrame()); }

    const Ref<Clip> face;
};

const ClipClass<CloseButton> REGISTERED_BUTTON("Velm.Kivoro.PlayableAdCloseButton");
const ClipClass<PlayableAdCloseController> REGISTERED("Velm.Kivoro.PlayableAdCloseController");

} // namespace

// Both widths are measured here, before Init shrinks the mask to nothing.
PlayableAdCloseController::PlayableAdCloseController(const Symbol& art)
    : Clip(art)
    , btn_close(Child<Button>("btn_close"))
    , bar_progress(Child("bar_progress"))
    , bar_progress_mask(Child("bar_progress_mask"))
    , txt_timer(Child<TextField>("txt_timer"))
    , full_width(bar_progress_mask->Width())
    , drawn_width(Width())
{
}

void PlayableAdCloseController::Init(const Callback<Button&>& close_handler, bool counts, bool force_time)
{
    time_finished = false;
    force_show_time = force_time;
    btn_close->callback_click = close_handler;
    bar_progress->SetMask(bar_progress_mask);
    bar_progress_mask->SetWidth(0);
    // The button is locked only if the time is forced and the counter runs. Without a counter
    // SetTimeLeft returns early, and nothing would unlock it.
    SetCloseBtn(!force_time || !counts);
    SetCounter(counts);
}

void PlayableAdCloseController::SetTimeLeft(double seconds)
{
    if (!counter_enabled || time_finished)
        return;
    if (seconds > 0) {
        txt_timer->SetText(Numbers::ToText(std::round(seconds)) + TIMER_POSTFIX);
        // With 5 of 20 seconds left, the bar covers 1 - 5 / 20 = 0.75 of its full width.
        bar_progress_mask->SetWidth(full_width *
                                    Numbers::Or(1 - seconds / PlayableAdController::MAX_PLAY_TIME, 0));
        return;
    }
    // From here on further calls return at once, so the end text and the full bar stay.
    time_finished = true;
    EnabledCloseBtn();
    SetEndText();
    bar_progress_mask->SetWidth(full_width);
}

void PlayableAdCloseController::SetEndText()
{
    txt_timer->SetText(END_TEXT);
}

// Takes the centre: at x 600, art 80 wide starts at 560.
void PlayableAdCloseController::Reposition(double x)
{
    SetX(x - drawn_width / 2);
}

// Without a counter everything but the close button is hidden.
void PlayableAdCloseController::SetCounter(bool on)
{
    counter_enabled = on;
    for (const Ref<DisplayObject>& child : Children())
        child->SetVisible(on || child == btn_close.Get());
}

void PlayableAdCloseController::SetCloseBtn(bool active)
{
    btn_close->active = active;
    btn_close->GoToAndStop(active ? "btn_active" : "btn_inactive");
}

PlayableAdFrame::PlayableAdFrame(const Callback<>& close, const Callback<>& download,
                                 const Callback<>& finished)
    : Clip(Symbol::Named("Velm.Kivoro.PlayableAdFrame"))
    , close_controller(Child<PlayableAdCloseController>("close_controller"))
    , ad_overlay(Child<Clip>("ad_overlay"))
    , btn_download(Child<Button>("btn_download"))
    , txt_title(Child<TextField>("txt_title"))
    , close_callback(close)
    , download_callback(download)
    , finished_callback(finished)
{
    btn_download->callback_click = {this, &PlayableAdFrame::OnDownload};
    HideCountdown();
    Hide();
}

void PlayableAdFrame::SetTitle(const std::optional<std::string>& title)
{
    txt_title->SetText(title.value_or(DEFAULT_TITLE));
}

void PlayableAdFrame::Start()
{
    // Cleared before the countdown, because skipping that calls finished_callback at once. If the
    // end controls have come up by then, the check below leaves the timeline where it is.
    end_ui_showing = false;
    close_controller->Init({this, &PlayableAdFrame::Close}, Config::playable_ad_show_timer,
                           Config::playable_ad_force_time);
    Config::playable_ad_show_countdown ? PlayCountdown() : SkipCountdown();
    Show();
    if (Config::playable_ad_show_download)
        ShowEndUI();
    else if (!end_ui_showing)
        GoToAndStop(1);
}

void PlayableAdFrame::PlayCountdown()
{
    ad_overlay->GoToAndPlay(1);
    ad_overlay->SetVisible(true);
}

void PlayableAdFrame::SkipCountdown()
{
    HideCountdown();
    finished_callback();
}

void PlayableAdFrame::HideCountdown()
{
    ad_overlay->Stop();
    ad_overlay->SetVisible(false);
}

void PlayableAdFrame::Update()
{
    if (!ad_overlay->IsVisible())
        return;
    // The countdown's own timeline says when the game starts. If several updates see this label,
    // the callback repeats, which CountdownFinished allows for.
    if (ad_overlay->FrameLabel() == "start_game")
        finished_callback();
    if (ad_overlay->IsOnLastFrame())
        HideCountdown();
}

void PlayableAdFrame::ShowEndUI()
{
    // The end can be reported more than once, by the chain and by the timer, but the animation
    // plays only the first time after Start.
    if (!std::exchange(end_ui_showing, true))
        GoToAndPlay("end_ui_animation_start");
}

void PlayableAdFrame::Close(Button&)
{
    close_callback();
    Hide();
}

} // namespace Velm::Kivoro
