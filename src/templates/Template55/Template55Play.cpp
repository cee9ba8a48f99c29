/*
 * Runs a tapping game in two modes. After the base class, each update queues the clicked buttons,
 * then either starts the feedback of the oldest tap or judges the tap whose feedback has ended,
 * then runs the clock, and last lets UpdateStep move the game on. A judged tap goes to
 * SequenceStep, which accepts only the button that is waiting for it, or to FreeStep, which
 * accepts each button once. The scene's state says which of these stages is running, while each
 * button's local_state records its own progress.
 */
#include "templates/Template55/Template55Play.h"

#include "core/Debugging/ErrorLog.h"
#include "data/ObjectSubType.h"
#include "data/ObjectTypes.h"
#include "framework/GamePlay/TemplatePlayInitializer.h"
#include "framework/Scene/SceneNeeds.h"

#include "runtime/base/Numbers.h"

#include <algorithm>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

const SceneKind<Template55Play> REGISTERED(55);

using Key = Template55PlayButton;
using Indicator = Template55PlayIndicator;

constexpr double SEQUENCE_END_SECONDS = 1;
constexpr double END_SECONDS_AFTER_LOSS = 0.6; // for a free game that is continued and then won

} // namespace

Template55Play::Template55Play(const Symbol& art)
    : TemplatePlay(art)
{
}

// Building

void Template55Play::Init(const Ref<TemplateData>& data)
{
    TemplatePlay::Init(data);
    SceneNeeds::ForgetHidden(btns);
    current_ind = std::ranges::count_if(btns, [](auto& button) { return button->is_fake; });
    if (current_ind >= indicators.size()) // they must not skip the whole game
        current_ind = 0;

    sequence = settings->IsOn("must_click_in_sequence", true);
    reset = settings->IsOn("reset_on_wrong_action");
    time_between_clicks = settings->GetReal("time_between", "value", 0);
    bring_on_top = settings->IsOn("bring_on_top", true);
    time_limit.Start(settings->GetReal("game_time", "value", 0));
    show_popup_to_continue = settings->GetInt("show_popup_to_continue", "value", 0) == 1;

    // A sequence opens with the pause, so its first indicator lights up only after
    // time_between_clicks seconds.
    state = sequence ? STATE_PAUSE : STATE_IDLE;
}

void Template55Play::InitObject(const Xml& xml)
{
    if (!xml)
        return;
    const int subtype = Numbers::Integer(xml.Child("subtype").Text());
    if (subtype == ObjectSubType::TYPE_GAME_OBJECT)
        btns.push_back(AddObject<Key>(xml));
    else if (subtype == ObjectSubType::TYPE_INDICATOR)
        indicators.push_back(AddObject<Indicator>(xml));
    else if (!time_limit.InitObject(*this, xml))
        TemplatePlay::InitObject(xml);
}

Ref<Key> Template55Play::FindButtonById(const std::string& id) const
{
    return id.empty() ? nullptr : GetObjectById(id, btns);
}

// Playing

Ref<PlayObj> Template55Play::CheckTouch(const Ref<InputPoint>& touch)
{
    return state == STATE_RESET ? nullptr : TemplatePlay::CheckTouch(touch);
}

void Template55Play::Update(double dt)
{
    TemplatePlay::Update(dt);
    // Queueing comes first so that a new tap on an idle scene gets its feedback in the same
    // update. The two branches exclude each other, so a tap is judged in a later update than the
    // one that started its feedback.
    QueueTaps();
    if (state == STATE_IDLE)
        StartFeedback();
    else if (state == STATE_WAITING_FOR_ANI)
        JudgeTap();
    UpdateGameplay(dt);
    UpdateStep(dt);
}

void Template55Play::UpdateStep(double dt)
{
    switch (state) {
    case STAT_ENABLED: // the base class returns to it after a pop-up
        state = sequence ? STATE_SWITCH_INDICATOR : STATE_IDLE;
        break;
    case STATE_IDLE:
        SkipWhatHasGone();
        break;
    case STATE_SWITCH_INDICATOR:
        ActivateIndicator();
        break;
    case STATE_PAUSE:
        // With 0.5 seconds between clicks and updates of 0.2, the third update ends the pause at
        // 0.6. The surplus is dropped, not carried into the next pause.
        if ((timer += dt) >= time_between_clicks) {
            timer = 0;
            state = STATE_SWITCH_INDICATOR;
        }
        break;
    case STATE_RESET:
        if (ResetAnimationsEndedForAllIndicators()) {
            current_ind = 0;
            state = STATE_SWITCH_INDICATOR;
        }
        break;
    }
}

