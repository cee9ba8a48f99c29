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

/// The part of a `PlayObj` that shows, hides, locks and unlocks it according to status bars, coins and
/// completed scenes.
class ObjectRules
{
public:
    /// How the rules for status bars are combined with the rules for coins.
    static constexpr const char* LOGIC_AND = "object_and_operator";
    static constexpr const char* LOGIC_OR = "object_or_operator";

    explicit ObjectRules(PlayObj& object);
    ~ObjectRules();

    void ReadSettings(const SettingDataList& settings);
    /// Reads the few settings that change when the object is carried over to the next scene.
    void TransferSettings(const SettingDataList& settings);

    // Status bars and coins
    /// Reads the rules that show or hide the object by status bars, and applies them.
    void StatShowOrHide();
    void UpdateShowHideOnStat();
    /// Shows or hides the object by the coin count. Returns true if a rule applied.
    bool ShoOrHideByCoinsVal();
    /// Returns true if status bars or coins show and hide the object.
    bool FollowsCounters() const;
    /// Returns true if a click on `other` would set or sell a status bar at which the object is shown.
    bool IsShownByTapOn(const PlayObj& other) const;
    void PlayCustomIdleAnimationByStatus();
    void InitStatusBarLocks();
    void TryLockWithStatus();
    void UpdateStatusBarLocks();
    /// Returns false if a status bar is too low for this object. Side effect: the first such bar plays its
    /// "not enough" feedback.
    bool StatusAllows();
    void GiveStatusForCoins();
    void SetStatusToSpecificValue();

    // Completed scenes
    void ActionWhenSceneIsCompleted();
    /// Returns one of the `SCENE_LOCK_STATE_` values of `LockController`. Side effect: marks newly completed
    /// scenes as seen, so the opening is reported only once.
    int GetSceneLockState();

    int scene_lock_state = 0;
    bool hidden_by_scene = false;

    /// What the "not enough" pop-up offers for a status bar: an image and, for some settings, an amount or a
    /// price.
    struct Offer
    {
        std::string image;
        std::string status_id;
        OptionalText amount;
    };
    // Each setting has an older form and a "_v2" form, and only one of the two lists is filled. An object
    // with neither has one placeholder offer of "0"s in the "_v2" list.
    std::vector<Offer> increase_status_popup; // paid for by watching a video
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
        std::string scenes; // scene references, separated by ";"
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
    /// Returns whether the status bars show the object; with `changed`, as if that bar had this value.
    bool BarsShow(const PlayStatusBar* changed = nullptr, double value = 0) const;
    /// Returns false if the coin rules hide an object that the bars show.
    bool CoinsAgree() const;
    /// Returns whether the coin rules show the object, or no value if no rule applies.
    std::optional<bool> CoinVerdict() const;
    Runtime::Ref<PlayStatusBar> RefusingBar(bool feedback) const;

    PlayObj& object;
    std::string logic_operator;                         // "": coin rules are ignored if there are bar rules
    std::vector<Threshold> show_on_stat;                // lowest value first
    std::vector<CoinRule> action_if_coin_val_is_higher; // highest amount first
    std::vector<StatusIdle> play_custom_idle_anim_by_status;
    std::vector<SceneAction> action_on_scene_complete;
    bool follows_status_locks = false;
    bool hides_object = false; // the object is invisible because of a bar or the coins
};

} // namespace Velm::Kivoro
