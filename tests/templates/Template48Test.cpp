/*
 * Plays a food stall: clients order dishes, taps or drags stack copies of the menu's items, and
 * the stack is graded, paid and cleared for the next client. The first test feeds the grading
 * alone with dishes written as letters; the others drive a whole scene. There Play builds the
 * scene, Stack waits until the service takes orders and then taps items, and the stack is judged
 * by itself with autocomplete or when it is dragged to the client. Later steps depend on the
 * service state, so tests wait for it with Reaches before they act.
 */
#include "core/Storage/SavedData.h"
#include "templates/PlayedBranch.h"
#include "templates/Template48/Template48Play.h"

#include "runtime/display/TextField.h"
#include "runtime/picture/Drawing.h"
#include "runtime/sound/SoundWriter.h"

namespace Velm::Kivoro
{
namespace
{

using namespace Runtime;
using Grading = Template48Grading;
using Service = Template48Service;

/// A capital is a food, and a digit a decoration.
Dish DishFrom(std::string_view letters)
{
    // 'A' is 65 and becomes {2, 21}, 'C' is 67 and becomes {1, 22}, and 'D' is 68 and becomes {2,
    // 22}. Remainder and quotient together are different for each letter, but A and D share the
    // first number and C and D the second. Foods that agree in only one of the two must therefore
    // count as different.
    Dish dish;
    for (const char letter : letters)
        if (letter >= 'A')
            dish.foods.push_back({letter % 3, letter / 3});
        else
            dish.decorations.push_back(letter - '0');
    return dish;
}

TEST(Template48Grading, CountsGradesPaysAndMarks)
{
    constexpr auto PERFECT = Grading::COMPLETED_PERFECT, MEDIUM = Grading::COMPLETED_MEDIUM,
                   WRONG = Grading::COMPLETED_WRONG;
    // With order, ACBD for ABCD has wrong foods at 1 and 2 and counts 2; in any order it is
    // perfect. For BABB in any order, one B and one A are used up, so the Bs at 2 and 3 are wrong.
    // Right decorations add nothing to the count, a wrong one lowers 4 to 3, and their own order
    // is ignored, as A21 for A12 shows. Missing items lower the count but have no index to report.
    const struct
    {
        const char *order, *stack;
        bool any_order;
        int count;
        Grading::Grade grade;
        int pay; // of 10; it isn't paid for a wrong grade
        std::vector<size_t> wrong_foods = {}, wrong_decorations = {};
    } CASES[] = {
        {"ABCD", "ABCD", false, 4, PERFECT, 10},
        {"ABCD", "ACBD", false, 2, WRONG, 5, {1, 2}},
        {"ABCD", "ACBD", true, 4, PERFECT, 10},
        {"ABCD", "ABED", false, 3, MEDIUM, 7, {2}},
        {"ABCD", "ABC", false, 0, WRONG, 0},
        {"ABCD", "ABC", true, 2, WRONG, 4},
        {"ABCD", "ABCDE", true, 4, WRONG, 8, {4}},
        {"ABCD1", "ABCD1", false, 4, PERFECT, 10},
        {"ABCD1", "ABCD2", false, 3, MEDIUM, 7, {}, {0}},
        {"ABCD1", "ABCD", false, -2, WRONG, -5},
        {"ABCD1", "ABCD", true, 2, WRONG, 5},
        {"ABBD", "ABD", true, 3, MEDIUM, 6},
        {"ABBD", "ABB", true, 2, WRONG, 4},
        {"ABCD", "BABB", true, -2, WRONG, -5, {2, 3}},
        {"ABD", "ACD", false, 2, WRONG, 6, {1}},
        {"A12", "A21", false, 1, PERFECT, 10},
        {"A", "1", false, -1, WRONG, -5, {}, {0}},
    };
    for (const auto& row : CASES) {
        SCOPED_TRACE(std::string(row.stack) + " for " + row.order + (row.any_order ? " in any order" : ""));
        const Grading grading(DishFrom(row.order), DishFrom(row.stack), row.any_order);
        EXPECT_EQ(grading.GetCorrectIngredientsCount(), row.count);
        EXPECT_EQ(grading.GetGrade(), row.grade);
        // The cast drops any fraction, so the table holds whole coins. The pay can be negative
        // too, as in the rows with -5.
        EXPECT_EQ(int(grading.Pay(10)), row.pay);
        EXPECT_EQ(grading.WrongFoods(), row.wrong_foods);
        EXPECT_EQ(grading.WrongDecorations(), row.wrong_decorations);
    }
}

struct Template48Test : PlayedBranch<Template48Play>
{
    // The menu stands in one row at y 700, 100 apart, away from the stack, the client and the bin,
    // so that a tap reaches one item.
    static constexpr Point BUN = {100, 700}, PATTY = {200, 700}, LID = {300, 700}, FLAG = {400, 700},
                           CHERRY = {500, 700}, OLIVE = {600, 700};
    // START repeats the target_position that Play writes into the scene, so both must change
    // together.
    static constexpr Point START = {700, 500}, CLIENT = {200, 300}, BIN = {500, 500}, COIN = {400, 200};

