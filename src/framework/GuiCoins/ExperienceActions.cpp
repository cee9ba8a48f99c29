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
} // namespace

LevelObj::LevelObj(const Symbol& art)
    : Clip(art)
    , t_level(Child<TextField>("t_level"))
{
}

ExperienceBar::ExperienceBar(const Symbol& art)
    : LevelObj(art)
    , exp_mask(Child("exp_mask"))
    , exp_anim(Child("exp_anim"))
{
}

RewardNotification::RewardNotification(const Symbol& art)
    : Clip(art)
    , obj(Child<Clip>("obj"))
    , t_reward_count(obj->Child<TextField>("t_reward_count"))
{
}

void RewardNotification::SetNotificationCount(int count)
{
    t_reward_count->SetText(count == 0 ? "!" : Numbers::ToText(count));
    obj->GoToAndPlay("1");
}

ExperienceActions::ExperienceActions(const Symbol& art)
    : Clip(art)
    , exp(Child<ExperienceBar>("exp"))
    , reward_notification(Child<RewardNotification>("reward_notification"))
{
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
