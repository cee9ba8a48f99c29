#pragma once

#include "framework/Scene/Lives.h"
#include "framework/Scene/TemplatePlay.h"
#include "framework/Scene/TimeLimit.h"
#include "templates/Template38/Template38PlayCard.h"

namespace Velm::Kivoro
{

/// Cards pop up at fixed spots, and the child taps the right ones before they go down. A wrong one costs a
/// life. The scene is won when the time is up and the last card is down.
class Template38Play : public TemplatePlay
{
public:
    using Cards = std::vector<Runtime::Ref<Template38PlayCard>>;

    explicit Template38Play(const Runtime::Symbol& art);

    void Init(const Runtime::Ref<TemplateData>& data) override;
    void InitObject(const Runtime::Xml& xml) override;
    void InitHint(const Runtime::Ref<Hint>& hint) override;
    void RefreshHintActions(const Runtime::Ref<Hint>& hint) override;
    Runtime::Ref<PlayObj> CheckTouch(const Runtime::Ref<InputPoint>& touch) override;
    void Update(double dt) override;
    void FreezeEnded() override;
    double* GameTime() override { return &time_limit.game_time; }
    void ContinueGame(bool go_on) override;
    void CheckIfDisappeared() override;

    Cards cards;
    Lives lives;
    TimeLimit time_limit; // the scene counts it down itself, also without a bar or a clock

private:
    Cards HiddenCards() const;
    bool HasVisibleCard() const;
    /// Pops up this card, or a random hidden one if it is null.
    void ShowCard(Runtime::Ref<Template38PlayCard> card = nullptr);
    void TradeSpots(const Runtime::Ref<PlayObj>& card, const Runtime::Ref<PlayObj>& other);

    void ShowTime();
    void JudgeTap(Template38PlayCard& card);
    void Punish(Template38PlayCard& card);
    /// Starts the animation on the card and on all objects that are not cards.
    void React(Template38PlayCard& card, const char* keyword);
    void EndGame();

    double difficulty = 0;     // from 1 to 10
    double display_time = 0;   // seconds that a card stays up
    double next_card_time = 0; // seconds until the next card pops up
    bool random_pos = false;   // a card trades spots with a hidden one when it pops up
    bool swap_scales = false;
    bool remove_hp_on_miss = false;
    bool show_popup_to_continue = false;
    bool setting_background_is_wrong = false;
    Runtime::Ref<PlaySound> click_screen_snd; // played at every touch, or null
};

} // namespace Velm::Kivoro
