/*
 * Runs a scene in which a tool carries cards to their targets. InitObject() sorts the scene's
 * objects into cards, targets and the tool, and Init() then shuffles the cards if asked. In each
 * frame Update() finds the tool's working point and takes every card one step on: picked up,
 * carried, dropped or sent home, and counted once its glide has ended. The cards' `localState` and
 * the tool's `pickedObj` link these steps. The scene ends when at least one card is in place and
 * no other can be placed.
 */
#include "templates/Template30/Template30Play.h"

#include "core/Math/XorRandom.h"
#include "data/ObjectSubType.h"
#include "data/ObjectTypes.h"
#include "framework/GamePlay/TemplatePlayInitializer.h"
#include "framework/Scene/SceneNeeds.h"

#include <algorithm>
#include <cmath>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

const SceneKind<Template30Play> REGISTERED(30);

constexpr double PICK_DISTANCE = 50; // on each axis
constexpr double END_SECONDS = 1;

} // namespace

Template30Play::Template30Play(const Symbol& art)
    : TemplatePlay(art)
{
}

// Building

void Template30Play::Init(const Ref<TemplateData>& data)
{
    TemplatePlay::Init(data);
    SceneNeeds::ForgetHidden(cards);
    SceneNeeds::ForgetHidden(tool);
    if (tool)
        areaPos = tool->area_pos;
    const bool randomize_pos = settings->IsOn("randomize_pos");
    setting_picked_on_top = settings->IsOn("picked_on_top");
    // A single card has no other to change places with.
    if (randomize_pos && cards.size() >= 2)
        ShuffleCards();

    const bool hide_targets = settings->IsOn("hide_target_area");
    for (const auto& target : targets) {
        obj_cont->Add(target);
        target->SetVisible(!hide_targets);
    }
}

void Template30Play::InitObject(const Xml& xml)
{
    const std::string type = xml.Child("type").Text();
    if (type == ObjectTypes::TYPE_GAMEPLAY_OBJECT)
        cards.push_back(AddObject<Template30PlayCard>(xml));
    else if (type == ObjectTypes::TYPE_TARGET)
        targets.push_back(AddObject<Template30PlayTarget>(xml));
    else if (type == ObjectTypes::TYPE_TOOL)
        tool = AddObject<Template30PlayTool>(xml, template_data->scene_id);
    else
        TemplatePlay::InitObject(xml);
}

void Template30Play::ShuffleCards()
{
    // Swapping keeps the set of homes intact, so no two cards end up sharing one. The random index
    // may be the card's own, which leaves it where it is.
    for (const auto& card : cards)
        card->SwapPositions(*cards[XorRandom::WrappedIndex(cards.size())]);
    // A second loop, because a later swap can still move a card that has had its turn.
    for (const auto& card : cards)
        card->RestartAnimations();
}

void Template30Play::RefreshHintActions(const Ref<Hint>& hint)
{
    hint->Add2(ActionData::TYPE_TAP, ObjectTypes::TYPE_TOOL, ObjectSubType::TYPE_TOOL);
    hint->Add2(ActionData::TYPE_DRAG, ObjectTypes::TYPE_GAMEPLAY_OBJECT, ObjectSubType::TYPE_GAME_OBJECT);
    hint->Add2(ActionData::TYPE_DRAG, ObjectTypes::TYPE_TARGET, ObjectSubType::TYPE_TARGET);
    hint->Add2(ActionData::TYPE_RELEASE);
}

// Playing

/// The scene's own step comes first, because the tool forgets a lifted finger in its update.
void Template30Play::Update(double dt)
{
    if (state == STAT_ENABLED && tool)
        UpdateCards();
    // Where nothing can be carried, there is nothing to win. A link leads on from there.
    if (state == STAT_ENABLED && std::ranges::any_of(cards, &Template30PlayCard::inPlace) &&
        std::ranges::none_of(cards, [&](const auto& card) { return CanBePlaced(*card); })) {
        // A card without a free matching place doesn't hold up the end: of three alike with two
        // places, the third may be left over. A card that still glides to its place does hold it
        // up.
        timeout = END_SECONDS;
        TimeOut();
    }
    TemplatePlay::Update(dt);
}

