/*
 * Runs a game against the clock: cards turn up one by one, and the child drags them to targets
 * before they vanish. Init gives the cards their rules and links; Update then counts the clocks
 * down, settles each card by its state and brings up the next one when its time has come. A
 * released card is accepted, led to a target or rejected. hint_obj holds the targets and the cards
 * in view, so code that shows or hides a card must change it too and pass it to the hint again.
 */
#include "templates/Template47/Template47Play.h"

#include "core/Configuration/Config.h"
#include "core/Math/XorRandom.h"
#include "data/ObjectSubType.h"
#include "data/ObjectTypes.h"
#include "framework/CustomStatusBar/GuiStatusBar.h"
#include "framework/GamePlay/TemplatePlayInitializer.h"
#include "framework/Scene/SceneNeeds.h"

#include "runtime/base/Numbers.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

const SceneKind<Template47Play> REGISTERED(47);

constexpr double DEFAULT_GAME_TIME = 60, DEFAULT_SPAWN_TIME = 5, DEFAULT_DISPLAY_TIME = 5;
constexpr double RETRIES_PER_INTERVAL = 5;

} // namespace

Template47Play::Template47Play(const Symbol& art)
    : TemplatePlay(art)
{
}

// Building

void Template47Play::Init(const Ref<TemplateData>& data)
{
    TemplatePlay::Init(data);
    time_limit.Start(settings->GetReal("game_time", "value", DEFAULT_GAME_TIME));
    setting_spawn_time = settings->GetReal("setting_spawn_time", "value", DEFAULT_SPAWN_TIME);
    card_rules = {settings->GetReal("setting_disappears_after", "value", DEFAULT_DISPLAY_TIME),
                  settings->IsOn("get_back", true), settings->IsOn("disable_dragging")};
    go_to_correct = settings->IsOn("go_to_correct");
    randomize_pos = settings->IsOn("randomize_pos");

    const bool hide_targets = settings->IsOn("hide_target_area");
    for (const Target& target : targets) {
        hint_obj.push_back(target);
        obj_cont->Add(target);
        if (hide_targets)
            target->SetVisible(false);
    }
    SceneNeeds::ForgetHidden(cards);
    for (const Card& card : cards) {
        card->scene_rules = card_rules;
        ResolveTargetLinks(*card);
    }
    starter_cards = cards;
}

void Template47Play::InitObject(const Xml& xml)
{
    const std::string type = xml.Child("type").Text();
    const int subtype = Numbers::Integer(xml.Child("subtype").Text());
    if (type == ObjectTypes::TYPE_GAMEPLAY_OBJECT && subtype == ObjectSubType::TYPE_GAME_OBJECT)
        cards.push_back(AddObject<Template47PlayCard>(xml));
    else if (type == ObjectTypes::TYPE_TARGET && subtype == ObjectSubType::TYPE_TARGET)
        targets.push_back(AddObject<Template47PlayTarget>(xml));
    else if (!time_limit.InitObject(*this, xml))
        TemplatePlay::InitObject(xml);
}

void Template47Play::ResolveTargetLinks(Template47PlayCard& card) const
{
    // An id that is missing or names no target is skipped. A card left without links may go to any
    // target that accepts it, as TargetUnder then tries them all.
    for (const OptionalText& id : card.settings->GetValuesArray("target_links", "value"))
        if (const Target target = id ? GetObjectById(*id, targets) : nullptr)
            card.target_links.push_back(target);
}

void Template47Play::InitHint(const Ref<Hint>& hint)
{
    hint->SetFlags(Hint::FLAG_REFRESH_ONCE);
}

void Template47Play::RefreshHintActions(const Ref<Hint>& hint)
{
    hint->Add2(ActionData::TYPE_TAP, ObjectTypes::TYPE_GAMEPLAY_OBJECT, ObjectSubType::TYPE_GAME_OBJECT);
    hint->Add2(ActionData::TYPE_DRAG, ObjectTypes::TYPE_TARGET, ObjectSubType::TYPE_TARGET);
    hint->Add2(ActionData::TYPE_RELEASE);
}

// Every frame

