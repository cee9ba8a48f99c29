/*
 * Runs a puzzle in which cards are dragged onto targets. `InitObject` sorts the objects into
 * `cards`, `targets` and `tools`, and `Init` then applies the settings to them. The cards move
 * themselves and leave marks in `used`, `assigned_target` and `wrong_action`; `Update` reads these
 * marks, pays for placed cards and decides whether the scene is won, judged or out of time. A
 * judgement may freeze the scene, after which `FreezeEnded` passes the verdict to `EndGame`, and
 * `ContinueGame` can send the cards home for another try.
 */
#include "templates/Template20/Template20Play.h"

#include "core/Debugging/ErrorLog.h"
#include "core/Math/XorRandom.h"
#include "data/ObjectSubType.h"
#include "data/ObjectTypes.h"
#include "framework/GamePlay/TemplatePlayInitializer.h"
#include "framework/Scene/Farewell.h"
#include "framework/Scene/SceneNeeds.h"

#include <algorithm>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

const SceneKind<Template20Play> REGISTERED(20);

constexpr double JUDGEMENT_SECONDS = 1; // in which the player sees whether the arrangement is right
constexpr double END_SECONDS = 0.6;
constexpr double BUSY_DRAG = 5; // in a frame; a finger that moves faster needs no hint

} // namespace

Template20Play::Template20Play(const Symbol& art)
    : TemplatePlay(art)
{
}

// Building

void Template20Play::Init(const Ref<TemplateData>& data)
{
    // Has to come first, since everything below needs `settings` and the filled lists.
    TemplatePlay::Init(data);
    ReadSettings();
    const bool hide_targets = settings->IsOn("hide_target_area");
    for (const auto& target : targets) {
        target->hide_target = hide_targets;
        target->SetVisible(!hide_targets);
        target->overrides_idle = snap_type == ON_SNAP_OVERRIDE_IDLE;
    }
    if (settings->IsOn("randomize_pos"))
        ShuffleCards();
    SceneNeeds::ForgetHidden(cards);
    SceneNeeds::ForgetHidden(tools);
    // In decorate mode the links stay empty, so `TargetsIn` offers a card all the targets.
    if (!decorate_mode)
        for (const auto& card : cards)
            ResolveTargetLinks(*card);
    PutTargetsOnTop();
}

void Template20Play::InitObject(const Xml& xml)
{
    const std::string type = xml.Child("type").Text();
    if (type == ObjectTypes::TYPE_GAMEPLAY_OBJECT)
        InitPlayCard(xml);
    else if (type == ObjectTypes::TYPE_TARGET)
        targets.push_back(AddObject<Template20PlayTarget>(xml));
    else if (type == ObjectTypes::TYPE_TOOL)
        tools.push_back(AddObject<Template20PlayTool>(xml, this, int(tools.size())));
    else if (!time_limit.InitObject(*this, xml))
        TemplatePlay::InitObject(xml);
}

Ref<Template20PlayCard> Template20Play::InitPlayCard(const Xml& xml)
{
    if (!xml) {
        ErrorLog::Trace("Template20.InitPlayCard: _data is null!", 2);
        return nullptr;
    }
    // The id is the length of `cards` at this moment: the first card gets 0, and a copy made
    // during play gets the next number in the same way.
    return cards.emplace_back(AddObject<Template20PlayCard>(xml, this, int(cards.size())));
}

void Template20Play::ReadSettings()
{
    // An unknown text acts like the default, because just the other two values are compared
    // anywhere here.
    snap_type = settings->GetValue("snap_action", "value", ON_SNAP_DEFAULT);
    go_to_correct = settings->IsOn("go_to_correct");
    decorate_mode = settings->IsOn("decorate_mode");
    targets_always_on_top = settings->IsOn("targets_always_on_top", true);
    complete_when_all_targets_used = settings->IsOn("complete_when_all_targets_used", true);
    transform_on_click = settings->IsOn("transform_on_click");
    time_limit.Start(settings->GetReal("game_time", "value", 0));
    show_popup_to_continue = settings->GetInt("show_popup_to_continue", "value", 0) == 1;
    put_on_top = ReadPutOnTop();
    correct_on_scene_end = settings->IsOn("correct_on_scene_end");
    unsnap_objects = settings->IsOn("unsnap_objects");
    target_accept_multi_obj = settings->IsOn("target_accept_multi_obj");
}

