/*
 * Runs the rewards screen through the stages of `local_state`: the counter runs, the cards appear
 * one by one, and then taps are collected until one of them leads away. A new level and the coins
 * for it enter `SavedData` during `Init`, before anything is shown. The payment that the child
 * sees goes through `PayCoins`, whose flag lets only the first call pay. The scene's own `state`
 * runs beside these stages, and holds the collecting back while a video is shown.
 */
#include "templates/Template51/Template51Play.h"

#include "ads/Ads/AdLocation.h"
#include "ads/Ads/AdServices.h"
#include "core/Configuration/Config.h"
#include "core/Storage/Data.h"
#include "core/Storage/SavedData.h"
#include "data/AppData/AppData.h"
#include "data/ObjectAlign.h"
#include "data/Resources/ResourceList.h"
#include "data/Resources/ResourceUtils.h"
#include "framework/CustomStatusBar/GuiStatusBar.h"
#include "framework/GamePlay/PlayReward.h"
#include "framework/GamePlay/TemplatePlayInitializer.h"
#include "framework/GuiCoins/GuiCoins.h"
#include "framework/IAPShop/IAPList.h"

#include <algorithm>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

using Counter = Template51ExperienceCounter;

const SceneKind<Template51Play> REGISTERED(51);

constexpr int DEFAULT_COINS = 50;
constexpr double COINS_PAUSE = 2.5; // seconds in which they fly
constexpr size_t ROW_LENGTH = 3;
constexpr size_t MAX_REWARDS = 2 * ROW_LENGTH;
constexpr double REWARD_SIZE = 341; // from one card to the next

struct Layout
{
    // The distance between the centres of neighbouring cards, both across and down. The cards are
    // scaled by it too.
    double pitch;
    double first_y;
};
constexpr Layout ONE_ROW = {REWARD_SIZE, 550};
constexpr Layout TWO_ROWS = {234, 417};

/// Each row is centred by itself.
void PlaceCard(Template51Reward& card, size_t index, size_t count)
{
    // Of five cards, the last has index 4: its row is 1, that row holds min(3, 5 - 3) = 2 cards,
    // and its column is 1 - 0.5 = 0.5. So it stands 117 to the right of the middle, at a height of
    // 417 + 234 = 651.
    const Layout layout = count > ROW_LENGTH ? TWO_ROWS : ONE_ROW;
    const size_t row = index / ROW_LENGTH;
    const size_t in_row = std::min(ROW_LENGTH, count - row * ROW_LENGTH);
    const double column = double(index % ROW_LENGTH) - double(in_row - 1) / 2;
    card.SetPosition(Data::default_width / 2.0 + layout.pitch * column,
                     layout.first_y + layout.pitch * double(row));
    // One row leaves the card at its full size, and two rows shrink it to 234 / 341, about 0.69,
    // so that neighbours keep the same relative gap.
    card.animation->SetScale(layout.pitch / REWARD_SIZE);
}

std::vector<Ref<PlayReward>> LevelRewardsOf(const TemplateData& scene)
{
    // Returns a copy, so that `UnlockedRewards` can erase from it without changing the app's own
    // list. An app without rewards gives an empty one.
    return scene.app_data.Lock()->rewards.value_or(std::vector<Ref<PlayReward>>());
}

} // namespace

Template51Play::Template51Play(const Symbol& art)
    : TemplatePlay(art)
    , experience_counter(RequiredChild<Counter>("experience_counter"))
    , btn_next_custom(RequiredChild<PlayButton>("btn_next_custom"))
{
    btn_next_custom->alignment = ObjectAlign::ALIGN_RIGHT;
}

void Template51Play::Init(const Ref<TemplateData>& data)
{
    TemplatePlay::Init(data);
    next_scene = 0; // only a card leads elsewhere
    ReadRewardSettings();
    GuiStatusBar::Display(can_give_status);
    // The count hasn't run yet, so the new levels are still unknown. That is why the pictures of
    // all listed rewards are loaded here, and not only those that will be shown.
    for (const Ref<PlayReward>& unlocked : LevelRewardsOf(*data))
        if (const Ref<Resource> picture = ResourceList::GetResource(unlocked->res_id))
            picture->TryLoad();
    // The sounds and `coins_reward_value` come from `ReadRewardSettings`, and the bar needs its
    // score before `CountExperience` starts it, so the order of these calls matters.
    experience_counter->Init(data->app_data.Lock()->level_up_score, fill_up, level_up);
    CountExperience();
}

