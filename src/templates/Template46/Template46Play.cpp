/*
 * Runs a shell game as a chain of states that Update steps once a frame: the cups appear, pairs of
 * them swap places until the count of swaps is used up, and then the child's touch is judged. The
 * index of the right cup is shared by these steps, and both the correct_cup flags and the place of
 * the target follow it. The scene steps the arcs of a swap itself, while a lifted cup moves on its
 * own and the scene waits for it. With shuffle_on_wrong a wrong choice can lead back to a new
 * series.
 */
#include "templates/Template46/Template46Play.h"

#include "core/Debugging/ErrorLog.h"
#include "core/Math/XorRandom.h"
#include "data/ObjectSubType.h"
#include "data/ObjectTypes.h"
#include "data/Resources/ResourceUtils.h"
#include "framework/GamePlay/TemplatePlayInitializer.h"
#include "framework/Scene/SceneEnding.h"
#include "framework/Scene/SceneNeeds.h"

#include "runtime/base/Numbers.h"

#include <algorithm>
#include <cmath>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

const SceneKind<Template46Play> REGISTERED(46);

constexpr int MAX_SWAPS = 100;
constexpr int MAX_SPEED = 1000;
constexpr double LIFT_CLEARANCE = 30; // above the target
constexpr double MAX_LIFT = 2000;
constexpr int LIFT_SLOWNESS = 4; // the lift speed is the cup speed divided by this
constexpr double CORRECT_SECONDS = 1.5;
constexpr double WRONG_SECONDS = 1;
constexpr double WRONG_LINK_SECONDS = 0.8;

Point Whole(Point point)
{
    return {std::trunc(point.x), std::trunc(point.y)};
}

double DegreesOf(Point direction)
{
    return ToDegrees(std::atan2(direction.y, direction.x));
}

} // namespace

Template46Play::Template46Play(const Symbol& art)
    : TemplatePlay(art)
{
}

// Building

void Template46Play::Init(const Ref<TemplateData>& data)
{
    TemplatePlay::Init(data);
    SceneNeeds::ForgetHidden(cups);
    SceneNeeds::ForgetHidden(target);
    ReadSettings();
    hint->Disable();

    if (cups.size() < 2 || !target)
        ErrorLog::Trace("Template46.Init: the game needs two cups and a target");
    // One cup has no partner to swap with, and RandomSecondCup would have no candidate to draw.
    // Both counters are cleared because AfterLanding refills the first from the second.
    if (cups.size() < 2)
        how_many_times_shuffle = how_many_times_shuffle_if_fail = 0;
    // Update returns early without cups, so nothing there could finish the scene.
    if (cups.empty() && SceneNeeds::CanBeWon(*this))
        EndGame(true);
}

void Template46Play::InitObject(const Xml& xml)
{
    const int subtype = Numbers::Integer(xml.Child("subtype").Text());
    if (xml.Child("type").Text() != ObjectTypes::TYPE_GAMEPLAY_OBJECT) {
        if (!time_limit.InitObject(*this, xml))
            TemplatePlay::InitObject(xml);
    } else if (subtype == ObjectSubType::TYPE_CUP) {
        cups.push_back(AddObject<Template46PlayCup>(xml));
    } else if (subtype == ObjectSubType::TYPE_TARGET) {
        target = AddObject<Template46PlayTarget>(xml);
        target->SetVisible(false);
    }
}

void Template46Play::ReadSettings()
{
    // At least 1, because a cup with speed 0 would never get round its arc. A setting of 0 becomes
    // 1, and one of 5000 becomes 1000.
    cup_speed = std::clamp(settings->GetInt("cup_speed", "value", 10), 1, MAX_SPEED);
    how_many_times_shuffle = std::clamp(settings->GetInt("shuffle_amount", "value", 5), 0, MAX_SWAPS);
    how_many_times_shuffle_if_fail = how_many_times_shuffle;
    show_hints2 = settings->IsOn("show_hint_for_hidden");
    show_hint_time = settings->GetInt("show_hint_time", "value", 5);
    shuffle_on_wrong = settings->IsOn("shuffle_on_wrong");
    random_target_position = settings->IsOn("random_target_position");
    active_objects_on_top = settings->IsOn("active_objects_on_top", true);
    shuffle_sound = ResourceUtils::GetSoundFromSetting(settings->Get("shuffle_sound"),
                                                       SettingData::DEFAULT_SND_EMPTY, true);
    sounds.push_back(shuffle_sound);
    time_limit.Start(settings->GetReal("game_time", "value", 0));
    show_popup_to_continue = settings->GetInt("show_popup_to_continue", "value", 0) == 1;
}

