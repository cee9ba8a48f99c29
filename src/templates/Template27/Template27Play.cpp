/*
 * Plays a game of finding pairs among cards that lie face down in a grid. Init collects the card
 * data through InitObject, deals the cards by layout and shuffles their places. Partners stay
 * neighbours in `cards`, at an even index and the next odd one, and pair numbers, removal and
 * hints all rely on that. Update turns clicked cards up through OpenCard; the second one blocks
 * touches until a timer has called CompletePair or TurnBack. The game is won when no pair is left
 * and lost when the time runs out.
 */
#include "templates/Template27/Template27Play.h"

#include "core/Debugging/ErrorLog.h"
#include "core/Math/XorRandom.h"
#include "data/ObjectSubType.h"
#include "data/ObjectTypes.h"
#include "framework/GamePlay/TemplatePlayInitializer.h"
#include "framework/Object/TradePlaces.h"
#include "framework/Scene/SceneNeeds.h"

#include "runtime/loop/Timer.h"

#include <algorithm>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

const SceneKind<Template27Play> REGISTERED(27);

struct Layout
{
    std::string_view name;
    int columns;
    int rows;
};
constexpr Layout LAYOUTS[] = {{"2x2", 2, 2}, {"3x2", 3, 2}, {"4x3", 4, 3}}; // from small to large

constexpr Point SCREEN_CENTRE = {512, 384};
constexpr double GRID_HEIGHT = 1024; // of cards at full scale; they lie at half of it
constexpr double CARD_GAP = 5;       // in the holder's units
constexpr double WRONG_PAIR_MILLISECONDS = 500;
constexpr double END_SECONDS = 1;

/// Returns the layout of that name, or else the smallest that holds all cards.
const Layout& FindLayout(const std::string& name, size_t cards)
{
    // A known name wins even if its grid is too small for the cards; Deal then reports that and
    // the rest are left out.
    const Layout* const named = std::ranges::find(LAYOUTS, name, &Layout::name);
    if (named != std::end(LAYOUTS))
        return *named;
    ErrorLog::Trace("Template27.Init: unknown layout " + name);
    const auto holds_all = [&](const Layout& layout) {
        return size_t(layout.columns) * layout.rows >= cards;
    };
    // The first match is the smallest only because of the order of LAYOUTS. Five cards get 3x2,
    // and fourteen, which fit nowhere, get the largest, 4x3.
    const Layout* const fitting = std::ranges::find_if(LAYOUTS, holds_all);
    return fitting == std::end(LAYOUTS) ? *std::rbegin(LAYOUTS) : *fitting;
}

Point SizeFaceDown(const Template27PlayCard& card)
{
    return Point{card.default_width, card.default_height} * Template27PlayCard::FACE_DOWN_SCALE;
}

void PlayEither(const Ref<PlaySound>& first, const Ref<PlaySound>& second)
{
    // If the chosen sound is missing nothing is played, even when the other one exists.
    if (const Ref<PlaySound>& sound = XorRandom::WrappedIndex(2) == 0 ? first : second)
        sound->Play();
}

} // namespace

Template27Play::Template27Play(const Symbol& art)
    : TemplatePlay(art)
    , holder(Make<Container>())
{
    holder->name = "cardsHolder";
}

// Building

void Template27Play::Init(const Ref<TemplateData>& data)
{
    // This has to come first, because it brings the card data that Deal needs.
    TemplatePlay::Init(data);
    Deal(settings->GetValue("layout", "value", "2x2"));
    show_popup_to_continue = settings->IsOn("show_popup_to_continue");
    time_limit.Start(settings->GetReal("game_time", "value", 0));
    ShuffleCards();
}

void Template27Play::InitObject(const Xml& xml)
{
    // Cards are only collected here, since the grid depends on how many there are.
    if (xml.Child("type").Text() == ObjectTypes::TYPE_GAMEPLAY_OBJECT)
        card_data.push_back(xml);
    else if (!time_limit.InitObject(*this, xml))
        TemplatePlay::InitObject(xml);
}

void Template27Play::Deal(const std::string& layout)
{
    const Layout& grid = FindLayout(layout, card_data.size());
    if (card_data.size() < size_t(grid.columns) * grid.rows)
        ErrorLog::Trace("Template27.InitCards: too few cards for the layout " + layout);
    if (card_data.size() > size_t(grid.columns) * grid.rows)
        ErrorLog::Trace("Template27.InitCards: the layout " + layout + " has no room for some cards");
    // Without two cards there is no pair to find, so the scene is completed at once.
    if (card_data.size() < 2)
        EndGame(true);
    else
        InitCards(grid.columns, grid.rows);
}

