#pragma once

#include "core/VelmSound.h"
#include "framework/GuiCoins/CoinActions.h"
#include "framework/GuiCoins/CoinsPopUp.h"
#include "framework/GuiCoins/ExperienceActions.h"
#include "framework/GuiCoins/GuiCoin.h"

#include <optional>
#include <vector>

namespace Velm::Kivoro
{

/// The coin counter and the experience bar of the current branch. All earning and spending goes through this
/// class:
///
///     gui_coins->AddCoins(20, card->ToStage({}));
///     gui_coins->AddCoins(-price);
///
/// `SavedData` changes at once, and reaches the device with its next `Save`. The display catches up when the
/// flying coins and stars have landed.
class GuiCoins : public Runtime::Clip
{
public:
    enum // `state`: how a new level is celebrated
    {
        STAT_LEVEL_POP_UP,
        STAT_LEVEL_TEMPLATE // by the rewards scene, which also raises the level
    };
    static constexpr double pos_with_exp = 515; // the x position of this clip

    explicit GuiCoins(const Runtime::Symbol& art);

    /// Shows the saved balance and removes all flying coins and stars.
    void Init();
    /// Lays out and shows the counters. Called for each scene.
    void Show(bool coins_enabled, int level_up_score, bool use_default_pos = false);
    void Hide();
    void InitCustomPostion();
    void Update(double dt);
    bool CheckTouch(const Runtime::Ref<InputPoint>& touch);

    /// Adds coins, or spends them if `count` is negative; the balance never goes below 0. If coins are gained
    /// and `pos` (in stage coordinates) is given, returns the coin that flies from there, otherwise null.
    Runtime::Ref<GuiCoin> AddCoins(int count, const std::optional<Runtime::Point>& pos = {});
    void AddExperience(int count, const std::optional<Runtime::Point>& pos = {});
    bool CoinsAnimationFinished() const;
    void NotEnoughCoins();
    void NotEnoughExp();

    // Levels
    /// Updates the experience bar. If the next level is reached, raises the level by one, or shows the reward
    /// badge in a branch with a rewards scene.
    void CalculateExp();
    void RecalcExpToLevel();
    /// Returns the experience needed to get from `level` to the next; at least 1.
    static int ExpToLevel(int level_up_score, int level);

    // Recording adds up all coins gained after `StartRecordingCoins`
    void StartRecordingCoins();
    bool IsRecordingCoins() const { return is_recording_coins; }
    int GetRecordedCoins() const { return recorded_coin_amount; }
    void DisableRecordingCoins();

    // The branch's own coin
    static void SetCustomCoinRes(const Runtime::Ref<Resource>& resource);
    static void ResetCustomCoinRes();
    void SetCustomCoin();
    void ResetCustomCoin();

    void ResetCoinPopUp() { pop_up_get_coins->ForceRemove(); }
    void HideCoinsPopup() { pop_up_get_coins->Hide(); }

    static inline Runtime::Weak<GuiCoins> instance; // set by `Init`
    static inline Runtime::Weak<Resource> custom_coin_res;
    /// The branch's own positions for the counter and the bar, and the `ObjectAlign` of each.
    static inline std::optional<Runtime::Point> custom_coin_pos;
    static inline std::optional<Runtime::Point> custom_exp_pos;
    static inline int coins_alignment = 0;
    static inline int exp_alignment = 0;

    int state = STAT_LEVEL_POP_UP;
    int exp_to_level = 1;
    int view_count = 0;                            // the number that the counter shows
    std::vector<Runtime::Ref<GuiCoinBase>> things; // the coins and stars in flight
    bool coins_enabled = false;
    bool get_coins_enabled = false; // a tap on the counter offers more
    bool custom_coin_initialized = false;

    const Runtime::Ref<CoinActions> coin_actions;
    const Runtime::Ref<ExperienceActions> experience_actions;
    const Runtime::Ref<Container> coins; // holds the flying coins, which land at its origin
    const Runtime::Ref<Container> stars;
    const Runtime::Ref<CoinsPopUp> pop_up_get_coins;

private:
    void Arrange();
    void Place(DisplayObject& part, const std::optional<Runtime::Point>& pos, int alignment);
    void Launch(const Runtime::Ref<GuiCoinBase>& thing, Container& to, int amount, Runtime::Point from);
    void CountCoins(int amount);
    void CountExperience();
    void RaiseLevel();
    void ShowCoin(const Runtime::Ref<Resource>& resource);

    bool is_recording_coins = false;
    int recorded_coin_amount = 0;
    const Runtime::Ref<VelmSound> wrong_sound;
    const Runtime::Ref<VelmSound> sound_completed;
};

} // namespace Velm::Kivoro
