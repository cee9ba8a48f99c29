/*
 * Draws the level, the progress bar and the reward badge from values that the owner supplies.
 * SetFill sets the target at once in exp_mask, and Update lets shown_mask grow towards it, so the
 * owner must call Update regularly. The badge's visibility doubles as the state behind has_reward
 * and CheckTouch.
 */
#include "framework/GuiCoins/ExperienceActions.h"

#include "runtime/base/Numbers.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{
const ClipClass<LevelObj> REGISTERED_LEVEL("Velm.Kivoro.LevelObj");
const ClipClass<ExperienceBar> REGISTERED_BAR("Velm.Kivoro.ExperienceBar");
const ClipClass<RewardNotification> REGISTERED_BADGE("Velm.Kivoro.RewardNotification");
const ClipClass<ExperienceActions> REGISTERED("Velm.Kivoro.ExperienceActions");

constexpr double LEAST_FILL = 0.001;
constexpr double FILL_SPEED = 0.7; // bar lengths per second
} // namespace

LevelObj::LevelObj(const Symbol& art)
    : Clip(art)
    , t_level(RequiredChild<TextField>("t_level"))
{
}

ExperienceBar::ExperienceBar(const Symbol& art)
    : LevelObj(art)
    , exp_mask(RequiredChild("exp_mask"))
    , exp_anim(RequiredChild("exp_anim"))
    , shown_mask(RequiredChild("shown_mask"))
{
    SetFill(0);
}

void ExperienceBar::SetFill(double share)
{
    // Keeps the scale between 0.001 and 1: a share of 0 gives 0.001, and 1.4 gives a full bar.
    exp_mask->SetScaleX(std::clamp(share, LEAST_FILL, 1.0));
    // The visible fill never shrinks gradually. Going from 0.9 to 0.2 drops it to 0.001, from
    // where it grows to 0.2.
    if (shown_mask->ScaleX() > exp_mask->ScaleX()) // a new level begins
        shown_mask->SetScaleX(LEAST_FILL);
}

void ExperienceBar::Update(double dt)
{
    // Growing from 0.2 to 0.9 takes one second; the minimum stops it from passing the target.
    if (shown_mask->ScaleX() < exp_mask->ScaleX())
        shown_mask->SetScaleX(std::min(exp_mask->ScaleX(), shown_mask->ScaleX() + FILL_SPEED * dt));
}

RewardNotification::RewardNotification(const Symbol& art)
    : Clip(art)
    , obj(RequiredChild<Clip>("obj"))
    , t_reward_count(obj->RequiredChild<TextField>("t_reward_count"))
{
}

void RewardNotification::SetNotificationCount(int count)
{
    t_reward_count->SetText(count == 0 ? "!" : Numbers::ToText(count));
    obj->GoToAndPlay("1");
}

ExperienceActions::ExperienceActions(const Symbol& art)
    : Clip(art)
    , exp(RequiredChild<ExperienceBar>("exp"))
    , reward_notification(RequiredChild<RewardNotification>("reward_notification"))
{
    // Keeps has_reward false until a reward is announced.
    HideRewardNotification();
}

void ExperienceActions::ShowRewardNotification(int count)
{
    reward_notification->SetNotificationCount(count);
    reward_notification->SetVisible(true);
}

bool ExperienceActions::CheckTouch(const Ref<InputPoint>& touch) const
{
    return IsVisible() && has_reward() && HitsBox(touch->Position());
}

} // namespace Velm::Kivoro
