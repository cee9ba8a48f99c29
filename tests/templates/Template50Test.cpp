/*
 * Plays a game of lanes, pickups and shots with simulated fingers, then checks positions, hearts,
 * coins and the scene that follows. Most tests go through Start, which empties the road, and then
 * put objects in place with Bring or Crash; tests about spawning call Play directly. Gestures and
 * waits alternate, and their order is part of what is checked. Coins are global state, so tests
 * compare them with a count taken beforehand.
 */
#include "templates/PlayedRunner.h"
#include "templates/Template50/Template50Play.h"

#include <cmath>

namespace Velm::Kivoro
{
namespace
{

using namespace Runtime;

struct Template50Test : PlayedRunner<Template50Play>
{
    /// No object comes until the test brings one.
    void Start(const std::string& settings, const std::string& objects)
    {
        Play(50, settings, objects);
        // The long countdown keeps new objects away while those that Play already produced are
        // marked deleted; the frames that follow let the scene drop them.
        scene->spawner.road_obj_time = 1000;
        for (const auto& object : scene->road_objects)
            object->state = PlayObj::STAT_DELETED;
        Frames();
    }
    Template50Player& Who() const { return *scene->player; }
    static std::string Still() { return Setting("speed", "0"); }
    static std::string InColumns() { return Setting("control_type", Template50Player::TYPE_LEFT_RIGHT); }
};

TEST_F(Template50Test, TapsAndSwipesLeadToTheNearestLane)
{
    Start("", Player({200, 300}) + Player({250, 280}));
    Tap(Point{700, 450}); // it counts as being in the middle lane already
    Wait(0.3);
    EXPECT_EQ(Who().Y(), 300);
    Hold({700, 700});
    // The way covered grows with the square root of time: 4 / 33.6 is 0.119, its root 0.345, so
    // about 126 of the 365.6 are done and Y is near 426.
    EXPECT_NEAR(Who().Y(), 300 + 365.6 * std::sqrt(4 / (60 * 0.56)), 0.01); // four steps
    Wait(0.25);
    EXPECT_NEAR(Who().Y(), 665.6, 1e-6);
    EXPECT_NEAR(scene->player_parts[1]->Y(), 645.6, 1e-6);
    // This goes 600 sideways and 250 up, so lane 2 is kept; the next slide goes straight up by 150
    // and does count.
    Slide({100, 450}); // mostly sideways
    EXPECT_EQ(Who().line_num, 2);
    Slide({100, 300});
    EXPECT_EQ(Who().line_num, 0);
    LetGo({100, 300});

    Start(On("disable_tap"), Player({499, 600}, InColumns()));
    Tap(Point{900, 300});
    EXPECT_EQ(Who().line_num, 1);
    // With taps off the direction decides: the finger stops at 600, right of the screen's middle,
    // yet the player moves one column to the left.
    Drag({900, 300}, {600, 300});
    Wait(0.3);
    EXPECT_NEAR(Who().X(), 166.4, 1e-6);
}

TEST_F(Template50Test, FreeSteeringKeepsTheCollidingPartsInsideTheMovementArea)
{
    // Centre and size give an area from about 300 to 700 across and 250 to 550 down. The colliding
    // parts reach 30 to each side, 10 up and 70 down, the last because the second part sits 40
    // lower with a half height of 30. The part at x 900 has collision off and must not narrow the
    // range.
    Start(On("controls") + Area("movement_area", 500, 400, 401, 300),
          Player({500, 400}, Area("collision_area", 10, 0, 40, 20)) + Player({500, 440}) +
              Player({900, 400}, Setting("collision", "0")));
    Hold({1000, 760});
    Wait(1);
    EXPECT_EQ(Who().Position(), (Point{700 - 30, 550 - 70}));
    Hold({1000, 700}, 2); // a thumb that comes to lie there
    Slide({0, 150});
    Wait(1);
    EXPECT_EQ(Who().Position(), (Point{300 + 30, 250 + 10}));
    LetGo({1000, 700}, 2);
    LetGo({0, 150});
    Wait(5);
    scene->hint->ForceTime(0);
    EXPECT_TRUE(
        Await([&] { return scene->hint->activeAnimation && scene->hint->activeObj == scene->player; }));
}

TEST_F(Template50Test, APlayerThatGrowsIntoViewStaysOnTheScreen)
{
    // Limits taken from the size during growth would let the player go too far out, so the full
    // half size of 30 has to count from the start.
    const std::string grows = Setting("appear_ani", "elastic_in", "keyword");
    for (const std::string& area : {std::string(), Area("collision_area", 0, 0, 60, 60)}) {
        Start(On("controls"), Player({500, 400}, grows + area));
        Hold({1020, 765});
        Wait(3);
        EXPECT_EQ(Who().Position(), (Point{1024 - 30, 768 - 30}));
        LetGo({1020, 765});
    }
}

TEST_F(Template50Test, AnObjectThatGrowsIntoViewCrossesTheScreen)
{
    for (const char* angle : {"0", "90", "180", "270"}) {
        // One object is enough, and the player stands far off the screen so that no hit removes
        // it. Still there after 1 second, it was not taken for gone while small; after 2.5 it has
        // really left.
        Play(50, Setting("add_interval", "100"),
             Player({-900, -900}) + Good(Setting("angle", angle) + Setting("speed", "60") +
                                         Setting("appear_ani", "elastic_in", "keyword")));
        Wait(1);
        EXPECT_EQ(scene->road_objects.size(), 1u) << angle;
        Wait(1.5);
        EXPECT_EQ(scene->road_objects.size(), 0u) << angle;
    }
}

TEST_F(Template50Test, TheHintWaitsWhileTheChildTaps)
{
    Start("", Player({200, 461}));
    // The taps alternate between y 666 and 256, so each one asks for another lane and has to put
    // the hint off again.
    for (int i = 0; i < 8; i++) {
        Tap(Point{700, i % 2 ? 256.0 : 666.0});
        EXPECT_FALSE(Await([&] { return bool(scene->hint->activeAnimation); }, 1));
    }
    EXPECT_TRUE(Await([&] { return bool(scene->hint->activeAnimation); }));
}

TEST_F(Template50Test, WhatWasCollectedFollowsItsRulesNoMore)
{
    Start("", Player({500, 461}) +
                  Good(Markup::Items("action_if_coin_val_is_higher", {{"value", "show"}, {"amount", "0"}})));
    // With 50 coins the rule holds in every frame and would bring the collected object back if it
    // were still applied.
    SavedData::coins = 50;
    const auto object = Crash();
    for (int i = 0; i < 10; i++) {
        EXPECT_FALSE(object->IsVisible());
        Frames();
    }
}

TEST_F(Template50Test, HitsGoByTheRectanglesThatExist)
{
    const std::string small = Area("collision_area", 0, 0, 10, 10);
    // The reach adds up half widths: 5 + 30 for a small area against a picture, 5 + 5 for two
    // areas, 100 + 5 + 5 for an area shifted by 100. Without areas it is 48, less than the 60 of
    // two whole pictures.
    const struct
    {
        std::string player, object;
        double reach; // the largest distance at which they touch
    } cases[] = {{"", "", 48},
                 {small, "", 35},
                 {"", small, 35},
                 {small, small, 10},
                 {small + Area("collision_area", 100, 0, 10, 10), small, 110}};
    for (const auto& row : cases) {
        SCOPED_TRACE(row.reach);
        Start("", Player({200, 400}, row.player) + Good(Still() + row.object));
        const int coins = SavedData::coins;
        // One beyond the reach the object must stay active; moved by 2 it is one inside and must
        // be collected.
        const auto object = Bring({200 + row.reach + 1, 400});
        Frames(3);
        EXPECT_EQ(object->local_state, Template50RoadObj::STAT_ACTIVE);
        object->transf->pos_x -= 2;
        Wait(2);
        EXPECT_EQ(SavedData::coins, coins + 10);
        EXPECT_TRUE(scene->road_objects.empty());
    }
}

TEST_F(Template50Test, ANewObjectTakesAnotherLaneAndOverlapsNone)
{
    Play(50, Setting("add_interval", "0.05"), Player({200, 0}) + Good(Setting("speed", "20")));
    Wait(3);
    const auto& objects = scene->road_objects;
    ASSERT_GT(objects.size(), 10u);
    for (size_t i = 1; i < objects.size(); i++) {
        EXPECT_NE(objects[i]->line_num, objects[i - 1]->line_num);
        for (size_t other = 0; other < i; other++)
            EXPECT_FALSE(objects[i]->HitsBox(*objects[other]));
    }
    // The reference keeps the object alive, so it can still be asked for its parent after the
    // scene has dropped it.
    const auto first = objects.front();
    EXPECT_TRUE(Await([&] { return !first->Parent(); }));
}

TEST_F(Template50Test, ShotsFlyInTheirDirectionAndWearDownOneBadObjectEach)
{
    UseScreen(1366, 768);
    Start("", Player({670, 700}, InColumns() + Setting("fire_direction", "270")) + Bullet({670, 650}) +
                  Bad(Still() + Setting("health", "2") + Setting("angle", "90")));
    // Both stand on one spot with health 2, so two shots must use up the first and leave the
    // second untouched.
    const auto first = Bring({499, 300}), second = Bring({499, 300});
    const int coins = SavedData::coins;
    for (int shots = 0; shots < 2; shots++) {
        Wait(0.4);
        Tap(Point{100, 400});
    }
    Wait(1);
    EXPECT_FALSE(first->Parent());
    EXPECT_EQ(second->health, 2);
    EXPECT_EQ(Who().line_num, 1);
    EXPECT_EQ(SavedData::coins, coins);
    EXPECT_TRUE(scene->bullets.empty());
}

TEST_F(Template50Test, AContinueGivesALifeAndASecondOfGrace)
{
    Start(On("show_popup_to_continue"), Player({200, 400}) + Hearts(2) + Bad(Still()));
    Crash();
    Wait(1);
    EXPECT_EQ(HeartsShown(), 1);
    Crash();
    Continue();
    // This hit falls into the grace after Continue: the object is used up, but the heart remains.
    EXPECT_NE(Crash()->local_state, Template50RoadObj::STAT_ACTIVE);
    Wait(1);
    EXPECT_EQ(HeartsShown(), 1);
    Crash();
    // Holding the lost scene keeps its address from being reused, so the comparison below proves
    // that a new one was built.
    const Ref<Template50Play> lost = scene;
    Refuse();
    EXPECT_EQ(SceneAfter(), PLAYED);
    EXPECT_NE(scene, lost);

    Start(Setting("scene_link_on_failure", To(OTHER)), Player({200, 400}) + Hearts(1) + Bad(Still()));
    Crash();
    EXPECT_EQ(SceneAfter(), OTHER);
}

TEST_F(Template50Test, IsWonOnTimeWhichStandsStillInTheBackground)
{
    Start(Setting("game_time", "2") + On("next_button"), Player({200, 400}) + Bad(Still()));
    Crash(); // without life icons it costs nothing
    // Three seconds away exceed the game time of 2; had they counted, the game would be over at
    // the check below.
    window->Deactivate();
    Wait(3);
    window->Activate();
    Wait(1);
    EXPECT_EQ(scene->state, TemplatePlay::STAT_ENABLED);
    ASSERT_TRUE(Await([&] { return scene->state == TemplatePlay::STAT_WAITING_NEXT; }));
    Tap(Point{500, 200});
    EXPECT_EQ(Who().line_num, 0); // it still steers
    Tap(scene->btn_next);
    EXPECT_EQ(SceneAfter(), NEXT);
}

TEST_F(Template50Test, SurvivesRoughPlay)
{
    Play(50,
         On("controls") + Area("movement_area", 500, 400, 800, 600) + Setting("add_interval", "0.4") +
             On("show_popup_to_continue"),
         Player({200, 400}, Area("collision_area", 0, 0, 40, 40) + Setting("fire_rate", "9") +
                                Setting("fire_direction", "10")) +
             Player({240, 400}) + Hearts(2) + Bullet({260, 400}) + Good("", HEART) +
             Good(Fades() + Setting("angle", "90")) + Bad(Setting("health", "3") + Setting("speed", "40")));
    ExpectToSurviveRandomFingers(20);
    ExpectToSurviveHostileDocuments();
}

} // namespace
} // namespace Velm::Kivoro