Template20Play::PutOnTop Template20Play::ReadPutOnTop() const
{
    const std::string setting = settings->GetValue("put_on_top", "value", SETTING_DONT_PUT_ON_TOP);
    if (setting == SETTING_PUT_ON_TOP_OBJECT)
        return PUT_ON_TOP_OBJECT;
    if (setting == SETTING_PUT_AT_TARGET_INDEX)
        return PUT_AT_TARGET;
    // The older switch counts when "put_on_top" is missing or says not to raise the card. With
    // "put_on_top" missing and "picked_on_top" on, the result is PUT_ON_TOP; an unknown text gives
    // DONT_PUT_ON_TOP whatever the switch says.
    const bool older_switch = setting == SETTING_DONT_PUT_ON_TOP && settings->IsOn("picked_on_top");
    return setting == SETTING_PUT_ON_TOP || older_switch ? PUT_ON_TOP : DONT_PUT_ON_TOP;
}

void Template20Play::ShuffleCards()
{
    // Start positions are exchanged and not invented, so the places on the screen stay the same. A
    // card may draw itself, which changes nothing.
    for (const auto& card : cards)
        card->SwapPlaces(*cards[XorRandom::WrappedIndex(cards.size())]);
}

void Template20Play::ResolveTargetLinks(Template20PlayCard& card) const
{
    // Empty entries and ids without a target are skipped. If no link is left, the card is matched
    // by its image instead.
    for (const OptionalText& id : card.settings->GetValuesArray("target_links", "value"))
        if (const auto target = id ? GetObjectById(*id, targets) : nullptr)
            card.target_links.push_back(target);
}

Ref<Template20PlayCard> Template20Play::SpawnCard(const Ref<Template20PlayCard>& card)
{
    // This lengthens `cards` and may move its storage, so don't call it from a loop over that
    // list.
    Ref<Template20PlayCard> copy = InitPlayCard(card->data);
    SetLinkedDragonBonesObjects(objects);
    copy->animator->ForceFinishByKeyword(SettingDataList::APPEAR_ANI);
    obj_cont->AddAt(copy, obj_cont->IndexOf(card.Get()));
    // The copy, just added as the last entry, trades slots with the original, so that the original
    // follows it here as well. If B is copied to b, the list goes from A B C b to A b C B. The
    // original must be in the list.
    std::swap(*std::ranges::find(objects, Ref<PlayObj>(card)), objects.back());
    return copy;
}

// What lies above what

void Template20Play::CheckBringToTop(const Ref<Template20PlayCard>& card)
{
    if (const int layer = LayerFor(*card); layer >= 0)
        obj_cont->AddAt(card, layer);
    // Raising a card may have put it above the targets, so they are moved up again.
    PutTargetsOnTop();
    // The sorting waits for `Update`, as cards call this while they handle a touch or their own
    // update.
    has_new_layers = put_on_top != DONT_PUT_ON_TOP;
}

int Template20Play::LayerFor(const Template20PlayCard& card) const
{
    int layer = -1;
    if (put_on_top == PUT_ON_TOP) {
        // The card is itself one of the children, so the top index is one less than their number:
        // with 8 children it is 7.
        layer = obj_cont->Count() - 1;
    } else if (put_on_top == PUT_AT_TARGET) {
        layer = obj_cont->IndexOf(card.assigned_target.Get());
    } else if (put_on_top == PUT_ON_TOP_OBJECT) {
        // Takes the highest index held by a card or a target, so objects above all of these still
        // cover the card. Cards at 3 and 5 with targets at 1 and 7 give 7.
        for (const auto& other : cards)
            layer = std::max(layer, obj_cont->IndexOf(other.Get()));
        for (const auto& target : targets)
            layer = std::max(layer, obj_cont->IndexOf(target.Get()));
    }
    return layer;
}

/// Touches go by `objects`. The targets' rings are drawn above the cards, but keep no finger from them.
/// Not to be called while the base class walks through that list.
void Template20Play::SortObjects()
{
    std::ranges::stable_sort(objects, {}, [&](auto& object) { return obj_cont->IndexOf(object.Get()); });
    if (!targets_always_on_top)
        return;
    const auto has_type = [](const char* type) { return [=](auto& object) { return object->type == type; }; };
    const auto lowest_card = std::ranges::find_if(objects, has_type(ObjectTypes::TYPE_GAMEPLAY_OBJECT));
    // From the lowest card upwards, targets move ahead of the rest and both groups keep their
    // order. Background, card A, card B, target T becomes background, T, A, B, so no target comes
    // after a card.
    std::stable_partition(lowest_card, objects.end(), has_type(ObjectTypes::TYPE_TARGET));
}

void Template20Play::PutTargetsOnTop()
{
    if (targets_always_on_top)
        for (const auto& target : targets)
            obj_cont->Add(target);
}

// Playing

