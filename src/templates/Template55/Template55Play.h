#pragma once

#include "framework/Scene/TemplatePlay.h"
#include "framework/Scene/TimeLimit.h"
#include "templates/Template55/Template55PlayButton.h"
#include "templates/Template55/Template55PlayIndicator.h"

namespace Velm::Kivoro
{

/// Tap objects one after another. In sequence mode a row of indicators names the object to tap next; in free
/// mode each object is tapped once, in any order.
class Template55Play : public TemplatePlay
{
public:
    enum // `state`, in place of `STAT_ENABLED`
    {
        STATE_SWITCH_INDICATOR = 100,
        STATE_IDLE,           // waiting for a tap
        STATE_PAUSE,          // between two steps
        STATE_RESET,          // the indicators play their reset animations
        STATE_WAITING_FOR_ANI // the tapped button plays its feedback
    };

    explicit Template55Play(const Runtime::Symbol& art);

    void Init(const Runtime::Ref<TemplateData>& data) override;
    void InitObject(const Runtime::Xml& xml) override;
    Runtime::Ref<PlayObj> CheckTouch(const Runtime::Ref<InputPoint>& touch) override;
    void Update(double dt) override;
    double* GameTime() override { return &time_limit.game_time; }
    void ContinueGame(bool go_on) override;

    std::vector<Runtime::Ref<Template55PlayButton>> btns;
    std::vector<Runtime::Ref<Template55PlayIndicator>> indicators; // in the order of the sequence
    /// The current step of a sequence. It starts at the number of fake buttons.
    size_t current_ind = 0;
    bool sequence = true;
    TimeLimit time_limit;

private:
    Runtime::Ref<Template55PlayButton> FindButtonById(const std::string& id) const;
    void UpdateStep(double dt);
    void ActivateIndicator();
    /// Goes on to the next step, or wins, when what is left to tap has gone.
    void SkipWhatHasGone();
    bool IsLeft(const Template55PlayButton& button) const;

    /// Keeps the order in which the child taps, since each tap is judged only after the one before it.
    void QueueTaps();
    void DropTaps();
    void StartFeedback();
    void PlayCorrectAniForImages() { AnimateImages(SettingDataList::CORRECT_ANI); }
    void PlayWrongAniForImages() { AnimateImages(SettingDataList::WRONG_ANI); }
    void AnimateImages(const char* keyword);
    void JudgeTap();
    void Accept(Template55PlayButton& button);
    void SequenceStep(Template55PlayButton& button);
    void FreeStep(Template55PlayButton& button);
    void GiveCoinsAndExp(const Template55PlayButton& button);
    void Reset();
    bool ResetAnimationsEndedForAllIndicators() const;

    void UpdateGameplay(double dt);
    void EndGame(bool completed);

    bool reset = false; // a wrong tap starts the sequence again
    double time_between_clicks = 0;
    bool bring_on_top = true;
    bool show_popup_to_continue = false;

    double timer = 0;                                     // seconds spent in `STATE_PAUSE`
    std::vector<Runtime::Ref<Template55PlayButton>> taps; // that wait, oldest first
    Runtime::Ref<Template55PlayButton> tapped;            // the one that plays its feedback
};

} // namespace Velm::Kivoro
