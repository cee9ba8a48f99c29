#pragma once

#include "framework/Scene/TemplatePlay.h"
#include "framework/Scene/TimeLimit.h"
#include "templates/Template47/Template47PlayCard.h"

namespace Velm::Kivoro
{

/// Cards appear one after another, and the child sorts them onto their targets before they vanish. The scene
/// is won when the time is up, whatever was sorted.
class Template47Play : public TemplatePlay
{
public:
    using Card = Runtime::Ref<Template47PlayCard>;
    using Target = Runtime::Ref<Template47PlayTarget>;

    explicit Template47Play(const Runtime::Symbol& art);

    void Init(const Runtime::Ref<TemplateData>& data) override;
    void InitObject(const Runtime::Xml& xml) override;
    void InitHint(const Runtime::Ref<Hint>& hint) override;
    void RefreshHintActions(const Runtime::Ref<Hint>& hint) override;
    void Update(double dt) override;

    std::vector<Card> cards;
    std::vector<Target> targets;
    TimeLimit time_limit; // the scene counts it down itself, also without a bar or a clock
    Template47PlayCard::Rules card_rules;

private:
    void ResolveTargetLinks(Template47PlayCard& card) const;

    // Appearing and vanishing
    void addCard();
    /// Shows the card at this index. If it is shown already, the next attempt comes a little later.
    void AddCardActions(const std::vector<Card>& list, size_t index);
    void hideCard(const Card& card);

    // Drops
    void UpdateCard(const Card& card);
    void CheckCard(const Card& card);
    /// Returns the target that takes the card where it is now, or null.
    Target TargetUnder(const Card& card) const;
    /// Returns the nearest target with the card's image, or null.
    Target NearestTarget(const Card& card) const;
    void setCardToTarget(Template47PlayCard& card, const Template47PlayTarget& target);

    std::vector<Card> starter_cards;             // those that have not been shown yet
    std::vector<Runtime::Ref<PlayObj>> hint_obj; // the targets, and the cards that are shown
    double spawn_time = 1;                       // seconds until the next card
    double setting_spawn_time = 0;               // seconds between two cards
    bool randomize_pos = false;
    bool go_to_correct = false; // a card that is dropped anywhere else is led to its target
};

} // namespace Velm::Kivoro
