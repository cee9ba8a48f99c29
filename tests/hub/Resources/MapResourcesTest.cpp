/*
 * Loads the map's pictures, figures and sounds and watches what is in memory at which time. A
 * resource goes from its entry in the document through loading in the background to a loaded or
 * failed state; a packed picture gives up its pixels and is read from its file again when it is
 * wanted. Music follows the same idea and is held while it plays. Loading needs beats to finish,
 * so checks of a state come after Beat or Play, and files are taken away in between to show what
 * happens on a later read.
 */
#include "hub/WorldMap.h"

#include "runtime/files/Archive.h"
#include "runtime/loop/Background.h"
#include "runtime/screen/Screen.h"

#include <gtest/gtest.h>

namespace Velm::Bumbleglen
{
namespace
{

using namespace Runtime;

TEST(MapResources, EverythingShippedLoadsAndEveryPictureUnpacks)
{
    const WorldMap world;
    EXPECT_EQ(ResourceList::GetCompletionNum(), 1);
    EXPECT_TRUE(ResourceList::GetResourceByName("main")->bitmap_data);
    EXPECT_FALSE(ResourceList::GetResourceByName("winter_sky")->bitmap_data);
    // GetPicture unpacks a packed picture on the spot. Packing it again keeps the pictures from
    // all being in memory at once.
    for (const Ref<Resource>& resource : ResourceList::resource_list) {
        EXPECT_TRUE(resource->GetSound() || resource->GetPicture()) << resource->name;
        resource->SetPacked(true);
    }
}

TEST(MapResources, WhatIsBrokenFailsAndTheRestIsLoaded)
{
    WorldMap world([](Value& document) { document = Json::Read(R"({"resources":[]})"); });
    EXPECT_EQ(AppDataBumbleglen::state, AppDataBumbleglen::STAT_READY);
    // With no resources the share is 0 / 0, so it is no number, yet the data still counts as
    // ready.
    EXPECT_TRUE(std::isnan(ResourceList::GetCompletionNum()));

    const Bytes picture = Make<Picture>(4, 4, 0xFF0000FF)->EncodePng(), json = {'{', '}'};
    const auto write = [&](const char* name, const Bytes& bytes) {
        Files::Write(world.folder + "/app/" + name, bytes);
    };
    write("good", picture);
    write("junk", json);
    write("no-atlas", MakeArchive({{"a_ske.json", json}, {"a_tex.png", picture}}));
    write("bad-sheet", MakeArchive({{"a_ske.json", json}, {"a_tex.json", json}, {"a_tex.png", json}}));
    write("figure", MakeArchive({{"a_ske.json", json}, {"a_tex.json", json}, {"A_TEX.PNG", picture}}));
    // A format of 6.5 is cut to 6, and names inside an archive match in either case, so the figure
    // loads. The unknown format 3 is never tried and stays at STAT_NONE. The archives fail for
    // different reasons: one lacks its atlas, the other has JSON in place of the picture.
    const struct
    {
        const char* url;
        const char* format;
        int state;
    } cases[] = {{"good", "1", Resource::STAT_LOADED},     {"figure", "6.5", Resource::STAT_LOADED},
                 {"good", "3", Resource::STAT_NONE},       {"missing", "2", Resource::STAT_FAILED},
                 {"junk", "1", Resource::STAT_FAILED},     {"junk", "4", Resource::STAT_FAILED},
                 {"no-atlas", "6", Resource::STAT_FAILED}, {"bad-sheet", "6", Resource::STAT_FAILED}};
    Value entries = Value::NewList();
    for (const auto& each : cases) {
        Value& entry = entries.Items().emplace_back(Value::NewMap());
        entry.Entries().Set("name", each.url);
        entry.Entries().Set("url", each.url);
        entry.Entries().Set("format", each.format);
    }
    ResourceList::InitResources(entries);
    EXPECT_TRUE(ResourceList::IsLoading());
    world.Beat(3);
    EXPECT_FALSE(ResourceList::IsLoading());
    for (size_t i = 0; i < std::size(cases); i++)
        EXPECT_EQ(ResourceList::resource_list[i]->state, cases[i].state) << i;
    // Two of the eight entries are loaded, and 2 / 8 is 0.25.
    EXPECT_EQ(ResourceList::GetCompletionNum(), 0.25);
    // The name occurs twice, and the later entry has no picture.
    const Ref<MapPicture> good = ResourceList::GetPicture("good"); // the first of that name
    EXPECT_EQ(good->pixels->Pixels()->Pixel(1, 1), 0xFF0000FFu);
}

TEST(MapResources, APackedPictureIsReadWhenItIsUnpackedAndFailsThenIfItsFileHasGone)
{
    WorldMap world;
    const Ref<Resource> later = ResourceList::GetResourceByName("winter_sky");
    const Ref<Resource> at_once = ResourceList::GetResourceByName("spring_sky");
    // Removing the link takes the files away from the app but leaves the ones it points to.
    std::filesystem::remove(world.folder + "/app/map"); // a link
    // One picture is read in the background and fails during the beat; the other is asked for
    // directly and has to fail within the call. Both must end in the same state and be logged.
    later->SetPacked(false);
    world.Beat();
    EXPECT_FALSE(at_once->GetPicture());
    for (const Ref<Resource>& resource : {later, at_once}) {
        EXPECT_EQ(resource->state, Resource::STAT_FAILED);
        EXPECT_TRUE(world.Logged("Error while loading resource: " + resource->name));
    }
}

TEST(MapResources, APictureHoldsThePixelsThatTheScreenCanShowAlsoWhenTheWindowGrows)
{
    WorldMap world;
    const Ref<MapPicture> sky = ResourceList::GetPicture("main");
    // The height stays that of the file, so layouts don't depend on how many pixels are held.
    EXPECT_EQ(sky->height, 1536);
    // Half of 1536 is 768, enough for a screen of that height. For 900 it is too little, so the
    // full picture is read again.
    EXPECT_EQ(sky->pixels->Height(), 768);

    world.application->GetScreen().Resize(1200, 900);
    ResourceList::Update(0);
    world.Beat();
    EXPECT_EQ(sky->pixels->Height(), 1536);
}

TEST(MapResources, AFriendOnTheMainMapHasAHalvedSheetThatLooksAlikeAndGetsTheFullOneForItsWorld)
{
    constexpr int SIDE = 400;
    WorldMap world;
    const auto panda = Make<PlayCharacter>();
    panda->InitManually(PlayCharacter::CHAR_PANDA_DABO, 0, 0, 1);
    panda->AnimFloatBaloon();
    // Fixes one pose, so that the two photographs can be compared pixel by pixel.
    panda->armature->Advance(1);
    // The ground is pure blue, so any red belongs to the figure. The figure is drawn at 0.3 of its
    // size with its origin at (200, 300).
    const auto photograph = [&] {
        const Ref<Picture> photo = Make<Picture>(SIDE, SIDE, 0xFF0000FF);
        photo->Draw(*panda, Matrix{0.3, 0, 0, 0.3, SIDE / 2, SIDE * 3 / 4});
        return photo;
    };
    const int halved_height = panda->armature->Sheet()->Height();
    const Rect bounds = panda->Bounds();
    const Ref<Picture> halved = photograph();

    AppDataBumbleglen::PrepareMap(PlayCharacter::CHAR_PANDA_DABO);
    Background::WaitUntilIdle();
    Background::Update(); // without a beat, so that the pose stays
    // No time passes, but the armature takes over the sheet that has been loaded meanwhile.
    panda->Update(0);
    // The sheet doubles while the bounds stay the same, so its scale has to be made up for in the
    // drawing. The tolerance of 1 allows for an odd height that was halved.
    EXPECT_NEAR(panda->armature->Sheet()->Height(), 2 * halved_height, 1);
    EXPECT_NEAR(panda->Bounds().height, bounds.height, 0.01);
    const Ref<Picture> full = photograph();
    int covered = 0, different = 0;
    for (int y = 0; y < SIDE; y++)
        for (int x = 0; x < SIDE; x++) {
            const auto red = [&](const Picture& photo) { return int(photo.Pixel(x, y) >> 16 & 0xFF); };
            covered += red(*full) > 0;
            different += std::abs(red(*full) - red(*halved)) > 8;
        }
    // Guards the comparison: two empty photographs would be alike as well.
    EXPECT_GT(covered, 10'000);
    EXPECT_LT(different, covered / 100);
    panda->Destroy();
}

TEST(MapResources, AFileThatIsNoMapIsToldAndNeverReady)
{
    // A bare number replaces the whole document, so there is nothing to read entries from.
    const WorldMap world([](Value& document) { document = 7; });
    EXPECT_EQ(AppDataBumbleglen::state, AppDataBumbleglen::STAT_LOADING);
    EXPECT_TRUE(world.Logged("====== Error while loading app_data.json ======"));
}

constexpr const char* SONG = "Soundtrack-easy-comedy";
constexpr const char* OTHER_SONG = "Soundtrack-funny-pictures";

TEST(MapSounds, ASoundtrackFadesOutBeforeTheLastOneAskedForFadesIn)
{
    WorldMap world;
    // A reference to the static itself, so it follows each change of soundtrack.
    const auto& current = SoundManager::current_soundtrack;
    SoundManager::PlaySoundtrack(SONG);
    // Three requests arrive during one fade. The first is overtaken by the second, and "silence"
    // names no sound and so doesn't take its place.
    SoundManager::PlaySoundtrack("Soundtrack-chinese-new-year", true);
    SoundManager::PlaySoundtrack(OTHER_SONG, true);
    SoundManager::PlaySoundtrack("silence", true);
    EXPECT_EQ(world.PlayUntil([&] { return current->name == OTHER_SONG; }), 20);
    EXPECT_EQ(current->sound_channel->Volume(), 0);
    EXPECT_EQ(world.PlayUntil([&] { return current->sound_channel->Volume() == 1; }), 20);

    // Without the fade the change is immediate, and the old track has stopped by the time the call
    // returns.
    SoundManager::PlaySoundtrack(SONG);
    EXPECT_EQ(current->name, SONG);
    EXPECT_EQ(Audio::Playing(), 1);
}

TEST(MapSounds, MusicIsInMemoryOnlyWhileItPlaysAndIsToldWhenItsFileHasGone)
{
    WorldMap world;
    SoundManager::PlaySoundtrack(SONG);
    // Held weakly, so that the player alone decides how long the music stays in memory.
    const Weak<Sound> song = ResourceList::GetSound(SONG);
    EXPECT_TRUE(song);
    SoundManager::PlaySoundtrack(OTHER_SONG);
    EXPECT_FALSE(song);

    std::filesystem::remove(world.folder + "/app/map"); // a link
    SoundManager::PlaySoundtrack(SONG, true);
    // Long enough for the old track to fade out and the load to fail; after that no soundtrack is
    // left.
    world.Play(60);
    EXPECT_FALSE(SoundManager::current_soundtrack);
    EXPECT_TRUE(world.Logged(std::string("Error while loading resource: ") + SONG));
}

TEST(MapSounds, APausedSoundtrackGoesOnWhereItWasHoweverOftenItIsTold)
{
    WorldMap world;
    SoundManager::PlaySoundtrack(SONG, true);
    world.Play(12);
    for (int i = 0; i < 2; i++) {
        SoundManager::PauseSoundtrack();
        world.Play(2);
    }
    SoundManager::ResumeSoundtrack();
    SoundManager::ResumeSoundtrack();
    EXPECT_EQ(Audio::Playing(), 1);
    // Twelve frames are 200 ms. The four frames spent paused would add 67 ms, more than the
    // tolerance, so they must not count.
    EXPECT_NEAR(SoundManager::current_soundtrack->sound_channel->Position(), 200, 20);
    EXPECT_EQ(SoundManager::current_soundtrack->sound_channel->Volume(), 1);
}

TEST(MapSounds, EffectsEndByThemselvesOrWhenStoppedAndLeaveTheSoundtrackAlone)
{
    WorldMap world;
    // The length is in milliseconds, and 60 frames in 1000 of them make 0.06 a frame count for
    // each.
    const double frames = ResourceList::GetSound("pop1")->Length() * 0.06;
    const auto is_quiet = [] { return SoundManager::effects.empty(); };
    SoundManager::PlaySoundtrack(SONG);
    SoundManager::PlayEffect("pop1");
    EXPECT_NEAR(world.PlayUntil(is_quiet), frames, 1.5);
    SoundManager::PlayEffect("pop1", 3);
    // Three playings take 101 frames more than their sound alone.
    EXPECT_NEAR(world.PlayUntil(is_quiet), 3 * frames + 101, 1.5);

    // A picture and an unknown name start nothing. StopEffect ends both playings of pop1, so only
    // the wind is left.
    for (const char* name : {"pop1", "pop1", "wind-light-blowing", "main", "nothing"})
        SoundManager::PlayEffect(name, 10);
    SoundManager::StopEffect("pop1");
    world.Play();
    EXPECT_EQ(SoundManager::effects.size(), 1u);
    SoundManager::StopAllEffectsWithFade();
    EXPECT_EQ(world.PlayUntil(is_quiet), 20);
    // The one sound still playing is the soundtrack, which the fade of the effects leaves alone.
    EXPECT_EQ(Audio::Playing(), 1);
}

} // namespace
} // namespace Velm::Bumbleglen
