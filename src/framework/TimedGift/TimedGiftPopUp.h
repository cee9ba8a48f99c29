#pragma once

#include "framework/PopUps/PopUpBase.h"
#include "framework/TimedGift/PlayTimedGiftProgressBar.h"
#include "framework/TimedGift/TimedGiftPopUpRewardCard.h"

namespace Velm::Kivoro::TemplateBase::TimedGift::TimedGiftPopUp
{

/// Tells how long a chest still has to fill, and offers to open it for a video.
class TimedGiftPopUpInfo : public PopUpBase
{
public:
    enum
    {
        STAT_SHOWING_AD = 4
    };
    static constexpr const char* ART = "Velm.Kivoro.TemplateBase.TimedGift.TimedGiftPopUp.TimedGiftPopUpInfo";

    explicit TimedGiftPopUpInfo(const Runtime::Symbol& art = Runtime::Symbol::Named(ART));

    void AssignGiftImages(const Runtime::Ref<DisplayObject>& ready,
                          const Runtime::Ref<DisplayObject>& filling);
    void Show() override;
    void Close() override;
    void SetTime(double hours);
    void SetProgress(double share);
    void Update(double dt) override;

    bool unlock_with_ad = false; // the video was watched; the chest clears this

    const Runtime::Ref<PlayTimedGiftProgressBar> time_counter; // may be null
    const Runtime::Ref<Container> gift_active;
    const Runtime::Ref<Container> gift_inactive;
    const Runtime::Ref<Button> btn_show_ad;

protected:
    void HandleShowing(double dt) override;

private:
    void OnShowAd(Button&);
};

/// Shows the four reward cards, and waits for the player to collect the one that was picked.
class TimedGiftPopUpRewards : public PopUpBase
{
public:
    using Card = TimedGiftPopUpRewardCard;

    enum
    {
        STAT_COLLECTED = 4
    };
    static constexpr const char* ART =
        "Velm.Kivoro.TemplateBase.TimedGift.TimedGiftPopUp.TimedGiftPopUpRewards";

    explicit TimedGiftPopUpRewards(const Runtime::Symbol& art = Runtime::Symbol::Named(ART));

    void SetActiveReward(int category);
    void ReinitActiveCard();
    bool CheckTouch(const Runtime::Ref<InputPoint>& touch) override;
    bool isCollected() const { return state == STAT_COLLECTED; }

    // These describe the active card, and return "" or null if there is none
    std::string rewardType() const { return active_card ? active_card->type : ""; }
    std::string rewardValue() const { return active_card ? active_card->value : ""; }
    Runtime::Ref<Runtime::Bitmap> rewardImage() const
    {
        return active_card ? active_card->NewImage() : nullptr;
    }

    const std::array<Runtime::Ref<Card>, 4> cards; // indexed by category
    const Runtime::Ref<DisplayObject> btn_collect;
    Runtime::Ref<Card> active_card;
};

} // namespace Velm::Kivoro::TemplateBase::TimedGift::TimedGiftPopUp
