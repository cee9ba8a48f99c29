#pragma once

#include "framework/Scene/TemplatePlay.h"
#include "templates/Template51/Template51ExperienceCounter.h"
#include "templates/Template51/Template51Reward.h"

namespace Velm::Kivoro
{

class PlayReward;

/// The rewards screen, where the level rises in a branch that has one. After the count it shows a card for
/// each thing that the new levels unlock, or else one that pays coins. If there was experience to count but
/// it is not enough for a level, there is no card. The screen is played as a scene, or over the running
/// scene; there `gui_coins` is still null during `Init`.
class Template51Play : public TemplatePlay
{
public:
    enum
    {
        STAT_SHOWING_VIDEO_AD = 100 // its own video, not the one of the base class
    };
    enum class LocalState
    {
        STAT_CALCULATE_REWARDS, // the counter runs
        STAT_ANIMATE_REWARDS,   // the cards appear one by one
        STAT_COLLECT_REWARDS,
        STAT_EXIT // a card has chosen the next scene
    };

    explicit Template51Play(const Runtime::Symbol& art);

    void Init(const Runtime::Ref<TemplateData>& data) override;
    Runtime::Ref<PlayObj> CheckTouch(const Runtime::Ref<InputPoint>& touch) override;
    void Update(double dt) override;
    void KeepWork() override;
    void OnHomeButtonClick() override { GiveCoinsReward(); }
    void Deactivate() override;
    void Stop() override;

    LocalState local_state = LocalState::STAT_CALCULATE_REWARDS;
    const Runtime::Ref<Template51ExperienceCounter> experience_counter;
    const Runtime::Ref<PlayButton> btn_next_custom;
    std::vector<Runtime::Ref<Template51Reward>> rewards_in_stage; // the cards shown so far
    Runtime::Ref<Template51Reward> reward_coins;                  // either may be null
    Runtime::Ref<Template51Reward> reward_video_ad;
    bool show_video_ad = false; // no setting turns it on

private:
    void ReadRewardSettings();
    void CountExperience();
    std::vector<Runtime::Ref<PlayReward>> UnlockedRewards() const; // those of the new levels
    void FollowCounter();
    void PrepareRewards();
    void ShowNextReward();
    void Collect();
    /// Pays the coins card, if there is one and it has not paid yet. The coins for a new level are paid even
    /// if the child leaves before the card comes.
    void GiveCoinsReward();
    void PayCoins(const Runtime::Ref<Template51Reward>& from);
    void ShowVideoAd();
    void WaitForVideo();
    void StopOwnSounds();

    std::vector<Runtime::Ref<Template51Reward>> rewards; // all cards to show
    int initial_level = 0;                               // before the count
    int coins_reward_value = 0;
    bool gives_coins = false;     // there is a coins card
    bool has_added_coins = false; // `SavedData` has them, and the display doesn't show them yet
    bool rewarded_with_coins = false;
    bool rewards_link_to_scene = true;
    bool can_give_status = true;
    Runtime::Ref<PlaySound> fill_up; // each may be null
    Runtime::Ref<PlaySound> level_up;
    Runtime::Ref<PlaySound> reward;
    Runtime::Ref<PlaySound> ad_completed_sound;
};

} // namespace Velm::Kivoro