void Template46Play::InitHint(const Ref<Hint>& hint)
{
    hint->SetFlags(Hint::FLAG_REFRESH_ONCE);
}

void Template46Play::RefreshHintActions(const Ref<Hint>& hint)
{
    hint->Add2(ActionData::TYPE_TAP, ObjectTypes::TYPE_GAMEPLAY_OBJECT, ObjectSubType::TYPE_TARGET);
}

void Template46Play::Update(double dt)
{
    TemplatePlay::Update(dt);
    if (state != STAT_ENABLED || cups.empty())
        return;
    UpdateTimer(dt);
    const Template46PlayCup& right_cup = *cups[correct_cup_numb];
    const bool is_moving = shuffle_state == STAT_SHUFLING || right_cup.IsLifting(); // perhaps off the screen
    // A right cup that rests where it can't be touched can't be picked, so the scene counts as
    // completed. The state is tested again because UpdateTimer may just have ended the game.
    if (state == STAT_ENABLED && shuffle_state != STAT_LEVEL_NOT_STARTED && !is_moving &&
        !SceneNeeds::CanBeTouched(*this, right_cup))
        return EndGame(true);
    switch (shuffle_state) {
    case STAT_LEVEL_NOT_STARTED:
        return StartGame();
    case STAT_LEVEL_STARTED:
        return WaitForCups();
    case STAT_NOT_SHUFLING:
        return StartNextSwap();
    case STAT_SHUFLING:
        return UpdateSwap(dt);
    case STAT_TARGET_HIDDEN:
        return UpdateChoice();
    case STAT_LEVEL_END:
        return;
    }
}

// Hiding the target

void Template46Play::StartGame()
{
    if (random_target_position) {
        correct_cup_numb = XorRandom::Range(0, double(cups.size() - 1));
        const auto& cup = cups[correct_cup_numb];
        // If the target is drawn above the chosen cup, the two trade depths, so that the cup
        // covers it.
        if (target && obj_cont->IndexOf(target.Get()) > obj_cont->IndexOf(cup.Get()))
            obj_cont->Swap(target, cup);
    } else {
        for (int i = 0; i < std::ssize(cups); i++)
            if (cups[i]->correct_cup)
                correct_cup_numb = i;
    }
    ChooseTouchableCup();
    // Now exactly one cup carries the flag, whatever the document says. Choose judges a pick by
    // this flag and not by the index.
    for (int i = 0; i < std::ssize(cups); i++)
        cups[i]->correct_cup = i == correct_cup_numb;
    PlaceTarget(false);
    shuffle_state = STAT_LEVEL_STARTED;
}

void Template46Play::ChooseTouchableCup()
{
    const auto can_be_touched = [&](const auto& cup) { return SceneNeeds::CanBeTouched(*this, *cup); };
    if (can_be_touched(cups[correct_cup_numb]))
        return;
    // The first touchable cup in the document's order takes over. If there is none, the index
    // stays and Update completes the scene.
    if (const auto found = std::ranges::find_if(cups, can_be_touched); found != cups.end())
        correct_cup_numb = int(found - cups.begin());
}

void Template46Play::WaitForCups()
{
    if (target)
        target->SetVisible(true);
    if (IsCupAnimPlaying())
        return;
    if (random_target_position)
        LiftCup(correct_cup_numb);
    shuffle_state = STAT_NOT_SHUFLING;
}

bool Template46Play::IsCupAnimPlaying() const
{
    return std::ranges::any_of(cups, [](auto& cup) { // an endless animation is not waited for
        return SceneEnding::IsWorthWaitingFor(cup->animator->GetByKeyword(SettingDataList::APPEAR_ANI));
    });
}