void Template47Play::Update(double dt)
{
    TemplatePlay::Update(dt);
    if (state != STAT_ENABLED)
        return;
    spawn_time -= dt;
    time_limit.game_time -= dt;
    time_limit.ShowOnBar();
    time_limit.ShowOnClock();
    if (hint_obj.size() == 1)
        hint->ResetTime();
    for (const Card& card : cards)
        UpdateCard(card);
    if (spawn_time <= 0)
        addCard();
    // The state is tested again because a card with a link may have ended the scene in this frame.
    if (time_limit.game_time <= 0 && state == STAT_ENABLED) {
        timeout = 0;
        TimeOut();
    }
}

void Template47Play::UpdateCard(const Card& card)
{
    if (card->state == Template47PlayCard::STAT_DRAG || card->state == Template47PlayCard::STAT_RELEASED)
        hint->ResetTime();
    if (card->state == Template47PlayCard::STAT_RELEASED)
        CheckCard(card);
    else if (card->state == Template47PlayCard::STAT_ANIM_OUT && card->led_to)
        setCardToTarget(*card, *Target(card->led_to)); // a copy, because the card forgets it
    else if (card->HasVanished())
        hideCard(card);
}

// Appearing and vanishing

void Template47Play::addCard()
{
    // In the first round each card is drawn once, in random order; after that the draw is from all
    // cards. The erase must wait for AddCardActions, which reads the same list by reference.
    if (!starter_cards.empty()) {
        const size_t index = XorRandom::Index(starter_cards.size());
        AddCardActions(starter_cards, index);
        starter_cards.erase(starter_cards.begin() + ptrdiff_t(index));
    } else if (!cards.empty()) {
        AddCardActions(cards, XorRandom::Index(cards.size()));
    }
}

void Template47Play::AddCardActions(const std::vector<Card>& list, size_t index)
{
    const Card& card = list[index];
    if (card->IsShown()) {
        // The drawn card is still in view, so a new draw follows after a fifth of the interval, 1
        // second for 5. Adding to spawn_time keeps the overshoot: -0.01 becomes 0.99.
        spawn_time += setting_spawn_time / RETRIES_PER_INTERVAL;
        return;
    }
    // The partner comes from the same list and must be out of view, so that no visible card jumps.
    // If the drawn partner is in view, the card keeps its place.
    if (randomize_pos)
        if (const Card& other = list[XorRandom::Index(list.size())]; !other->IsShown())
            card->SwapPositions(*other);
    spawn_time = setting_spawn_time;
    hint_obj.push_back(card);
    hint->OverrideObjList(hint_obj);
    card->activate();
}

void Template47Play::hideCard(const Card& card)
{
    card->hide();
    std::erase(hint_obj, Ref<PlayObj>(card));
    hint->OverrideObjList(hint_obj);
}

// Drops

void Template47Play::CheckCard(const Card& card)
{
    // A target under the card comes first, even with go_to_correct. The nearest one is sought
    // after a miss, and a card led there is credited later, when UpdateCard finds it in
    // STAT_ANIM_OUT with led_to set.
    if (const Target under = TargetUnder(card))
        setCardToTarget(*card, *under);
    else if (const Target nearest = go_to_correct ? NearestTarget(card) : nullptr)
        card->GoToTarget(nearest);
    else
        card->Reject();
}

Template47Play::Target Template47Play::TargetUnder(const Card& card) const
{
    // The links narrow the choice, but IsTargetOf must still agree. Where targets overlap, the
    // first in the list wins.
    for (const Target& target : card->target_links.empty() ? targets : card->target_links)
        if (target->IsTargetOf(card) && target->Reaches(*card))
            return target;
    return nullptr;
}

Template47Play::Target Template47Play::NearestTarget(const Card& card) const
{
    const auto distance = [&](const Target& target) {
        return (target->Position() - card->Position()).Length();
    };
    Target nearest;
    // The card's target_links play no part here; HasImageOf decides. A tie goes to the later
    // target, so of two at 50 units the second is taken.
    for (const Target& target : targets)
        if (target->HasImageOf(*card) && (!nearest || distance(target) <= distance(nearest)))
            nearest = target;
    return nearest;
}

void Template47Play::setCardToTarget(Template47PlayCard& card, const Template47PlayTarget& target)
{
    card.Accept();
    PostReward(Reward::OrCoinValue(card), card.Position());
    // A card with a link ends the scene at once, however much time is left.
    if (card.scene_link != 0) {
        card.goto_link = true;
        TimeOut();
    }
    if (Config::custom_status_bar_enabled)
        GuiStatusBar::AddStatus(target.status_amount, target.status_bar_id, target.transf->initial_pos);
}

} // namespace Velm::Kivoro
