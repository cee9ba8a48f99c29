/*
 * Builds a small dog skeleton and checks how DragonBonesObject plays it, sounds it and changes
 * what its slots show. The animations move on with SkeletonClock once the object has been added to
 * the world clock, or by a direct Advance() on the armature. Status bars choose among the displays
 * of a slot, while smart lines put a drawn picture into a slot or onto the texture sheet. An
 * OpenBranch is set up first in each test and holds the resources that the smart lines refer to by
 * id.
 */
#include "framework/Object/DragonBonesObject.h"

#include "core/Storage/SavedData.h"
#include "core/VelmSound.h"
#include "data/Resources/OpenBranch.h"
#include "framework/CustomStatusBar/GuiStatusBar.h"

#include "runtime/skeleton/SkeletonClock.h"

#include <gtest/gtest.h>

using namespace Runtime;

namespace Velm::Kivoro
{

namespace
{

// OWN is the colour that the dog has by itself, DRAWN the one that a scene has painted. Neither is
// 0, which is what an empty pixel gives.
constexpr uint32_t OWN = 0xFF902040, DRAWN = 0xFF00FF00;

// Takes the smart lines as one text and splits it at "\n". A given sheet replaces the decoded one,
// and since it is shared, a test can read what was painted on it. The status lines include some
// that are incomplete or name a slot without a bar, which must do no harm.
Ref<DragonBonesObject> NewDog(const std::string& smart_lines = "", const Ref<Picture>& sheet = nullptr)
{
    const auto files = DogFiles();
    const auto text = [&](int file) {
        return std::string(files[file].second.begin(), files[file].second.end());
    };
    return Make<DragonBonesObject>(
        text(0), text(1), sheet ? sheet : Picture::Decode(files[2].second), Text::Split(smart_lines, "\n"),
        DragonBonesObject::Lines{"eyes hunger;x", "shut hunger;", "eyes", "nose a;"});
}

/// A smart object in which a scene has drawn.
Ref<Resource> AddSmart(int id, int width, int height)
{
    const Ref<Resource> smart = OpenBranch::List(id, "frame.png");
    smart->new_bitmap_data = Make<Picture>(width, height, DRAWN);
    return smart;
}

/// A point of the skeleton's own coordinates, with its feet at (0, 0).
uint32_t ColourAt(const Ref<DragonBonesObject>& dog, double x, double y)
{
    // One pixel is enough: the skeleton is shifted until the wanted point lies in the pixel's
    // middle. For (0, -40) the shift is (0.5, 40.5).
    const auto picture = Make<Picture>(1, 1);
    picture->Draw(*dog->armature, Matrix().Translate(0.5 - x, 0.5 - y));
    return picture->Pixel(0, 0);
}

} // namespace

TEST(DragonBonesObject, DoesNothingWithoutASkeleton)
{
    OpenBranch branch;
    // An empty text, one that isn't JSON and JSON without a skeleton all leave the armature null,
    // and every call below has to cope with that.
    for (const char* const text : {"", "no skeleton", "{}"}) {
        const auto empty =
            Make<DragonBonesObject>(text, "{}", Make<Picture>(4, 4), DragonBonesObject::Lines{"head 5"},
                                    DragonBonesObject::Lines{"eyes hunger;"});
        EXPECT_FALSE(empty->armature);
        EXPECT_EQ(empty->Count(), 0);
        empty->AddToWorldClock();
        empty->InitSmart();
        empty->InitStatus();
        empty->SetSlotDisplayIndex();
        empty->ReplaceTexture(Make<Picture>(4, 4));
        empty->IvalidUpdate();
        empty->StopAnimation();
        empty->ResumeAnimation();
        empty->PlayAnimationById(0);
        EXPECT_FALSE(empty->PlayAnimationByKeyword("idle"));
        EXPECT_EQ(empty->PlayLastAnimation(), "");
        EXPECT_EQ(empty->AnimationsCount(), 0);
        EXPECT_FALSE(empty->AnimationIsPlaying(""));
    }
}

TEST(DragonBonesObject, PlaysByNameAndByPlace)
{
    OpenBranch branch;
    const Ref<DragonBonesObject> dog = NewDog();
    dog->AddToWorldClock();
    // Adding it twice must not make it run twice as fast. Otherwise the 0.9 seconds below would
    // count as 1.8 and "hop" would be over.
    dog->AddToWorldClock();
    EXPECT_EQ(dog->armature->Position(), (Point{10, 25}));
    EXPECT_EQ(dog->AnimationNames(), (std::vector<std::string>{"idle", "hop"}));
    EXPECT_TRUE(dog->AnimationIsPlaying("idle"));

    EXPECT_TRUE(dog->PlayAnimationByKeyword("hop"));
    // An unknown name is refused and leaves "hop" running.
    EXPECT_FALSE(dog->PlayAnimationByKeyword("fly"));
    SkeletonClock::Advance(0.9);
    EXPECT_TRUE(dog->AnimationIsPlaying("hop"));
    SkeletonClock::Advance(0.2);
    EXPECT_FALSE(dog->IsPlaying()) << "the skeleton has it once";

    // The two animations have the ids 0 and 1, so 2 is out of range and the current id is 0 after
    // it.
    dog->PlayAnimationById(2);
    EXPECT_EQ(dog->current_animation_id, 0);
    dog->PlayAnimationById(1);
    EXPECT_EQ(dog->current_animation_id, 1);
    // By id an animation repeats without end, while by keyword it ran as often as the skeleton
    // says.
    SkeletonClock::Advance(5);
    EXPECT_TRUE(dog->IsPlaying()) << "without end";

    dog->on_hold_anim_is_playing = true;
    dog->StopAnimation();
    EXPECT_FALSE(dog->on_hold_anim_is_playing);
    EXPECT_FALSE(dog->IsPlaying());
    dog->ResumeAnimation();
    EXPECT_TRUE(dog->AnimationIsPlaying("hop"));
    EXPECT_EQ(dog->PlayLastAnimation(), "hop");
}

TEST(DragonBonesObject, SoundsAsItsAnimationsSay)
{
    OpenBranch branch;
    const Ref<DragonBonesObject> dog = NewDog();
    dog->AddToWorldClock();
    EXPECT_EQ(dog->sound_events, (std::vector<std::string>{"boing", "land"}));
    // Long enough that the sound doesn't end by itself between the checks.
    const auto sound =
        Make<VelmSound>(Sound::Read(EncodeSound(std::vector<float>(44100 * 20, 0.1f), SoundKind::WAV)));
    // An event may have no sound loaded, so "land" must pass silently.
    dog->sounds = {{"boing", sound}, {"land", nullptr}};
    const auto hop = [&] {
        dog->PlayAnimationByKeyword("hop");
        // Longer than "hop", so that all its events are passed.
        SkeletonClock::Advance(1.5);
    };
    hop();
    EXPECT_EQ(sound->state, VelmSound::STAT_PLAYING);
    dog->PauseSounds();
    EXPECT_EQ(sound->state, VelmSound::STAT_PAUSED);
    dog->ResumeSounds();
    EXPECT_EQ(sound->state, VelmSound::STAT_PLAYING);
    // By default this also silences later events, so the next hop starts nothing. Passing false
    // lifts that again.
    dog->StopSounds();
    hop();
    EXPECT_EQ(sound->state, VelmSound::STAT_STOPPED) << "held off";
    dog->StopSounds(false);
    hop();
    EXPECT_EQ(sound->state, VelmSound::STAT_PLAYING);
}

TEST(DragonBonesObject, ShowsTheStateOfStatusBars)
{
    OpenBranch branch;
    const auto hunger = Make<PlayStatusBar>(Symbol());
    hunger->id = "hunger";
    hunger->status_state = PlayStatusBar::STAT_MEDIUM;
    GuiStatusBar::status_bars = {hunger};
    const Ref<DragonBonesObject> dog = NewDog();
    Slot* const eyes = dog->armature->FindSlot("eyes");
    dog->InitStatus();
    // The display's name is the bar's id with a number for its state. It is the second display of
    // the slot, so its index is 1.
    EXPECT_EQ(eyes->DisplayName(eyes->DisplayIndex()), "hunger1");
    EXPECT_EQ(dog->armature->FindSlot("shut")->DisplayIndex(), -1) << "shows nothing anyway";
    eyes->SetDisplayIndex(0); // as an animation does
    dog->SetSlotDisplayIndex();
    EXPECT_EQ(eyes->DisplayIndex(), 1);
    dog->PlayAnimationByKeyword("hop");
    // Advances the armature directly, so the status display must hold while the key frame is being
    // applied, without another call of SetSlotDisplayIndex().
    dog->armature->Advance(0.7);
    EXPECT_EQ(eyes->DisplayIndex(), 1) << "not for one beat does a key frame show its own";

    GuiStatusBar::status_bars.clear();
    dog->InitStatus();
    EXPECT_EQ(eyes->DisplayIndex(), 1) << "there is no display for a bar that isn't there";
    dog->PlayAnimationByKeyword("hop");
    dog->armature->Advance(0.7);
    // With no bar to follow, the key frame has its way and shows display 2. This is the one that
    // was suppressed above.
    EXPECT_EQ(eyes->DisplayIndex(), 2);
}

TEST(DragonBonesObject, PutsWhatTheChildHasMadeIntoSlots)
{
    OpenBranch branch;
    AddSmart(5, 8, 8)->center_diff = Point{0, 0};
    // Without a drawing there is nothing to put in, so "body 6 remove" must leave the body's own
    // picture in place.
    OpenBranch::List(6, "frame.png"); // nothing drawn yet
    const auto show = [](const std::string& lines) {
        const Ref<DragonBonesObject> dog = NewDog(lines);
        dog->InitSmart();
        return dog;
    };
    // The head's middle is at (0, -40) and its left part at (-8, -40).
    const Ref<DragonBonesObject> over = show("head 5\r\nhead\nnose 5\nbody 6 remove"),
                                 instead = show("head 5 remove\r"), nested = show("badge 5");
    // The drawing is 8 wide and centred on the head, so it covers -4 to 4 and leaves -8 to the
    // head's own picture. With "remove" that picture is gone and -8 is empty. The "\r" at the end
    // of a line must not become part of an id or a word.
    EXPECT_EQ(ColourAt(over, 0, -40), DRAWN);
    EXPECT_EQ(ColourAt(over, -8, -40), OWN);
    EXPECT_EQ(ColourAt(over, 0, -15), OWN);
    EXPECT_EQ(ColourAt(instead, 0, -40), DRAWN);
    EXPECT_EQ(ColourAt(instead, -8, -40), 0u);
    EXPECT_EQ(ColourAt(nested, 2, 2), DRAWN);

    // Dividing by 0.5 makes the drawing 16 wide. It now reaches from -8 to 8 and covers -7.
    Config::global_assets_scale = 0.5;
    EXPECT_EQ(ColourAt(show("head 5"), -7, -40), DRAWN) << "twice the size";
}

TEST(DragonBonesObject, PaintsWhatTheChildHasMadeOntoTheSheet)
{
    OpenBranch branch;
    SavedData::Init("com.example.garden");
    AddSmart(5, 100, 4);
    const Ref<Picture> sheet = Make<Picture>(30, 30, OWN); // smaller than its regions
    const Ref<DragonBonesObject> dog = NewDog("body 5 mesh", sheet);
    dog->InitSmart();
    // The region starts at x = 20. The drawing, 100 wide, is cut off at the sheet's edge, 29, and
    // must not spill over to 19. It is 4 high, so rows 0 to 3 are painted, and the rest of the
    // region is cleared rather than left in the old colour.
    EXPECT_EQ(sheet->Pixel(19, 0), OWN);
    EXPECT_EQ(sheet->Pixel(20, 3), DRAWN);
    EXPECT_EQ(sheet->Pixel(29, 3), DRAWN);
    EXPECT_EQ(sheet->Pixel(20, 4), 0u);
    EXPECT_EQ(ColourAt(dog, -9, -29), DRAWN);

    Config::global_assets_scale = 0.5;
    // At half the scale the drawing is twice as high, rows 0 to 7. Each call clears the region
    // first, so nothing remains of the previous painting.
    dog->InitSmart();
    EXPECT_EQ(sheet->Pixel(20, 7), DRAWN);
    EXPECT_EQ(sheet->Pixel(20, 8), 0u);
    SavedData::Set("resource_5_multipler", 0.5); // shifts it by a quarter of its size
    dog->InitSmart();
    // Half of 8 rows is 4, and the shift is 8 / 4 = 2, so rows 2 to 5 are painted.
    EXPECT_EQ(sheet->Pixel(20, 5), DRAWN);
    EXPECT_EQ(sheet->Pixel(20, 6), 0u);
}

} // namespace Velm::Kivoro