void Template27Play::InitCards(int columns, int rows)
{
    show_time = 0;
    holder->SetVisible(false);
    obj_cont->Add(holder);

    const size_t room = size_t(columns) * rows;
    // Goes by pairs, so an odd last card is left out. All layouts have an even number of places,
    // so a pair always fits in whole.
    for (size_t i = 0; i + 1 < card_data.size() && cards.size() < room; i += 2) {
        const auto first = BuildCard(card_data[i]), second = BuildCard(card_data[i + 1]);
        if (first->hidden_object || second->hidden_object) { // the next pair takes their places
            hides_things = true;
            first->StopSounds();
            second->StopSounds();
            continue;
        }
        LayCard(first, columns);
        LayCard(second, columns);
    }
    // All pairs may have been skipped, and the size below is taken from the first card.
    if (cards.empty())
        return;

    const Point size = SizeFaceDown(*cards.front());
    // The scale follows the rows of the layout, also when some stay empty. Two rows of cards 507
    // high give 1024 / (2 * 512) = 1.
    const double scale = GRID_HEIGHT / (rows * (cards.front()->default_height + CARD_GAP));
    // Rounds up, so that only rows in use are centred: 6 cards in 4 columns give (6 + 3) / 4 = 2.
    const int used_rows = (int(cards.size()) + columns - 1) / columns;
    const Point grid = {columns * (size.x + CARD_GAP) - CARD_GAP, used_rows * (size.y + CARD_GAP) - CARD_GAP};
    holder->SetScale(scale);
    // A grid of 400 by 300 at scale 1 begins at (312, 234), which puts its middle on the centre of
    // the screen.
    holder->SetPosition(SCREEN_CENTRE - grid * (scale / 2));
}

Ref<Template27PlayCard> Template27Play::BuildCard(const Xml& xml)
{
    auto card = Make<Template27PlayCard>(this);
    card->Init(xml);
    return card;
}

void Template27Play::LayCard(const Ref<Template27PlayCard>& card, int columns)
{
    const Point size = SizeFaceDown(*card);
    // The card is not yet in `cards`, so the size is its index. Index 5 in 3 columns gives column
    // 2 and row 1.
    const int column = int(cards.size()) % columns, row = int(cards.size()) / columns;
    card->transf->SetPos((size.x + CARD_GAP) * column + size.x / 2, (size.y + CARD_GAP) * row + size.y / 2);
    holder->Add(card);
    cards.push_back(card);
    objects.push_back(card);
}

void Template27Play::ShuffleCards()
{
    // Only the places on the screen change. Shuffling the vector itself would tear the pairs
    // apart.
    for (const auto& card : cards)
        TradePlaces(*card, *cards[XorRandom::Index(cards.size())]);
}

// Playing

Ref<PlayObj> Template27Play::CheckTouch(const Ref<InputPoint>& touch)
{
    return touch_enabled ? TemplatePlay::CheckTouch(touch) : nullptr;
}

void Template27Play::Update(double dt)
{
    TemplatePlay::Update(dt);
    // Cards may become impossible to touch without being found, so this is checked in each frame,
    // but not while an opened pair awaits its timer.
    if (state == STAT_ENABLED && touch_enabled && !IsPairLeft())
        EndGame(true);
    UpdateTimer(dt);
    ShowGrid(dt);
    for (const auto& card : completedCards) // a second time, so found cards move twice as fast
        card->Update(dt);
    for (const auto& card : cards) {
        // A tap waits while the game is lost, or the last pair could win it behind the continue pop-up.
        if (card->state == PlayObj::STAT_CLICKED && touch_enabled && state == STAT_ENABLED) {
            OpenCard(card);
            card->state = PlayObj::STAT_ENABLED;
        }
    }
}

/// The grid stays hidden for a frame or two, until the cards are drawn at their shuffled places.
void Template27Play::ShowGrid(double dt)
{
    if (holder->IsVisible())
        return;
    // With even steps of 0.016 the time is 0 at the first call, 0.016 at the second and 0.032 at
    // the third, which is the first to exceed a step and shows the grid.
    holder->SetVisible(show_time > dt);
    show_time = holder->IsVisible() ? 0 : show_time + dt;
}

