/*
 * Plays the two kinds of lane runner, 24 with a road along x and 29 with a road along y, through
 * touches, keys and frames. Most tests open a scene with `Start` or `Rows`, which empty the road
 * and hold back the spawner, and then bring objects on by hand so that chance has no part in the
 * result. Many run the same steps for both kinds and let the scene's `Axis` turn places along and
 * across the road into x and y. Each opening replaces `scene`, so the player and the road objects
 * have to be looked up again after it.
 */
#include "templates/PlayedRunner.h"
#include "templates/Template24/Template24Play.h"
#include "templates/Template29/Template29Play.h"

#include "runtime/sound/SoundWriter.h"

#include <cmath>

namespace Velm::Kivoro
{
namespace
{

using namespace Runtime;

constexpr double ROWS[] = {256, 460.8, 665.6}, COLUMNS[] = {166.4, 499.2, 832};

struct LaneRunnerTest : PlayedRunner<LaneRunner>
{
    /// Template 24 with a road from right to left, and no object until the test brings one.
    void Rows(const std::string& settings, const std::string& objects)
    {
        Start(24, Setting("direction", "0") + settings, objects);
    }
    // Opens the scene with an empty road. `road_obj_time` runs down to the next object, so 1000
    // keeps the spawner quiet for longer than a test lasts, and 0 asks for an object at once. What
    // had already come is marked as deleted, and the last frame lets the scene drop it.
    void Start(int kind, const std::string& settings, const std::string& objects)
    {
        Play(kind, settings, objects, Tag("background", "res4"));
        scene->spawner.road_obj_time = 1000;
        for (const auto& object : scene->road_objects)
            object->state = PlayObj::STAT_DELETED;
        Frames();
    }
    // Reads the player from the current scene at each call. Don't keep the reference over a new
    // `Start` or `Play`.
    LanePlayer& Who() const { return *scene->player; }
};

TEST_F(LaneRunnerTest, TheRoadRunsTheWayThatTheKindAndTheDirectionSay)
{
    // Kind 24 takes the object's own speed off the road's, 100 - 40 = 60, while kind 29 adds it,
    // 100 + 40 = 140. The direction only turns the sign and the side of entry: 1064 is 40 beyond
    // the right edge of 1024, and 868 is 100 beyond the bottom edge of 768.
    const struct
    {
        int kind;
        std::string direction;
        Point entry; // on the road's axis only
        double flow; // of an object with a speed of 40 on a road of 100, in units a second
    } cases[] = {{24, "", {-40, 0}, 60},
                 {24, "0", {1064, 0}, -60},
                 {29, "", {0, -100}, 140},
                 {29, "1", {0, 868}, -140}};
    for (const auto& row : cases) {
        SCOPED_TRACE(std::to_string(row.kind) + " direction " + row.direction);
        // The player stands far off the screen so that it can't catch the object on its way.
        Start(row.kind, row.direction.empty() ? "" : Setting("direction", row.direction),
              Player({-500, -500}) + Good(Setting("speed", "40")));
        // Zero for one frame lets a single object come, and 1000 then holds back the next, so the
        // road must be empty again once this one has left.
        scene->spawner.road_obj_time = 0;
        Frames();
        scene->spawner.road_obj_time = 1000;
        // This reference keeps the object alive after the road has dropped it, so that its parent
        // can still be checked at the end.
        const Ref<LaneRoadObj> object = scene->road_objects.at(0);
        const Axis road = scene->rules.road;
        // The object may already have moved for a frame, which is at most 140 / 60 = 2.3 units,
        // hence the tolerance of 3.
        EXPECT_NEAR(road.Of(object->Position()), road.Of(row.entry), 3);
        EXPECT_NEAR(road.Other().Of(object->Position()), (road.is_x ? ROWS : COLUMNS)[object->line_num],
                    1e-6);
        Wait(1);
        EXPECT_NEAR(road.Of(object->Position()) - road.Of(row.entry), row.flow, 6);
        EXPECT_TRUE(Await([&] { return scene->road_objects.empty(); }, 20));
        EXPECT_FALSE(object->Parent());
    }
}

TEST_F(LaneRunnerTest, ARowDropsANewObjectOnlyIfItMovesAway)
{
    AddFile("6.png", Png(16, 16, 0xFFFFFFFF));
    // An object that is very small, or still growing in, must not be taken for one that has left
    // the screen. One with a speed of 300 on a road of 100 moves at 100 - 300 = -200, back out at
    // the side where it came in, and must be dropped.
    const struct
    {
        const char* name;
        std::string object;
        size_t left;
    } cases[] = {{"tiny", Good("", 6), 1},
                 {"growing", Good(Setting("appear_ani", "elastic_in", "keyword")), 1},
                 {"faster than the road", Good(Setting("speed", "300")), 0}};
    for (const auto& row : cases)
        for (const char* direction : {"0", "1"}) {
            // `Start` would delete the first object, which is the one under test, so the scene is
            // opened with `Play`. The interval of 100 keeps a second one from coming within the
            // second.
            Play(24, Setting("add_interval", "100") + Setting("direction", direction),
                 Player({-900, -900}) + row.object);
            Wait(1);
            EXPECT_EQ(scene->road_objects.size(), row.left) << row.name << ", direction " << direction;
        }
}

TEST_F(LaneRunnerTest, TheTimesAreReadAsEachKindReadsThem)
{
    // Kind 24 takes the value as seconds. Kind 29 takes small values as a degree of density, 5.5 -
    // value / 2: 0 gives 5.5, 7 gives 2 and 10 gives 0.5. The 12 is taken as seconds again.
    for (const auto& [kind, value, seconds] :
         {std::tuple{24, "7", 7.0}, {29, "7", 2.0}, {29, "10", 0.5}, {29, "0", 5.5}, {29, "12", 12.0}}) {
        Start(kind, Setting("add_interval", value), Player({200, 400}));
        EXPECT_EQ(scene->spawner.road_obj_interval, seconds) << kind << " " << value;
    }
    // A time that is no number must not end the scene at once.
    Start(24, Setting("game_time", "soon"), Player({200, 400}));
    EXPECT_EQ(SceneAfter(2), PLAYED);
    Play(29, Setting("game_time", ""), Player({200, 400}));
    EXPECT_EQ(SceneAfter(2), NEXT);
}

TEST_F(LaneRunnerTest, ThePlayerGoesToTheLaneUnderTheFinger)
{
    for (const int kind : {24, 29}) {
        SCOPED_TRACE(kind);
        Start(kind, Setting("direction", "0"), Player({300, 600}) + Player({340, 580}));
        const Axis road = scene->rules.road, across = road.Other();
        const double* const lanes = road.is_x ? ROWS : COLUMNS;
        // Halfway between the last two lanes: 563.2 for rows and 665.6 for columns.
        const double border = (lanes[1] + lanes[2]) / 2;
        // Takes the place across the road first and the one along it second, so the gestures below
        // serve both kinds.
        const auto at = [&](double place, double along = 500) { return road.At(along, place); };
        const auto expect_lane = [&](int lane) {
            Wait(0.5);
            EXPECT_NEAR(across.Of(Who().Position()), lanes[lane], 1e-6);
            // The second part begins 40 to the right of the first and 20 above it. It must keep
            // that offset in each lane, and only the share across the road shows here: -20 for
            // rows and 40 for columns.
            EXPECT_NEAR(across.Of(scene->player_parts[1]->Position()), lanes[lane] + (road.is_x ? -20 : 40),
                        1e-6);
        };
        // The order holds steps of one lane and of two, in both directions, and a tap on the lane
        // where the player already is.
        for (const int lane : {0, 2, 1, 1, 2, 0, 1}) {
            Tap(at(lanes[lane]));
            expect_lane(lane);
        }
        // The finger moves 200 along the road and 40 across it. It is in lane 2 all the time, yet
        // the player must stay in lane 1.
        Drag(at(lanes[2], 300), at(lanes[2] + 40, 500)); // mostly along the road
        expect_lane(1);
        Drag(at(lanes[1] - 40), at(lanes[1] + 40)); // in its own lane
        expect_lane(1);
        // This drag is only 45 long across the road and the one before it was 80, so what counts
        // is the lane under the finger and not the length of the move.
        Drag(at(border - 15), at(border + 30)); // into the next one
        expect_lane(2);

        // One touch goes from lane 2 to lane 0 and back over the border without being lifted. Lane
        // 0 is checked while the finger is still down, so the player has to follow the slide and
        // can't wait for its end.
        Hold(at(lanes[2]));
        for (double place = lanes[2]; place > lanes[0]; place -= 12)
            Slide(at(place));
        expect_lane(0);
        for (double place = lanes[0]; place < border + 10; place += 12)
            Slide(at(place));
        LetGo(at(border + 10));
        expect_lane(2);
    }
}

TEST_F(LaneRunnerTest, APlayerThatBeginsBesideTheMiddleColumnCanBeLedThere)
{
    // A player that has not moved yet counts as being in lane 1 wherever it stands. Going to the
    // middle column then leaves the lane number as it is, and the player must still move there.
    // From 420 that is a way of 79.2, which is why the limit below is 50.
    for (const double start : {170, 420, 832}) {
        Start(29, "", Player({start, 600}));
        ASSERT_TRUE(Await([&] { return scene->hint->activeAnimation != nullptr; }, 10));
        const Point hand = scene->hint->activeAnimation->Position();
        Drag(hand - Point{105, 0}, hand + Point{105, 0});
        Wait(0.5);
        EXPECT_GT(std::abs(Who().X() - start), 50) << "what the hand shows moves it";

        Start(29, "", Player({start, 600}));
        Tap(Point{COLUMNS[1], 300});
        Wait(0.5);
        EXPECT_NEAR(Who().X(), COLUMNS[1], 1e-6);
    }
}

TEST_F(LaneRunnerTest, WhoeverCanShootChangesLanesBySwipesOnly)
{
    Rows("", Player({200, 460}) + Bullet({200, 460}));
    Wait(0.4);
    // Without a bullet in the scene such a tap would lead to row 0. Here it fires, and the lane
    // stays 1.
    Tap(Point{700, ROWS[0]});
    EXPECT_EQ(scene->bullets.size(), 1u);
    EXPECT_EQ(Who().line_num, 1);
    Drag({700, ROWS[1]}, {700, ROWS[0]});
    EXPECT_EQ(Who().line_num, 0);
}

TEST_F(LaneRunnerTest, WhatTheHandShowsLeadsToAnotherLane)
{
    // All three lanes are tried because the outer ones have a neighbour on one side only, and a
    // hand that pointed off the road would change nothing.
    for (const int kind : {24, 29})
        for (const int lane : {0, 1, 2}) {
            Start(kind, Setting("direction", "0"), Player({200, 600}));
            const Axis road = scene->rules.road;
            Tap(road.At(500, scene->GetLinePos(lane)));
            ASSERT_TRUE(Await([&] { return scene->hint->activeAnimation != nullptr; }, 10));
            const Point hand = scene->hint->activeAnimation->Position(), reach = road.At(0, 105);
            Drag(hand - reach, hand + reach);
            EXPECT_NE(Who().line_num, lane) << kind;
        }
}

TEST_F(LaneRunnerTest, KeysChangeLanes)
{
    Rows("", Player({200, 100}));
    // A press is seen by both updates of its frame, so from lane 1 it asks for two steps. The lane
    // number must stop at 0 here, and at 2 for the RIGHT key below.
    PressKey(Key::W);
    EXPECT_EQ(Who().line_num, 0);
    Wait(0.5);
    PressKey(Key::DOWN); // both updates of the frame see it
    EXPECT_EQ(Who().line_num, 2);

    Start(29, "", Player({400, 600}));
    PressKey(Key::RIGHT);
    EXPECT_EQ(Who().line_num, 2);
}

TEST_F(LaneRunnerTest, FreeSteeringInColumnsBeginsOnThePlayer)
{
    Start(29, On("controls"), Player({400, 600}));
    // The first touch begins 400 away from the player and must not move it. The second one goes to
    // the same place but begins on the player, and so it steers.
    Hold({800, 600});
    Wait(0.5);
    LetGo({800, 600});
    EXPECT_EQ(Who().X(), 400);
    Hold({400, 600});
    Slide({800, 600});
    Wait(1);
    EXPECT_NEAR(Who().X(), 800, 15);
}

TEST_F(LaneRunnerTest, FreeSteeringKeepsAllPartsOnTheScreenAndGlidesOn)
{
    Rows(On("controls"), Player({200, 400}) + Player({300, 440}));
    PressKey(Key::D);
    // The 50 units are two full steps of 25, one for each update of the frame.
    EXPECT_NEAR(Who().X(), 250, 1e-6);
    Hold({1020, 760});
    Wait(1);
    // The second part stands 100 to the right of the first and 40 below it, and needs 30 more to
    // its own edge. The first part therefore has to stop 130 and 70 before the edges of the
    // screen.
    EXPECT_EQ(Who().Position(), (Point{1024 - 130, 768 - 70}));
    // The target is far to the left at the same height, so the player is still at full speed when
    // the finger lifts and glides along x only.
    Slide({0, 768 - 70});
    Lift({0, 768 - 70});
    Frames(2); // the touch is up, and still steers
    const double released = Who().transf->pos_x;
    Wait(1);
    // The eight shrinking steps add up to 4.4 full ones, so the glide is 25 * 4.4 = 110 units
    // long.
    EXPECT_NEAR(released - Who().X(), 25 * 4.4, 0.01); // 0.9 + 0.8 ... + 0.2 of a step
}

TEST_F(LaneRunnerTest, AThumbThatComesToLieOnTheGlassDoesNotSteer)
{
    Rows(On("controls"), Player({200, 400}));
    Hold({200, 400}, 1);
    Slide({400, 300}, 1);
    // The second touch lies still at the lower left while the first goes on steering. If it
    // counted, the player would be drawn away from (800, 200) during the wait.
    Hold({40, 740}, 2);
    Slide({800, 200}, 1);
    Wait(2);
    EXPECT_NEAR(Who().X(), 800, 15);
    EXPECT_NEAR(Who().Y(), 200, 15);
    LetGo({800, 200}, 1);
    Slide({300, 600}, 2); // it plays when it moves
    Wait(2);
    EXPECT_NEAR(Who().X(), 300, 15);
}

TEST_F(LaneRunnerTest, GoodObjectsPayOnce)
{
    for (const int kind : {24, 29}) {
        Start(kind, "", Player({500, 460}) + Good(Setting("coin_value", "7")));
        const int coins = SavedData::coins;
        const auto object = Crash();
        Wait(0.5);
        EXPECT_EQ(SavedData::coins, coins + 7); // once, though they still overlap
        EXPECT_EQ(object->localState, LaneRoadObj::STAT_FADE_OUT);
    }
}

TEST_F(LaneRunnerTest, ThePlayerAnswersACatchABumpAndAShot)
{
    // `IsPlaying` is asked by the name of the setting, not by that of the animation, so the two
    // answers stay apart.
    const std::string answers =
        Setting("correct_ani", "jump", "keyword") + Setting("wrong_ani", "swing_around_axis", "keyword");
    const auto plays = [&](const char* keyword) { return Who().motion.IsPlaying(keyword); };
    for (const int kind : {24, 29}) {
        Start(kind, "", Player({500, 460}, answers) + Good());
        Crash();
        EXPECT_TRUE(plays("correct_ani"));
        Start(kind, "", Player({500, 460}, answers) + Bad());
        Crash();
        EXPECT_TRUE(plays("wrong_ani"));
        EXPECT_FALSE(plays("correct_ani"));
    }
    // A player speed of 0 stops the road, so the bad object waits in the line of fire. Hitting it
    // counts as a success, unlike bumping into it.
    Rows("", Player({200, 460}, answers + Setting("speed", "0")) + Bullet({200, 460}) + Bad());
    Bring({900, 460});
    Wait(0.4);
    Tap(Point{200, 480});
    EXPECT_TRUE(Await([&] { return plays("correct_ani"); })) << "the shot hit";
}

TEST_F(LaneRunnerTest, TheLastLifeOpensThePopUpAndAContinueGivesOneBackButNoTime)
{
    for (const int kind : {24, 29}) {
        Start(kind, "", Player({500, 460}) + Hearts(2) + Bad());
        Crash();
        Wait(1);
        EXPECT_EQ(HeartsShown(), 1);
        Crash();
        EXPECT_EQ(scene->state, LaneRunner::STAT_LOCAL_TIMEOUT);
        Continue();
        Wait(1);
        EXPECT_EQ(scene->state, TemplatePlay::STAT_ENABLED);
        EXPECT_EQ(HeartsShown(), 1);

        Crash();
        // Holding on to the lost scene keeps its memory in use, so the new one can't get the same
        // address and the comparison below does prove a restart.
        const Ref<LaneRunner> lost = scene;
        Refuse();
        EXPECT_EQ(SceneAfter(), PLAYED);
        ASSERT_NE(scene, lost);
        EXPECT_EQ(scene->lives.lives_left, 2u);

        // The restarted scene didn't come from `Start`, so its spawner has to be held back again.
        scene->spawner.road_obj_time = 1000;
        Crash();
        Crash();
        scene->game_time = 0.2; // runs out while the pop-up is on its way
        Continue();
        EXPECT_EQ(SceneAfter(3), NEXT);
    }
}

TEST_F(LaneRunnerTest, ALifePickupComesOnlyForAMissingLifeAndGivesItBack)
{
    Rows(Setting("add_interval", "1"), Player({200, 460}) + Hearts(2) + Bad() + Good("", HEART));
    // Counts the life pickups among many picks. Nothing else in this scene is correct, so
    // `IsCorrect` tells them apart. The waiting time is set before each pick so that an earlier
    // pick can't change it.
    const auto pickups_among = [&](int picks, double waited) {
        int count = 0;
        for (int i = 0; i < picks; i++) {
            scene->spawner.last_live_time = waited;
            count += Road::IsCorrect(scene->spawner.Pick());
        }
        return count;
    };
    // With both lives left no pickup may come, however long the wait. With one lost it may come
    // from 7 seconds on, in about 17 of 100 picks. The tolerance of 70 in 2000 is some four
    // standard deviations, so chance will hardly fail the test.
    EXPECT_EQ(pickups_among(200, 100), 0);
    Crash();
    EXPECT_EQ(pickups_among(200, 6.9), 0);
    EXPECT_NEAR(pickups_among(2000, 7), 340, 70);

    Ref<LaneRoadObj> object;
    // A pickup comes by chance, so objects are brought on, away from the player's row, until one
    // is correct. At 17 in 100, two hundred tries are ample.
    for (int tries = 0; tries < 200 && !(object && object->correct); tries++) {
        scene->spawner.last_live_time = 7;
        object = Bring({900, 0});
    }
    object->transf->SetPos(Who().X(), Who().Y());
    Wait(1);
    EXPECT_EQ(HeartsShown(), 2);
}

TEST_F(LaneRunnerTest, ShotsWearABadObjectDownAndPayOnlyInColumns)
{
    for (const auto& [kind, target, pay] : {std::tuple{24, Point{900, 460}, 0}, {29, Point{200, 0}, 3}}) {
        Start(kind, Setting("direction", "0"),
              Player({200, 460}, Setting("speed", "0")) + Bullet({200, 460}) +
                  Bad(Setting("health", "3") + Setting("give_coins", "3")));
        const int coins = SavedData::coins;
        const auto object = Bring(target);
        Wait(0.4);
        Tap(Point{200, 480}); // fires, and doesn't change the lane
        // The first hit takes the health from 3 to 2 and tints the object. The shots from the
        // space key must then take the other two.
        ASSERT_TRUE(Await([&] { return object->health == 2; }));
        Frames(3);
        EXPECT_FALSE(object->Colour().IsPlain());
        // At x = 200 the first column would be nearer, but a player that has not changed lanes yet
        // is in lane 1.
        EXPECT_EQ(Who().line_num, 1);
        PressKey(Key::SPACE, 120);
        EXPECT_EQ(object->localState, LaneRoadObj::STAT_FADE_OUT);
        EXPECT_EQ(SavedData::coins, coins + pay);
        Wait(1.5);
        EXPECT_TRUE(scene->bullets.empty());
        EXPECT_EQ(scene->objects.size(), 2u);
    }
}

TEST_F(LaneRunnerTest, ShotsStartAtThePlayerOnAWideScreen)
{
    UseScreen(1366, 768);
    Rows("", Player({200, 460}) + Bullet({260, 460}));
    // The screen is 1366 - 1024 = 342 wider, half of it on each side, so its left edge is at -171.
    // The player keeps its distance of 200 from that edge.
    ASSERT_EQ(Who().X(), 200 - 171);
    Wait(0.4);
    PressKey(Key::SPACE, 2);
    ASSERT_EQ(scene->bullets.size(), 1u);
    // The bullet begins 60 to the right of the player, as in the scene's data, and has flown for
    // one frame at 2000 units a second.
    EXPECT_NEAR(scene->bullets[0]->X() - Who().X(), 60 + 2000.0 / 60, 0.01);
}

TEST_F(LaneRunnerTest, PauseAndBackgroundStopTheRoadAndAFingerLiftedMeanwhileSteersNoFurther)
{
    for (const int kind : {24, 29}) {
        // The low movement speed leaves the player still on its way to x = 1000 when the window
        // goes to the background.
        Start(kind, On("controls"), Player({100, 460}, Setting("movement_speed", "0.5")) + Good());
        const auto object = Bring({900, 100});
        Pause();
        const double time = scene->game_time;
        const Point place = object->Position();
        Wait(1);
        EXPECT_EQ(scene->game_time, time);
        EXPECT_EQ(object->Position(), place);
        Resume();

        Hold({100, 460});
        Slide({1000, 460});
        window->Deactivate();
        // The finger lifts while the window is inactive. If the touch were still taken as down
        // afterwards, the player would go on to 1000. Kind 24 may glide a little, and kind 29 must
        // stop at once.
        LetGo({1000, 460});
        const double x = Who().transf->pos_x;
        window->Activate();
        Wait(1);
        EXPECT_LT(Who().X() - x, kind == 29 ? 0.01 : 15);
        EXPECT_NE(object->Position(), place);
    }
}

TEST_F(LaneRunnerTest, TheRoadCoversEveryScreenAndMovesEvenly)
{
    for (const Point screen : {Point{1024, 768}, {1366, 768}, {1600, 720}, {1280, 1024}})
        for (const auto& [kind, direction] : {std::pair{24, "0"}, {24, "1"}, {29, "0"}, {29, "1"}}) {
            UseScreen(int(screen.x), int(screen.y));
            // At 3000 units a second the road moves 50 in a frame and 5000 in the hundred frames,
            // so the tiles have to wrap round.
            Start(kind, Setting("direction", direction), Player({200, 400}, Setting("speed", "3000")));
            const Axis road = scene->rules.road;
            const ScrollStrip& strip = kind == 24 ? (ScrollStrip&)*scene.As<Template24Play>()->backgrounds
                                                  : *scene.As<Template29Play>()->bg;
            for (int frame = 0; frame < 100; frame++) {
                const double before = road.Of(strip.images.at(0)->Position());
                Frames();
                const double moved = road.Of(strip.images[0]->Position()) - before;
                const double expected = scene->rules.flow * scene->player_speed / 60;
                // A tile that wraps jumps by whole tile lengths, and `remainder` takes those out
                // of the difference.
                ASSERT_NEAR(std::remainder(moved - expected, strip.img_size), 0, 1e-6);

                // The map sorts the tiles by where they begin. The sweep then starts at the
                // screen's near edge and moves on only while the next tile begins no later than
                // the last one ended. With tiles of 400 at 0 and 400 it gets to 800, but with the
                // second at 401 it stays at 400 and the check fails.
                std::map<double, double> tiles;
                for (const auto& tile : strip.images)
                    tiles[road.Of(tile->Position())] = road.SizeOf(*tile);
                double covered = -road.Border();
                for (const auto& [start, size] : tiles)
                    if (start <= covered)
                        covered = std::max(covered, start + size);
                ASSERT_GE(covered, road.Length() + road.Border()) << kind << " at " << screen.x;
            }
        }
}

TEST_F(LaneRunnerTest, WhatHasFadedDoesNotComeBackWhenTheSceneEnds)
{
    Rows("", Player({500, 460}) + Hearts(2) + Bad(Fades()));
    const auto object = Crash();
    Wait(1.5);
    scene->game_time = 0;
    // The alpha is checked at each look until the scene has completed, so even a short return of
    // the object or of the lost heart is caught.
    EXPECT_TRUE(Await([&] {
        EXPECT_LT(std::max(object->Alpha(), scene->lives.icons[1]->Alpha()), 0.01);
        return scene->state == TemplatePlay::STAT_COMPLETED;
    }));
}

TEST_F(LaneRunnerTest, ALongSoundOfACatchDoesNotHoldUpTheEnd)
{
    // Twenty seconds of sound at 44100 samples a second, as WAV data under an mp3 name. The scene
    // has to move on while it is still playing.
    AddFile("6.mp3", EncodeSound(std::vector<float>(44100 * 20, 0.1f), SoundKind::WAV));
    Rows("", Player({500, 460}) + Good(Setting("sound", "res6", "sound_res")));
    EXPECT_EQ(Crash()->sound->state, VelmSound::STAT_PLAYING);
    scene->game_time = 0;
    EXPECT_EQ(SceneAfter(), NEXT);
}

TEST_F(LaneRunnerTest, IsWonOnTimeAndItsNextButtonWorks)
{
    Rows(Setting("game_time", "1") + On("next_button"), Player({200, 460}));
    ASSERT_TRUE(Await([&] { return scene->state == TemplatePlay::STAT_WAITING_NEXT; }));
    Wait(0.5);
    Tap(scene->btn_next);
    EXPECT_EQ(SceneAfter(), NEXT);

    Play(24, "", Good());
    EXPECT_TRUE(Await([&] { return window->game->template_data->scene_id == NEXT; })); // it has no player
}

struct LaneRunnerRough : LaneRunnerTest, testing::WithParamInterface<int>
{
};

TEST_P(LaneRunnerRough, Survive)
{
    // Everything that the scene knows is in play at once: a player in two parts, lives, shots,
    // fading objects, bad ones with health and a life pickup.
    Play(GetParam(), Setting("add_interval", "0.5") + Setting("game_time", "20") + Setting("direction", "1"),
         Player({200, 460}, Setting("fire_rate", "9") + Setting("speed", "400")) + Player({240, 420}) +
             Hearts(2) + Bullet({260, 460}) + Good(Fades()) +
             Bad(Setting("health", "3") + Setting("speed", "30")) + Good("", HEART),
         Tag("background", "res4"));
    ExpectToSurviveRandomFingers(20);
    ExpectToSurviveHostileDocuments();
}
INSTANTIATE_TEST_SUITE_P(Kinds, LaneRunnerRough, testing::Values(24, 29));

} // namespace
} // namespace Velm::Kivoro
