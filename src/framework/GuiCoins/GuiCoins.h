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

/// The coins and the level of the branch in play. Everybody earns and spends through it:
///
///     gui_coins->AddCoins(20, card->ToStage({}));
///     gui_coins->AddCoins(-price);
///
/// `SavedData` changes at once, for its next `Save`; the display catches up when what flies has landed.
class GuiCoins : public Runtime::Clip
{
public:
    enum // `state`: what celebrates a new level
    {
        STAT_LEVEL_POP_UP,
        STAT_LEVEL_TEMPLATE // the rewards scene, which also raises it
    };
    static constexpr double pos_with_exp = 515; // its x

    explicit GuiCoins(const Runtime::Symbol& art);

    void Init(); // the counter shows the balance; what flies is dropped
    void Show(bool coins_enabled, int level_up_score, bool use_default_pos = false); // for each scene
    void Hide();
    void InitCustomPostion();
    void Update(double dt);
    bool CheckTouch(const Runtime::Ref<InputPoint>& touch);

    /// A gain with a place on the stage flies from there, as the coin that is returned. A spend takes no more
    /// than there is.
    Runtime::Ref<GuiCoin> AddCoins(int count, const std::optional<Runtime::Point>& pos = {});
    void AddExperience(int count, const std::optional<Runtime::Point>& pos = {});
    bool CoinsAnimationFinished() const;
    void NotEnoughCoins();
    void NotEnoughExp();

    // Levels
    void CalculateExp(); // rises by one level at most, and fills the bar
    void RecalcExpToLevel();
    /// The experience that leads from a level to the next; at least 1.
    static int ExpToLevel(int level_up_score, int level);

    // The sum of all gains from one moment on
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

    static inline Runtime::Weak<GuiCoins> instance; // from its `Init` on
    static inline Runtime::Weak<Resource> custom_coin_res;
    /// Where the branch wants the counter and the bar, and the `ObjectAlign` of each.
    static inline std::optional<Runtime::Point> custom_coin_pos;
    static inline std::optional<Runtime::Point> custom_exp_pos;
    static inline int coins_alignment = 0;
    static inline int exp_alignment = 0;

    int state = STAT_LEVEL_POP_UP;
    int exp_to_level = 1;
    int view_count = 0;                            // what the counter shows
    std::vector<Runtime::Ref<GuiCoinBase>> things; // in the air
    bool coins_enabled = false;
    bool get_coins_enabled = false; // a tap on the counter offers more
    bool custom_coin_initialized = false;

    const Runtime::Ref<CoinActions> coin_actions;
    const Runtime::Ref<ExperienceActions> experience_actions;
    const Runtime::Ref<Container> coins; // that fly; they land at its origin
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