void Template55Play::ActivateIndicator()
{
    // Passes over indicators whose button is missing or can't be touched. If current_ind is 2 and
    // only the button of indicator 3 is usable, current_ind becomes 3 and indicator 2 keeps its
    // look.
    for (size_t i = current_ind; i < indicators.size(); i++) {
        const Ref<Key> button = FindButtonById(indicators[i]->object_link);
        if (button && SceneNeeds::CanBeTouched(*this, *button)) {
            button->SwitchState(Key::STATE_WAITING_FOR_TOUCH);
            indicators[i]->SwitchState(Indicator::STATE_CURRENT);
            current_ind = i;
            state = STATE_IDLE;
            return;
        }
    }
    // While the game can't be won, the state stays STATE_SWITCH_INDICATOR, so the search is
    // repeated at the next update.
    if (!SceneNeeds::CanBeWon(*this))
        return;
    ErrorLog::Trace("Template55.Update: no indicator is left whose button can be tapped");
    EndGame(true);
}

void Template55Play::SkipWhatHasGone()
{
    if (!sequence) {
        // Fake buttons are not needed, but a game that has no others ends only at its first tap.
        const bool was_tapped = std::ranges::count(btns, Key::STATE_TOUCHED, &Key::local_state) > 0;
        const auto is_left = [&](const auto& button) {
            return IsLeft(*button) || (!was_tapped && SceneNeeds::CanBeTouched(*this, *button));
        };
        if (std::ranges::none_of(btns, is_left) && SceneNeeds::CanBeWon(*this))
            EndGame(true);
        return;
    }
    const auto due = std::ranges::find(btns, Key::STATE_WAITING_FOR_TOUCH, &Key::local_state);
    if (due == btns.end() || SceneNeeds::CanBeTouched(*this, **due))
        return;
    (*due)->SwitchState(Key::STATE_IDLE);
    // current_ind stays as it is: ActivateIndicator searches from there again and passes over this
    // button for as long as it can't be touched.
    indicators.at(current_ind)->SwitchState(Indicator::STATE_IDLE);
    state = STATE_SWITCH_INDICATOR;
}

bool Template55Play::IsLeft(const Key& button) const
{
    return !button.is_fake && button.local_state != Key::STATE_TOUCHED &&
           SceneNeeds::CanBeTouched(*this, button);
}

// A tap: first its feedback, then its judgement. Other taps wait meanwhile.

void Template55Play::QueueTaps()
{
    // The button under feedback stays clicked, and so stays in the queue, until JudgeTap enables
    // it and the next call erases it here. Buttons clicked within the same update are queued in
    // the order of btns.
    std::erase_if(taps, [](const auto& button) { return button->state != PlayObj::STAT_CLICKED; });
    for (const auto& button : btns)
        if (button->state == PlayObj::STAT_CLICKED && !std::ranges::count(taps, button))
            taps.push_back(button);
}

void Template55Play::DropTaps()
{
    // The buttons must be enabled again as well, or QueueTaps would collect the same clicks at the
    // next update.
    for (const auto& button : std::exchange(taps, {}))
        button->state = PlayObj::STAT_ENABLED;
}

void Template55Play::StartFeedback()
{
    if (taps.empty())
        return;
    tapped = taps.front();
    // In free mode every tap gets the correct feedback, even one on a button already touched,
    // which FreeStep then ignores.
    if (!sequence || tapped->local_state == Key::STATE_WAITING_FOR_TOUCH) {
        tapped->StartMovements(SettingDataList::CORRECT_ANI);
        PlayCorrectAniForImages();
    } else {
        tapped->StartMovements(SettingDataList::WRONG_ANI);
        PlayWrongAniForImages();
    }
    state = STATE_WAITING_FOR_ANI;
}

void Template55Play::AnimateImages(const char* keyword)
{
    for (const Ref<PlayObj>& object : objects)
        if (object->type == ObjectTypes::TYPE_IMAGE)
            object->StartMovements(keyword);
}

void Template55Play::JudgeTap()
{
    if (tapped->IsBusyWith(SettingDataList::CORRECT_ANI) || tapped->IsBusyWith(SettingDataList::WRONG_ANI))
        return;
    tapped->state = PlayObj::STAT_ENABLED;
    // Set before the judgement, because the step may replace it with STATE_PAUSE, STATE_RESET or
    // the end of the game.
    state = STATE_IDLE;
    sequence ? SequenceStep(*tapped) : FreeStep(*tapped);
}

