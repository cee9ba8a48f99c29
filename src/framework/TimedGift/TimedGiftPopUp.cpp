/*
 * Holds the two pop-ups of a gift chest, which report to the chest through values that it polls.
 * The info pop-up shows the remaining time and hides while a video plays; a watched video raises
 * unlock_with_ad. The rewards pop-up shows one card per category, and a touch on the active card
 * or the button makes isCollected true. Paying the reward is left to the chest.
 */
#include "framework/TimedGift/TimedGiftPopUp.h"

#include "ads/Ads/AdLocation.h"
#include "ads/Ads/AdServices.h"
#include "framework/PopUps/Offers.h"
#include "framework/TimedGift/PlayTimedGift.h"

namespace Velm::Kivoro::TemplateBase::TimedGift::TimedGiftPopUp
{

using namespace Runtime;

namespace
{
const ClipClass<TimedGiftPopUpInfo> REGISTERED_INFO(TimedGiftPopUpInfo::ART);
const ClipClass<TimedGiftPopUpRewards> REGISTERED_REWARDS(TimedGiftPopUpRewards::ART);
} // namespace

TimedGiftPopUpInfo::TimedGiftPopUpInfo(const Symbol& art)
    : PopUpBase(art)
    , time_counter(Child<PlayTimedGiftProgressBar>("time_counter"))
    , gift_active(Child<Container>("gift_active"))
    , gift_inactive(Child<Container>("gift_inactive"))
    , btn_show_ad(RequiredChild<Button>("btn_show_ad"))
{
    Stop();
    btn_show_ad->callback_click = {this, &TimedGiftPopUpInfo::OnShowAd};
}

void TimedGiftPopUpInfo::AssignGiftImages(const Ref<DisplayObject>& ready, const Ref<DisplayObject>& filling)
{
    PlayTimedGift::ReplaceUiImage(gift_active, ready);
    PlayTimedGift::ReplaceUiImage(gift_inactive, filling);
}

void TimedGiftPopUpInfo::Show()
{
    PopUpBase::Show();
    if (time_counter)
        time_counter->Reset();
    // A flag left from an earlier showing would open the next gift without a video.
    unlock_with_ad = false;
    btn_show_ad->SetVisible(AdServices::state != AdServices::STAT_DISABLED); // without ads it does nothing
}

void TimedGiftPopUpInfo::SetTime(double hours)
{
    if (time_counter)
        time_counter->SetTime(hours);
}

void TimedGiftPopUpInfo::SetProgress(double share)
{
    // Without a counter there is no bar to play to its end, so a full chest closes the pop-up
    // directly.
    if (time_counter)
        time_counter->SetProgress(share);
    else if (share >= 1)
        Close();
}

void TimedGiftPopUpInfo::Close()
{
    if (state != STAT_SHOWING_AD) // the video sends the game to the background, which closes pop-ups
        PopUpBase::Close();
}

void TimedGiftPopUpInfo::OnShowAd(Button&)
{
    if (state == STAT_SHOWING_AD || !AdServices::ShowAd(AdLocation::KEYWORD_TIMED_GIFT, true))
        return;
    Stop();
    // Only hidden, not closed, because Update still has to find out how the video ended.
    SetVisible(false);
    state = STAT_SHOWING_AD;
}

void TimedGiftPopUpInfo::Update(double dt)
{
    if (time_counter)
        time_counter->Update();
    // The watched video is asked about before whether one is still showing. In the other order, a
    // video that was watched and has ended would bring the offer back instead of opening the gift.
    if (state != STAT_SHOWING_AD) {
        PopUpBase::Update(dt);
    } else if (Offers::TakeWatchedVideo()) {
        unlock_with_ad = true;
        Hide();
    } else if (!Offers::IsVideoShowing()) {
        Show();
    }
}

void TimedGiftPopUpInfo::HandleShowing(double)
{
    if (IsOnLastFrame())
        state = STAT_WAITING;
}

TimedGiftPopUpRewards::TimedGiftPopUpRewards(const Symbol& art)
    : PopUpBase(art)
    , cards{RequiredChild<Card>("card_frequent"), RequiredChild<Card>("card_infrequent"),
            RequiredChild<Card>("card_rare"), RequiredChild<Card>("card_special")}
    , btn_collect(RequiredChild("btn_collect"))
{
    Stop();
    // The position of a card is its category, which selects its content and its coin picture.
    for (size_t i = 0; i < cards.size(); i++)
        cards[i]->Init(int(i));
}

void TimedGiftPopUpRewards::SetActiveReward(int category)
{
    // A category outside 0 to 3 throws here.
    active_card = cards.at(category);
    for (const Ref<Card>& card : cards)
        card->SetActive(card == active_card);
}

void TimedGiftPopUpRewards::ReinitActiveCard()
{
    if (active_card)
        active_card->Init();
}

bool TimedGiftPopUpRewards::CheckTouch(const Ref<InputPoint>& touch)
{
    if (state != STAT_SHOWING && state != STAT_WAITING) // the first touch has already decided
        return true;
    const Point at = touch->Position();
    // The active card is tested by its box, so gaps in its art count as well. Touches elsewhere
    // are left to the base class.
    if (!(active_card && active_card->HitsBox(at)) && !btn_collect->HitsShape(at))
        return PopUpBase::CheckTouch(touch);
    state = STAT_COLLECTED;
    return true;
}

} // namespace Velm::Kivoro::TemplateBase::TimedGift::TimedGiftPopUp