/// The coins for a new level are added together with it, so that whenever the program ends, the saved data
/// has both or neither. Their card only shows them.
void Template51Play::CountExperience()
{
    // This and the old level are read before `CalculateExp`, which raises the level in
    // `SavedData`. Afterwards the two could no longer be compared.
    const bool has_experience = SavedData::experience > 0;
    initial_level = SavedData::level;
    experience_counter->CalculateExp();
    const bool has_new_level = SavedData::level > initial_level;
    // Going from level 3 to 4 gives coins if no reward has the lock level 4. Without any
    // experience the screen gives coins too, but those are not added here; they are paid when the
    // card is tapped or the screen is left.
    gives_coins = (has_new_level || !has_experience) && UnlockedRewards().empty();
    has_added_coins = has_new_level && gives_coins;
    if (has_added_coins)
        SavedData::AddCoins(coins_reward_value);
}

std::vector<Ref<PlayReward>> Template51Play::UnlockedRewards() const
{
    std::vector<Ref<PlayReward>> unlocked = LevelRewardsOf(*template_data);
    // Keeps the levels above the old one, up to and including the new one. Going from 3 to 5 keeps
    // the rewards of levels 4 and 5.
    std::erase_if(unlocked, [&](const Ref<PlayReward>& one) {
        return one->lock_level <= initial_level || one->lock_level > SavedData::level;
    });
    return unlocked;
}

void Template51Play::ReadRewardSettings()
{
    rewards_link_to_scene = settings->GetInt("rewards_link_to_scene", "value", 1) > 0;
    can_give_status = settings->GetInt("disable_status_bars", "value", 0) == 0;
    // This member and `status_amount` are passed as their own defaults, so without a setting they
    // keep the values they had.
    status_bar_id = settings->GetValue("status_bar_increase", "value", status_bar_id);
    status_amount = settings->GetInt("status_bar_increase", "amount", status_amount);
    coins_reward_value = settings->GetInt("coins_reward_value", "value", DEFAULT_COINS);

    const auto add_sound = [&](const char* keyword, const char* default_id = "") {
        // The sound goes into the scene's `sounds` as well as into the member, and a null one is
        // entered too.
        return sounds.emplace_back(ResourceUtils::GetSoundFromSetting(settings->Get(keyword), default_id));
    };
    fill_up = add_sound("fill_up_sound");
    level_up = add_sound("level_up_sound");
    reward = add_sound("reward_sound");
    ad_completed_sound = add_sound("ad_completed_sound", SettingData::DEFAULT_SND_CORRECT);
}

Ref<PlayObj> Template51Play::CheckTouch(const Ref<InputPoint>& touch)
{
    // Any touch skips the count, and is then still handled as an ordinary touch.
    experience_counter->CancelAnimations();
    return TemplatePlay::CheckTouch(touch);
}

void Template51Play::Update(double dt)
{
    TemplatePlay::Update(dt);
    if (reward_video_ad && reward_video_ad->Clicked() && state == STAT_ENABLED)
        ShowVideoAd();
    if (state == STAT_SHOWING_VIDEO_AD)
        WaitForVideo();
    experience_counter->Update(dt);

    if (local_state == LocalState::STAT_CALCULATE_REWARDS) {
        FollowCounter();
    } else if (local_state == LocalState::STAT_ANIMATE_REWARDS) {
        // The list can't be empty here: `FollowCounter` shows the first card as it enters this
        // stage, and without cards `ShowNextReward` moves straight on to collecting. After a
        // skipped count the next card comes in each frame, without waiting for the one before.
        if (rewards_in_stage.back()->HasAppeared() || experience_counter->state == Counter::STAT_CANCELED)
            ShowNextReward();
    } else if (local_state == LocalState::STAT_COLLECT_REWARDS && state == STAT_ENABLED) {
        Collect();
    }
}

// The cards

void Template51Play::FollowCounter()
{
    int& counting = experience_counter->state;
    if (counting != Counter::STAT_COMPLETED && counting != Counter::STAT_CANCEL_ANIMATION)
        return;
    // `STAT_CANCELED` is kept while the cards appear, because `Update` reads it to hurry them.
    counting = counting == Counter::STAT_COMPLETED ? Counter::STAT_DEFAULT : Counter::STAT_CANCELED;
    PrepareRewards();
    local_state = LocalState::STAT_ANIMATE_REWARDS;
    ShowNextReward();
    SavedData::Save();
}

void Template51Play::PrepareRewards()
{
    // Holds one of the six places back for the video card, so that the two rows are never
    // overfilled.
    const size_t room = show_video_ad ? MAX_REWARDS - 1 : MAX_REWARDS;
    for (const Ref<PlayReward>& unlocked : UnlockedRewards())
        if (rewards.size() < room)
            rewards.emplace_back(Make<Template51Reward>())->Init(unlocked->res_id, unlocked->scene_id);
    if (show_video_ad)
        rewards.push_back(reward_video_ad = Make<Template51RewardVideoAds>(IAPList::ads_enabled));
    // The coins card comes only when there is no other, not even the video card. Coins already
    // added for a new level are then still shown by `GiveCoinsReward` on leaving.
    if (rewards.empty() && gives_coins)
        rewards.push_back(reward_coins = Make<Template51RewardCoins>());
}

