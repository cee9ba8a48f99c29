/*
 * Checks which animation of a play character gives way to which, on a kitten placed at 320,570.
 * The tests ask for movements one after another and read the name and speed of the last animation
 * from the armature's player. Where one has to finish first, PlayToEnd lets the map run until the
 * player stops.
 */
#include "hub/WorldMap.h"

#include <gtest/gtest.h>

namespace Velm::Bumbleglen
{
namespace
{

using namespace Runtime;

struct PlayCharacterTest : testing::Test, WorldMap
{
    PlayCharacterTest() { kitten->InitManually(PlayCharacter::CHAR_KITTEN_RIMA, 320, 570, 0.45); }

    const AnimationPlayer& Player() const { return kitten->armature->Player(); }
    void PlayToEnd()
    {
        PlayUntil([this] { return !Player().IsPlaying(); });
    }

    const Ref<PlayCharacter> kitten = Make<PlayCharacter>();
};

TEST_F(PlayCharacterTest, ARunHurriesTheWalkOfItsOwnDirectionAndCutsTheOther)
{
    kitten->AnimWalkRight();
    // A run to the right during a walk to the right only doubles the walk's speed. Once that has
    // ended, the same call starts the real run, and the speed is back at 1.
    kitten->AnimRunRight();
    EXPECT_EQ(Player().LastName(), PlayCharacter::ANIM_WALK_RIGHT);
    EXPECT_EQ(Player().Speed(), 2);
    PlayToEnd();
    kitten->AnimRunRight();
    EXPECT_EQ(Player().LastName(), PlayCharacter::ANIM_RUN_RIGHT);
    EXPECT_EQ(Player().Speed(), 1);

    kitten->AnimWalkRight();
    kitten->AnimRunLeft();
    EXPECT_EQ(Player().LastName(), PlayCharacter::ANIM_RUN_LEFT);

    // Neither a run nor a show may cut the landing.
    kitten->AnimLanding({});
    kitten->AnimRunLeft();
    kitten->AnimShowLeft();
    EXPECT_EQ(Player().LastName(), PlayCharacter::ANIM_JUMP_DOWN);
}

TEST_F(PlayCharacterTest, ATapIsAnsweredByAGestureOnlyWhileItStandsAndOnlyAWalkCutsThatShort)
{
    kitten->AnimWalkLeft();
    // While walking, the tap is taken and answered with a sound, but the walk goes on.
    EXPECT_TRUE(kitten->CheckTouch({320, 570}));
    EXPECT_EQ(Player().LastName(), PlayCharacter::ANIM_WALK_LEFT);
    ASSERT_EQ(SoundManager::effects.size(), 1u);
    EXPECT_EQ(SoundManager::effects[0]->name.substr(0, 5), "cat-2");

    kitten->AnimStandRight();
    // This point is 380 to the right of the kitten and misses it.
    EXPECT_FALSE(kitten->CheckTouch({700, 570}));
    kitten->CheckTouch({320, 570});
    // Standing has to wait until the gesture has ended; only then does the same call take effect.
    kitten->AnimStandRight();
    EXPECT_EQ(Player().LastName(), PlayCharacter::ANIM_CLICK);
    PlayToEnd();
    kitten->AnimStandRight();
    EXPECT_EQ(Player().LastName(), PlayCharacter::ANIM_STAND_RIGHT);

    kitten->AnimClick();
    kitten->AnimWalkRight();
    EXPECT_EQ(Player().LastName(), PlayCharacter::ANIM_WALK_RIGHT);
}

TEST_F(PlayCharacterTest, HasOneShadowBehindItAndMovesAgainAfterAGame)
{
    kitten->ShowShadow(false);
    kitten->ShowShadow(true);
    // Hiding and showing must not add a second shadow. Index 0 puts it behind the rest.
    EXPECT_EQ(kitten->Count(), 2);
    EXPECT_EQ(kitten->IndexOf(kitten->shadow.Get()), 0);
    EXPECT_EQ(kitten->shadow->Alpha(), 0);

    // Takes the armature off the clock, so that AddUpdate has to put it back.
    SkeletonClock::Clear();
    kitten->AddUpdate();
    EXPECT_TRUE(SkeletonClock::Holds(kitten->armature));
}

} // namespace
} // namespace Velm::Bumbleglen
