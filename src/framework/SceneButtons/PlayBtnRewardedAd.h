#pragma once

#include "framework/Object/PlayObj.h"

namespace Velm::Kivoro
{

/// A button on an image that plays a rewarded video. If the video is watched to its end, the button pays
/// coins and experience and may open a scene.
class PlayBtnRewardedAd : public PlayObj
{
public:
    enum // `local_state`
    {
        STAT_DISABLED, // the initial state; the button still takes clicks
        STAT_ENABLED,
        STAT_SHOWING_AD,
        STAT_OPEN_REWARD_SCENE // the owning image follows the link and resets the state
    };

    explicit PlayBtnRewardedAd(const Runtime::Symbol& art = {});

    void Init(const Runtime::Xml& xml = {}) override;
    int TestTouch(const Runtime::Ref<InputPoint>& touch) override;
    bool SetClick(const Runtime::Ref<InputPoint>& touch);
    void Update(double dt) override;

    int local_state = STAT_DISABLED;
    Runtime::Ref<Runtime::Clip> btn_image; // shown unless its element names an image
    int reward_open_scene = 0;
    int reward_coins = 0;
    int reward_experience = 0;

private:
    void PayReward();
};

} // namespace Velm::Kivoro