void Template51Play::ShowNextReward()
{
    // The number of cards shown so far is also the index of the next one.
    if (const size_t index = rewards_in_stage.size(); index < rewards.size()) {
        const Ref<Template51Reward> card = rewards_in_stage.emplace_back(rewards[index]);
        PlaceCard(*card, index, rewards.size());
        obj_cont->Add(card);
        card->StartAnimation();
        if (reward)
            reward->Play();
    } else {
        local_state = LocalState::STAT_COLLECT_REWARDS;
    }

    // Taps count only once all cards are there.
    for (const Ref<Template51Reward>& card : rewards_in_stage)
        card->Reset();
    btn_next_custom->state = PlayObj::STAT_ENABLED;
}

void Template51Play::Collect()
{
    if (reward_coins && reward_coins->Clicked()) {
        // The early return ends the collecting for this frame, so neither the links nor the next
        // button act on top of the payment.
        PayCoins(reward_coins);
        timeout = COINS_PAUSE;
        return TimeOut();
    }
    for (const Ref<Template51Reward>& card : rewards_in_stage) {
        if (rewards_link_to_scene && card->Clicked()) {
            // Replaces the 0 from `Init`. `STAT_EXIT` then keeps `Update` from collecting again.
            next_scene = card->scene_id;
            go_to_link = true;
            local_state = LocalState::STAT_EXIT;
            TimeOut();
        }
    }
    if (btn_next_custom->Clicked()) {
        if (ad_completed_sound)
            ad_completed_sound->Stop();
        GiveCoinsReward();
        TimeOut();
    }
}

void Template51Play::GiveCoinsReward()
{
    // The first condition covers a card that hasn't been tapped, and the second a new level whose
    // card hasn't come yet.
    if (reward_coins || has_added_coins)
        PayCoins(nullptr);
}

/// The coins fly from the card, unless it is null.
void Template51Play::PayCoins(const Ref<Template51Reward>& from)
{
    std::optional<Point> place;
    if (from) { // shows the balance even if the coins were paid when the program went to the background
        const Ref<AppData> app = template_data->app_data.Lock();
        gui_coins->Show(app->coins_enabled, app->level_up_score, true);
        place = from->Position();
    }
    // Sets the flag and tests its old value in one step. If `KeepWork` has paid already, a later
    // tap on the card ends here.
    if (std::exchange(rewarded_with_coins, true))
        return;
    // With a balance of 200 and a reward of 50, the count has already made it 250. It goes back to
    // 200 here, and the next call brings it to 250 again, this time visibly.
    if (has_added_coins) // the display adds what it shows
        SavedData::AddCoins(-coins_reward_value);
    gui_coins->AddCoins(coins_reward_value, place);
}

// The video card

void Template51Play::ShowVideoAd()
{
    // Without ads, or in the editor, no ad is asked for. The state changes all the same, and
    // `WaitForVideo` pays in the same frame.
    if (!IAPList::ads_enabled || Config::editor_mode ||
        AdServices::ShowAd(AdLocation::KEYWORD_REWARD_COINS, true))
        state = STAT_SHOWING_VIDEO_AD;
}

void Template51Play::WaitForVideo()
{
    if (AdServices::state == AdServices::STAT_SHOWING_AD)
        return;
    state = STAT_ENABLED;
    // The exchange stands first so that the flag is cleared in every case, and one completed video
    // can't count for the next. A video that was broken off pays nothing, and the card can be
    // tapped again.
    if (!std::exchange(AdServices::ad_completed, false) && IAPList::ads_enabled && !Config::editor_mode)
        return;
    if (ad_completed_sound)
        ad_completed_sound->Play();
    if (Config::custom_status_bar_enabled && can_give_status)
        GuiStatusBar::ShowStatusAnim(status_amount, status_bar_id);
    PayCoins(reward_video_ad);
    reward_video_ad->SetVisible(false);
    SavedData::Save();
}

// Leaving

void Template51Play::KeepWork()
{
    // Pays before the base class does its part. If the child comes back, the flag in `PayCoins`
    // prevents a second payment.
    GiveCoinsReward();
    TemplatePlay::KeepWork();
}

void Template51Play::Deactivate()
{
    TemplatePlay::Deactivate();
    StopOwnSounds();
}

void Template51Play::Stop()
{
    // Cancelling a bar that still fills plays the level-up sound, so `StopOwnSounds` has to come
    // after this.
    experience_counter->CancelAnimations();
    TemplatePlay::Stop();
    StopOwnSounds();
}

void Template51Play::StopOwnSounds()
{
    for (const Ref<PlaySound>& sound : {fill_up, level_up, reward, ad_completed_sound})
        if (sound)
            sound->Stop();
}

} // namespace Velm::Kivoro
