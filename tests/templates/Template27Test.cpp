/*
 * Plays a game of finding pairs by tapping cards, and checks the deal, the pay, the clock and the
 * end. Play() builds the scene and copies its cards in document order, where cards 0 and 1, 2 and
 * 3 and so on are partners, wherever the shuffle puts them. Turn() taps cards by these numbers at
 * the spots that Place() finds at that moment. Two cards that do not match stay up for a while, so
 * a test has to wait before it looks for them closed.
 */
#include "templates/PlayedBranch.h"
#include "templates/Template27/Template27Play.h"

namespace Velm::Kivoro
{
namespace
{

using namespace Runtime;

struct Template27Test : PlayedBranch<Template27Play>
{
    /// All show the same face, since pairs go by their order alone.
    static std::string Cards(int count, const std::string& settings = "", const std::string& more = "")
    {
        std::string cards;
        for (int i = 0; i < count; i++)
            cards += Object("gameplay_obj", 22, RED, {0, 0}, settings, Tag("back_image", "res2") + more);
        return cards;
    }
    static std::string Timer() { return Object("timer", 62, 0, {400, 20}); }

    void Play(const std::string& settings, const std::string& objects)
    {
        PlayedBranch::Play(27, settings, objects);
        // Turn() and the expectations index into this copy, so it has to be taken anew for each
        // scene. It also keeps the cards within reach after their scene is left.
        cards = scene->cards;
    }
    Point Place(int card) const { return cards[card]->ToStage({}); }
    void Turn(std::initializer_list<int> numbers)
    {
        for (const int card : numbers)
            Tap(Place(card));
    }