void Template46Play::PlaceTarget(bool visible)
{
    if (target)
        target->ShowOrHideTarget(*cups[correct_cup_numb], visible);
}

// Swapping

void Template46Play::StartNextSwap()
{
    choice_made = false;
    // A swap takes its end points from where the cups are now, so it must not begin while the
    // right cup is in the air.
    if (cups[correct_cup_numb]->IsLifting())
        return;
    if (how_many_times_shuffle > 0) // the last swap always moves the right cup
        return RandomShuffle(how_many_times_shuffle == 1 ? correct_cup_numb : NO_CUP);
    if (show_hints2) {
        hint->Enable();
        hint->SetTimeDelay(show_hint_time);
    }
    shuffle_state = STAT_TARGET_HIDDEN;
}

void Template46Play::RandomShuffle(int first)
{
    random_cup = first != NO_CUP ? first : XorRandom::Range(0, double(cups.size() - 1));
    random_cup2 = RandomSecondCup(random_cup);
    Template46PlayCup &a = *cups[random_cup], &b = *cups[random_cup2];
    const Point from = Whole(a.Place()), to = Whole(b.Place());
    const Point centre = Whole((from + to) * 0.5);
    const double radius = std::hypot(to.x - from.x, to.y - from.y) / 2;
    // Each cup starts at its own end of the diameter and goes to the other's. With a at (100, 200)
    // and b at (300, 200) the centre is (200, 200) and the radius 100; b starts at 0 degrees and a
    // at 180, so they stay opposite each other.
    b.SetVariables(from, centre, radius, cup_speed, DegreesOf(to - from));
    a.SetVariables(to, centre, radius, cup_speed, DegreesOf(from - to));

    RearrangeObjects(random_cup, random_cup2);
    shuffle_state = STAT_SHUFLING;
    how_many_times_shuffle--;
    if (shuffle_sound)
        shuffle_sound->Play();
}

/// With three cups or more, the same two never swap twice in a row.
int Template46Play::RandomSecondCup(int first) const
{
    if (cups.size() == 2)
        return 1 - first;
    // The partner that the first cup had in the swap before is left out. After a swap of 0 and 2,
    // a first cup 2 leaves 1 and 3 out of four cups. Three cups still leave one candidate.
    const int last_partner = first == last_cup ? last_cup2 : first == last_cup2 ? last_cup : NO_CUP;
    std::vector<int> candidates;
    for (int i = 0; i < std::ssize(cups); i++)
        if (i != first && i != last_partner)
            candidates.push_back(i);
    return candidates[XorRandom::Index(candidates.size())];
}

/// Draws one cup, or the two of a swap, above the other cups.
void Template46Play::RearrangeObjects(int first, int second)
{
    if (second != NO_CUP && !active_objects_on_top)
        return;
    int top = 0;
    for (const auto& cup : cups)
        top = std::max(top, obj_cont->IndexOf(cup.Get()));
    obj_cont->AddAt(cups[first], top);
    if (second != NO_CUP)
        obj_cont->AddAt(cups[second], top - 1);
}

void Template46Play::UpdateSwap(double dt)
{
    PlaceTarget(false);
    ForgetTouches();
    Template46PlayCup &a = *cups[random_cup], &b = *cups[random_cup2];
    // This test comes before the step, so the frame after the arrival still runs PlaceTarget and
    // leaves the target at the cup's final place.
    if (a.HasArrived() && b.HasArrived()) {
        last_cup = random_cup;
        last_cup2 = random_cup2;
        shuffle_state = STAT_NOT_SHUFLING;
        return;
    }
    // RandomShuffle has already counted this swap down, and the parity turns the direction round
    // each time: of 5 swaps the first runs with 4 left and goes clockwise, the next with 3 left
    // and goes the other way.
    const int direction = how_many_times_shuffle % 2 == 1 ? -1 : 1;
    a.GoToWithCircle(direction, dt);
    b.GoToWithCircle(direction, dt);
}

void Template46Play::ForgetTouches()
{
    for (const auto& cup : cups)
        cup->cup_touched = false;
}

// Choosing

