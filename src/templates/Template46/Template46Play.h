#pragma once

#include "framework/Scene/TemplatePlay.h"
#include "framework/Scene/TimeLimit.h"
#include "templates/Template46/Template46PlayCup.h"
#include "templates/Template46/Template46PlayTarget.h"

namespace Velm::Kivoro
{

/// The shell game. A target lies under one of several cups, the cups swap places, and the child picks one.
/// The right cup wins the scene and a wrong one loses it.
class Template46Play : public TemplatePlay
{
public:
    enum ShuffleState
    {
        STAT_LEVEL_NOT_STARTED = 101,
        STAT_LEVEL_STARTED, // the cups are appearing
        STAT_TARGET_HIDDEN, // the child picks a cup
        STAT_SHUFLING,      // two cups are swapping
        STAT_NOT_SHUFLING,  // between swaps
        STAT_LEVEL_END
    };

    explicit Template46Play(const Runtime::Symbol& art);

    void Init(const Runtime::Ref<TemplateData>& data) override;
    void InitObject(const Runtime::Xml& xml) override;
    void InitHint(const Runtime::Ref<Hint>& hint) override;
    void RefreshHintActions(const Runtime::Ref<Hint>& hint) override;
    void Update(double dt) override;
    void FreezeEnded() override { EndGame(false); }
    double* GameTime() override { return &time_limit.game_time; }
    void ContinueGame(bool go_on) override;

    std::vector<Runtime::Ref<Template46PlayCup>> cups; // in the document's order, wherever they stand
    Runtime::Ref<Template46PlayTarget> target;         // may be null
    ShuffleState shuffle_state = STAT_LEVEL_NOT_STARTED;
    int correct_cup_numb = 0;
    int random_cup = 0; // the two cups of the current swap
    int random_cup2 = 0;
    TimeLimit time_limit;

private:
    static constexpr int NO_CUP = -1;

    void ReadSettings();
    void StartGame();
    /// Moves the target to another cup if the child can't touch its own.
    void ChooseTouchableCup();
    void WaitForCups();
    bool IsCupAnimPlaying() const;
    void PlaceTarget(bool visible);

    void StartNextSwap();
    void RandomShuffle(int first); // with `NO_CUP` it draws the first cup too
    int RandomSecondCup(int first) const;
    void RearrangeObjects(int first, int second = NO_CUP);
    void UpdateSwap(double dt);
    void ForgetTouches();

    void UpdateChoice();
    void Choose(int index);
    void CorrectChoice(Template46PlayCup& cup);
    void WrongChoice(Template46PlayCup& cup);
    void AfterLanding(Template46PlayCup& cup);
    void LiftCup(int index);

    void UpdateTimer(double dt);
    void EndGame(bool completed);

    int cup_speed = 0;
    int how_many_times_shuffle_if_fail = 0; // the swaps of a whole series
    bool show_hints2 = false;               // the hint is switched on after the swaps
    int show_hint_time = 0;
    bool shuffle_on_wrong = false;
    bool random_target_position = false;
    bool active_objects_on_top = true;
    bool show_popup_to_continue = false;
    Runtime::Ref<PlaySound> shuffle_sound;

    int how_many_times_shuffle = 0; // swaps left
    int last_cup = 0;               // the two cups of the swap before
    int last_cup2 = 0;
    int touched_cup = 0;      // the last wrong choice
    bool choice_made = false; // from a wrong choice until the child may pick again
    bool shuffle_now = false; // the right cup is being shown before a new series
};

} // namespace Velm::Kivoro
