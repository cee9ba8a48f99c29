#pragma once

#include "data/TemplateSettings/SettingData.h"

#include <string>
#include <vector>

namespace Velm::Kivoro
{

class PlayObj;
class PlayStatusBar;
class SettingDataList;

/// How status bars, coins and completed scenes change a scene object: they show, hide, lock and unlock it.
class ObjectRules
{
public:
    explicit ObjectRules(PlayObj& object);

    // Status bars and coins
    void StatShowOrHide();
    void UpdateShowHideOnStat();
    bool ShoOrHideByCoinsVal(); // whether a rule applied
    void PlayCustomIdleAnimationByStatus();
    void InitStatusBarLocks();
    void TryLockWithStatus();
    void UpdateStatusBarLocks();
    void SetStatusToSpecificValue();

    // Completed scenes
    void ActionWhenSceneIsCompleted();
    int GetSceneLockState(); // of `LockController`

    int scene_lock_state = 0;
    bool hidden_by_scene = false;

    /// What the "not enough" pop-up offers for a bar: an image and, in some forms, an amount or a price.
    struct Offer
    {
        std::string image;
        std::string status_id;
        OptionalText amount;
    };
    std::vector<Offer> increase_status_popup; // for a video
    std::vector<Offer> increase_status_popup_v2;
    std::vector<Offer> increase_status_popup_with_coins;
    std::vector<Offer> increase_status_popup_with_coins_v2;

    struct StatusLock
    {
        Runtime::Ref<PlayStatusBar> bar;
        int minimum;
    };
    std::vector<StatusLock> status_locks;

private:
    PlayObj& object;
};

} // namespace Velm::Kivoro
