/*
 * Drives a game in which a held tool picks up loads and carries them to places with the same
 * image. A test builds the scene with Play(), puts a finger on the tool with TakeTool(), then
 * steers the tool's working point with PickAt(), which both picks and drops. No press or lift is
 * needed between the two: coming near enough is what counts. LetGo() takes the position of the
 * tool, 100 above the working point.
 */
#include "templates/PlayedBranch.h"
#include "templates/Template30/Template30Play.h"

#include <cmath>

namespace Velm::Kivoro
{
namespace
{

using namespace Runtime;
using Card = Template30PlayCard;

struct Template30Test : PlayedBranch<Template30Play>
{
    static constexpr Point HOME = {150, 300}; // of the tool, whose working point is 100 below it

    static std::string Load(int image, Point at, const std::string& settings = "",
                            const std::string& more = "")
    {
        return Object("gameplay_obj", 2, image, at, settings, more);
    }
    // The scale of 2 is there to be seen on the load, which takes over the scale and rotation of
    // its place when it is delivered.
    static std::string Place(int image, Point at, const std::string& more = "")
    {
        return Object("target", 25, image, at, "", Tag("scale_x", 2) + Tag("scale_y", 2) + more);
    }
    void Play(const std::string& settings, const std::string& objects)
    {
        const std::string tool =
            Object("tool", 8, BLUE, HOME, Setting("click_ani", "jump", "keyword"), Tag("area_y", 100));
        PlayedBranch::Play(30, settings, tool + objects);
    }
    /// Moves the working point of the held tool.
    void PickAt(Point at) { Slide(at - Point{0, 100}); }
    // Must come before PickAt(), whose slides need a finger that is down.
    void TakeTool()
    {
        Hold(HOME);
        Wait(1.5); // its click animation ends
    }
    int StateOf(size_t index) const { return scene->cards[index]->localState; }
};

TEST_F(Template30Test, ABoughtToolIsOpenInItsOwnSceneOnly)
{
    // The coins are set before the scene is built. The price of 40 leaves 60, and the saved key
    // contains the number of the scene, which ties the purchase to it.
    SavedData::coins = 100;
    PlayedBranch::Play(30, "",
                       Object("tool", 8, BLUE, HOME, On("lock_with_coins") + Setting("price_coins", "40")) +
                           Load(RED, {500, 600}) + Place(RED, {700, 300}));
    Tap(HOME);
    EXPECT_EQ(SavedData::coins, 60);
    EXPECT_EQ(SavedData::GetInt("tool_locked" + std::to_string(PLAYED) + ":0"), 1);
}

TEST_F(Template30Test, PicksWithinFiftyAndDropsWithinSeventyFive)
{
    Play(On("picked_on_top"), Load(RED, {300, 600}, Setting("give_coins", "7"), Tag("rotation", 350)) +
                                  Load(GREEN, {500, 600}, On("disappear")) +
                                  Place(RED, {700, 300}, Tag("rotation", 10)) + Place(GREEN, {830, 500}));
    const auto red = scene->cards[0];
    TakeTool();
    PickAt({351, 600});
    EXPECT_EQ(StateOf(0), Card::STAT_ENABLED);
    // Each axis is measured by itself: 50 in both is a distance of 70.7 and still picks, while 51
    // in one axis alone did not.
    PickAt({350, 550});
    PickAt({830, 500}); // the place of the other one
    // Here 700 - 625 = 75 is just too far, and the 74 of the next step to 626 drops it. So 50
    // still picks, but 75 no longer drops.
    PickAt({625, 300});
    EXPECT_EQ(StateOf(0), Card::STAT_DRAG);

    PickAt({626, 300});
    // Runs at each look that Await() takes, so the whole glide is checked. From 350 to 10 degrees
    // the short way is 20 degrees through 0; remainder() turns 350 into -10, so the value stays
    // within 10, whereas the long way would pass 180.
    const auto turns_the_short_way = [&] {
        EXPECT_LE(std::abs(std::remainder(red->Rotation(), 360)), 10.01);
        return red->inPlace;
    };
    ASSERT_TRUE(Await(turns_the_short_way));
    EXPECT_EQ(red->Position(), (Point{700, 300}));
    EXPECT_NEAR(red->ScaleX(), 2, 1e-6);
    EXPECT_EQ(scene->obj_cont->IndexOf(red.Get()) + 1, scene->obj_cont->IndexOf(scene->tool.Get()));
    EXPECT_TRUE(Await([&] { return !scene->targets[0]->IsVisible(); }, 0.5));

    PickAt({500, 600});
    PickAt({790, 500});
    // The tool at 790, 400 has its working point at 790, 500, 40 from the place. The drop has
    // begun, so lifting the finger must not send the load home.
    LetGo({790, 400}); // the glide goes on
    ASSERT_TRUE(Await([&] { return scene->state == TemplatePlay::STAT_TIMEOUT; }));
    EXPECT_FALSE(scene->cards[1]->IsVisible());
    EXPECT_EQ(SavedData::coins, 14);
    EXPECT_EQ(SceneAfter(), NEXT);
}

TEST_F(Template30Test, ASecondHandOnTheToolDoesNotTakeItAway)
{
    Play("", Load(RED, {300, 600}) + Place(RED, {800, 300}));
    TakeTool();
    PickAt({300, 600});
    ASSERT_EQ(StateOf(0), Card::STAT_DRAG);
    // With the working point at 300, 600 the tool itself is at 300, 500, so finger 2 lands on it.
    // Its lift must not count as the lift of the finger that holds the tool.
    Hold({300, 500}, 2);
    LetGo({300, 500}, 2);
    EXPECT_EQ(StateOf(0), Card::STAT_DRAG);
    PickAt({800, 300});
    EXPECT_EQ(SceneAfter(), NEXT);
}

TEST_F(Template30Test, LettingGoSendsTheLoadHomeWhereItCanBeTakenAgain)
{
    Play("", Load(RED, {300, 600}) + Load(GREEN, {310, 600}) + Place(RED, {800, 300}));
    for (int round = 0; round < 2; round++) {
        TakeTool();
        // Both loads are 5 away and within reach, but one is carried at a time: the first is taken
        // and the second stays enabled.
        PickAt({305, 600});
        PickAt({500, 500});
        EXPECT_EQ(scene->cards[0]->Position(), (Point{500, 500}));
        EXPECT_EQ(StateOf(1), Card::STAT_ENABLED);
        LetGo({500, 400});
        Wait(1.2);
        EXPECT_EQ(scene->cards[0]->Position(), (Point{300, 600}));
    }
}

TEST_F(Template30Test, AFallingLoadDropsFromAnyHeightButOnlyOneForEachPlace)
{
    Play("", Load(RED, {300, 600}, On("fall")) + Load(RED, {450, 600}, On("fall")) + Place(RED, {700, 600}) +
                 Load(GREEN, {950, 650}) + Place(GREEN, {900, 300}));
    TakeTool();
    PickAt({300, 600});
    // A falling load needs to be less than 30 to the side: 670 is 30 from 700 and holds it, 671 is
    // 29 and lets it go from 350 above. Below the place, as at 740, it does not drop even in the
    // right column.
    PickAt({670, 250});
    PickAt({700, 740});
    EXPECT_EQ(StateOf(0), Card::STAT_DRAG);
    PickAt({671, 250});
    EXPECT_TRUE(Await([&] { return scene->cards[0]->inPlace; }, 0.2));
    PickAt({450, 600});
    // Right above the place, but that is taken by the first load, so the second stays on the tool.
    PickAt({700, 590});
    EXPECT_EQ(StateOf(1), Card::STAT_DRAG);
}

TEST_F(Template30Test, APlaceAtTheLoadsOwnHomeStillCounts)
{
    Play("", Load(RED, {300, 600}) + Place(RED, {300, 600}));
    TakeTool();
    // One move does both: 10.3 from the load is within reach to pick it, and the same spot is
    // within reach of the place.
    PickAt({310.3, 600});
    EXPECT_EQ(SceneAfter(), NEXT);
}

TEST_F(Template30Test, TheToolCallsForAttentionUntilItIsFirstTaken)
{
    Play("", Load(RED, {300, 600}) + Place(RED, {800, 300}));
    const auto jumps = [&] { return scene->tool->motion.IsPlaying("click_ani"); };
    // The two looks together put the first jump between 2 and 4.5 seconds after the start.
    EXPECT_FALSE(Await(jumps, 2));
    EXPECT_TRUE(Await(jumps, 2.5));
    Wait(2);
    // Taking the tool plays the same animation. The waits let it end, or it would pass for a call
    // in the last look, which at 6 seconds is longer than the first call took to come.
    TakeTool();
    LetGo(HOME);
    Wait(2);
    EXPECT_FALSE(Await(jumps, 6));
}

TEST_F(Template30Test, SurvivesRoughPlay)
{
    Play(On("randomize_pos") + On("picked_on_top"), Load(RED, {200, 400}, On("fall")) +
                                                        Load(GREEN, {300, 400}, On("disappear")) +
                                                        Place(RED, {500, 500}) + Place(GREEN, {400, 300}));
    ExpectToSurviveRandomFingers(15);
    ExpectToSurviveHostileDocuments();
}

} // namespace
} // namespace Velm::Kivoro
