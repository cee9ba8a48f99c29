/*
 * Plays the branch map frame by frame: a WorldMap brings the map up, fingers tap and stroke at
 * fixed points, and the checks read where the endless row of icons comes to rest. Strokes reach
 * the row through its snapping, which chooses the icon to stop at, while the static calls of
 * PlayMapTemplate tell the map how the opening of a branch goes and hold or free the row. After a
 * stroke or an arrow, Settle has to run before a resting icon can be read, because the row glides
 * over many frames. The last part drives the foreground lanes without a map's row.
 */
#include "hub/WorldMap.h"

#include <gtest/gtest.h>

namespace Velm::Bumbleglen
{
namespace
{

using namespace Runtime;

// ICON lies on the icon at the snap point; SKY lies off the icons, so a stroke there scrolls and
// opens nothing.
constexpr Point SKY = {700, 150}, ICON = {600, 400}, NEXT = {950, 690}, BACK = {75, 690};

/// The id of the icon that stands exactly at the snap point; -1 for none.
int IconAtRest(const PlayMapTemplate& map)
{
    // The nearest slot may still be gliding, so it counts as resting only at x 582 itself; the
    // tolerance covers no more than rounding.
    const IconRow::Slot slot = map.row.GetNearBySlot();
    return slot && std::abs(slot->X() - 582) < 1e-9 ? slot->icon->id : -1;
}

// Needs a row with at least one icon, since an empty one has no front slot and would lead to a
// division by zero. Neighbours stand 475 apart, show consecutive icons and reach a whole spacing
// past both edges of the 1024 wide stage, so a slot is ready on either side when the row scrolls.
void ExpectRingIsWhole(const IconRow& row)
{
    // Sorts a copy, because the order of the row's own list need not be the one on the screen and
    // must not change by being looked at.
    auto slots = row.slot_list;
    std::sort(slots.begin(), slots.end(), [](auto& a, auto& b) { return a->X() < b->X(); });
    for (size_t i = 1; i < slots.size(); i++) {
        EXPECT_NEAR(slots[i]->X() - slots[i - 1]->X(), 475, 1e-6);
        // The last id is followed by 0: with ten icons, 9 + 1 gives 0. A lone icon follows itself,
        // since 1 % 1 is 0.
        EXPECT_EQ(slots[i]->icon->id, (slots[i - 1]->icon->id + 1) % int(row.icon_list.size()));
    }
    EXPECT_LE(slots.front()->X(), -475);
    EXPECT_GE(slots.back()->X(), 1024 + 475);
}

// The returned value shares its list with the document, so a caller that resizes it changes what
// the map is built from.
Value BunnyIcons(const Value& document)
{
    return Entry(document["templates"], "character", PlayCharacter::CHAR_BUNNY_NIB)["icons"];
}

TEST(PlayMapTemplateTest, StartsOnItsFirstIconAndArrowsStepAroundTheRing)
{
    WorldMap world;
    world.ShowBranchMap();
    const IconRow::Slot first = world.map->row.GetNearBySlot();
    EXPECT_EQ(IconAtRest(*world.map), 0);
    EXPECT_NEAR(first->Y(), 569.4, 0.05);
    EXPECT_NEAR(first->Rotation(), 2.33, 0.01);

    const Armature& figure = *world.map->selected_character->armature;
    // From icon 0 the row goes to 9, 8, 9, 0 and 1, so the seam of the ring is crossed in both
    // directions.
    for (const auto& [arrow, icon] : {std::pair{BACK, 9}, {BACK, 8}, {NEXT, 9}, {NEXT, 0}, {NEXT, 1}}) {
        world.Tap(arrow);
        // Has to be read before Settle: the figure runs while the row moves and has gone over to
        // standing once it rests.
        EXPECT_EQ(figure.Player().LastName(), arrow == NEXT ? "41_running" : "41_running_left");
        world.Settle();
        EXPECT_EQ(IconAtRest(*world.map), icon);
        EXPECT_EQ(figure.Player().LastName(),
                  arrow == NEXT ? "36_stand_point_right_straight" : "36_stand_left");
        ExpectRingIsWhole(world.map->row);
    }
}

TEST(PlayMapTemplateTest, AReleaseSettlesBySpeedDistanceAndDirection)
{
    const auto times = [](int count, double step) { return std::vector<double>(count, step); };
    // Negative steps pull the row to the left, towards the next icon. Nine steps of 11 make 99
    // pixels and fall back, ten of 10 make 100 and go on. The speed is a mean over ten steps:
    // seven of 60 and three empty ones after the lift give 42, a swipe, while two of 100 give 20,
    // which is none yet.
    const struct
    {
        const char* what;
        std::vector<double> steps;
        Snapping::State snapping;
        int icons_on;
    } cases[] = {{"a nudge falls back", times(9, -11), Snapping::SNAPPING_STATE_NEAREST_LEFT, 0},
                 {"and to the other side", times(9, 11), Snapping::SNAPPING_STATE_NEAREST_RIGHT, 0},
                 {"100 pixels go on", times(10, -10), Snapping::SNAPPING_STATE_NEXT_SLOT, 1},
                 {"and back", times(10, 10), Snapping::SNAPPING_STATE_PREVIOUS_SLOT, -1},
                 {"a speed of 20 is no swipe", {-100, -100}, Snapping::SNAPPING_STATE_NEXT_SLOT, 1},
                 {"a swipe glides", times(7, -60), Snapping::SNAPPING_STATE_SWIPE_LEFT, 3},
                 {"also to the right", times(7, 60), Snapping::SNAPPING_STATE_SWIPE_RIGHT, -3}};
    WorldMap world;
    world.ShowBranchMap();
    // The cases share one map, and each starts where the last one stopped: the row rests on 0, 0,
    // 1, 0, 1, 4 and 1.
    for (auto each : cases) {
        SCOPED_TRACE(each.what);
        const int before = IconAtRest(*world.map);
        // With the zeros in front, both long steps stay among the ten that count: five zeros, 200
        // pixels, then the three empty steps.
        if (each.steps.size() == 2) // ten steps count, three of them after the finger has gone
            each.steps.insert(each.steps.begin(), 8, 0);
        world.Stroke(SKY, each.steps);
        EXPECT_EQ(world.map->snapping.state, each.snapping);
        world.Settle();
        EXPECT_EQ(IconAtRest(*world.map), (before + each.icons_on + 10) % 10);
        ExpectRingIsWhole(world.map->row);
    }
}

TEST(PlayMapTemplateTest, OnlyASwipeToTheLeftGivesUpASlotThatItsLastStepPasses)
{
    WorldMap world;
    world.ShowBranchMap();
    // Both glides come to 10 pixels short of icon 1. The first, leftwards from icon 0, gives it up
    // and ends on 2; the second, rightwards from 2, takes it. A speed of 20.4 is barely more than
    // the 20 that is no swipe.
    for (const auto& [direction, icon] : {std::pair{-1, 2}, {1, 1}}) {
        world.map->row.Scroll(direction * (475 - 30)); // one step of gliding leaves 10 pixels
        world.map->snapping.Start(direction * 20.4, 0);
        world.Settle();
        EXPECT_EQ(IconAtRest(*world.map), icon);
    }
}

TEST(PlayMapTemplateTest, AFingerThatStraysTapsNothingEvenWhenItComesBack)
{
    WorldMap world;
    world.ShowBranchMap();
    // The finger gets 50 pixels away and ends where it began, so the farthest distance decides and
    // not the last one. The 40 pixels of the next stroke still make a tap.
    world.Stroke(ICON, {25, 25, -25, -25});
    EXPECT_EQ(world.Playings("pop1"), 0);
    world.Stroke(ICON, {20, 20});
    EXPECT_EQ(world.Playings("pop1"), 1);
    EXPECT_EQ(world.map->state, PlayMapTemplate::STAT_OPENING_BRANCH);
    EXPECT_EQ(BranchManager::GetBranch("farm")->state, BranchData::STAT_OPENING);
}

TEST(PlayMapTemplateTest, TenTapsASecondOpenAnIconButATouchThatTheSystemTakesAwayDoesNot)
{
    WorldMap world;
    world.ShowBranchMap();
    world.Press(ICON);
    world.Play(3);
    // Ends the touch without a lift on the icon, so the press must lapse and not count as a tap.
    Runtime::Input::LiftFingers();
    world.Play(10);
    EXPECT_EQ(world.map->state, PlayMapTemplate::STAT_ENABLED);

    // Three frames down and three up are a tenth of a second at 60 frames a second. The next press
    // comes so soon that it must not undo the tap before it.
    world.Press(ICON);
    world.Play(3);
    world.Lift(ICON);
    world.Play(3);
    world.Press(ICON);
    world.Play();
    EXPECT_EQ(world.map->state, PlayMapTemplate::STAT_OPENING_BRANCH);
}

TEST(PlayMapTemplateTest, EachStepOfAnOpeningHasTenSecondsInWhichTheRowHoldsStill)
{
    WorldMap world;
    world.ShowBranchMap();
    // Set by hand because no icon is tapped here; the timeout has to put it back to STAT_NONE.
    BranchManager::GetBranch("farm")->state = BranchData::STAT_OPENING;
    PlayMapTemplate::StartBranchOpening("farm");
    world.Stroke(SKY, {-200, -200});
    world.Tap(NEXT);
    // Nine seconds stay under the limit, and neither the stroke nor the arrow before them may have
    // moved the row.
    world.Play(9 * 60);
    EXPECT_EQ(IconAtRest(*world.map), 0);

    // The second call starts the ten seconds anew, so 601 frames are counted from here and not the
    // one second that was left.
    PlayMapTemplate::StartBranchOpening("farm");
    EXPECT_NEAR(world.PlayUntil([&] { return world.map->state == PlayMapTemplate::STAT_ENABLED; }), 601, 1);
    EXPECT_EQ(BranchManager::GetBranch("farm")->state, BranchData::STAT_NONE);
}

TEST(PlayMapTemplateTest, TheBadgePulsesRestsBouncesAwayAndComesBack)
{
    WorldMap world;
    world.ShowBranchMap();
    const IconRow::Slot slot = world.map->row.GetNearBySlot();
    // Holding the badge keeps it readable even while it is in no slot.
    const Ref<PlayIconButton> badge = slot->icon_download;
    ASSERT_TRUE(slot->Holds(badge.Get()));

    badge->AnimPulseIdle();
    world.Play(300);
    EXPECT_LT(world.PlayUntil([&] { return badge->ScaleX() > 1.05; }), 60);
    PlayMapTemplate::BranchOpenFailed("farm");
    world.Play(200);
    // Until frame 1000 the scale stays at exactly 1, so the pulse has ended and is not just
    // between two beats.
    EXPECT_EQ(world.PlayUntil([&] { return badge->ScaleX() != 1; }), 1000);

    PlayMapTemplate::AppDownloaded("farm");
    world.Play(300);
    EXPECT_NEAR(badge->ScaleX(), 0, 1e-6);

    // With this folder picnic counts as present: after farm's removal farm's badge is back at full
    // size, while picnic's hangs nowhere.
    Files::MakeFolder(world.folder + "/app/branches/picnic");
    PlayMapTemplate::AppRemoved("farm");
    world.Play();
    EXPECT_TRUE(slot->Holds(badge.Get()));
    EXPECT_EQ(badge->ScaleX(), 1);
    EXPECT_FALSE(world.map->row.NearestSlotOf("picnic")->icon_download->Parent());
}

TEST(PlayMapTemplateTest, TheNextBranchFollowsTheOpenOneAndTheMusicWaits)
{
    WorldMap world;
    world.ShowBranchMap();
    EXPECT_FALSE(PlayMapTemplate::GetNextIcon());
    PlayMapTemplate::BranchOpened("snowman");
    EXPECT_EQ(PlayMapTemplate::GetNextIcon()->keyword, "farm");
    EXPECT_FALSE(SoundManager::current_soundtrack->sound_channel->IsPlaying());
    // No frame is played before the check: the row goes from icon 0 to 1 at once, without gliding.
    PlayMapTemplate::MoveToNextBranch();
    EXPECT_EQ(IconAtRest(*world.map), 1);

    PlayMapTemplate::DeactivateIcons();
    PlayMapTemplate::ReturnedToMap();
    EXPECT_FALSE(PlayMapTemplate::GetNextIcon());
    EXPECT_TRUE(SoundManager::current_soundtrack->sound_channel->IsPlaying());

    // The static calls can still be made without a map and then have no next icon to give.
    world.map->Destroy();
    PlayMapTemplate::BranchOpened("farm");
    EXPECT_FALSE(PlayMapTemplate::GetNextIcon());
}

TEST(PlayMapTemplateTest, AFingerThatWasLiftedInTheGameOpensNothingOnTheReturn)
{
    WorldMap world;
    world.ShowBranchMap();
    PlayMapTemplate::StartBranchOpening("farm");
    world.Press(ICON); // an impatient second tap
    world.Play(2);
    PlayMapTemplate::BranchOpened("farm");
    // The lift falls into a time without updates, so the press from before must not turn into a
    // tap when they go on.
    world.Lift(ICON);
    for (int i = 0; i < 10; i++)
        world.Frame(); // the map is not updated meanwhile
    world.Play(2);
    EXPECT_EQ(world.map->state, PlayMapTemplate::STAT_ENABLED);
    EXPECT_EQ(world.Playings("pop1"), 0);
}

TEST(PlayMapTemplateTest, ARowThatATapStoppedDuringAnOpeningSettlesAfterwards)
{
    WorldMap world;
    world.ShowBranchMap();
    // Seven steps of 45 give a speed of 31.5, a swipe. The opening begins while the row glides,
    // and the tap halts it between two icons. Both ends of an opening, failure and return, have to
    // set it moving again.
    const auto stop_between_icons = [&] {
        world.Stroke(SKY, std::vector<double>(7, 45));
        PlayMapTemplate::StartBranchOpening("farm");
        world.Tap(SKY);
        EXPECT_EQ(IconAtRest(*world.map), -1);
    };
    stop_between_icons();
    PlayMapTemplate::BranchOpenFailed("farm");
    world.Settle();
    EXPECT_GE(IconAtRest(*world.map), 0);

    stop_between_icons();
    PlayMapTemplate::BranchOpened("farm");
    PlayMapTemplate::ReturnedToMap();
    world.Settle();
    EXPECT_GE(IconAtRest(*world.map), 0);
}

TEST(PlayMapTemplateTest, AnyNumberOfIconsMakesAnEndlessRow)
{
    for (const size_t count : {0, 1, 3, 13}) {
        SCOPED_TRACE(count);
        WorldMap world([&](Value& document) {
            Value icons = BunnyIcons(document);
            // Small counts cut the list, and 13 fills it up with the first icon. The two entries
            // added afterwards lack a keyword or name an unknown branch; they are logged and left
            // out, so the row has exactly count icons.
            icons.Items().resize(count, Value(icons[0]));
            icons.Items().push_back(Json::Read(R"({"name":"Nameless","res":"icon_farm"})"));
            icons.Items().push_back(Json::Read(R"({"res":"icon_farm","keyword":"moon"})"));
        });
        world.ShowBranchMap();
        EXPECT_EQ(world.map->row.icon_list.size(), count);
        EXPECT_EQ(world.map->btn_next_slot->IsVisible(), count > 0);
        EXPECT_TRUE(world.Logged("Branch keyword is NULL name: Nameless resource name: icon_farm"));
        EXPECT_TRUE(world.Logged("Branch with keyword: moon is missing in branch data list"));
        for (const double step : {-90, -90, 90, 90, 90}) {
            world.Stroke(SKY, std::vector<double>(7, step));
            world.Settle();
            EXPECT_EQ(IconAtRest(*world.map) >= 0, count > 0);
            if (count)
                ExpectRingIsWhole(world.map->row);
        }
    }
}

TEST(PlayMapTemplateForeground, LanesMoveByTheirShareAndNeverLeaveAGapOnTheWidestScreen)
{
    const WorldMap world;
    Data::SetSize(2400, 1080);
    const auto sky = Make<Container>(), ground = Make<Container>();
    PlayForegroundObjects foreground;
    foreground.Init(AppDataBumbleglen::GetCharacterTemplate(PlayCharacter::CHAR_BUNNY_NIB)["foreground"],
                    *sky, *ground);
    ASSERT_EQ(foreground.lanes.size(), 3u);
    // Taken as shares of the scroll of 10, the places 1 and 3 are a tenth and three tenths.
    foreground.UpdateScroll(10);
    EXPECT_EQ(foreground.lanes[0].objects[0]->X(), 1);
    EXPECT_EQ(foreground.lanes[1].objects[0]->X(), 3);
    EXPECT_NEAR(foreground.lanes[2].objects[0]->X(), 375.38, 0.01);

    for (int i = 0; i < 10; i++)
        foreground.ManageObjects();
    // The lanes go 45,000 to the left and then 90,000 to the right, far past their start on both
    // sides. At both screen edges and in the middle an object must be within half a spacing, or a
    // gap would show.
    for (int frame = 0; frame < 3000; frame++) {
        foreground.UpdateScroll(frame < 1000 ? -45 : 45);
        for (const auto& lane : foreground.lanes)
            for (const double x : {-Data::border_x, 512.0, 1024 + Data::border_x})
                ASSERT_TRUE(std::any_of(
                    lane.objects.begin(), lane.objects.end(),
                    [&](const auto& object) { return std::abs(object->X() - x) <= lane.spacing / 2 + 1e-6; }))
                    << "frame " << frame << ", x " << x << ", spacing " << lane.spacing;
    }
    // The size is static and would otherwise stay for the tests that follow.
    Data::SetSize(1024, 768);
}

} // namespace
} // namespace Velm::Bumbleglen