void Template46Play::UpdateChoice()
{
    for (int i = 0; i < std::ssize(cups); i++) {
        Template46PlayCup& cup = *cups[i];
        if (cup.cup_touched && !choice_made && !cup.IsLifting())
            return Choose(i);
        if (shuffle_on_wrong && cup.HasLanded())
            AfterLanding(cup);
    }
    // HasLanded stays true after a landing, but Lift has reset it for the new pick, so an old
    // landing can't end the wait early. Touches made in the meantime are dropped.
    if (!shuffle_on_wrong && choice_made && cups[touched_cup]->HasLanded()) { // the child picks again
        choice_made = false;
        ForgetTouches();
    }
}

void Template46Play::Choose(int index)
{
    Template46PlayCup& cup = *cups[index];
    // Called before the branch, and for right cups too, because it also sets goto_link.
    const bool leads_away = cup.HasGoToLink();
    if (cup.correct_cup) {
        CorrectChoice(cup);
    } else {
        touched_cup = index;
        if (leads_away) {
            timeout = WRONG_LINK_SECONDS;
            EndGame(true);
        } else {
            FreezeFor(WRONG_SECONDS);
        }
        WrongChoice(cup);
    }
    cup.PlayCupLiftUpSound();
    LiftCup(index);
}

void Template46Play::CorrectChoice(Template46PlayCup& cup)
{
    cup.CorrectAction();
    AnimateAll(SettingDataList::CORRECT_ANI);
    // ShowOrHideTarget reads the cup's present place, so the target must be placed before Choose
    // lifts the cup.
    PlaceTarget(true);
    PostReward(Reward::OrCoinValue(cup, LastReward()), cup.Position());
    timeout = CORRECT_SECONDS;
    EndGame(true);
}

void Template46Play::WrongChoice(Template46PlayCup& cup)
{
    cup.WrongAction();
    AnimateAll(SettingDataList::WRONG_ANI);
    PostMistake(cup.Position());
    choice_made = true;
}

/// When the wrong cup has landed the right one is shown, and when that has landed a new series begins.
void Template46Play::AfterLanding(Template46PlayCup& cup)
{
    cup.state = Template46PlayCup::STAT_CUP_IDLE;
    // The flag flips with each landing: the wrong cup's sets it and the right cup is lifted, then
    // the right cup's clears it and the swaps are refilled. The state was reset above so that one
    // landing counts once.
    shuffle_now = !shuffle_now;
    if (shuffle_now) {
        PlaceTarget(true);
        if (target)
            target->was_revealed = true;
        cups[correct_cup_numb]->PlayCupLiftUpSound();
        LiftCup(correct_cup_numb);
    } else {
        how_many_times_shuffle = how_many_times_shuffle_if_fail;
        hint->ResetTime();
        hint->Disable();
        ForgetTouches(); // a series without swaps would take them as the next choice
        shuffle_state = STAT_NOT_SHUFLING;
    }
}

void Template46Play::LiftCup(int index)
{
    // A target 120 high lifts the cup by 150. The speed is an integer division: cup speed 10 gives
    // 2, but 3 would give 0, by which GoTo would divide, hence the lower limit of 1.
    const double height = (target ? target->RestingHeight() : 0) + LIFT_CLEARANCE;
    cups[index]->Lift(Numbers::ToInt(std::min(height, MAX_LIFT)), std::max(cup_speed / LIFT_SLOWNESS, 1));
    RearrangeObjects(index);
}

// The end

void Template46Play::UpdateTimer(double dt)
{
    if (time_limit.Update(dt))
        EndGame(false);
}

void Template46Play::EndGame(bool completed)
{
    // A lost game leaves shuffle_state where it was. A completed one moves it to STAT_LEVEL_END,
    // for which Update has no step to run.
    if (!completed)
        return LoseGame(show_popup_to_continue, RESTART_RULE_FIRST);
    TimeOut();
    shuffle_state = STAT_LEVEL_END;
}

void Template46Play::ContinueGame(bool go_on)
{
    TemplatePlay::ContinueGame(go_on);
    if (go_on)
        time_limit.Reset();
}

} // namespace Velm::Kivoro
