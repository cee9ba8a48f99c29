/*
 * Runs a game in which the player finds the correct cards, by clicking them or by moving a tool
 * over them. The `state` selects the way: STAT_NO_TOOL handles clicked cards in Update, and
 * STAT_TOOL tests the tool's area in UpdateTool. Both pass a card to CardClicked, which gives a
 * reward or takes a life. Running out of time, finding everything and losing the last life all
 * lead to EndGame.
 */
#include "templates/Template21/Template21Play.h"

#include "core/Math/XorRandom.h"
#include "data/ObjectSubType.h"
#include "data/ObjectTypes.h"
#include "framework/GamePlay/TemplatePlayInitializer.h"
#include "framework/Object/TradePlaces.h"
#include "framework/Scene/SceneNeeds.h"

#include <algorithm>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

const SceneKind<Template21Play> REGISTERED(21);

constexpr double DEFAULT_TIME_TO_END = 4;
constexpr double END_SECONDS = 1; // between the last move and the end, won or lost

} // namespace

Template21Play::Template21Play(const Symbol& art)
    : TemplatePlay(art)
    , tool_active_area(RequiredChild<Template21PlayArea>("tool_active_area"))
{
}

// Building

void Template21Play::Init(const Ref<TemplateData>& data)
{
    TemplatePlay::Init(data);
    SceneNeeds::ForgetHidden(cards);
    SceneNeeds::ForgetHidden(tool);
    SceneNeeds::ForgetHidden(tool_part);
    // The choice depends on `tool`, so it must come after the base class has built the objects.
    ResumePlay();
    // The area is never seen or touched; only its box is used, to test which cards the tool
    // reaches.
    tool_active_area->SetAlpha(0);
    tool_active_area->SetTouchable(false);
    for (const auto& card : cards)
        card->click_through = card->click_through || tool;

    auto_end = settings->IsOn("auto_end");
    time_to_end = settings->GetReal("time_to_end", "value", DEFAULT_TIME_TO_END);
    show_popup_to_continue = settings->GetInt("show_popup_to_continue", "value", 0) == 1;
    if (settings->IsOn("randomize_pos"))
        ShuffleCards();
    effect_data = settings->Get(SettingDataList::EFF_ON_CLICK);
    setting_background_is_wrong = settings->IsOn("background_wrong");

    Add(effects);
    if (effect_data)
        effects->GetValuesFromSettings(effect_data);
}

void Template21Play::InitObject(const Xml& xml)
{
    const std::string type = xml.Child("type").Text();
    if (type == ObjectTypes::TYPE_GAMEPLAY_OBJECT) {
        cards.push_back(AddObject<Template21PlayCard>(xml));
    } else if (type == ObjectTypes::TYPE_LIVE) {
        lives.AddOnTop(*this, xml);
    } else if (type == ObjectTypes::TYPE_TOOL) {
        tool = AddObject<Template21PlayTool>(xml, template_data->scene_id);
        Add(tool); // above the object layer
        tool_active_area->InitWithXML(xml);
    } else if (type == ObjectTypes::TYPE_TOOL_PART) {
        tool_part = AddObject<PlayObj>(xml);
    } else {
        TemplatePlay::InitObject(xml);
    }
}

void Template21Play::ShuffleCards()
{
    // Each card trades places with a random one, possibly itself, so the same set of places stays
    // in use. Without cards the loop doesn't run, and no index is drawn from an empty list.
    for (const auto& card : cards)
        TradePlaces(*card, *cards[XorRandom::WrappedIndex(cards.size())]);
}

void Template21Play::RefreshHintActions(const Ref<Hint>& hint)
{
    // Without a tool the hint is a single click. With one it is a sequence, in which the drag to
    // the tool part appears only while that part is missing.
    if (!tool)
        return hint->Add2(ActionData::TYPE_CLICK, ObjectTypes::TYPE_GAMEPLAY_OBJECT,
                          ObjectSubType::TYPE_CORRECT_OBJECT);
    hint->Add2(ActionData::TYPE_TAP, ObjectTypes::TYPE_TOOL, ObjectSubType::TYPE_TOOL);
    if (SceneNeeds::IsPartMissing(*this, tool_part, tool->picked_obj))
        hint->Add2(ActionData::TYPE_DRAG, ObjectTypes::TYPE_TOOL_PART, ObjectSubType::TYPE_TOOL_PART);
    hint->Add2(ActionData::TYPE_DRAG, ObjectTypes::TYPE_GAMEPLAY_OBJECT, ObjectSubType::TYPE_CORRECT_OBJECT);
    hint->Add2(ActionData::TYPE_RELEASE);
}

// Playing

