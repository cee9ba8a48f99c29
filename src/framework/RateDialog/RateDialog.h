#pragma once

#include "core/Loading/DataLoader.h"
#include "core/UI/Button.h"
#include "core/UI/TextObj.h"
#include "framework/RateDialog/GuiRateStars.h"

#include <string>

namespace Velm::Kivoro
{

/// Asks whether the player likes a standalone game. Yes leads to the game's page in the store, and no to a
/// feedback form that is sent to the maker. It does nothing unless `Config::show_rate_us` is set.
///
/// The dialog has ended when `canceled` is set or `fade` has reached the label "completed".
class RateDialog : public Runtime::Clip
{
public:
    enum
    {
        SUBMIT_DISLIKE, // the feedback form
        FIRST_MESSAGE,
        SENDING,
        TIMER,      // says thank you
        RATE_FINAL, // asks to go to the store
        INACTIVE
    };

    explicit RateDialog(const Runtime::Symbol& art); // starts hidden

    void InitRateUs(); // finds the current game's page in the store
    void ShowRateManual();
    void ShowRateAuto();
    /// Returns true for a touch on the dialog. A touch outside dismisses the dialog and returns false.
    bool CheckTouch(const Runtime::Ref<InputPoint>& point);
    void Update(double dt);

    static inline bool rate_button_visible = false; // whether the start scene shows its rate button

    int local_state = INACTIVE;
    bool canceled = false;
    bool pop_up = false; // it opened automatically
    std::string app_url;

    const Runtime::Ref<TextObj> feedback_field;
    const Runtime::Ref<Runtime::DisplayObject> rate_bg;
    const Runtime::Ref<GuiRateStars> rate_stars; // may be null
    const Runtime::Ref<Button> btn_yes;
    const Runtime::Ref<Button> btn_no;
    const Runtime::Ref<Button> btn_send;
    const Runtime::Ref<Button> btn_cancel;
    const Runtime::Ref<Button> btn_rate; // may be null
    const Runtime::Ref<Button> btn_x;
    const Runtime::Ref<Runtime::Clip> fade;

private:
    void Ask(bool by_itself);
    void Step(double dt);
    void TakeFirstAnswer();
    void Dismiss(int next_state);
    void OpenStorePage();
    void SendFeedback();

    double send_timer = 0; // seconds
    double thanks_timer = 0;
    Runtime::Ref<DataLoader> loader;
};

} // namespace Velm::Kivoro