void Template20Play::Update(double dt)
{
    const auto is_dragged = [](const auto& object) {
        return object->touch && object->touch->delta_distance > BUSY_DRAG;
    };
    if (std::ranges::any_of(cards, is_dragged) || std::ranges::any_of(tools, is_dragged))
        hint->ResetTime();
    TemplatePlay::Update(dt);
    // The base class has finished its walk through `objects` by now, so the order may change.
    if (std::exchange(has_new_layers, false))
        SortObjects();
    if (state != STAT_ENABLED)
        return;
    const bool linked = snap_type == ON_SNAP_LINK_TO_SCENE && FollowSceneLink();
    // Runs before `IsSolved`, because in scenes that reuse targets it frees them for the cards
    // still waiting.
    if (!linked && !PaysAfterJudgement())
        PayPlacedCards();
    const bool solved = linked || IsSolved();
    // A card counts as used from its release, so the win is held back until it has slid in. A
    // scene link and reused targets don't wait.
    if (solved && (linked || ReusesTargets() || !CardIsSliding())) {
        if (correct_on_scene_end)
            JudgeArrangement();
        else
            TimeOut();
        // If the judgement sent the cards home, the state is still enabled and the clock keeps
        // running.
        if (state != STAT_ENABLED)
            time_limit.StopHands();
    } else if (!solved && time_limit.Update(dt)) { // time stands while the last card slides in
        EndGame(false);
    }
    PlayWrongAnimations();
}

void Template20Play::PayPlacedCards()
{
    // Several cards can share a target here, but a target refers to one card, so the cards are
    // walked instead of the targets.
    if (target_accept_multi_obj) {
        for (const auto& card : cards) {
            if (!card->used)
                continue;
            PayFor(*card, card->Position());
            // The card stays `used` after it gives up its target, so it still counts as placed
            // while the next card can land there.
            if (ReusesTargets())
                card->FreeTarget();
        }
        return;
    }
    for (const auto& target : targets) {
        const auto card = target->card.Lock();
        if (!card)
            continue;
        PayFor(*card, target->Position());
        if (ReusesTargets())
            card->FreeTarget();
    }
}

bool Template20Play::IsSolved() const
{
    // Cards are counted instead of places where one place can serve several cards. Decorating 3
    // visible targets out of a stock of 5 cards is solved when the 3 are filled; if targets are
    // reused, it is solved when none of the 5 can still be placed.
    const bool counts_cards = target_accept_multi_obj || ReusesTargets();
    if (!counts_cards && (decorate_mode || cards.empty())) // then every place has to be filled
        return std::ranges::all_of(
            targets, [](const auto& target) { return target->used || !SceneNeeds::IsOnScreen(*target); });
    return std::ranges::none_of(cards, [&](const auto& card) { return CanBePlaced(*card); }) &&
           SceneNeeds::CanBeWon(*this);
}

bool Template20Play::CanBePlaced(const Template20PlayCard& card) const
{
    // With tools, a finger can't take the card itself, so it is enough that the card can be seen
    // and one tool can be touched.
    const auto can_be_touched = [&](const auto& tool) { return SceneNeeds::CanBeTouched(*this, *tool); };
    return !card.used && card.HasFreeTarget() &&
           (tools.empty() ? SceneNeeds::CanBeTouched(*this, card)
                          : SceneNeeds::CanBeSeen(*this, card) && std::ranges::any_of(tools, can_be_touched));
}

/// True once a card has landed, whether it leads somewhere or not.
bool Template20Play::FollowSceneLink()
{
    const auto target = std::ranges::find_if(targets, [](auto& t) { return t->used; });
    if (target == targets.end())
        return false;
    // `OpenSceneLink` takes an object, so a bare one carries the link. A link of 0 opens nothing,
    // but the scene counts as solved all the same.
    const auto link = Make<PlayObj>();
    link->scene_link = (*target)->GetSceneLink();
    if (link->scene_link != 0)
        OpenSceneLink(link);
    return true;
}

void Template20Play::PayFor(Template20PlayCard& card, Point place)
{
    // `PayPlacedCards` comes by in many frames for the same card. The mark lets it pay once, even
    // if the card is taken off and placed again.
    if (std::exchange(card.rewarded, true))
        return;
    PostSilentReward(Reward::Of(card, LastReward()), place);
    if (!correct_on_scene_end)
        AnimateAll(SettingDataList::CORRECT_ANI);
}

bool Template20Play::CardIsSliding() const
{
    return std::ranges::any_of(cards, [](auto& card) { return card->IsSliding(); });
}

