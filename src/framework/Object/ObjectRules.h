#pragma once

#include "data/TemplateSettings/SettingData.h"

#include <optional>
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
    /// How the verdict of the bars and that of the coins go together.
    static constexpr const char* LOGIC_AND = "object_and_operator";
    static constexpr const char* LOGIC_OR = "object_or_operator";

    explicit ObjectRules(PlayObj& object);
    ~ObjectRules();

    void ReadSettings(const SettingDataList& settings);
    void TransferSettings(const SettingDataList& settings); // the few that change in the next scene

    // Status bars and coins
    void StatShowOrHide();
    void UpdateShowHideOnStat();
    bool ShoOrHideByCoinsVal(); // whether a rule applied
    void PlayCustomIdleAnimationByStatus();
    void InitStatusBarLocks();
    void TryLockWithStatus();
    void UpdateStatusBarLocks();
    bool StatusAllows(); // the first bar that refuses tells the player
    void GiveStatusForCoins();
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
    // Of two forms one is empty; an object without either has one offer of "0"s in the second.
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

    struct SceneAction
    {
        std::string scenes; // joined by ";"
        std::string action;
    };

private:
    struct Threshold
    {
        Runtime::Ref<PlayStatusBar> bar;
        bool hide;
        int value;
    };
    struct CoinRule
    {
        bool show;
        int amount;
    };
    struct StatusIdle
    {
        std::string animation;
        std::string bar_id;
        int threshold;
    };

    void ReadOffers(const SettingDataList& settings);
    void ReadCoinRules(const SettingDataList& settings);
    void ReadSceneActions(const SettingDataList& settings);
    void ShowOrHideByHistory();
    std::optional<bool> CoinVerdict() const; // whether to show it; none when no rule applies
    Runtime::Ref<PlayStatusBar> RefusingBar(bool feedback) const;

    PlayObj& object;
    std::string logic_operator;                         // "" leaves the coins out wherever bars decide
    std::vector<Threshold> show_on_stat;                // the lowest first
    std::vector<CoinRule> action_if_coin_val_is_higher; // the highest first
    std::vector<StatusIdle> play_custom_idle_anim_by_status;
    std::vector<SceneAction> action_on_scene_complete;
    bool follows_status_locks = false;
};

} // namespace Velm::Kivoro
