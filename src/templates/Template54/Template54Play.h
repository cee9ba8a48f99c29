#pragma once

#include "framework/LockWithVideo/BtnVideoDoubleCoins.h"
#include "framework/Scene/TemplatePlay.h"
#include "templates/Template54/Template54PlayRewardImage.h"

#include "runtime/display/TextField.h"

namespace Velm::Kivoro
{

/// Counts the coins earned since the player left the branch's map, and offers to double them for a video. The
/// scene sequence passes over it outside the builder, so only the navigation arrows and random maps lead
/// here.
class Template54Play : public TemplatePlay
{
public:
    enum
    {
        STAT_COUNTING_COINS = 100,
        STAT_WAITING_INPUT,
        STAT_SHOWING_VIDEO_AD, // its own video, not the one of the base class
        STAT_DOUBLING_COINS,
        STAT_FINISHED
    };

    explicit Template54Play(const Runtime::Symbol& art);

    void Init(const Runtime::Ref<TemplateData>& data) override;
    Runtime::Ref<PlayObj> CheckTouch(const Runtime::Ref<InputPoint>& touch) override;
    void Update(double dt) override;
    void KeepWork() override;
    void Stop() override;

    const Runtime::Ref<Runtime::Clip> earned_coins; // its timeline paces both counts
    const Runtime::Ref<Runtime::TextField> earned_coins_amount;
    const Runtime::Ref<Runtime::Clip> reward_image_animation;
    const Runtime::Ref<BtnVideoDoubleCoins> btn_double_coins;
    Template54PlayRewardImage reward_image;

private:
    int FrameOfCounter(const char* label);
    void StartCounting();
    void CountCoins();
    void WaitForVideo();
    void DoubleCoins();
    void PayDouble();
    void ShowAmount(double amount);

    int total_coins_earned = 0;
    int end_count = 0; // frames of the counter
    int doubling_start = 0;
    int doubling_end = 0;
    Runtime::Ref<PlaySound> fill_sound;
    Runtime::Ref<PlaySound> fill_double_sound;
};

} // namespace Velm::Kivoro