bool Template27Play::IsPairLeft() const
{
    // The size is always even, because cards come and go in pairs, so `i + 1` is valid.
    for (size_t i = 0; i < cards.size(); i += 2)
        if (SceneNeeds::CanBeTouched(*this, *cards[i]) && SceneNeeds::CanBeTouched(*this, *cards[i + 1]))
            return true;
    // Without a touchable pair this still answers true as long as the scene can't be won, which
    // keeps the callers from ending it.
    return !SceneNeeds::CanBeWon(*this);
}

void Template27Play::OpenCard(const Ref<Template27PlayCard>& card)
{
    // A second tap on the open card would otherwise match it with itself.
    if (!card->IsClosed())
        return;
    hint->ResetTime();
    card->TurnUp();
    card1 = card;
    // Both cards of a pair get the same number: indices 4 and 5 give 2.
    in_1 = (std::ranges::find(cards, card) - cards.begin()) / 2;

    // True after the first card of a turn and false after the second. From then on `card2` is the
    // card opened first and `card1` the one opened last.
    card_clicked = !card_clicked;
    if (card_clicked) {
        card2 = card1;
        in_2 = in_1;
        return;
    }
    touch_enabled = false;
    if (in_1 == in_2) {
        card1->used = card2->used = true;
        // CompletePair erases from `cards`, and Update is still looping over them when it calls
        // this, so the work is left to a timer.
        Timers::After(0, {this, &Template27Play::CompletePair});
    } else {
        // Leaves the second card face up for half a second, so that the player can see it.
        Timers::After(WRONG_PAIR_MILLISECONDS, {this, &Template27Play::TurnBack});
    }
}

void Template27Play::CompletePair()
{
    // The timer may fire after the scene has left the stage.
    if (!IsOnStage())
        return;
    const auto pair = cards.begin() + 2 * in_1;
    // Copies, because the erasing below makes `pair` invalid.
    const Ref<Template27PlayCard> first = pair[0], second = pair[1];
    completedCards.insert(completedCards.end(), pair, pair + 2);
    // Both go together, so the remaining partners keep their even and odd places. The stored pair
    // numbers are out of date after this, and OpenCard sets them anew.
    cards.erase(pair, pair + 2);

    PlayEither(first->correct_snd, second->correct_snd);
    PostReward(Reward::OrCoinValue(*first, LastReward()), SCREEN_CENTRE);
    AnimateAll(SettingDataList::CORRECT_ANI);
    if (!IsPairLeft())
        EndGame(true);
    touch_enabled = true;
}

void Template27Play::TurnBack()
{
    if (!IsOnStage())
        return;
    card1->TurnDown();
    card2->TurnDown();
    PlayEither(cards[2 * in_2]->wrong_snd, cards[2 * in_1 + 1]->wrong_snd);
    AnimateAll(SettingDataList::WRONG_ANI);
    touch_enabled = true;
}

const Template27PlayCard* Template27Play::PartnerOf(const Template27PlayCard& card) const
{
    // Index 4 gives 5 and index 5 gives 4. A card that has been found is no longer in `cards` and
    // gives null.
    for (size_t i = 0; i < cards.size(); i++)
        if (cards[i].Get() == &card)
            return cards[i % 2 == 0 ? i + 1 : i - 1].Get();
    return nullptr;
}

/// The hand shows the partner of the card that is up, or else a card and then its partner.
void Template27Play::RefreshHintActions(const Ref<Hint>& hint)
{
    const auto open = std::ranges::find_if(cards, [](auto& card) { return card->IsOpen(); });
    if (open != cards.end())
        hint->EnforceLastObj(*open);
    // One click is enough when a card is already up; otherwise the hint shows both.
    for (int clicks = open != cards.end() ? 1 : 2; clicks > 0; clicks--)
        hint->Add2(ActionData::TYPE_CLICK, ObjectTypes::TYPE_GAMEPLAY_OBJECT, ObjectSubType::TYPE_CARD_FRONT);
}

// The end

void Template27Play::UpdateTimer(double dt)
{
    // The clock is updated before the state is asked, so it gets its time in every state.
    if (time_limit.Update(dt) && state == STAT_ENABLED)
        EndGame(false);
}

void Template27Play::EndGame(bool completed)
{
    if (!completed)
        return LoseGame(show_popup_to_continue, POP_UP_FIRST);
    TimeOut();
    timeout = END_SECONDS; // set afterwards, so that a scene without a transition waits too
}

void Template27Play::ContinueGame(bool go_on)
{
    TemplatePlay::ContinueGame(go_on);
    // Only the time starts again; pairs already found stay found.
    if (go_on)
        time_limit.Reset();
}

} // namespace Velm::Kivoro
