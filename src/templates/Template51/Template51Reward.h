#pragma once

#include "core/UI/Button.h"

namespace Velm::Kivoro
{

/// A card's picture behind a lock that springs open.
class RewardAnimation : public Runtime::Clip
{
public:
    explicit RewardAnimation(const Runtime::Symbol& art);

    void Reset() { obj->RemoveAll(); }
    void hideLock();

    const Runtime::Ref<Container> obj; // holds the picture, centred on its origin
};

/// A card of the rewards screen, which shows what a level has unlocked. It is not one of the scene's objects,
/// and hears the pointer by itself.
class Template51Reward : public Button
{
public:
    Template51Reward();

    /// Shows the picture of that resource, if there is one. A tap on the card will open that scene.
    void Init(int res_id, int scene_id);
    void StartAnimation() { animation->GoToAndPlay("animate"); }
    bool HasAppeared() const { return animation->CurrentLabel() == "completed"; }

    const Runtime::Ref<RewardAnimation> animation;
    int scene_id = 0;
};

/// The card that pays coins. It reports a click at once, without a sound or a spring.
class Template51RewardCoins : public Template51Reward
{
public:
    explicit Template51RewardCoins(const std::string& picture = "Template51RewardCoin");

    void SetClicked() override { clicked = true; }
};

/// The card that pays coins for a video.
class Template51RewardVideoAds : public Template51RewardCoins
{
public:
    explicit Template51RewardVideoAds(bool ads_enabled);
};

} // namespace Velm::Kivoro
