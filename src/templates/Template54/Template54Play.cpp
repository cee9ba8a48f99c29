/*
 * Counts up the coins earned on a counter clip, then offers to double them for a video ad. Update
 * drives a state machine: STAT_ENABLED starts the count, the end of the count opens the offer, a
 * click that gets an ad shown leads to the wait for the video, and a completed ad leads to the
 * second count and the payment. Init looks up the frame labels that bound both counts, and every
 * amount shown goes through ShowAmount.
 */
#include "templates/Template54/Template54Play.h"

#include "ads/Ads/AdLocation.h"
#include "ads/Ads/AdServices.h"
#include "data/Resources/ResourceList.h"
#include "data/Resources/ResourceUtils.h"
#include "framework/GamePlay/TemplatePlayInitializer.h"
#include "framework/GuiCoins/GuiCoins.h"

#include "runtime/base/Numbers.h"

#include <cmath>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

const SceneKind<Template54Play> REGISTERED(54);

void PlayUnlessPlaying(const Ref<PlaySound>& sound)
{
    // Both sounds may be null, here as in Stop.
    if (sound && sound->state != VelmSound::STAT_PLAYING)
        sound->Play();
}

} // namespace

// Members are initialised in the order of their declaration, so reward_image must stay declared
// after reward_image_animation, whose clip it measures.
Template54Play::Template54Play(const Symbol& art)
    : TemplatePlay(art)
    , earned_coins(RequiredChild<Clip>("earned_coins"))
    , earned_coins_amount(earned_coins->RequiredChild<Clip>("earnings_text_mc")
                              ->RequiredChild<TextField>("earned_coins_amount"))
    , reward_image_animation(RequiredChild<Clip>("reward_image_animation"))
    , btn_double_coins(RequiredChild<BtnVideoDoubleCoins>("btn_double_coins"))
    , reward_image(*reward_image_animation)
{
}

void Template54Play::Init(const Ref<TemplateData>& data)
{
    TemplatePlay::Init(data);
    // The total is fixed here, so coins added later, such as the doubled share, don't change what
    // is counted.
    total_coins_earned = gui_coins->GetRecordedCoins();
    gui_coins->DisableRecordingCoins();

    end_count = FrameOfCounter("end_count");
    doubling_start = FrameOfCounter("x_earnings_counter");
    doubling_end = FrameOfCounter("counting_end");
    // Looking up the labels has moved the counter, so it is rewound before the count starts.
    earned_coins->GoToAndStop(1);
    reward_image_animation->GoToAndStop(1);

    const auto add_sound = [&](const char* keyword) {
        return sounds.emplace_back(
            ResourceUtils::GetSoundFromSetting(settings->Get(keyword), SettingData::DEFAULT_SND_ERASE, true));
    };
    fill_sound = add_sound("fill_sound");
    fill_double_sound = add_sound("fill_double_sound");

    if (const Ref<Resource> picture =
            ResourceList::GetResource(data->GetData().Child("reward_img_id").Text()))
        reward_image.SetImage(*picture);
    btn_next->SetVisible(settings->IsOn("next_button", true));
}

int Template54Play::FrameOfCounter(const char* label)
{
    earned_coins->GoToAndStop(label);
    return earned_coins->CurrentFrame();
}

Ref<PlayObj> Template54Play::CheckTouch(const Ref<InputPoint>& touch)
{
    if (btn_double_coins->CheckTouch(touch))
        return nullptr;
    if (btn_next->TestTouch(touch) == PlayObj::TOUCH_NO)
        return TemplatePlay::CheckTouch(touch);
    btn_next->SetTouch(touch);
    return nullptr;
}

void Template54Play::Update(double dt)
{
    TemplatePlay::Update(dt);
    switch (state) {
    case STAT_ENABLED:
        return StartCounting();
    case STAT_COUNTING_COINS:
        CountCoins();
        break;
    case STAT_WAITING_INPUT:
        if (btn_double_coins->Clicked() && AdServices::ShowAd(AdLocation::KEYWORD_DOUBLE_COINS, true))
            state = STAT_SHOWING_VIDEO_AD;
        break;
    case STAT_SHOWING_VIDEO_AD:
        return WaitForVideo();
    case STAT_DOUBLING_COINS:
        return DoubleCoins();
    case STAT_FINISHED:
        if (earned_coins->IsOnLastFrame())
            TimeOut();
    }
    // The state is tested again because the switch may have changed it: once this update has
    // opened an ad, a click on the next button no longer ends the scene.
    if ((state == STAT_COUNTING_COINS || state == STAT_WAITING_INPUT) && btn_next->Clicked())
        TimeOut();
}

void Template54Play::StartCounting()
{
    ShowAmount(0);
    earned_coins->Play();
    reward_image_animation->Play();
    state = STAT_COUNTING_COINS;
    PlayUnlessPlaying(fill_sound);
}

// Both counts are read off the counter's frame, because the clip plays on while a pop-up holds the scene.

void Template54Play::CountCoins()
{
    const int frame = earned_coins->CurrentFrame();
    // With 200 coins and end_count at 50, frame 1 shows 0 and frame 26 shows 200 * 25 / 50 = 100.
    // From frame 50 on, the exact total is set.
    if (frame < end_count)
        return ShowAmount(double(total_coins_earned) * (frame - 1) / end_count);
    ShowAmount(total_coins_earned);
    btn_double_coins->GoToAndPlay("anim_in");
    state = STAT_WAITING_INPUT;
}

void Template54Play::WaitForVideo()
{
    if (AdServices::state == AdServices::STAT_SHOWING_AD)
        return;
    // Waiting is restored first, so an ad that was not completed leaves the offer open. Reading
    // ad_completed also clears it, so one completed ad can't pay twice.
    state = STAT_WAITING_INPUT;
    if (!std::exchange(AdServices::ad_completed, false))
        return;
    earned_coins->GoToAndPlay(doubling_start);
    PlayUnlessPlaying(fill_double_sound);
    btn_double_coins->SetVisible(false);
    state = STAT_DOUBLING_COINS;
}

void Template54Play::DoubleCoins()
{
    const int frame = earned_coins->CurrentFrame();
    if (frame >= doubling_end)
        return PayDouble();
    // The divisor makes the last frame before doubling_end show the full double. From 60 to 81 it
    // is 20, so frame 60 adds nothing, frame 70 adds half and frame 80 adds the whole total.
    const double extra =
        double(total_coins_earned) * (frame - doubling_start) / (doubling_end - doubling_start - 1);
    ShowAmount(total_coins_earned + extra);
}

void Template54Play::PayDouble()
{
    // Leaving STAT_DOUBLING_COINS together with the payment keeps KeepWork from paying again. Only
    // one more total is added: with 30 earned, the text shows 60 and the player gets 30.
    state = STAT_FINISHED;
    ShowAmount(2.0 * total_coins_earned);
    gui_coins->AddCoins(total_coins_earned);
}

void Template54Play::ShowAmount(double amount)
{
    // Rounding up makes a coin that is partly counted show as a whole one: 12.2 becomes 13.
    earned_coins_amount->SetText(Numbers::ToText(std::ceil(amount)));
}

void Template54Play::KeepWork()
{
    if (state == STAT_DOUBLING_COINS) // the video was watched, so leaving now must not lose its coins
        PayDouble();
    TemplatePlay::KeepWork();
}

void Template54Play::Stop()
{
    TemplatePlay::Stop();
    for (const Ref<PlaySound>& sound : {fill_sound, fill_double_sound})
        if (sound)
            sound->Stop();
}

} // namespace Velm::Kivoro
