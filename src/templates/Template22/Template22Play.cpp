/*
 * Runs a scene that ends by itself. `Init` chooses one of three ways to wait, and `Update` counts
 * down or looks at the sounds until it calls `TimeOut`, unless the skip button leads out earlier.
 * The status bars are set on the way out, by whichever of `PrepareToDisappear` and `KeepWork` gets
 * there first.
 */
#include "templates/Template22/Template22Play.h"

#include "framework/CustomStatusBar/GuiStatusBar.h"
#include "framework/GamePlay/TemplatePlayInitializer.h"

#include "runtime/base/Numbers.h"

#include <algorithm>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

const SceneKind<Template22Play> REGISTERED(22);

constexpr double DEFAULT_TIMER = 5; // seconds
constexpr double PAUSE_AFTER_SOUNDS = 0.1;

bool IsWaitedFor(const Ref<PlaySound>& sound)
{
    return sound && sound->end_check;
}

/// A sound that could not be loaded is over too.
bool IsOver(const Ref<PlaySound>& sound)
{
    return !sound || !sound->sound || sound->state == VelmSound::STAT_STOPPED;
}

} // namespace

Template22Play::Template22Play(const Symbol& art)
    : TemplatePlay(art)
    , btn_skip(RequiredChild<PlayButton>("btn_skip"))
{
}

void Template22Play::Init(const Ref<TemplateData>& data)
{
    TemplatePlay::Init(data);
    timer = settings->GetReal("timer", "value", DEFAULT_TIMER);
    state = STAT_WAIT_FOR_TIMER_END;
    if (settings->IsOn("complete_when_sound_ends") && intro_sound)
        state = STAT_WAIT_FOR_SOUND_END_DEPRICATED;
    // Tested last, so a sound with `end_check` wins over both the timer and the intro sound.
    if (std::ranges::any_of(sounds, IsWaitedFor))
        state = STAT_WAIT_FOR_SOUND_END;
    btn_skip->Stop();
    btn_skip->SetVisible(settings->GetInt("skip_button", "value", 0) == 1);
}

void Template22Play::PlayIntroSound()
{
    TemplatePlay::PlayIntroSound();
    // The waits for sounds can't end before this is set, whatever state the sounds are in until
    // then.
    sound_started = true;
}

void Template22Play::Update(double dt)
{
    TemplatePlay::Update(dt);
    switch (state) {
    case STAT_WAIT_FOR_TIMER_END:
        if ((timer -= dt) <= 0)
            TimeOut();
        break;
    case STAT_WAIT_FOR_SOUND_END:
        WaitForSounds(dt);
        break;
    case STAT_WAIT_FOR_SOUND_END_DEPRICATED:
        if (sound_started && IsOver(intro_sound))
            TimeOut();
    }
    if (state == STAT_TIMEOUT || state == STAT_WAITING_NEXT)
        btn_skip->is_retired = false; // it still leads on, like the next button beside it
    if (btn_skip->Clicked())
        Skip();
}

void Template22Play::WaitForSounds(double dt)
{
    // Here the timer doesn't end the scene. It only reveals the next button, while the wait for
    // the sounds goes on.
    if (next_button && (timer -= dt) <= 0)
        btn_next->SetVisible(true);
    if (!CheckIfSoundsEnded())
        return;
    if (!Animate(btn_next, SettingDataList::APPEAR_ANI) && next_button)
        btn_next->SetVisible(true);
    timeout = PAUSE_AFTER_SOUNDS;
    TimeOut();
}

bool Template22Play::CheckIfSoundsEnded() const
{
    // Sounds without `end_check` don't hold up the scene: if the one with it has stopped and a
    // loop without it still plays, the result is true.
    return sound_started && std::ranges::all_of(sounds, [](const auto& sound) {
               return !IsWaitedFor(sound) || IsOver(sound);
           });
}

void Template22Play::Skip()
{
    if (!Animate(btn_skip, SettingDataList::DISAPPEAR_ANI))
        Stop();
    Disappear();
}

void Template22Play::SetStatusBars()
{
    // `exchange` returns the old value, so the first call goes on and later ones leave, even if
    // that call found no bar to set.
    if (std::exchange(bars_are_set, true))
        return;
    // A row without a value means bar "0", and one without an amount sets 10. A row whose bar
    // isn't found is skipped.
    for (const Ref<SettingData>& row : settings->GetSettingDataVector("set_status_amount_on_end"))
        if (const Ref<PlayStatusBar> bar = GuiStatusBar::GetStatusBarByID(row->GetValue("value", "0")))
            bar->SetStatus(Numbers::Integer(row->GetValue("amount", "10")));
}

void Template22Play::PrepareToDisappear()
{
    SetStatusBars();
}

void Template22Play::KeepWork()
{
    if (IsEnding())
        SetStatusBars();
    TemplatePlay::KeepWork();
}

} // namespace Velm::Kivoro
