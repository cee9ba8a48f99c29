#pragma once

#include "core/Input/InputPoint.h"

#include "runtime/display/Clip.h"
#include "runtime/display/TextField.h"

namespace Velm::Kivoro
{

/// A star with a level's number.
class LevelObj : public Runtime::Clip
{
public:
    explicit LevelObj(const Runtime::Symbol& art);

    const Runtime::Ref<Runtime::TextField> t_level;
};

/// Shows the player's level and the progress towards the next.
class ExperienceBar : public LevelObj
{
public:
    explicit ExperienceBar(const Runtime::Symbol& art);

    void SetFill(double share);
    void Update(double dt);

    const Runtime::Ref<DisplayObject> exp_mask; // its x scale is the fill
    const Runtime::Ref<DisplayObject> exp_anim; // where stars land

private:
    const Runtime::Ref<DisplayObject> shown_mask; // the visible fill, which catches up with `exp_mask`
};

/// The badge that shows how many rewards are waiting.
class RewardNotification : public Runtime::Clip
{
public:
    explicit RewardNotification(const Runtime::Symbol& art);

    void SetNotificationCount(int count); // shows "!" for 0

    const Runtime::Ref<Clip> obj;
    const Runtime::Ref<Runtime::TextField> t_reward_count;
};

/// The experience bar with its badge.
class ExperienceActions : public Runtime::Clip
{
public:
    explicit ExperienceActions(const Runtime::Symbol& art);

    void ShowRewardNotification(int count);
    void HideRewardNotification() { reward_notification->SetVisible(false); }
    bool has_reward() const { return reward_notification->IsVisible(); }
    bool CheckTouch(const Runtime::Ref<InputPoint>& touch) const; // true only while the badge is visible

    const Runtime::Ref<ExperienceBar> exp;
    const Runtime::Ref<RewardNotification> reward_notification;
};

} // namespace Velm::Kivoro