    static std::string Food(int subtype, Point at, const std::string& settings = "",
                            const std::string& more = "")
    {
        return Object("gameplay_obj", subtype, RED, at, settings, more + Tag("area_scale", "0.4"));
    }
    static std::string Decoration(int subtype, Point at, int height)
    {
        return Food(subtype, at, On("decorate_item"), Tag("area_y", height));
    }
    static std::string Client(const std::string& settings = "")
    {
        return Object("gameplay_obj", 38, BLUE, CLIENT, settings, Tag("area_x", 500) + Tag("area_y", 300));
    }
    static std::string Card(const std::string& settings = "")
    {
        return Object("gameplay_obj", 36, GREEN, {1, 1}, settings, Tag("area_scale", "0.7"));
    }
    static std::string Burgers()
    {
        return Client() + Card() + Food(35, BUN) + Food(34, PATTY) + Food(33, LID);
    }
    static std::string Toppings()
    {
        return Decoration(34, OLIVE, 40) + Decoration(33, FLAG, 100) + Decoration(33, CHERRY, 100);
    }
    static std::string Life() { return Object("live", 10, RED, {400, 100}); }
    static std::string Clock() { return Object("timer", 62, 0, {600, 100}); }
    static std::string Fades() { return Setting("disappear_ani", "fade_out", "keyword"); }
    static std::string Number(const std::string& keyword, int n)
    {
        return Setting(keyword, std::to_string(n));
    }
    static std::string Orders(int clients, int least = 3, int most = 3)
    {
        // With the defaults each order has exactly three items, which is what the tests that stack
        // a bun, a patty and a lid rely on.
        return Number("clients_amount", clients) + Number("min_ingredients_amount", least) +
               Number("max_ingredients_amount", most);
    }

    void Play(const std::string& settings, const std::string& objects)
    {
        PlayedBranch::Play(48, settings, objects,
                           Tag("target_position", Tag("start_pos_x", 700) + Tag("start_pos_y", 500)));
        Frames(4);
        // Earned counts from here, so coins from an earlier play in the same test don't matter.
        coins_before = SavedData::coins;
    }
    bool Reaches(Service::OrderState state)
    {
        return Await([&] { return scene->service.order_state == state; });
    }
    void Stack(const std::vector<Point>& items)
    {
        // ASSERT leaves only this helper when it fails. The calling test goes on, with nothing
        // stacked.
        ASSERT_TRUE(Reaches(Service::STAT_NONE));
        Frames();
        for (const Point item : items) {
            Tap(item);
            // Spaces the taps out, so that each copy has time to reach the stack before the next
            // one starts.
            Wait(0.4);
        }
    }
    /// Holds the bottom food by its lower edge, which the food above doesn't cover.
    void DragStackTo(Point to) { Drag(START + Point{0, 25}, to + Point{0, 25}); }
    const Foods& Stacked() const { return scene->stack.foods; }
    int Earned() const { return SavedData::coins - coins_before; }