    std::vector<Ref<Template27PlayCard>> cards; // as they were dealt
};

TEST_F(Template27Test, DealsEachLayoutAsAShuffledGridInTheMiddleOfTheScreen)
{
    const struct
    {
        std::string layout;
        int offered;
        size_t columns, rows;
    } cases[] = {{"2x2", 4, 2, 2},
                 {"3x2", 6, 3, 2},
                 {"4x3", 14, 4, 3},
                 {"2x3", 6, 3, 2},
                 {"", 20, 4, 3}}; // unknown: the nearest that holds them
    // A layout takes no more cards than it has places: 4x3 deals 12 of the 14 offered, and 2x3
    // comes out as three columns by two rows.
    for (const auto& c : cases) {
        Play(Setting("layout", c.layout), Cards(c.offered));
        ASSERT_EQ(cards.size(), c.columns * c.rows);
        std::set<std::pair<double, double>> places;
        std::set<double> xs, ys;
        for (size_t i = 0; i < cards.size(); i++) {
            places.emplace(Place(i).y, Place(i).x);
            xs.insert(Place(i).x);
            ys.insert(Place(i).y);
        }
        EXPECT_EQ(places.size(), cards.size());
        EXPECT_EQ(xs.size(), c.columns);
        EXPECT_NEAR((*xs.begin() + *xs.rbegin()) / 2, 512, 0.01);
        EXPECT_NEAR((*ys.begin() + *ys.rbegin()) / 2, 384, 0.01);
        // The grid keeps its height whatever the number of rows: a card is about 251 high in two
        // rows and 168 in three.
        EXPECT_NEAR(cards[0]->BoundsIn(nullptr).height * c.rows, 503, 2);
        EXPECT_TRUE(cards[0]->Parent()->IsVisible());
    }
    // This looks at the 12 cards of the last case. Dealt in reading order they would be sorted by
    // row, then column; a shuffle with equal chances does that once in 12!, or 479001600, deals.
    EXPECT_FALSE(std::ranges::is_sorted(cards, {}, [](auto& c) { return std::pair(c->Y(), c->X()); }));
}

TEST_F(Template27Test, PairsStayUpAndPayAndTheLastOneWins)
{
    Play(Setting("layout", "3x2"),
         Cards(2, Setting("give_coins", "7")) + Cards(2) + Cards(2, Setting("coin_value", "100")));
    Turn({1, 1, 0});
    EXPECT_EQ(SavedData::coins, 7) << "a second tap on the same card is no second card";
    // Card 0 is matched already, so its tap starts no turn. If it did, 0 and 2 would be up as a
    // wrong pair and 3 would be refused.
    Turn({0, 2, 3});
    EXPECT_EQ(SavedData::coins, 14) << "a pair that names no amount gives the last one";
    Turn({5, 4});
    EXPECT_EQ(SavedData::coins, 114);
    Wait(0.8);
    EXPECT_EQ(scene->state, TemplatePlay::STAT_TIMEOUT);
    EXPECT_TRUE(std::ranges::all_of(cards, [](auto& card) { return card->IsOpen(); }));
    EXPECT_EQ(SceneAfter(), NEXT);
}

TEST_F(Template27Test, TwoOtherCardsTurnBackAndNoThirdCanBeTurnedMeanwhile)
{
    Play("", Cards(4, "", Tag("scale_x", "0.6") + Tag("scale_y", "0.6")));
    // Finger 2 goes down on card 3 before the turn and comes up while 0 and 2 are showing. Card 3
    // stays closed for the moment but opens later, whereas the tap on 1, which begins too late, is
    // lost.
    Hold(Place(3), 2);
    Turn({0, 2, 1});
    LetGo(Place(3), 2);
    Wait(0.1);
    EXPECT_TRUE(cards[0]->IsOpen() && cards[2]->IsOpen() && cards[1]->IsClosed() && cards[3]->IsClosed());
    EXPECT_EQ(cards[0]->ScaleX(), 0.6);
    Wait(1.2);
    EXPECT_TRUE(cards[0]->IsClosed() && cards[2]->IsClosed() && cards[1]->IsClosed());
    // An open card has the 0.6 of its document and a closed one 0.5, so the scale changes with the
    // side that shows.
    EXPECT_EQ(cards[0]->ScaleX(), 0.5);
    EXPECT_TRUE(cards[3]->IsOpen()) << "its tap began before the turn was judged";
    EXPECT_EQ(SavedData::coins, 0);
}

TEST_F(Template27Test, TheHintShowsThePartnerOfTheCardThatIsUp)
{
    Play(Setting("layout", "4x3"), Cards(12));
    // The matched pair 0 and 1 must not draw the hint; card 7 is up alone, and its partner is 6.
    Turn({0, 1, 7});
    ASSERT_TRUE(Await([&] { return bool(scene->hint->activeAnimation); }));
    EXPECT_EQ(scene->hint->activeObj, cards[6]);
}

TEST_F(Template27Test, OnlyAClockEndsTheGameAndOnlyBeforeItIsWon)
{
    const std::string limit = Setting("game_time", "1.5") + Setting("scene_link_on_failure", To(OTHER));
    Play(limit, Cards(4) + Timer());
    EXPECT_EQ(SceneAfter(), OTHER);
    Play(limit, Cards(4) + Object("progress_bar", 41, 0, {400, 20}));
    EXPECT_EQ(SceneAfter(3), PLAYED);
    Play(limit, Cards(4) + Timer());
    Turn({0, 1, 2, 3});
    EXPECT_EQ(SceneAfter(), NEXT);
}

TEST_F(Template27Test, GoesOnAfterAContinueThatInterruptedATurn)
{
    Play(Setting("game_time", "2") + On("show_popup_to_continue"), Cards(4) + Timer());
    // GameTime() counts down. With less than 0.4 of the 2 seconds left, the time runs out while
    // the wrong pair is still up.
    Await([&] { return *scene->GameTime() < 0.4; });
    Turn({0, 2});
    Continue();
    EXPECT_GT(*scene->GameTime(), 1.5);
    // Taps are refused while two cards are up, so the winning turns have to wait for this.
    Await([&] { return cards[0]->IsClosed(); });
    Turn({0, 1, 2, 3});
    EXPECT_EQ(SceneAfter(), NEXT);
}

TEST_F(Template27Test, ASceneThatWasLeftJudgesNothing)
{
    Play("", Cards(4));
    Turn({0, 2});
    Leave();
    for (int i = 0; i < 60; i++)
        Frame();
    EXPECT_TRUE(cards[0]->IsOpen() && cards[2]->IsOpen());
}

TEST_F(Template27Test, DealsTheWholePairsThatThereAre)
{
    // Three cards hold one whole pair, so the third is not dealt. A single card holds none, and
    // that scene goes on without a tap.
    Play(Setting("layout", "3x2"), Cards(3));
    ASSERT_EQ(cards.size(), 2u);
    Turn({0, 1});
    EXPECT_EQ(SceneAfter(), NEXT);

    Play("", Cards(1));
    EXPECT_EQ(SceneAfter(), NEXT);
}

TEST_F(Template27Test, SurvivesRoughPlay)
{
    Play(Setting("layout", "3x2") + Setting("game_time", "8") + On("show_popup_to_continue"),
         Cards(6, Setting("give_coins", "5")) + Timer());
    ExpectToSurviveRandomFingers();
    ExpectToSurviveHostileDocuments();
}

} // namespace
} // namespace Velm::Kivoro