void Template55Play::SequenceStep(Key& button)
{
    if (button.local_state == Key::STATE_WAITING_FOR_TOUCH) {
        Accept(button);
        // The index moves on while the finished step is fetched, so the test below already
        // concerns the next one. With 5 indicators, accepting the last tap makes it 5 and wins.
        Indicator& step = *indicators.at(current_ind++);
        step.SwitchState(Indicator::STATE_ENDED);
        if (current_ind < indicators.size())
            state = STATE_PAUSE;
        else
            EndGame(true);
        if (!std::exchange(step.was_paid, true))
            GiveCoinsAndExp(button);
        return;
    }
    PlayWrongSoundForImages();
    // On the first step there is nothing to wipe, so a wrong tap only plays its sound. Without
    // reset, a wrong tap loses the game only if there is no timer bar and a failure link is set.
    if (reset && current_ind > 0)
        Reset();
    else if (!reset && !time_limit.timer_bar && scene_link_on_failure != 0)
        EndGame(false);
}

void Template55Play::FreeStep(Key& button)
{
    if (button.local_state == Key::STATE_TOUCHED)
        return;
    Accept(button);
    GiveCoinsAndExp(button);
    // More than one indicator may link to the same button, so the loop doesn't stop at the first
    // match.
    for (const auto& indicator : indicators) {
        if (indicator->object_link.empty() || indicator->object_link != button.object_id)
            continue;
        indicator->SwitchState(Indicator::STATE_ENDED);
        if (indicator->put_on_top && !indicator->hidden_object)
            Add(indicator);
    }
    SkipWhatHasGone(); // before the time is looked at, which may have run out during the feedback
}

void Template55Play::Accept(Key& button)
{
    PlayCorrectSoundForImages();
    button.SwitchState(Key::STATE_TOUCHED);
    if (bring_on_top)
        Add(&button);
}

void Template55Play::GiveCoinsAndExp(const Key& button)
{
    PostReward(Reward::Of(button), button.Position());
}

void Template55Play::Reset()
{
    for (const auto& indicator : indicators) // a hidden one is never updated, so it can't play an animation
        indicator->SwitchState(indicator->hidden_object ? Indicator::STATE_IDLE : Indicator::STATE_RESET);
    state = STATE_RESET;
    UpdateStep(0); // goes on at once when no indicator has a reset animation
    // The wipe can follow UpdateStep(0) because that call at most selects STATE_SWITCH_INDICATOR.
    // The first button is made to wait only by the next UpdateStep, after this loop.
    for (const auto& button : btns)
        button->SwitchState(Key::STATE_IDLE);
    DropTaps(); // they were meant for the row that has just been wiped
}

bool Template55Play::ResetAnimationsEndedForAllIndicators() const
{
    return std::ranges::none_of(indicators, [](auto& i) { return i->state == Indicator::STATE_RESET; });
}

// The end

/// Unlike most games, this one also runs out of time when it shows no clock.
void Template55Play::UpdateGameplay(double dt)
{
    if (time_limit.total_game_time == 0)
        return;
    time_limit.ShowOnBar();
    time_limit.ShowOnClock();
    // Time also runs during feedback and pauses, but the loss waits for STATE_IDLE, so a tap made
    // before the end is still judged. The remaining time can therefore drop below zero.
    if ((time_limit.game_time -= dt) <= 0 && state == STATE_IDLE)
        EndGame(false);
}

void Template55Play::EndGame(bool completed)
{
    if (!completed) {
        timeout = END_SECONDS_AFTER_LOSS;
        return LoseGame(show_popup_to_continue, RESTART_RULE_FIRST);
    }
    TimeOut();
    if (sequence)
        timeout = SEQUENCE_END_SECONDS; // set afterwards, so that a scene without a transition waits too
}

void Template55Play::ContinueGame(bool go_on)
{
    TemplatePlay::ContinueGame(go_on);
    if (!go_on)
        return;
    time_limit.Reset();
    // EndGame leaves buttons and indicators as they were, so the step that was due is still
    // waiting and needs no new search.
    state = STATE_IDLE;
    DropTaps(); // they could lose the game again right after the child has paid
}

} // namespace Velm::Kivoro