    int coins_before = 0;
};

TEST_F(Template48Test, JudgesCompleteStacksAndIsWonAfterTheLastClient)
{
    Play(Orders(2) + On("autocomplete") + On("show_client_count") + Number("give_coins", 30),
         Burgers() + Object("counter", 0, 0, {500, 50}));
    EXPECT_EQ(scene->order.order_card->Position(), (Point{500, 300}));
    // The bun is 60 high and each food above it adds 40: 60 + 40 + 40 = 140. Halved to fit 70, the
    // bun measures 30.
    EXPECT_NEAR(scene->order.order_foods[0]->BoundsIn(nullptr).height, 30, 0.01); // 140 high, fitted into 70
    Stack({BUN, PATTY, LID});
    EXPECT_EQ(Earned(), 30);
    // One of the two clients is left after the first is served.
    EXPECT_EQ(scene->counter->text_obj->Text(), "1");
    Stack({BUN, LID, PATTY}); // without a clock, a wrong order counts as served too
    EXPECT_EQ(Earned(), 30);
    EXPECT_EQ(SceneAfter(), NEXT);
}

TEST_F(Template48Test, OrdersFollowTheMenuAndClientsNeverRepeat)
{
    // The least amount, 6, is above the greatest, 1. The sizes seen must still cover the whole
    // range from 1 to 6.
    Play(Orders(5, 6, 1),
         Burgers() + Toppings() + Client(Setting("obj_id", "b")) + Client(Setting("obj_id", "c")));
    std::set<size_t> sizes;
    // Enough draws to see each size: if all six are equally likely, a given one is missing after
    // 60 draws with a chance of (5/6)^60, about 0.00002.
    for (int i = 0; i < 60; i++) {
        const OptionalText before = scene->service.client->object_id;
        // The old order has to go before a new client is added by hand, as no dish was served here
        // to end it.
        scene->order.DestroyOrderCard();
        scene->service.AddNewClient();
        Frames(2);
        EXPECT_NE(scene->service.client->object_id, before);
        const Dish dish = DishOf(scene->order.order_foods);
        sizes.insert(dish.Size());
        ASSERT_FALSE(dish.foods.empty());
        // A set drops duplicates, so equal sizes mean that no decoration is ordered twice.
        EXPECT_EQ(std::set(dish.decorations.begin(), dish.decorations.end()).size(), dish.decorations.size());
        // From three foods on, an order has a bottom, middles and a top: four foods must have the
        // subtypes 0, 1, 1, 2. Shorter orders are not held to this.
        for (size_t k = 0; k < dish.foods.size() && dish.foods.size() >= 3; k++)
            EXPECT_EQ(dish.foods[k].food_subtype, k == 0 ? 0 : k + 1 == dish.foods.size() ? 2 : 1);
    }
    EXPECT_EQ(sizes, (std::set<size_t>{1, 2, 3, 4, 5, 6}));
}

TEST_F(Template48Test, FoodsRestOnEachOtherAndAFullStackOnlyChangesItsBottom)
{
    Play(Orders(1), Client() + Card() + Food(35, BUN, "", Tag("area_y", 20)) +
                        Food(34, PATTY, On("enabled_x_axis"), Tag("area_x", 8) + Tag("area_y", -10)));
    Stack({BUN});
    Drag(PATTY, {300, 100}); // dropped anywhere, it glides to its place
    Wait(1);
    // Areas are 40 high, and their offsets are half of the area tags. The bun's area has its
    // centre 10 below its position and its top 20 above that centre. The patty's lower edge is -5
    // + 20 = 15 below its own position and must meet that top, so it stands at 10 - 20 - 15 = -25.
    // Across, half of 8 gives 4.
    EXPECT_EQ(Stacked().at(1)->Position(), (START + Point{4, 10 - 20 - (-5 + 20)}));
    EXPECT_TRUE(Stacked()[1]->IsSettled());

    // Two foods and nine patties would make eleven, but the stack stops at ten.
    Stack(std::vector(9, PATTY));
    // Keeps the old bun alive, so that the new one can be told from it by comparing the two. The
    // size stays at ten and the new bun takes the place at START.
    const auto bun = Stacked()[0];
    Stack({BUN});
    EXPECT_EQ(Stacked().size(), 10u);
    EXPECT_NE(Stacked()[0], bun);
    EXPECT_EQ(Stacked()[0]->Position(), START);
}

TEST_F(Template48Test, ADraggedStackGoesBackOrIsServedAndItsMoneyIsCollected)
{
    Play(Orders(1), Burgers() + Object("gameplay_obj", 39, GREEN, COIN) +
                        Object("gameplay_obj", 39, GREEN, COIN + Point{100, 0}, Fades()) +
                        Object("gameplay_obj", 39, GREEN, COIN + Point{200, 0}));
    Stack({BUN, PATTY, LID});
    // A drop 40 beside the client already misses, so the whole stack must return. Its third food
    // is then back at two steps of 40 above START.
    DragStackTo(CLIENT + Point{40, 0});
    Wait(0.6);
    EXPECT_EQ(Stacked().at(2)->Position(), (START - Point{0, 80}));

    DragStackTo(CLIENT);
    ASSERT_TRUE(Reaches(Service::STAT_COLLECT_MONEY));
    EXPECT_EQ(Earned(), 0);
    // The first two piles are tapped twice and must pay once each, even the second, which is still
    // fading. 10 / 3 is rounded up to 4, and three piles make 12.
    for (const double x : {0, 0, 100, 100, 200})
        Tap(COIN + Point{x, 0});
    EXPECT_EQ(Earned(), 12); // a third of 10, rounded up, for each
    EXPECT_EQ(SceneAfter(), NEXT);
}

TEST_F(Template48Test, TheClientAloneAnswersTheDishAndTheHandPointsAtItsMoney)
{
    const std::string answers =
        Setting("correct_ani", "jump", "keyword") + Setting("wrong_ani", "jump", "keyword");
    const std::string slowly = Markup::Items("disappear_ani", {{"keyword", "fade"}, {"speed", "0.5"}});
    // The patty has the same answering animations as the client, so the test would notice if the
    // menu item played them as well.
    Play(Orders(2) + On("autocomplete"), Client(answers) + Card() + Food(35, BUN, slowly) +
                                             Food(34, PATTY, answers) + Food(33, LID) +
                                             Object("gameplay_obj", 39, GREEN, COIN));
    const Ref<Template48PlayFood> patty = scene->menu.rows[Template48PlayFood::FOOD_SUBTYPE_MID].at(0);
    Stack({BUN, LID, LID});
    // The slow fade of the bun keeps the judged stack around while the client's answer is looked
    // at.
    EXPECT_TRUE(scene->service.client->motion.IsPlaying("wrong_ani"));
    EXPECT_FALSE(patty->motion.IsPlaying("wrong_ani"));
    Stack({BUN, PATTY, LID});
    EXPECT_TRUE(scene->service.client->motion.IsPlaying("correct_ani"));

    ASSERT_TRUE(Reaches(Service::STAT_COLLECT_MONEY));
    ASSERT_TRUE(Await([&] { return bool(scene->hint->activeAnimation); }));
    // With the dish served, the money is what the scene waits for, so the hint must have moved on
    // from the food to the pile.
    EXPECT_EQ(scene->hint->activeObj->Position(), COIN);
}

TEST_F(Template48Test, TheNextClientComesAsSoonAsTheLastOneLeaves)
{
    const std::string leaves = Markup::Items("disappear_ani", {{"keyword", "fade"}, {"speed", "0.5"}});
    Play(Orders(2) + On("autocomplete"),
         Client(leaves) + Card() + Food(35, BUN) + Food(34, PATTY) + Food(33, LID));
    // Holding the first client lets the test look at its animation after another has taken its
    // place.
    const Ref<Template48PlayClient> first = scene->service.client;
    Stack({BUN, LID, LID});
    ASSERT_TRUE(Await([&] { return scene->service.client != first; }, 20));
    // Its slow fade must still be running, which proves that the next client didn't wait for the
    // end of it.
    EXPECT_FALSE(first->animator->FieldIsCompleted("disappear_ani"));
}

TEST_F(Template48Test, NeitherMoneyNorFoodThatIgnoresTouchesIsWaitedFor)
{
    // The patty can't be tapped, so an order that asked for it could never be met. Each one-item
    // order must therefore be the bun, and the pile that ignores touches must not keep the scene
    // in the collecting state.
    Play(Orders(2, 1, 1), Client() + Card() + Food(35, BUN) + Food(34, PATTY, On("tap_through")) +
                              Object("gameplay_obj", 39, GREEN, COIN, On("tap_through")));
    for (int i = 0; i < 2; i++) {
        Stack({BUN});
        EXPECT_EQ(DishOf(scene->order.order_foods).foods, DishOf(Stacked()).foods);
        DragStackTo(CLIENT);
    }
    EXPECT_EQ(SceneAfter(), NEXT);
}

TEST_F(Template48Test, AVectorDrawingIsHitWhereItIsDrawn)
{
    const auto client = Make<PlayObj>();
    client->Add(client->image_obj = Make<Shape>());
    Drawing& drawing = client->image_obj->GetDrawing();
    drawing.BeginFill(0);
    drawing.Circle(-50, -80, 20);
    drawing.EndFill();
    HitMask mask;
    mask.Capture(*client);
    EXPECT_TRUE(mask.Covers({-50, -80}));
    // The point is 18 away from the centre both ways. That is inside the square around the circle,
    // but about 25.5 from the centre and so beyond the radius of 20.
    EXPECT_FALSE(mask.Covers({-68, -98}));
    // This would be the centre if the mask were moved so that the drawing began at its origin.
    EXPECT_FALSE(mask.Covers({20, 20}));
}

TEST_F(Template48Test, AJudgedStackOpensAroundItsWrongFood)
{
    const std::string slowly = Markup::Items("disappear_ani", {{"keyword", "fade"}, {"speed", "0.5"}});
    // The bun fades slowly, so the stack stays in place long enough to be measured after it was
    // judged.
    Play(Orders(1) + On("autocomplete"),
         Client() + Card() + Food(35, BUN, slowly) + Food(34, PATTY) + Food(33, LID));
    Stack({BUN, LID, LID});
    ASSERT_EQ(scene->service.order_state, Service::STAT_AUTOCOMPLETE);
    // The foods normally stand at 500, 460 and 420. The lid at index 1 is wrong, so the bun below
    // it moves down by 10, the lid itself up by 20 and the food above it up by 40, which leaves a
    // gap on both sides.
    for (const auto& [index, y] : {std::pair{0, 510}, {1, 460 - 20}, {2, 420 - 40}})
        EXPECT_EQ(Stacked().at(index)->Y(), y);
}

TEST_F(Template48Test, FoodIsThrownAwayOneByOneOrAllAtOnce)
{
    Play(Orders(1), Burgers() + Object("gameplay_obj", 37, GREEN, BIN, Fades()));
    Stack({BUN, PATTY, PATTY, PATTY, PATTY, LID});
    // The bin stays hidden until food is held or dragged.
    EXPECT_FALSE(scene->bin.IsShown());
    // Six foods become five with this drag, four with the tap on the clear button, and three when
    // the last one is dropped on that button.
    Drag(Stacked().back()->Position(), BIN);
    Tap(scene->bin.btn_clear);
    EXPECT_EQ(Stacked().size(), 4u);
    Drag(Stacked().back()->Position(), scene->bin.btn_clear->Position());
    EXPECT_EQ(Stacked().size(), 3u);

    // Holding the bottom food takes the whole stack along, whereas the top food was dragged alone
    // above.
    Hold(START + Point{0, 25});
    EXPECT_TRUE(scene->bin.IsShown());
    Slide(START + Point{0, 60});
    Hold(LID, 2); // a second finger reaches nothing while the first one moves the stack
    LetGo(LID, 2);
    EXPECT_EQ(Stacked().size(), 3u);
    Slide(BIN);
    LetGo(BIN);
    EXPECT_TRUE(Stacked().empty());
    // The bin has its own fade, so it needs a moment before it is gone.
    EXPECT_TRUE(Await([&] { return !scene->bin.IsShown(); }));
    EXPECT_EQ(Earned(), 0);
}

TEST_F(Template48Test, FoodInTheMenuShrinksBackWhenItsCopyIsDraggedAway)
{
    const std::string swells =
        Markup::Items("touch_start_ani", {{"keyword", "scale"}, {"scale", "0.5,0.5"}, {"speed", "6"}}) +
        Markup::Items("touch_end_ani",
                      {{"keyword", "scale"}, {"scale", "0.5,0.5"}, {"speed", "6"}, {"invert", "1"}});
    Play(Orders(1), Client() + Card() + Food(35, BUN, swells));
    ASSERT_TRUE(Reaches(Service::STAT_NONE));
    // The finger goes down on the menu item but then moves a copy. The item has shrunk or grown
    // from the touch and must still get its end animation, or it would keep the wrong scale.
    Drag(BUN, {500, 400});
    Wait(1);
    EXPECT_EQ(Stacked().size(), 1u);
    EXPECT_EQ(scene->menu.rows[Template48PlayFood::FOOD_SUBTYPE_BOT].at(0)->ScaleX(), 1);
}

TEST_F(Template48Test, AFingerThatLiesOnTheStackDoesNotStopTheOthers)
{
    Play(Orders(1), Burgers());
    Stack({BUN});
    // The resting finger must neither lock the stack nor leave it locked once it is gone: the next
    // taps still have to build a stack of three.
    Hold(START);
    Wait(1);
    Hold(BUN, 2);
    LetGo(BUN, 2);
    LetGo(START);
    Wait(1);
    Stack({PATTY, LID});
    EXPECT_EQ(Stacked().size(), 3u);
}

TEST_F(Template48Test, DecorationsReplaceTheirRowAndKeepTheirPlaces)
{
    Play(Setting("stacking", "0"), Client() + Card() + Food(35, BUN) + Toppings());
    // The flag and the cherry share a subtype, so an order takes one of them beside the olive.
    EXPECT_EQ(DishOf(scene->order.order_foods).decorations.size(), 2u);
    Stack({FLAG, CHERRY, CHERRY, OLIVE});
    const Foods& decorations = scene->stack.decorate_items;
    // The cherry replaces the flag in its place in the list, its second tap adds nothing, and the
    // olive follows. The numbers are their places among the toppings: cherry 2, olive 0.
    ASSERT_EQ(DishOf(decorations).decorations, (std::vector{2, 0}));
    // The olive lies lowest, though it was added last. Its area reaches 20 + 20 = 40 below its
    // position, so it stands 40 above START, and its upper edge is level with its position. The
    // cherry's area reaches 50 + 20 = 70 down, which puts it at 40 + 70 = 110.
    EXPECT_NEAR(decorations[0]->Y(), START.y - 110, 0.01); // at a scale of 1

    // Dragging the olive must bring the cherry along above it.
    Hold(decorations[1]->Position());
    Slide({800, 300});
    EXPECT_NEAR(decorations[1]->Y(), 300, 0.01);
    EXPECT_NEAR(decorations[0]->Y(), 300 - 66, 0.01);
    LetGo({800, 300});

    Stack({BUN});
    const auto depth = [&](const auto& item) { return scene->obj_cont->IndexOf(item.Get()); };
    // The bun comes last but belongs behind both decorations, and the olive behind the cherry that
    // stands on it.
    EXPECT_LT(depth(Stacked().at(0)), depth(decorations[1]));
    EXPECT_LT(depth(decorations[1]), depth(decorations[0]));
}

TEST_F(Template48Test, AStackOfOnlyDecorationsIsJudgedAndAFinishedOrderIsNot)
{
    Play(Orders(2, 1, 1) + On("autocomplete") + On("disable_dragging"),
         Client() + Card(Fades()) + Food(35, BUN) + Toppings() + Life() + Life());
    Tap(OLIVE);
    // The state can have passed the client's exit before it is polled, so a served client is
    // accepted as well.
    ASSERT_TRUE(Reaches(Service::STAT_CLIENT_EXIT) || scene->service.served_clients_count == 1);
    // Changing the stack now must not have the finished order judged again. That would cost the
    // second life as well.
    scene->stack.RemoveLastFood(); // the card is still fading
    Wait(2);
    EXPECT_EQ(scene->lives.lives_left, 1u);
    Stack({BUN});
    EXPECT_EQ(SceneAfter(), NEXT);
}

TEST_F(Template48Test, ATimedSceneCountsEveryPerfectOrderAndNoOther)
{
    for (const std::string& way :
         {std::string(), On("autocomplete") + Setting("sound_play_time", "at_once")}) {
        Play(Orders(1) + Number("game_time", 60) + way, Burgers() + Clock());
        // The first round makes a wrong dish with two lids, the second a right one. At the start
        // of the second round the served count must still be 0, unlike in a scene without a clock,
        // where a wrong dish counts too.
        for (const Point second : {LID, PATTY}) {
            EXPECT_EQ(scene->service.served_clients_count, 0);
            Stack({BUN, second, LID});
            if (way.empty())
                DragStackTo(CLIENT);
        }
        EXPECT_EQ(SceneAfter(), NEXT);
    }
}

TEST_F(Template48Test, LosingTheLastLifeLeadsToTheFailureScene)
{
    Play(Orders(5, 1, 1) + Setting("scene_link_on_failure", To(OTHER)),
         Client() + Card() + Food(35, BUN) + Toppings() + Life());
    // The olive alone can't match, since an order needs a food. The one life is lost and the
    // failure link is taken.
    Drag(OLIVE, CLIENT); // an order of one item is served straight from the menu
    EXPECT_EQ(scene->wrong_actions, 1);
    EXPECT_EQ(SceneAfter(), OTHER);
}

TEST_F(Template48Test, ContinuingGivesALifeOrTheTimeAndANewClient)
{
    Play(Orders(1) + On("autocomplete") + On("show_popup_to_continue") + Number("game_time", 8),
         Burgers() + Clock() + Life());
    Stack({LID, LID, LID});
    Continue();
    EXPECT_EQ(scene->lives.lives_left, 1u);
    EXPECT_TRUE(scene->lives.icons[0]->IsVisible());

    // A single lid leaves the stack unfinished, so it isn't judged and the clock is what stops the
    // game this time.
    Stack({LID});
    ASSERT_TRUE(Await([&] { return scene->state == TemplatePlay::STAT_FREEZE; }, 9));
    Continue();
    // The whole time of 8 is given back, and the lid left over from before must be gone so that
    // the new client starts with an empty stack.
    EXPECT_NEAR(scene->time_limit.game_time, 8, 1);
    EXPECT_TRUE(Stacked().empty());
    Stack({BUN, PATTY, LID});
    EXPECT_EQ(SceneAfter(), NEXT);
}

TEST_F(Template48Test, InLinkModeOnlyTheOrderedItemOpensItsScene)
{
    const std::string link = Setting("scene_link", To(OTHER));
    Play(On("use_links"), Client() + Card() + Food(35, BUN, link) + Food(35, PATTY, link));
    // Both items are of the bottom subtype and the order picks one at random, so the test reads
    // which. Id 0 is the one listed first.
    const bool wants_bun = scene->order.order_foods.at(0)->food_id == 0;
    Stack({wants_bun ? PATTY : BUN});
    // A wrong item is not kept in link mode and opens nothing, although it has the same link.
    EXPECT_TRUE(Stacked().empty());
    Tap(wants_bun ? BUN : PATTY);
    EXPECT_EQ(SceneAfter(), OTHER);
}

TEST_F(Template48Test, CopiesStartWhereTheShuffledItemStands)
{
    Play(On("randomize_food"), Burgers() + Food(34, FLAG) + Food(34, CHERRY) + Food(34, OLIVE));
    // The middle items have traded places, so a copy must start from where its item stands now and
    // not from where the document put it.
    for (const auto& item : scene->menu.rows[Template48PlayFood::FOOD_SUBTYPE_MID]) {
        scene->stack.SpawnFood(*item, 0);
        EXPECT_EQ(Stacked().back()->Position(), item->Position());
    }
}

TEST_F(Template48Test, AfterItsGreetingTheClientCallsEachItemOnceAndInTurn)
{
    AddFile("5.mp3", EncodeSound(std::vector<float>(44100, 0.1f), SoundKind::WAV));
    const std::string call = Setting("order_call_sound", "res5", "sound_res");
    // The bun and the lid have a call sound and the patty has none. With a greeting the letters
    // are therefore G, a and c. Without one, no calls are expected at all.
    for (const bool greets : {true, false}) {
        Play(Orders(1), Client(greets ? Setting("appear_sound", "res5", "sound_res") : "") + Card() +
                            Food(35, BUN, call) + Food(34, PATTY) + Food(33, LID, call));
        const Foods& ordered = scene->order.order_foods;
        std::string heard; // a letter for each change: the greeting, or an item
        for (int frame = 0; frame < 240; frame++, Frames()) {
            std::string now;
            if (greets && scene->service.client->appear_sound->state == VelmSound::STAT_PLAYING)
                now += 'G';
            for (size_t i = 0; i < ordered.size(); i++)
                if (ordered[i]->IsPlayingOrderCallSound())
                    now += char('a' + i);
            // Two sounds at once would give two letters, so this also checks that they don't
            // overlap.
            ASSERT_LE(now.size(), 1u) << now;
            // A sound that lasts many frames adds its letter once. During silence now is empty,
            // and since any string ends with an empty one, nothing is added.
            if (!heard.ends_with(now))
                heard += now;
        }
        EXPECT_EQ(heard, greets ? "Gac" : "");
    }
}

TEST_F(Template48Test, AScaledCardCountsInHalfSizes)
{
    const std::string card = Object("gameplay_obj", 36, GREEN, {1, 1}, "",
                                    Tag("area_y", 100) + Tag("area_scale", 1) + Tag("y_scale", "0.5") +
                                        Tag("scale_x", 1) + Tag("scale_y", 1));
    // The inner clip's scale makes the same square 60 or 120 wide, while the outer clip stays
    // unscaled. The number in the file name is the image that the client asks for.
    const auto vector_client = [&](const std::string& scale) {
        return ToBytes("<clips><clip name='Client'><clip scale='" + scale +
                       "'><rect width='60' height='60' fill='#f00'/></clip></clip></clips>");
    };
    AddFile("5.swf", vector_client("1"));
    AddFile("6.swf", vector_client("2"));
    // The expected height of the first food is place.y + base - 50: 450 for the plain image, 300
    // for the drawing at scale 1 and 200 at scale 2. Doubling the scale halves the base but leaves
    // the card's place and the order's height of 100 as they are.
    for (const auto& [image, place, base] :
         {std::tuple{BLUE, Point{400, 300}, 200}, {5, {200, 150}, 200}, {6, {200, 150}, 100}}) {
        SCOPED_TRACE(image);
        Play(Orders(1),
             Object("gameplay_obj", 38, image, CLIENT, "", Tag("area_x", 200) + Tag("area_y", 150)) + card +
                 Food(35, BUN) + Food(34, PATTY) + Food(33, LID));
        EXPECT_EQ(scene->order.order_card->Position(), place);
        const Rect order = scene->order.order_foods.at(0)->Parent()->BoundsIn(nullptr);
        EXPECT_NEAR(order.height, 100, 0.01);
        EXPECT_NEAR(scene->order.order_foods[0]->ToStage({}).y, place.y + base - 50, 0.01);
    }
}

TEST_F(Template48Test, ABrokenSceneLetsTheBranchGoOn)
{
    // In turn these scenes lack clients to serve, a client object, a card, and any food but
    // decorations. None can be played, so each must move on without a touch.
    for (const auto& [settings, objects] : {std::pair{Orders(0), Burgers()},
                                            {Orders(1), Card() + Food(35, BUN)},
                                            {Orders(1), Client() + Food(35, BUN)},
                                            {Orders(1), Client() + Card() + Toppings()}}) {
        Play(settings, objects);
        EXPECT_TRUE(Await([&] { return window->game->template_data->scene_id == NEXT; }));
    }
}

TEST_F(Template48Test, SurvivesRoughPlay)
{
    // One patty lies where the stack is built and has uneven scales, and there are two cards, one
    // of which fades. Random fingers thus meet overlapping and unusual objects as well.
    Play(Orders(9, 1, 3) + Number("max_dec_items_amount", 2) + On("show_popup_to_continue"),
         Burgers() + Toppings() + Life() + Object("gameplay_obj", 37, GREEN, BIN) + Card(Fades()) +
             Food(34, START, "", Tag("x_scale", "0.5") + Tag("scale_x", 4) + Tag("scale_y", 4)));
    ExpectToSurviveRandomFingers();
    ExpectToSurviveHostileDocuments();
}

} // namespace
} // namespace Velm::Kivoro
