/*
 * Runs a timed game in which hidden cards pop up and are judged by the child's taps. Init reads
 * the settings and shows the first card. While the scene is enabled, each update shows a further
 * card when one is due, then judges the taps and misses that the cards have flagged, and last
 * counts down the game time and the wait for the next card. Mistakes on cards lead through Punish
 * to EndGame when no life is left. That either loses the game directly or freezes it for a moment,
 * and FreezeEnded then chooses between the offer to continue and failure.
 */
#include "templates/Template38/Template38Play.h"

#include "core/Input/Input.h"
#include "core/Math/XorRandom.h"
#include "data/ObjectSubType.h"
#include "data/ObjectTypes.h"
#include "data/Resources/ResourceUtils.h"
#include "framework/GamePlay/TemplatePlayInitializer.h"
#include "framework/Object/TradePlaces.h"
#include "framework/Scene/SceneNeeds.h"

#include <algorithm>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

const SceneKind<Template38Play> REGISTERED(38);

constexpr double DEFAULT_GAME_TIME = 60;
constexpr double DEFAULT_DIFFICULTY = 5, MAX_DIFFICULTY = 10;
constexpr double MIN_DIFFICULTY = -100;    // a card then stays up for half a minute
constexpr double SECONDS_PER_LEVEL = 0.25; // that a card stays up longer on an easier level
constexpr double GAP_PER_LEVEL = 0.01;     // seconds between two cards, at least
constexpr double FREEZE_SECONDS = 1;

} // namespace

Template38Play::Template38Play(const Symbol& art)
    : TemplatePlay(art)
{
}

// Building

void Template38Play::Init(const Ref<TemplateData>& data)
{
    TemplatePlay::Init(data);
    SceneNeeds::ForgetHidden(cards);
    difficulty = std::max(MIN_DIFFICULTY, settings->GetReal("display_time", "value", DEFAULT_DIFFICULTY));
    // Difficulty 5 gives (10 - 5 + 1) * 0.25 = 1.5 seconds, and difficulty 10 gives 0.25.
    display_time = (MAX_DIFFICULTY - difficulty + 1) * SECONDS_PER_LEVEL;
    click_screen_snd = ResourceUtils::GetSoundFromSetting(settings->Get("click_sound"));
    setting_background_is_wrong = settings->IsOn("background_wrong");
    time_limit.Start(settings->GetReal("game_time", "value", DEFAULT_GAME_TIME));
    random_pos = settings->IsOn("random_pos");
    swap_scales = random_pos && settings->IsOn("swap_scales", true);
    show_popup_to_continue = settings->GetInt("show_popup_to_continue", "value", 0) == 1;
    remove_hp_on_miss = settings->IsOn("remove_hp_on_miss");

    // The game opens with the first card of the list, not a random one.
    if (!cards.empty())
        ShowCard(cards.front());
    timeout = display_time / 2;
}

void Template38Play::InitObject(const Xml& xml)
{
    const std::string type = xml.Child("type").Text();
    if (type == ObjectTypes::TYPE_GAMEPLAY_OBJECT)
        cards.push_back(AddObject<Template38PlayCard>(xml));
    else if (type == ObjectTypes::TYPE_LIVE)
        lives.AddOnTop(*this, xml);
    else if (!time_limit.InitObject(*this, xml))
        TemplatePlay::InitObject(xml);
}

void Template38Play::InitHint(const Ref<Hint>& hint)
{
    hint->SetFlags(Hint::FLAG_REFRESH_ONCE);
}

void Template38Play::RefreshHintActions(const Ref<Hint>& hint)
{
    hint->Add2(ActionData::TYPE_CLICK, ObjectTypes::TYPE_GAMEPLAY_OBJECT, ObjectSubType::TYPE_CORRECT_OBJECT);
}

// Popping up

Template38Play::Cards Template38Play::HiddenCards() const
{
    Cards hidden = cards;
    std::erase_if(hidden, [](const auto& card) { return card->IsVisible(); });
    return hidden;
}

bool Template38Play::HasVisibleCard() const
{
    return std::ranges::any_of(cards, [](const auto& card) { return card->IsVisible(); });
}

void Template38Play::ShowCard(Ref<Template38PlayCard> card)
{
    const Cards hidden = HiddenCards();
    // next_card_time isn't drawn anew here, so it stays at or below zero and Update tries again in
    // each frame until a card has gone down.
    if (hidden.empty())
        return;
    if (!card)
        card = hidden[XorRandom::Index(hidden.size())];
    // The card itself is still among the hidden ones, so it can be drawn as its own partner.
    // TradeSpots then does nothing and it pops up where it is.
    if (random_pos)
        TradeSpots(card, hidden[XorRandom::Index(hidden.size())]);
    // For difficulty 5 the wait lies between 0.05 and 1.55 seconds. It is often shorter than the
    // 1.5 seconds a card stays up, so several cards can be visible together.
    next_card_time = XorRandom::Random() * display_time + difficulty * GAP_PER_LEVEL;
    card->Show(display_time);
}