Ref<PlayObj> Template21Play::CheckTouch(const Ref<InputPoint>& touch)
{
    Ref<PlayObj> hit = TemplatePlay::CheckTouch(touch);
    // A touch that hits nothing counts as a mistake at that point, but unlike a wrong card it
    // doesn't go through DecrementLives.
    if (!hit && setting_background_is_wrong) {
        PostMistake(touch->Position());
        if (HasEffect(effect_data))
            effects->PlayEffect(effect_data);
    }
    return hit;
}

void Template21Play::Update(double dt)
{
    TemplatePlay::Update(dt);
    ResumePlay();
    if (state != STAT_TOOL)
        for (const auto& card : cards)
            if (card->state == PlayObj::STAT_CLICKED && !card->removed)
                CardClicked(*card);
    // IsPlaying is asked again before each check, because the step before it may have ended the
    // game, and EndGame must not run on top of that.
    if (IsPlaying())
        CheckIfAutoEnd(dt);
    if (state == STAT_TOOL)
        UpdateTool();
    if (IsPlaying())
        CheckIfAllFound();
}

/// The base class returns to `STAT_ENABLED` after a pop-up.
void Template21Play::ResumePlay()
{
    if (state == STAT_ENABLED)
        state = tool ? STAT_TOOL : STAT_NO_TOOL;
}

void Template21Play::UpdateTool()
{
    // The tool's point is in stage coordinates, while the area is placed in those of the scene.
    const Point point = FromStage(tool->WorkingPoint());
    tool_active_area->SetPosition(point);
    // The part is picked up before the check below, so the tool can already take cards in the same
    // update.
    if (tool_part && !tool->picked_obj && tool->Reaches(*tool_part, point))
        tool->PickUp(tool_part);
    if (SceneNeeds::IsPartMissing(*this, tool_part, tool->picked_obj))
        return;
    // All the cards under the area are taken in one update, so two wrong ones there can cost two
    // lives.
    for (const auto& card : cards) {
        if (card->removed || !card->hand.IsShown() || !card->HitsBox(*tool_active_area))
            continue;
        CardClicked(*card);
        card->PlayClickAnim();
    }
}

void Template21Play::CardClicked(Template21PlayCard& card)
{
    card.Remove();
    if (card.correct) {
        AnimateAll(SettingDataList::CORRECT_ANI);
        hint->ResetTime();
        PostReward(Reward::OrCoinValue(card, LastReward()), card.Position());
    } else {
        AnimateAll(SettingDataList::WRONG_ANI);
        effects->ShakeScreen(this);
        PostMistake(card.Position());
        // This uses up the click, so that Update doesn't count the same one again in the next
        // frame.
        card.state = PlayObj::STAT_ENABLED;
        DecrementLives();
    }
}

/// A tap after the game was decided costs nothing.
void Template21Play::DecrementLives()
{
    // The order matters: a life is taken only during play, and the lives are checked only after
    // one was really lost.
    if (IsPlaying() && lives.Lose() && lives.AreUsedUp())
        EndGame(false);
}

// The end

void Template21Play::CheckIfAutoEnd(double dt)
{
    // The time runs down only if `auto_end` is on. From 4 seconds with steps of 0.5, the eighth
    // update reaches 0 and ends the game.
    if (!auto_end || (time_to_end -= dt) > 0)
        return;
    if (tool)
        tool->StopSounds();
    EndGame();
}

bool Template21Play::CanBeFound(const Template21PlayCard& card) const
{
    // With a tool the finger touches the tool and not the card, so the card only has to be
    // visible.
    return tool ? SceneNeeds::CanBeSeen(*this, card) && SceneNeeds::CanBeTouched(*this, *tool)
                : SceneNeeds::CanBeTouched(*this, card);
}

void Template21Play::CheckIfAllFound()
{
    // Correct cards that can't be found now don't hold up the end: of three, with one removed and
    // one out of reach, one is left. The count is also 0 if no card is correct, so CanBeWon must
    // agree as well.
    const auto cards_left = std::ranges::count_if(
        cards, [&](const auto& card) { return card->correct && !card->removed && CanBeFound(*card); });
    if (cards_left > 0 || !SceneNeeds::CanBeWon(*this))
        return;
    // The end comes only after END_SECONDS, so clicks are turned off and the tool's drag is ended
    // to keep the result from changing meanwhile.
    for (const auto& card : cards)
        card->click_disabled = true;
    if (tool) {
        if (tool->touch)
            tool->touch->EndManually();
        tool->click_through = true;
    }
    EndGame();
}

void Template21Play::EndGame(bool completed)
{
    if (completed) {
        TimeOut();
        // Set after TimeOut, so that this value is the one that stands.
        timeout = END_SECONDS;
    } else if (!show_popup_to_continue && (RestartOnFail() || scene_link_on_failure != 0)) {
        LoseGame(false, POP_UP_FIRST);
    } else {
        FreezeFor(END_SECONDS);
    }
}

void Template21Play::FreezeEnded()
{
    state = show_popup_to_continue ? STAT_PURCHASE_LIVE : STAT_FAILED;
}

} // namespace Velm::Kivoro
