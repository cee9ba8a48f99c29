#pragma once

#include "framework/Scene/TemplatePlay.h"
#include "framework/Scene/TimeLimit.h"
#include "templates/Template27/Template27PlayCard.h"

namespace Velm::Kivoro
{

/// The memory game. Cards lie face down in a shuffled grid, and the child turns two at a time. A pair stays
/// face up and pays; any other two turn back. The scene is won when all pairs are found.
class Template27Play : public TemplatePlay
{
public:
    explicit Template27Play(const Runtime::Symbol& art);

    void Init(const Runtime::Ref<TemplateData>& data) override;
    void InitObject(const Runtime::Xml& xml) override;
    Runtime::Ref<PlayObj> CheckTouch(const Runtime::Ref<InputPoint>& touch) override;
    void Update(double dt) override;
    void RefreshHintActions(const Runtime::Ref<Hint>& hint) override;
    double* GameTime() override { return &time_limit.game_time; }
    void ContinueGame(bool go_on) override;

    /// The other card of a pair, or null when the card is no longer in play.
    const Template27PlayCard* PartnerOf(const Template27PlayCard& card) const;

    /// The cards in play, in the document's order. Those at 2k and 2k + 1 are pair k, whatever they show.
    std::vector<Runtime::Ref<Template27PlayCard>> cards;
    std::vector<Runtime::Ref<Template27PlayCard>> completedCards;
    TimeLimit time_limit;

private:
    void Deal(const std::string& layout);
    void InitCards(int columns, int rows);
    Runtime::Ref<Template27PlayCard> BuildCard(const Runtime::Xml& xml);
    /// Adds the card and puts it on the next free place of the grid.
    void LayCard(const Runtime::Ref<Template27PlayCard>& card, int columns);
    void ShuffleCards();
    void ShowGrid(double dt);

    bool IsPairLeft() const;
    void OpenCard(const Runtime::Ref<Template27PlayCard>& card);
    // Timers call these two. They do nothing when the scene has been left in the meantime.
    void CompletePair();
    void TurnBack();

    void UpdateTimer(double dt);
    void EndGame(bool completed);

    std::vector<Runtime::Xml> card_data; // the cards' elements, until they are dealt
    const Runtime::Ref<Container> holder;
    double show_time = 0; // seconds for which the grid has been hidden
    bool show_popup_to_continue = false;

    // The turn
    bool touch_enabled = true;              // false while two cards wait for their judgement
    bool card_clicked = false;              // its first card is up
    Runtime::Ref<Template27PlayCard> card1; // turned last
    Runtime::Ref<Template27PlayCard> card2; // turned first
    size_t in_1 = 0;                        // their pair numbers
    size_t in_2 = 0;
};

} // namespace Velm::Kivoro
