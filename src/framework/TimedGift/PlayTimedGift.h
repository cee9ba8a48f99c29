#pragma once

#include "framework/Object/PlayObj.h"

namespace Velm::Kivoro
{
class GuiCoins;
}

namespace Velm::Kivoro::TemplateBase::TimedGift
{

class PlayTimedGiftProgressBar;
namespace TimedGiftPopUp
{
class TimedGiftPopUpInfo;
class TimedGiftPopUpRewards;
} // namespace TimedGiftPopUp

/// A chest on a map that fills over several hours and then holds one of four rewards. The map sets `scene_id`
/// and `gui_coins` before `Init`. The chest is scaled to the width of the object's picture.
class PlayTimedGift : public PlayObj
{
public:
    enum // `reward_state`
    {
        STAT_EMPTY = 100, // never opened on this device
        STAT_WAITING,     // filling
        STAT_COMPLETED,   // ready; its reward has been picked
        STAT_COMPLETING,  // its progress bar is disappearing
        STAT_COLLECT,     // tapped
        STAT_COLLECTING,  // the cards are shown
        STAT_COLLECTED    // the chest is opening
    };
    static constexpr const char* KEY_START_TIME = "start_time";
    static constexpr const char* KEY_TOTAL_REWARDED = "total_rewarded";

    explicit PlayTimedGift(const Runtime::Symbol& art = {});

    void Init(const Runtime::Xml& xml = {}) override;
    /// Sets the picture of the chest while it fills.
    void SetImage(const Runtime::Ref<Resource>& resource) override;
    void SetTouch(const Runtime::Ref<InputPoint>& touch) override;
    void Update(double dt) override;

    void InitWaiting(); // starts a new wait now
    void TrackRewarded(int category);
    void TrackCompleted();
    /// Returns the reward category for a random number from 0 to 100.
    static int CategoryOf(int draw);

    /// Replaces the content of `holder` with a picture, scaled to the same width. The picture takes the old
    /// content's place, or is centred on the origin with `self_centre`.
    static void ReplaceUiImage(const Runtime::Ref<Container>& holder,
                               const Runtime::Ref<DisplayObject>& picture, bool self_centre = false);

    int scene_id = 0;
    Runtime::Ref<GuiCoins> gui_coins;
    Runtime::Callback<PlayTimedGift&> completed_callback; // called when the gift becomes ready

    int id = 0;
    int reward_state = STAT_EMPTY;
    double hours_to_wait = 6;
    double start_time = 0; // hours since 1970

    Runtime::Ref<Clip> chest; // null without a picture, as are its four parts below
    Runtime::Ref<Container> timed_gift_active;
    Runtime::Ref<Container> timed_gift_inactive;
    Runtime::Ref<Container> timed_gift_reward_image;
    Runtime::Ref<PlayTimedGiftProgressBar> timed_gift_progress_bar;
    const Runtime::Ref<TimedGiftPopUp::TimedGiftPopUpInfo> info_pop_up;
    const Runtime::Ref<TimedGiftPopUp::TimedGiftPopUpRewards> rewards_pop_up;

protected:
    ~PlayTimedGift() override;

private:
    std::string Key(const char* part) const;
    double Progress() const;
    double HoursLeft() const;
    void ShowFilling();
    void Fill();
    void SetCompleted();
    void SetGiftReward();
    void Unpack();
    /// Returns the picture of the ready chest if it has its own opening animation, otherwise null.
    Runtime::Ref<Clip> OpeningPicture() const;
    void ApplyReward();
};

} // namespace Velm::Kivoro::TemplateBase::TimedGift
