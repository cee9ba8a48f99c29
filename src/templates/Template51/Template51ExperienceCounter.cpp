/*
 * Drives the experience part of the rewards screen as a small state machine: the bar fills, and
 * then the star shows the level. `CalculateExp` has the bar raise the saved level before anything
 * moves, so a cancelled show loses no progress. After that `Update` has to run every frame, since
 * it notices the full bar and the end of the star's clip, and sets the state that the screen waits
 * for.
 */
#include "templates/Template51/Template51ExperienceCounter.h"

#include "core/Configuration/Config.h"
#include "core/Storage/SavedData.h"

#include "runtime/base/Numbers.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

const ClipClass<Template51LevelUpAnimation>
    REGISTERED_STAR("Velm.Kivoro.Template51.Template51LevelUpAnimation");
const ClipClass<Template51ExperienceCounter> REGISTERED("Velm.Kivoro.Template51.Template51ExperienceCounter");

} // namespace

Template51LevelUpAnimation::Template51LevelUpAnimation(const Symbol& art)
    : Clip(art)
    , obj(RequiredChild<LevelObj>("obj"))
{
}

void Template51LevelUpAnimation::Show()
{
    // The level is read at this moment, so it must have been raised already; `CalculateExp` sees
    // to that before the bar moves.
    obj->t_level->SetText(Numbers::ToText(SavedData::level));
    SetVisible(true);
    GoToAndPlay("animate");
}

void Template51LevelUpAnimation::Hide()
{
    SetVisible(false);
    GoToAndStop("start");
}

Template51ExperienceCounter::Template51ExperienceCounter(const Symbol& art)
    : Clip(art)
    , experience_bar(RequiredChild<Template51ExperienceBar>("experience_bar"))
    , level_up_anim(RequiredChild<Template51LevelUpAnimation>("level_up_anim"))
{
    level_up_anim->Hide();
}

void Template51ExperienceCounter::Init(int level_up_score, const Ref<VelmSound>& fill_up,
                                       const Ref<VelmSound>& level_up)
{
    experience_bar->Init(level_up_score);
    SetVisible(Config::level_up_enabled);
    fill_up_sound = fill_up;
    level_up_sound = level_up;
}

void Template51ExperienceCounter::CalculateExp()
{
    // With nothing to count, neither the bar nor the star is shown at work, and no sound plays.
    if (SavedData::experience == 0) {
        state = STAT_COMPLETED;
        return experience_bar->StopEffects();
    }
    experience_bar->Start();
    state = STAT_ANIMATE;
    if (fill_up_sound)
        fill_up_sound->Play();
}

void Template51ExperienceCounter::AddExperience(int count)
{
    SavedData::AddExperience(count);
    CalculateExp();
}

void Template51ExperienceCounter::CancelAnimations()
{
    // In the other states there is nothing left to skip, so a completed count stays completed and
    // the level-up sound isn't played again.
    if (state != STAT_ANIMATE && state != STAT_LEVEL_UP)
        return;
    if (state == STAT_ANIMATE)
        ShowLevelUp();
    // Has to follow `ShowLevelUp`, which sets `STAT_LEVEL_UP`.
    state = STAT_CANCEL_ANIMATION;
    experience_bar->CancelAnimation();
    experience_bar->exp_obj->SetAlpha(1);
}

void Template51ExperienceCounter::Update(double dt)
{
    // Stands outside the state checks because the fade begins just as `STAT_ANIMATE` ends, and
    // goes on while the star plays.
    if (fill_up_sound && fill_up_sound->state == VelmSound::STAT_FADE_OUT)
        fill_up_sound->FadeOutUpdate(dt);
    if (state == STAT_ANIMATE) {
        Fill(dt);
    } else if (state == STAT_LEVEL_UP) {
        if (experience_bar->exp_stripes_effect->CurrentLabel() == "complete")
            experience_bar->StopStripesEffect();
        if (level_up_anim->CurrentLabel() == "complete")
            state = STAT_COMPLETED;
    }
}

void Template51ExperienceCounter::Fill(double dt)
{
    experience_bar->Update(dt);
    if (experience_bar->state != Template51ExperienceBar::STAT_COMPLETED)
        return;
    // Only a sound that still plays is faded; one that has ended by itself is left as it is.
    if (fill_up_sound && fill_up_sound->state == VelmSound::STAT_PLAYING)
        fill_up_sound->FadeOut();
    experience_bar->StopEffects();
    ShowLevelUp();
}

void Template51ExperienceCounter::ShowLevelUp()
{
    if (level_up_sound)
        level_up_sound->Play();
    level_up_anim->Show();
    experience_bar->StartLevelUpEffect();
    state = STAT_LEVEL_UP;
}

} // namespace Velm::Kivoro
