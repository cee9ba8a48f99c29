/*
 * Stops the scene, the music and the statistics when the application leaves the foreground or the
 * pause screen opens, and starts them again afterwards. Both ways in go through `Deactivate`, and
 * `paused` then holds until `ResumeFromPause` runs, either from `Activate` or from a click that
 * `StaysPaused` notices. `HoldSceneSounds` keeps its own list of sounds, because it also serves a
 * scene that is merely covered by an overlay.
 */
#include "framework/GamePlay/WindowFocus.h"

#include "ads/Ads/AdServices.h"
#include "ads/Notifications/NotificationsController.h"
#include "core/Configuration/Config.h"
#include "core/Storage/SavedData.h"
#include "framework/GamePlay/GamePlay.h"
#include "framework/PopUps/GuiPause.h"
#include "framework/PopUps/PopUpBase.h"
#include "promo/Panel/MoreApps.h"
#include "telemetry/StatsTrackerV2.h"

#include <algorithm>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{
constexpr double LONGEST_EFFECT = 3000; // milliseconds
}

WindowFocus::WindowFocus(GamePlay& window)
    : window(window)
{
}

void WindowFocus::Deactivate()
{
    if (const auto notifications = window.app_data ? window.app_data->notifications_controller : nullptr) {
        if (Config::notification_list)
            notifications->notification_list = *Config::notification_list;
        notifications->SetNotificationsOnExit();
    }
    window.KeepWork();
    paused = true;
    const Ref<TemplatePlay> overlay = window.overlays.Front();
    const Ref<TemplatePlay> scene = overlay ? overlay : window.game;
    // Kept as a weak reference, so a scene destroyed during the pause is simply not reactivated.
    deactivated = scene;
    if (scene)
        scene->Deactivate();
    HoldSceneSounds(true);
    if (!overlay) {
        window.soundtracksList->Pause();
        StatsTrackerV2::Deactivate();
    }
    PopUpBase::CloseActive();
    AdServices::Deactivate();
    SavedData::Save(); // the application may never come back
}

void WindowFocus::Activate()
{
    // If the pause screen is up, neither branch runs and the game waits for the continue button.
    if (paused && !window.gui_pause->IsVisible())
        ResumeFromPause();
    else if (!paused)
        ResumeSoundtracks();
    AdServices::Activate();
}

void WindowFocus::ShowPause()
{
    window.gui_pause->Show();
    Deactivate();
}

bool WindowFocus::StaysPaused()
{
    if (paused && window.gui_pause->btn_continue->Clicked())
        ResumeFromPause();
    return paused;
}

void WindowFocus::ResumeFromPause()
{
    paused = false;
    if (window.gui_pause->IsVisible()) {
        window.gui_pause->Hide();
        window.controls.ShowPauseButton();
    }
    if (const Ref<TemplatePlay> scene = std::exchange(deactivated, nullptr).Lock())
        scene->Activate();
    ResumeSoundtracks();
    StatsTrackerV2::Activate();
}

void WindowFocus::ResumeSoundtracks()
{
    if (AdServices::state != AdServices::STAT_SHOWING_AD && !MoreApps::MoreApps::ShowsDetails())
        window.soundtracksList->Resume();
}

void WindowFocus::HoldSceneSounds(bool stands_still)
{
    // The list is emptied before the sounds resume, so each entry is released once.
    // `ResumeFromPause` does not call this; the next `WindowParts::Update` with an uncovered scene
    // does.
    if (!stands_still || !window.game) {
        for (const Weak<PlaySound>& held : std::exchange(held_sounds, {}))
            if (const Ref<PlaySound> sound = held.Lock())
                sound->Resume();
        return;
    }
    // Takes only sounds that are playing now, so that nothing silent is started later. A speech of
    // 3001 ms is held, while an effect of exactly 3000 ms plays on.
    for (const Ref<PlaySound>& sound : window.game->sounds)
        if (sound && sound->state == VelmSound::STAT_PLAYING && sound->sound->Length() > LONGEST_EFFECT &&
            !std::ranges::count(window.game->soundtrackList, sound)) {
            sound->Pause();
            held_sounds.push_back(sound);
        }
}

void WindowFocus::SetSoundsPaused(bool pause)
{
    pause ? window.soundtracksList->Pause() : window.soundtracksList->Resume();
    if (!window.game)
        return;
    for (const Ref<PlaySound>& sound : window.game->sounds)
        if (sound)
            pause ? sound->Pause() : sound->Resume();
    for (const Ref<PlayObj>& object : window.game->objects)
        pause ? object->voice.PauseSounds() : object->voice.ResumeSounds();
}

} // namespace Velm::Kivoro
