/*
 * Runs a scene of cards that grow, are collected and pay coins. InitObject turns game objects into
 * cards with progress bars; Update pays what the cards have flagged and, while the scene is
 * enabled, decides whether it ends or offers its next button.
 */
#include "templates/Template49/Template49Play.h"

#include "data/ObjectSubType.h"
#include "data/ObjectTypes.h"
#include "framework/GamePlay/TemplatePlayInitializer.h"
#include "framework/Scene/SceneNeeds.h"

#include "runtime/base/Numbers.h"

#include <algorithm>

namespace Velm::Kivoro
{

using namespace Runtime;

const SceneKind<Template49Play> REGISTERED(49);

void Template49Play::Init(const Ref<TemplateData>& data)
{
    TemplatePlay::Init(data);
    // The bar was added to the object layer, not to the card, so a hidden card's bar must be taken
    // out separately.
    for (const Ref<Template49PlayCard>& card : cards)
        if (card->hidden_object)
            card->progress_bar->RemoveFromParent();
    SceneNeeds::ForgetHidden(cards);
}

void Template49Play::InitObject(const Xml& xml)
{
    if (xml.Child("type").Text() != ObjectTypes::TYPE_GAMEPLAY_OBJECT)
        return TemplatePlay::InitObject(xml);
    if (Numbers::Integer(xml.Child("subtype").Text()) != ObjectSubType::TYPE_GAME_OBJECT)
        return;
    const auto card = AddObject<Template49PlayCard>(xml, template_data->scene_id, int(cards.size()) + 1,
                                                    settings->IsOn("show_progress_bar", true));
    obj_cont->Add(card->progress_bar);
    cards.push_back(card);
}

void Template49Play::Update(double dt)
{
    TemplatePlay::Update(dt);
    for (const Ref<Template49PlayCard>& card : cards) {
        // The exchange clears the flag as it reads it, so a collection is paid once, whatever the
        // scene's state.
        if (std::exchange(card->add_coins, false))
            PostSilentReward(Reward::OrCoinValue(*card, LastReward()), card->Position());
        if (state == STAT_DISAPPEARING)
            card->active = false;
    }
    if (state != STAT_ENABLED)
        return;
    const auto is_left = [&](const auto& card) {
        // A collected card holds up the win only while its collection is still running, even if it
        // could be touched again.
        if (card->was_collected) // it grows again only after its collection has ended
            return card->state == Template49PlayCard::STAT_DISAPPEARING;
        return SceneNeeds::CanBeTouched(*this, *card);
    };
    const bool is_won = !next_button && std::ranges::none_of(cards, is_left) && SceneNeeds::CanBeWon(*this);
    if (btn_next->Clicked() || is_won)
        return TimeOut();
    const auto is_growing = [](const auto& card) { return card->state == Template49PlayCard::STAT_ENABLED; };
    // The test for an empty list is needed because all_of is true when there are no cards.
    if (next_button || (!cards.empty() && std::ranges::all_of(cards, is_growing)))
        btn_next->SetVisible(true);
}

} // namespace Velm::Kivoro
