#pragma once

#include "framework/Object/PlayObj.h"

namespace Velm::Kivoro
{

/// The button on an image that asks for a video. One that is watched to its end pays coins and experience,
/// and may open a scene.
class PlayBtnRewardedAd : public PlayObj
{
public:
    enum // `local_state`
    {
        STAT_DISABLED, // never clicked; a click works all the same
        STAT_ENABLED,
        STAT_SHOWING_AD,
        STAT_OPEN_REWARD_SCENE // its image follows the link and enables it again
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
