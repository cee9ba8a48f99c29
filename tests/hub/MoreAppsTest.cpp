/*
 * Follows a child's way through the hub's window: friends rise on the main map, one is picked and
 * floats down through the loader, and its branch map opens, from which a face in the bar leads on
 * to another friend's world. The window owns one stage of this way after the other, so the checks
 * wait on its state and on which of its maps exist. StartMainMap has to come before a pick,
 * because taps on friends count for nothing until then. Frame counts pin down how long the
 * transitions take.
 */
#include "hub/ChildLock/ChildLock.h"
#include "hub/MapMainTemplate/PlayMainMapTemplate.h"
#include "hub/MapSlideLoaderTemplate/PlayMapSlideLoader.h"
#include "hub/WorldMap.h"

#include <gtest/gtest.h>

namespace Velm::Bumbleglen
{
namespace
{

using namespace Runtime;
using Window = WorldMap::Window;

// Gives stage coordinates, which stay comparable when the character changes its parent on the way
// from map to map.
Point PlaceOnScreen(const Ref<PlayCharacter>& character)
{
    return character->ToStage({});
}

/// Up to the moment at which the bunny's balloons pop.
Ref<PlayCharacter> PickBunny(WorldMap& world)
{
    world.ShowWindow();
    world.window->StartMainMap();
    // Gives the friends time to rise, so that the tap meets the bunny in its place.
    world.Play(200);
    const Ref<PlayCharacter> bunny = world.window->map_main->characters.at(1);
    world.Tap(PlaceOnScreen(bunny));
    return bunny;
}

// A map that does not exist yet counts as not enabled, so this can be asked in every frame of a
// wait.
bool IsEnabled(const Ref<PlayMapTemplate>& map)
{
    return map && map->state == PlayMapTemplate::STAT_ENABLED;
}

TEST(MoreAppsMainMap, FriendsRiseAndCanBePickedOnlyAfterTheStartAndOnlyOnce)
{
    WorldMap world;
    world.ShowWindow();
    const auto main = world.window->map_main;
    const auto first = main->characters.at(0);
    // Friends start away from their place by offset_y and stand on it exactly once they have
    // risen.
    EXPECT_NEAR(first->Y(), first->start_pos_y + first->offset_y, 1e-6);
    world.Play(240);
    EXPECT_EQ(first->Y(), first->start_pos_y);
    world.Tap(first->Position());
    EXPECT_FALSE(main->selected_character);

    world.window->StartMainMap();
    world.Play(10);
    EXPECT_EQ(world.Playings("vo-girl-choose-your-character"), 0);
    world.Play(10);
    EXPECT_EQ(world.Playings("vo-girl-choose-your-character"), 1);

    // The lock's state is static, so it is set without showing the gate and has to be put back
    // right after the tap.
    Quibbo::ChildLock::state = Quibbo::ChildLock::STAT_ENABLED;
    world.Tap(first->Position());
    Quibbo::ChildLock::state = Quibbo::ChildLock::STAT_DISABLED;
    EXPECT_FALSE(main->selected_character);

    // The first pick stands: the tap on a second friend changes nothing and starts no second wind.
    world.Tap(first->Position());
    world.Tap(main->characters.at(4)->Position());
    EXPECT_TRUE(main->selected_character == first);
    EXPECT_EQ(world.Playings("wind-light-blowing"), 1);
}

TEST(MoreAppsMainMap, ACloudBeginsPartWayAndComesBackFromTheRight)
{
    const WorldMap world;
    const auto cloud = Make<PlayMainMapCloud>(
        Json::Read(R"({"res":"cloud","speed":"1","scale":0.5,"progress":0.5,"start_y":100})"));
    const double start = 1024 + cloud->Width();
    // A progress of 0.5 is half the way from the right start to -250. With a width of 200, for
    // example, the start is 1224 and the cloud begins at 487.
    EXPECT_NEAR(cloud->X(), (start - 250) / 2, 1e-6);
    // A long step stops at -250; the jump back to the right comes with the next update, even one
    // of no time.
    cloud->Update(5);
    EXPECT_NEAR(cloud->X(), -250, 1e-6);
    cloud->Update(0);
    EXPECT_NEAR(cloud->X(), start, 1e-6);
}

TEST(MoreAppsTest, ThePickedFriendFloatsDownWithoutAJumpAndLands)
{
    WorldMap world;
    const Ref<PlayCharacter> bunny = PickBunny(world);
    const Window& window = *world.window;
    const Ref<PlayCharacter> puppy = window.map_main->characters.at(0);
    world.PlayUntil([&] { return bool(window.map_loader); });
    EXPECT_NEAR(PlaceOnScreen(puppy).y, 540, 21); // it bobs on where it was

    Point last = PlaceOnScreen(bunny);
    const int frames = world.PlayUntil([&] {
        // The order in which the operands are evaluated doesn't matter, as both read the same
        // place. The limit of 7 pixels a frame also covers the frames in which the bunny changes
        // from one map to the next.
        EXPECT_LT((PlaceOnScreen(bunny) - std::exchange(last, PlaceOnScreen(bunny))).Length(), 7);
        return !window.map_loader;
    });
    EXPECT_EQ(frames, 128 + 1 + 128 + 1);
    EXPECT_FALSE(window.map_main);
    // The test still holds the puppy, so it can see that the figure was given up along with the
    // main map.
    EXPECT_FALSE(puppy->armature);
    EXPECT_EQ(PlaceOnScreen(bunny), (Point{320, 570}));
    EXPECT_EQ(bunny->ScaleX(), 0.45);
    EXPECT_FALSE(IsEnabled(window.map_branches));

    world.PlayUntil([&] { return IsEnabled(window.map_branches); });
    EXPECT_EQ(world.Playings("vo-girl-welcome-to-nibs-world"), 1);
    EXPECT_EQ(world.Playings("wind-light-blowing"), 0);
    EXPECT_EQ(SoundManager::current_soundtrack->name, "Soundtrack-easy-comedy");
}

TEST(MoreAppsTest, AFaceOfTheBarLeadsThroughCloudsToItsMapAndTheOldPicturesGo)
{
    WorldMap world;
    PickBunny(world);
    const Window& window = *world.window;
    world.PlayUntil([&] { return IsEnabled(window.map_branches); });
    // Held weakly, so that the test itself doesn't keep the picture alive and can see it go.
    const Weak<MapPicture> spring = ResourceList::GetResourceByName("spring_sky")->bitmap_data;
    ASSERT_TRUE(spring);
    EXPECT_FALSE(ResourceList::GetResourceByName("main")->bitmap_data);

    world.Tap({160, 70}); // the bunny's own
    EXPECT_EQ(world.Playings("Nib-click"), 1);
    EXPECT_EQ(window.state, Window::STAT_MAP_BRANCHES);

    world.Tap({460, 70});
    // The maps are exchanged when the clouds are opaque: at alpha 1 the panda's map is already in
    // place, and 25 more frames uncover it.
    EXPECT_EQ(world.PlayUntil([&] { return window.state == Window::STAT_MAP_CHANGE_OUT; }), 25);
    EXPECT_EQ(window.fade_cont->Alpha(), 1);
    EXPECT_EQ(window.map_branches->selected_character->char_name, PlayCharacter::CHAR_PANDA_DABO);
    EXPECT_EQ(world.PlayUntil([&] { return !window.fade_cont->IsVisible(); }), 25);
    EXPECT_EQ(SoundManager::current_soundtrack->name, "Soundtrack-chinese-new-year");
    EXPECT_EQ(window.cont->Count(), 1);
    EXPECT_FALSE(spring);

    PlayMapTemplate::StartBranchOpening("farm"); // the new map is the one that hears
    EXPECT_EQ(window.map_branches->state, PlayMapTemplate::STAT_OPENING_BRANCH);
}

TEST(MoreAppsTest, WithoutItsPicturesItsSlideAndOneFigureTheChildStillArrives)
{
    WorldMap world([](Value& document) {
        // Pictures and sounds point to a file that doesn't exist, while the panda's figure gets
        // one that exists but holds no figure. Renaming the loader's template takes the slide
        // away.
        for (Value entry : document["resources"].Items())
            if (entry["format"].Whole() != Resource::FORMAT_DRAGON_BONES)
                entry.Entries().Set("url", "lost");
        Entry(document["resources"], "name", "char_panda_dabo").Entries().Set("url", "branch_data.json");
        Entry(document["templates"], "name", "MapLoader").Entries().Set("name", "Other");
    });
    ASSERT_EQ(AppDataBumbleglen::state, AppDataBumbleglen::STAT_READY);
    EXPECT_TRUE(world.Logged("Error while loading resource: char_panda_dabo with URL: "));
    PickBunny(world);
    world.PlayUntil([&] { return IsEnabled(world.window->map_branches); });
    ASSERT_TRUE(IsEnabled(world.window->map_branches));
    EXPECT_EQ(world.window->map_branches->row.icon_list.size(), 10u);
}

} // namespace
} // namespace Velm::Bumbleglen