void Template20Play::JudgeArrangement()
{
    // Empty targets don't count against the player, which matters when there are more targets than
    // cards.
    game_completed = std::ranges::all_of(
        targets, [](auto& target) { return !target->card || target->card.Lock()->BelongsOn(target); });
    // The payment that `Update` held back is made now that the arrangement has proved right.
    if (game_completed && PaysAfterJudgement())
        PayPlacedCards();
    // A right arrangement freezes the scene, and so does a wrong one whose cards are fixed. A
    // wrong one with loose cards sends them home and play goes on without a freeze.
    if (game_completed || !unsnap_objects) {
        AnimateAll(game_completed ? SettingDataList::CORRECT_ANI : SettingDataList::WRONG_ANI);
        // With `unsnap_objects` just a right arrangement gets here, and it freezes for 0 seconds;
        // otherwise either verdict is shown for 1 second.
        FreezeFor(unsnap_objects ? 0 : JUDGEMENT_SECONDS);
        was_judged = true;
    } else {
        SendPlacedCardsHome();
    }
}

void Template20Play::SendPlacedCardsHome()
{
    for (const auto& card : cards)
        if (card->used)
            card->GotoStartPos();
}

void Template20Play::PlayWrongAnimations()
{
    // The mark is cleared before the setting is checked, so in a judged scene misses are forgotten
    // in silence and don't pile up.
    for (const auto& card : cards)
        if (std::exchange(card->wrong_action, false) && !correct_on_scene_end)
            AnimateAll(SettingDataList::WRONG_ANI);
}

void Template20Play::RefreshHintActions(const Ref<Hint>& hint)
{
    // Builds the steps that the hint shows. With no tool and nothing held these are tap a card,
    // drag to a target, release; a card already in hand needs no tap. A stray card is looked for
    // just when no card is held.
    const auto held = std::ranges::find_if(cards, [](auto& card) { return bool(card->touch); });
    const bool may_stray = correct_on_scene_end && unsnap_objects;
    const auto strayed = may_stray && held == cards.end() ? StrayedCard() : nullptr;
    if (!tools.empty()) {
        hint->SetFlags(Hint::FLAG_REFRESH_ONCE);
        hint->Add2(ActionData::TYPE_TAP, ObjectTypes::TYPE_TOOL, ObjectSubType::TYPE_TOOL);
        // Once the first tool has picked up a card, the step that leads it to a card is left out.
        if (!tools.front()->picked_card)
            hint->Add2(ActionData::TYPE_DRAG, ObjectTypes::TYPE_GAMEPLAY_OBJECT,
                       ObjectSubType::TYPE_GAME_OBJECT);
    } else if (strayed) {
        hint->EnforceLastObj(strayed);
        hint->Add2(ActionData::TYPE_TAP);
    } else if (held == cards.end()) {
        hint->Add2(ActionData::TYPE_TAP, ObjectTypes::TYPE_GAMEPLAY_OBJECT, ObjectSubType::TYPE_GAME_OBJECT);
    } else if (may_stray && !HasOwnPlace(*held)) {
        return; // another card lies there
    } else {
        hint->EnforceLastObj(*held);
    }
    hint->Add2(ActionData::TYPE_DRAG, ObjectTypes::TYPE_TARGET, ObjectSubType::TYPE_TARGET);
    hint->Add2(ActionData::TYPE_RELEASE);
}

bool Template20Play::HasOwnPlace(const Ref<Template20PlayCard>& card) const
{
    return std::ranges::any_of(targets, [&](const auto& target) { return target->IsTargetOf(card); });
}

Ref<Template20PlayCard> Template20Play::StrayedCard() const
{
    // If A lies on B's place and its own place is free, A is returned. If A and B have traded
    // places, neither place is free and the result is null.
    const auto found = std::ranges::find_if(cards, [&](const Ref<Template20PlayCard>& card) {
        return card->assigned_target && !card->BelongsOn(card->assigned_target) && HasOwnPlace(card);
    });
    return found == cards.end() ? nullptr : *found;
}

// The end

void Template20Play::EndGame(bool completed)
{
    // Set before either call, so that both find it in place.
    timeout = END_SECONDS;
    if (completed)
        TimeOut();
    else
        LoseGame(show_popup_to_continue, RESTART_RULE_FIRST);
}

void Template20Play::ContinueGame(bool go_on)
{
    TemplatePlay::ContinueGame(go_on);
    if (!go_on)
        return;
    time_limit.Reset();
    // The mark is cleared here, so that a later continue after a mere timeout leaves the cards
    // alone.
    if (std::exchange(was_judged, false)) // cards stay where they are when only the time ran out
        SendPlacedCardsHome();
}

void Template20Play::PrepareToDisappear()
{
    for (const auto& card : cards)
        farewell.Add(card->Slide());
}

void Template20Play::GenerateSmartObj()
{
    for (const auto& card : cards) {
        // The flags must be cleared before the base class draws, which is why its call comes last.
        if (!card->assigned_target) { // only what was placed is drawn for later scenes
            card->should_draw_into_smart = false;
            card->should_draw_into_smart2.clear();
        }
    }
    TemplatePlay::GenerateSmartObj();
}

} // namespace Velm::Kivoro