void Template38Play::TradeSpots(const Ref<PlayObj>& card, const Ref<PlayObj>& other)
{
    // Both must be listed in objects, or nothing at all is traded; the iterators are used again
    // for the swap at the end.
    const auto first = std::ranges::find(objects, card), second = std::ranges::find(objects, other);
    if (first == second || first == objects.end() || second == objects.end())
        return;
    TouchTransform &a = *card->transf, &b = *other->transf;
    if (swap_scales) {
        std::swap(a.scale_x, b.scale_x);
        std::swap(a.scale_y, b.scale_y);
    }
    TradePlaces(*card, *other);
    std::swap(a.rotation, b.rotation);
    card->motion.ApplyAnimatorValues();
    other->motion.ApplyAnimatorValues();

    // Both layers are read before either card moves, since moving one can shift the other.
    const int layer = obj_cont->IndexOf(card.Get()), other_layer = obj_cont->IndexOf(other.Get());
    obj_cont->AddAt(card, other_layer);
    obj_cont->AddAt(other, layer);
    // Keeps the order in objects in step with the layers just traded.
    std::iter_swap(first, second);
}

// Playing

Ref<PlayObj> Template38Play::CheckTouch(const Ref<InputPoint>& touch)
{
    if (click_screen_snd) // a copy, so that quick touches overlap
        Make<PlaySound>(click_screen_snd->sound)->Play();
    Ref<PlayObj> hit = TemplatePlay::CheckTouch(touch);
    // A touch that hits no object counts as a mistake only while the game is running. It doesn't
    // go through Punish, where cards cost lives.
    if (!hit && state == STAT_ENABLED && setting_background_is_wrong)
        PostMistake(touch->Position());
    return hit;
}

void Template38Play::Update(double dt)
{
    TemplatePlay::Update(dt);
    if (state != STAT_ENABLED)
        return;
    ShowTime();
    // Once the time is up no new card appears, and those still up can finish.
    if (next_card_time <= 0 && time_limit.game_time > 0)
        ShowCard();
    for (const auto& card : cards) {
        // A tap stays flagged in clicked, and rewarded keeps it from being judged again in the
        // next frame. In the other branch the exchange comes first, so missed is cleared even for
        // a wrong card or with the setting off, and a miss is punished at most once.
        if (card->clicked && !card->rewarded)
            JudgeTap(*card);
        else if (std::exchange(card->missed, false) && card->correct && remove_hp_on_miss)
            Punish(*card);
    }
    time_limit.game_time -= dt;
    next_card_time -= dt;
    // The state is tested again because a Punish in the loop may have ended the game, and TimeOut
    // must not turn that into a win. The game also waits for the last visible card, which can
    // still cost a life.
    if (state == STAT_ENABLED && time_limit.game_time <= 0 && !HasVisibleCard())
        TimeOut();
}

void Template38Play::ShowTime()
{
    if (time_limit.progress_bar)
        time_limit.ShowOnBar();
    else
        time_limit.ShowOnClock();
}

void Template38Play::JudgeTap(Template38PlayCard& card)
{
    card.Reward();
    // This comes before the check for a wrong card, so a life image gives its life back even if
    // the card is not marked correct.
    if (lives.IsLifeImage(card.res_id))
        lives.WinBack();
    if (!card.correct)
        return Punish(card);
    PostReward(Reward::OrCoinValue(card), Input::mouse_pos);
    card.PlayAnswerSound(true);
    React(card, SettingDataList::CORRECT_ANI);
}

void Template38Play::Punish(Template38PlayCard& card)
{
    card.PlayAnswerSound(false);
    PostMistake(card.Position());
    React(card, SettingDataList::WRONG_ANI);
    lives.Lose();
    if (lives.AreUsedUp()) // also after a continue, which gives no life back
        EndGame();
}

void Template38Play::React(Template38PlayCard& card, const char* keyword)
{
    card.StartMovements(keyword);
    for (const Ref<PlayObj>& object : objects)
        if (object->type != ObjectTypes::TYPE_GAMEPLAY_OBJECT)
            object->StartMovements(keyword);
}

// The end

void Template38Play::EndGame()
{
    // A restart on failure takes precedence over the popup, and a failure link is followed only
    // when no popup is wanted. In the remaining cases the scene freezes for a second and
    // FreezeEnded decides.
    if (RestartOnFail() || (!show_popup_to_continue && scene_link_on_failure != 0))
        LoseGame(false, RESTART_RULE_FIRST);
    else
        FreezeFor(FREEZE_SECONDS);
}

void Template38Play::FreezeEnded()
{
    state = show_popup_to_continue ? STAT_PURCHASE_LIVE : STAT_FAILED;
}

/// After a loss some cards may still be up.
void Template38Play::CheckIfDisappeared()
{
    // Holds the base class's check back until the last card is down.
    if (!HasVisibleCard())
        TemplatePlay::CheckIfDisappeared();
}

/// No life comes back, so a mistake made during the freeze would end the game again right after the child has
/// paid. So would a right card that is about to go down.
void Template38Play::ContinueGame(bool go_on)
{
    TemplatePlay::ContinueGame(go_on);
    for (const auto& card : cards)
        card->Forgive(display_time);
}

} // namespace Velm::Kivoro