void Template30Play::UpdateCards()
{
    // Converted by way of the stage, because the cards' positions are in the coordinates of
    // `obj_cont`.
    const Point point = obj_cont->FromStage(tool->ToStage(areaPos));
    for (const auto& card : cards) {
        // Once a card is taken, `pickedObj` is set and the rest are no longer tried, so where
        // cards overlap, the first in the list wins. The taken card is already carried in this
        // same frame.
        if (tool->IsHeld() && !tool->pickedObj)
            TryToPick(card, point);
        if (card->localState == Template30PlayCard::STAT_DRAG)
            Carry(*card, point);
        else if (card->localState == Template30PlayCard::STAT_SNAPPED && !card->inPlace)
            CountPlacement(card);
    }
}

void Template30Play::TryToPick(const Ref<Template30PlayCard>& card, Point point)
{
    // The reach is a square: a gap of (40, -50) is near enough, one of (51, 0) is not.
    const Point gap = point - card->Position();
    if (card->localState == Template30PlayCard::STAT_ENABLED && card->hand.IsShown() &&
        std::abs(gap.x) <= PICK_DISTANCE && std::abs(gap.y) <= PICK_DISTANCE) {
        tool->Take(card);
        RearrangeObjects(card, true);
    }
}

void Template30Play::Carry(Template30PlayCard& card, Point point)
{
    if (!tool->IsHeld()) {
        card.GoBack();
        // Cleared at once, so the tool can take another card while this one glides home. After a
        // drop it stays set until CountPlacement().
        tool->pickedObj = nullptr;
        return;
    }
    // The card moves first, since CanDropOn() measures from its position. The drop needs no
    // release: it happens while the tool is still held.
    card.transf->SetPos(point.x, point.y);
    const auto place = std::ranges::find_if(targets, [&](const auto& one) { return card.CanDropOn(*one); });
    if (place != targets.end())
        card.DropOn(*place);
}

void Template30Play::CountPlacement(const Ref<Template30PlayCard>& card)
{
    tool->pickedObj = nullptr;
    RearrangeObjects(card, false);
    // Sets `inPlace`, which keeps UpdateCards() from counting this card again in the next frame.
    card->Settle();
    PostReward(Reward::OrCoinValue(*card, LastReward()),
               obj_cont->ToStage(card->target->transf->initial_pos));
    card->target->AddCard();
}

bool Template30Play::CanBePlaced(const Template30PlayCard& card) const
{
    // A dropped card counts as placeable until it is settled, so the scene can't end during its
    // glide.
    if (card.target)
        return !card.inPlace;
    // A place off the screen will do only for a falling card, which can be let go above it.
    const auto fits = [&](const auto& place) {
        return !place->used && place->HasImageOf(card) && (card.Falls() || SceneNeeds::IsOnScreen(*place));
    };
    const bool was_lifted = card.localState != Template30PlayCard::STAT_ENABLED; // perhaps beyond the edge
    return tool && SceneNeeds::CanBeTouched(*this, *tool) &&
           (was_lifted || SceneNeeds::CanBeSeen(*this, card)) && std::ranges::any_of(targets, fits);
}

void Template30Play::RearrangeObjects(const Ref<PlayObj>& card, bool on_top)
{
    const int layer = obj_cont->IndexOf(tool.Get());
    // A card at 2 below a tool at 5 is put at 5; its removal slides the tool to 4, so the card
    // ends up above. A card that is above already must be skipped when picked, as the same call
    // would put it below the tool.
    if (setting_picked_on_top && layer >= 0 && (!on_top || obj_cont->IndexOf(card.Get()) < layer))
        obj_cont->AddAt(card, layer);
}

} // namespace Velm::Kivoro
