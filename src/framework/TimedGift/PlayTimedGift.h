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

/// A chest on a map that fills over some hours and then holds one of four rewards. The map sets `scene_id`
/// and `gui_coins` before `Init`. It is as wide as its picture, as other objects are.
class PlayTimedGift : public PlayObj
{
public:
    enum // `reward_state`
    {
        STAT_EMPTY = 100, // never opened on this device
        STAT_WAITING,     // filling
        STAT_COMPLETED,   // ready; its reward is drawn
        STAT_COMPLETING,  // its bar goes away
        STAT_COLLECT,     // tapped
        STAT_COLLECTING,  // the cards are shown
        STAT_COLLECTED    // it opens
    };
    static constexpr const char* KEY_START_TIME = "start_time";
    static constexpr const char* KEY_TOTAL_REWARDED = "total_rewarded";

    explicit PlayTimedGift(const Runtime::Symbol& art = {});

    void Init(const Runtime::Xml& xml = {}) override;
    void SetImage(const Runtime::Ref<Resource>& resource) override; // of the filling chest
    void SetTouch(const Runtime::Ref<InputPoint>& touch) override;
    void Update(double dt) override;

    void InitWaiting(); // a new wait begins now
    void TrackRewarded(int category);
    void TrackCompleted();
    static int CategoryOf(int draw); // 0 to 100

    /// Puts a picture in place of what a holder shows, as wide as that: where that was, or about the origin.
    static void ReplaceUiImage(const Runtime::Ref<Container>& holder,
                               const Runtime::Ref<DisplayObject>& picture, bool self_centre = false);

    int scene_id = 0;
    Runtime::Ref<GuiCoins> gui_coins;
    Runtime::Callback<PlayTimedGift&> completed_callback; // it has become ready

    int id = 0;
    int reward_state = STAT_EMPTY;
    double hours_to_wait = 6;
    double start_time = 0; // hours since 1970

    Runtime::Ref<Clip> chest; // none without a picture, and then none of its parts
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
    void Fill(double dt);
    void SetCompleted();
    void SetGiftReward();
    void Unpack();
    Runtime::Ref<Clip> OpeningPicture() const; // the ready one, if it can open by itself
    void ApplyReward();
};

} // namespace Velm::Kivoro::TemplateBase::TimedGift
