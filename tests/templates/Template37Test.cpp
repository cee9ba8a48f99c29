/*
 * Lets objects cross the screen and catches them by touch or with a tool. Right ones pay, wrong
 * ones cost a life, and losing the last life starts the scene again. When the game time is up, the
 * scene still waits for objects that are under way, and these can be caught as before. Since
 * objects are built at intervals, tests get hold of them through Next(), which waits for one near
 * the middle, or Newest(), which waits for one to be built.
 */
#include "core/Storage/Data.h"
#include "templates/PlayedBranch.h"
#include "templates/Template37/Template37Play.h"

namespace Velm::Kivoro
{
namespace
{

using namespace Runtime;

struct Template37Test : PlayedBranch<Template37Play>
{
    // The type and the correct tag have to agree, so both come from the same flag. A speed of 40
    // is 400 units a second, and an angle of 180 moves to the left.
    static std::string Passing(int image, bool right, Point at, int speed = 40, int angle = 180)
    {
        return Object("gameplay_obj", right ? 3 : 4, image, at,
                      Setting("speed", std::to_string(speed)) + Setting("angle", std::to_string(angle)),
                      Tag("correct", int(right)));
    }
    static std::string TwoLives()
    {
        return Object("live", 10, BLUE, {400, 200}) + Object("live", 10, BLUE, {480, 200});
    }
    static std::string Times(int game, const std::string& interval)
    {
        return Setting("game_time", std::to_string(game)) + Setting("add_interval", interval);
    }
    void Play(const std::string& settings, const std::string& objects, const std::string& more = "")
    {
        PlayedBranch::Play(37, settings, objects, more);
    }
    /// Waits for an object with this image in the middle of the screen.
    Ref<Template37RoadObj> Next(int image, double seconds = 10)
    {
        Ref<Template37RoadObj> found;
        // Runs again and again until it finds a match with x between 312 and 712, where a tap is
        // sure to be on the screen. There is no break, so with several matches the last in the
        // list is taken.
        const auto look = [&] {
            for (const auto& object : scene->road_objects)
                if (!object->is_caught && object->res_id == image && std::abs(object->X() - 512) < 200)
                    found = object;
            return bool(found);
        };
        EXPECT_TRUE(Await(look, seconds));
        return found;
    }
    /// Waits for the next object that is built.
    Ref<Template37RoadObj> Newest()
    {
        // New objects join at the back of the list. An empty list gives null, so the very first
        // object counts as new too.
        const auto last = [&] { return scene->road_objects.empty() ? nullptr : scene->road_objects.back(); };
        const Ref<Template37RoadObj> before = last();
        EXPECT_TRUE(Await([&] { return last() && last() != before; }));
        return last();
    }
};

TEST_F(Template37Test, ATouchCatchesAndTheSceneWaitsForTheLastObject)
{
    LockALink();
    Play(Times(3, "1"), Passing(GREEN, true, {0, 400}));
    const auto caught = Next(GREEN);
    // The catch is checked before the finger lifts: the press alone must pay and hide the object.
    Hold(caught->Position());
    EXPECT_EQ(SavedData::coins, 10);
    EXPECT_FALSE(caught->IsVisible());
    LetGo(caught->Position());

    // The 3 seconds are over, but the scene stays for the objects on their way, and catching one
    // of them still pays 10.
    ASSERT_TRUE(Await([&] { return scene->state == Template37Play::STAT_LOCAL_TIMEOUT; }));
    Tap(Next(GREEN)->Position());
    EXPECT_EQ(SavedData::coins, 20);
    EXPECT_EQ(SceneAfter(), NEXT);
    EXPECT_TRUE(OpensTheLink());
}

TEST_F(Template37Test, AGameThatIsLostAfterItsTimeIsUpOpensNoLock)
{
    LockALink();
    // With a single life, one wrong catch loses the game, even though the time has already run
    // out.
    Play(Times(3, "1"), Passing(RED, false, {0, 400}) + Object("live", 10, BLUE, {400, 200}));
    ASSERT_TRUE(Await([&] { return scene->state == Template37Play::STAT_LOCAL_TIMEOUT; }));
    Tap(Next(RED)->Position());
    EXPECT_EQ(SceneAfter(), PLAYED);
    EXPECT_FALSE(OpensTheLink());
}

TEST_F(Template37Test, AWrongCatchAfterTheGameIsWonCostsNothing)
{
    const std::string farewell = Markup::Items("disappear_ani", {{"keyword", "fade"}, {"speed", "1"}});
    // Speed 0 keeps the wrong object still, and an angle of 45 lets it begin at its own place, so
    // the tap at 500, 400 hits it. The image that fades away holds the scene in its closing state
    // long enough for that tap.
    Play(Times(1, "9"), Passing(RED, false, {500, 400}, 0, 45) + Object("live", 10, BLUE, {400, 200}) +
                            Object("image", 0, GREEN, {700, 200}, farewell));
    ASSERT_TRUE(Await([&] { return scene->state == TemplatePlay::STAT_DISAPPEARING; }));
    Tap(Point{500, 400});
    EXPECT_EQ(SceneAfter(), NEXT);
}

TEST_F(Template37Test, AFlatHandIsPaidForAllThatItCatches)
{
    // At 0.2 seconds and 400 units a second the objects are 80 apart, so several are on the screen
    // to be pressed at once.
    Play(Times(9, "0.2"), Passing(GREEN, true, {0, 400}));
    Next(GREEN);
    int fingers = 0;
    for (const auto& object : scene->road_objects)
        if (object->X() > 60 && object->X() < 960)
            Press(object->Position(), ++fingers);
    ASSERT_GE(fingers, 2);
    Frames(2);
    EXPECT_EQ(SavedData::coins, fingers * 10);
}

TEST_F(Template37Test, ObjectsEnterJustBeyondTheBorder)
{
    // An object starts 30 beyond the side it comes from and keeps the other coordinate of its
    // document: angle 0 enters from the left, 180 from the right, 90 from the top and 270 from the
    // bottom. Any slanted angle, like 45 here, leaves it at its own place.
    const std::pair<int, Point> cases[] = {{0, {Data::min_x_border - 30.0, 400}},
                                           {180, {Data::max_x_border + 30.0, 400}},
                                           {90, {300, Data::min_y_border - 30.0}},
                                           {270, {300, Data::max_y_border + 30.0}},
                                           {45, {300, 400}}};
    for (const auto& [angle, start] : cases) {
        Play(Times(60, "1"), Passing(GREEN, true, {300, 400}, 40, angle));
        const auto object = Newest();
        EXPECT_EQ(object->Position(), start) << angle;
        Wait(1);
        EXPECT_NEAR((object->Position() - start).Length(), 400, 1) << angle;
        // Once across, an object is taken off the display and so has no parent.
        EXPECT_TRUE(Await([&] { return !object->Parent(); })) << angle;
    }
}

TEST_F(Template37Test, RandomModesChooseALaneOrAnotherObjectsPath)
{
    // The x of 9000 and -9000 must not matter, since objects that move sideways get their x from
    // the border.
    const std::string objects = Passing(GREEN, true, {9000, 300}) + Passing(RED, false, {-9000, 500}, 20, 0);
    std::set<double> lanes;
    Play(Times(60, "0.1") + On("random_pos"), objects);
    for (int i = 0; i < 20; i++)
        lanes.insert(Newest()->Y());
    EXPECT_EQ(lanes.size(), 20u);
    EXPECT_GE(*lanes.begin(), Data::min_y_border + 30);
    EXPECT_LE(*lanes.rbegin(), Data::max_y_border - 30);

    // Height and velocity are swapped together as one path, while the image is chosen apart from
    // it. Two images and two paths make the four kinds below; a mix such as 300 with 200 must not
    // appear.
    std::set<std::tuple<int, double, double>> kinds;
    Play(Times(60, "0.1") + Setting("randomise", Template37Play::RANDOMISE_SWAP_POSITIONS), objects);
    // If the four kinds are equally likely, 80 objects miss one of them about once in 2.5 thousand
    // million runs.
    for (int i = 0; i < 80; i++) {
        const auto object = Newest();
        kinds.insert({object->res_id, object->Y(), object->vec.x});
    }
    EXPECT_EQ(kinds,
              (decltype(kinds){{RED, 300, -400}, {RED, 500, 200}, {GREEN, 300, -400}, {GREEN, 500, 200}}));
}

TEST_F(Template37Test, AnExtraLifeComesOnlyWhenOneIsMissingAndTheLastLossRestarts)
{
    Play(Times(100, "0.2") + On("show_popup_to_continue"),
         Passing(RED, false, {0, 400}) + Passing(BLUE, true, {0, 600}) + TwoLives());
    // With both lives in hand the blue object, which has the image of a life, must not be built at
    // all.
    for (int i = 0; i < 30; i++)
        ASSERT_EQ(Newest()->res_id, RED);
    // The last icon goes first. Each loss fades it out and the extra life brings it back, so the
    // two losses after that are what it takes to end the game.
    const auto icon = scene->lives.icons[1];
    Tap(Next(RED)->Position());
    EXPECT_TRUE(Await([&] { return icon->Alpha() == 0; }, 1));

    Tap(Next(BLUE, 40)->Position());
    EXPECT_TRUE(Await([&] { return icon->Alpha() == 1; }, 1));
    Tap(Next(RED)->Position());
    EXPECT_TRUE(Await([&] { return icon->Alpha() == 0; }, 1));

    const auto lost = scene;
    Tap(Next(RED)->Position());
    EXPECT_EQ(SceneAfter(), PLAYED);
    EXPECT_NE(scene, lost);
}

TEST_F(Template37Test, OnlyAHeldToolCatches)
{
    // The working area lies 100 above the tool, at 200, 400, right on the lane of the objects.
    // They pass through it while the tool rests, and that must not count.
    Play(Times(60, "1"),
         Passing(GREEN, true, {0, 400}) + Object("tool", 8, BLUE, {200, 500}, "", Tag("area_y", -100)));
    Tap(Next(GREEN)->Position());
    Wait(3); // objects pass over the resting tool
    EXPECT_EQ(SavedData::coins, 0);
    Hold({200, 500});
    EXPECT_TRUE(Await([&] { return SavedData::coins == 10; }, 2));
}

TEST_F(Template37Test, TheHandGoesToWhatPassesByButNotOffTheScreen)
{
    const std::string in_the_middle = Setting("randomise", Template37Play::RANDOMISE_SWAP_POSITIONS);
    // Four runs: a lane that crosses the screen and an object that moves slowly, each without a
    // tool and with one.
    for (const auto& [begins, passing] : {std::pair(std::string(), Passing(GREEN, true, {0, 400}, 20)),
                                          {in_the_middle, Passing(GREEN, true, {500, 400}, 13, 0)}})
        for (const std::string& tool : {std::string(), Object("tool", 8, BLUE, {500, 600})}) {
            Play(Times(30, "0.7") + begins, passing + tool);
            int frames_there = 0;
            for (int frame = 0; frame < 20 * 60; frame++) {
                Frames();
                if (!scene->hint->activeAnimation)
                    continue;
                const Point hand = scene->hint->activeAnimation->Position();
                ASSERT_TRUE(Rect(0, 0, 1024, 768).Contains(hand)) << passing << tool;
                // Adds 1 for each frame in which the hand is exactly on the lane. The tool rests
                // at 600, so with a tool the hand has to have come away from it. Of the 1200
                // frames more than 100 must be such.
                frames_there += hand.y == 400;
            }
            EXPECT_GT(frames_there, 100) << passing << tool;
        }
}

TEST_F(Template37Test, TheHandAlsoLeadsAToolToWhatIsFast)
{
    Play(Times(30, "0.7"), Passing(GREEN, true, {0, 400}, 40) + Object("tool", 8, BLUE, {500, 600}));
    const auto is_there = [&] {
        return scene->hint->activeAnimation && scene->hint->activeAnimation->Position().y == 400;
    };
    // The hand must reach the lane and leave it again three times, so a hand that stays put, on
    // the lane or at the tool, fails.
    for (int times = 0; times < 3; times++) {
        EXPECT_TRUE(Await(is_there, 8));
        EXPECT_TRUE(Await([&] { return !is_there(); }, 8));
    }
}

TEST_F(Template37Test, WhatWasCaughtIsNotShownAgainByItsRules)
{
    // With 50 coins the rule to show the object above 5 holds from the start and goes on holding
    // after the catch. It must not bring the caught object back or keep the scene from ending.
    SavedData::coins = 50;
    Play(Times(2, "1"), Object("gameplay_obj", 3, GREEN, {0, 400},
                               Setting("speed", "40") + Markup::Items("action_if_coin_val_is_higher",
                                                                      {{"value", "show"}, {"amount", "5"}}),
                               Tag("correct", 1)));
    Tap(Next(GREEN)->Position());
    EXPECT_EQ(SavedData::coins, 60);
    EXPECT_EQ(SceneAfter(10), NEXT);
}

TEST_F(Template37Test, EndsWithoutObjectsAndWithAFloodThatNeverMoves)
{
    // An interval of 0 builds objects without pause, and at speed 0 none ever leaves. The cap has
    // to stop the list from growing, and the scene has to end although objects are still there.
    for (const std::string& objects : {std::string(), Passing(GREEN, true, {0, 400}, 0)}) {
        Play(Times(3, "0"), objects);
        Wait(2);
        EXPECT_LE(scene->road_objects.size(), Template37Play::MAX_ROAD_OBJECTS);
        EXPECT_EQ(SceneAfter(), NEXT);
    }
}

TEST_F(Template37Test, SurvivesRoughPlay)
{
    Play(Times(8, "0.5") + Setting("background_speed", "100") + On("random_pos"),
         Passing(GREEN, true, {0, 400}) + Passing(RED, false, {0, 500}) + TwoLives(),
         Tag("background", "res4"));
    const auto tile = scene->bg_cont->Children().front();
    const double x = tile->X();
    // Six frames are a tenth of a second, in which a background speed of 100 moves the tile 10 to
    // the left.
    Frames(6);
    EXPECT_NEAR(tile->X(), x - 10, 1);
    ExpectToSurviveRandomFingers(15);
    ExpectToSurviveHostileDocuments();
}

} // namespace
} // namespace Velm::Kivoro
