/*
 * Plays animations in beats of chosen length and compares angles, offsets and reports with values
 * worked out from the frames. Dancer builds one armature whose poses differ in arm and leg, Mark
 * puts a box into a slot so that its rotation and x tell where the bone stands, and Listener
 * gathers sounds, events and ends in one string that Take empties. Figures run at 10 frames a
 * second, so an animation of 10 frames lasts one second. The clock is shared by the whole program,
 * so its test clears it first.
 */
#include "Allocations.h"
#include "Figure.h"

#include "runtime/skeleton/SkeletonClock.h"

#include <gtest/gtest.h>

using namespace Runtime;

namespace
{

/// An arm that points to 0, 90 or 170 degrees, or turns; and a leg that only one animation moves.
Ref<Armature> Dancer()
{
    // The last argument goes in raw after the duration, so it must be whole fields without a comma
    // at either end.
    const auto pose = [](const char* name, const char* rest) {
        return std::string("{'name':'") + name + "','duration':10," + rest + "}";
    };
    return BuildFigure(
        "'bone':[{'name':'arm'},{'name':'leg'}],"
        "'slot':[{'name':'arm','parent':'arm'},{'name':'leg','parent':'leg'}],"
        "'defaultActions':[{'gotoAndPlay':'down'}],'animation':[" +
        pose("right", "'fadeInTime':1,'playTimes':0") + "," +
        pose("down", "'bone':[{'name':'arm','rotateFrame':[{'rotate':90}]}]") + "," +
        pose("left", "'playTimes':3,'bone':[{'name':'arm','rotateFrame':[{'rotate':170}]},"
                     "{'name':'leg','translateFrame':[{'x':8}]}]") +
        "," + pose("up", "'bone':[{'name':'arm','rotateFrame':[{'rotate':-100}]}]") + "," +
        pose("walk", "'playTimes':2,'bone':[{'name':'leg','translateFrame':[{'duration':10,'tweenEasing':0},"
                     "{'duration':0,'x':10}]}],"
                     "'frame':[{'duration':3,'sound':'left foot'},{'duration':7,'event':'half','events':["
                     "{'name':'right foot','type':'sound'}]},{'duration':0,'events':[{'name':'end'}]}]") +
        "]");
}

/// Writes down what an armature reports, and does what a test wants at that moment.
struct Listener : Object
{
    explicit Listener(const Ref<Armature>& armature)
    {
        // Sounds and events share one handler, so the string keeps the order in which they came.
        armature->on_sound.Add(this, &Listener::Hear);
        armature->on_event.Add(this, &Listener::Hear);
        armature->on_complete.Add(this, &Listener::Complete);
    }
    void Hear(const std::string& name) { heard += name + ";"; }
    void Complete(const std::string& name)
    {
        // Written before the test's own step runs, so the record is complete even if that step
        // drops the armature.
        heard += "[" + name + "]";
        if (then)
            then();
    }
    std::string Take() { return std::exchange(heard, ""); }

    std::string heard;
    std::function<void()> then;
};

} // namespace

TEST(AnimationPlayer, NamesAndData)
{
    const auto dancer = Dancer();
    const AnimationPlayer& player = dancer->Player();
    EXPECT_EQ(player.Names(), (std::vector<std::string>{"right", "down", "left", "up", "walk"}));
    EXPECT_EQ(player.DefaultName(), "down");
    EXPECT_EQ(player.LastName(), "down"); // a new armature plays already
    EXPECT_TRUE(player.IsPlaying());
    EXPECT_EQ(player.Find("fly"), nullptr);
    const AnimationData& walk = *player.Find("walk");
    EXPECT_EQ(walk.play_count, 2);
    ASSERT_EQ(walk.frames.size(), 3u);
    EXPECT_EQ(walk.frames[1].events[1].name, "right foot");
    EXPECT_EQ(walk.frames[1].events[1].kind, FrameEvent::Kind::SOUND);
}

/// From a pose that stands into another one, each seen in the middle.
TEST(AnimationPlayer, FadesFromThePoseThatStands)
{
    const auto dancer = Dancer();
    AnimationPlayer& player = dancer->Player();
    const auto arm = Mark(dancer, "arm"), leg = Mark(dancer, "leg");
    // Rounded to hundredths, so that whole degrees can be compared exactly.
    const auto turn = [&] { return std::round(arm->Rotation() * 100) / 100; };
    EXPECT_EQ(turn(), 90);
    player.FadeIn("left", 0.5);
    EXPECT_EQ(turn(), 90);
    dancer->Advance(0.25);
    // Half of the fade from 90 to 170 is done, and the leg is halfway from 0 to 8.
    EXPECT_EQ(turn(), 130);
    EXPECT_NEAR(leg->X(), 4, 1e-5);

    player.FadeIn("up", 0.5); // cut into the middle of the other, and the shorter way round
    EXPECT_EQ(turn(), 130);
    dancer->Advance(0.25);
    // From 130 to -100 the short way is 130 degrees onwards; half of it gives 195, which reads as
    // -165.
    EXPECT_EQ(turn(), -165);
    EXPECT_NEAR(leg->X(), 2, 1e-5);
    dancer->Advance(0.25);
    EXPECT_EQ(turn(), -100);
    EXPECT_EQ(leg->X(), 0);

    player.FadeIn("right"); // by the skeleton's own time, to the rest pose
    dancer->Advance(0.5);
    // Half of the one-second fadeInTime has passed: midway from -100 to 0.
    EXPECT_EQ(turn(), -50);
    player.Play("down");
    EXPECT_EQ(turn(), 90);
    EXPECT_FALSE(player.FadeIn("fly"));
    EXPECT_EQ(player.LastName(), "down");
}

TEST(AnimationPlayer, LayersAndGroups)
{
    using Ends = AnimationPlayer::Ends;
    const auto dancer = Dancer();
    AnimationPlayer& player = dancer->Player();
    const auto arm = Mark(dancer, "arm"), leg = Mark(dancer, "leg");
    player.Play("left");
    player.FadeIn("down", 0.5, 0, 1); // above it, and only the arm
    dancer->Advance(0.25);
    EXPECT_NEAR(arm->Rotation(), 130, 1e-3);
    dancer->Advance(0.25);
    EXPECT_NEAR(arm->Rotation(), 90, 1e-3);
    // The upper animation has no timeline for the leg, so the lower one still holds it at 8.
    EXPECT_EQ(leg->X(), 8);
    player.FadeIn("right", 0, 0, 1); // lets go of the arm again
    EXPECT_NEAR(arm->Rotation(), 170, 1e-3);

    // No other animation is in this group, so nothing ends; the arm stays with left although walk
    // joins the same layer.
    player.FadeIn("walk", 0, 0, 0, "legs", Ends::SAME_GROUP);
    EXPECT_NEAR(arm->Rotation(), 170, 1e-3);
    player.FadeIn("up", 0, 0, 0, "", Ends::SAME_LAYER);
    dancer->Advance(0.5);
    EXPECT_NEAR(arm->Rotation(), -100, 1e-3);
    // Both left and walk lay on layer 0 and have ended; at half its length walk would have put the
    // leg at 5.
    EXPECT_EQ(leg->X(), 0);
}

TEST(AnimationPlayer, CountsStopsAndReports)
{
    const auto dancer = Dancer();
    AnimationPlayer& player = dancer->Player();
    const auto leg = Mark(dancer, "leg");
    const auto listener = Make<Listener>(dancer);

    player.FadeIn("walk"); // twice, as the skeleton says
    EXPECT_EQ(listener->Take(), "");
    dancer->Advance(0.2);
    EXPECT_EQ(listener->Take(), "left foot;");
    dancer->Advance(0.7);
    EXPECT_EQ(listener->Take(), "half;right foot;");
    dancer->Advance(0.2);
    // 1.1 seconds in, the first pass has ended and the second has begun; its frame 1 puts the leg
    // at 1.
    EXPECT_EQ(listener->Take(), "end;left foot;");
    EXPECT_NEAR(leg->X(), 1, 1e-5);
    dancer->Advance(0.9);
    EXPECT_EQ(listener->Take(), "half;right foot;end;[walk]");
    EXPECT_FALSE(player.IsPlaying());
    EXPECT_EQ(player.LastName(), "walk");
    EXPECT_NEAR(leg->X(), 10, 1e-5); // its last pose stays
    // An animation that has played all its passes has nothing to resume, so no event follows.
    player.Resume();
    dancer->Advance(1);
    EXPECT_EQ(listener->Take(), "");

    player.Play("walk", AnimationPlayer::FOREVER);
    dancer->Advance(50); // a long beat plays nothing over and over
    EXPECT_EQ(listener->Take(), "left foot;half;right foot;end;");
    dancer->Advance(0.2);
    EXPECT_TRUE(player.IsPlaying());
    player.Stop();
    EXPECT_FALSE(player.IsPlaying());
    dancer->Advance(0.2);
    EXPECT_NEAR(leg->X(), 2, 1e-3);
    player.SetSpeed(2);
    player.SetSpeed(-1);
    player.Resume("walk");
    dancer->Advance(0.2);
    // The speed of -1 was not taken: 0.2 seconds at double speed are 4 frames, from 2 to 6.
    EXPECT_NEAR(leg->X(), 6, 1e-3);
}

TEST(AnimationPlayer, PlaysWithoutAllocating)
{
    // One animation with a moving IK target, a switch from a picture to a weighted mesh, a colour
    // tween, a change of drawing order and a sound, so that the count covers them together.
    const auto figure = BuildFigure(
        "'bone':[{'name':'a','length':5},{'name':'b','parent':'a','length':5,'transform':{'x':5}},{'name':'"
        "goal'}],"
        "'slot':[{'name':'a','parent':'a'},{'name':'b','parent':'b'}],"
        "'ik':[{'name':'reach','bone':'b','target':'goal','chain':1}],"
        "'skin':[{'slot':[{'name':'a','display':[{'name':'dot'},{'name':'dot','type':'mesh',"
        "'vertices':[0,0,8,0,8,4],'uvs':[0,0,1,0,1,1],'triangles':[0,1,2],'slotPose':[1,0,0,1,0,0],"
        "'bonePose':[1,1,0,0,1,0,0],'weights':[1,1,1,1,1,1,1,1,1]}]},"
        "{'name':'b','display':[{'name':'dot'}]}]}],"
        "'animation':[{'name':'move','duration':10,'playTimes':0,'frame':[{'duration':5,'sound':'x'}],"
        "'bone':[{'name':'goal','frame':[{'duration':10,'tweenEasing':0},{'transform':{'x':9}}]}],"
        "'slot':[{'name':'a','frame':[{'duration':5,'tweenEasing':0},{'displayIndex':1,'color':{'aM':9}}]}],"
        "'zOrder':{'frame':[{'duration':5},{'zOrder':[0,1]}]}}]",
        "{'name':'dot','width':8,'height':4}", Make<Picture>(8, 4, 0xFFFFFFFF));
    const auto play = [&] {
        for (int beat = 0; beat < 120; beat++) {
            figure->Advance(1 / 60.0);
            figure->Bounds();
        }
    };
    // Played and faded once before the count, so that stores which grow on first use have their
    // size already.
    play();
    figure->Player().FadeIn("move", 0.5);
    play();
    EXPECT_EQ(AllocationsOf([&] {
                  figure->Player().FadeIn("move", 0.5); // as a walker does at each stride
                  play();
              }),
              0);
    EXPECT_GT(AllocationsOf([] { Make<Box>(1, 1); }), 0); // they are counted
}

TEST(SkeletonClock, StandsEveryChangeWhileItWalks)
{
    SkeletonClock::Clear();
    Ref<Armature> first = Dancer(), second = Dancer(), third = Dancer();
    const auto listener = Make<Listener>(first), other = Make<Listener>(second);
    for (const auto& dancer : {first, second, third, first}) {
        SkeletonClock::Add(dancer);
        dancer->Player().Play("walk", 1);
    }
    SkeletonClock::Advance(0.5);
    EXPECT_EQ(listener->Take(), "left foot;half;right foot;"); // though it was added twice

    const auto late = Dancer();
    // Runs while the clock is advancing first, which comes before the others, so the clock must
    // cope with entries that come, go and are freed during its walk.
    listener->then = [&] {
        first->Player().Play("up", 1);
        SkeletonClock::Remove(second);
        SkeletonClock::Add(late);
        for (int i = 0; i < 50; i++)
            SkeletonClock::Add(Dancer()); // gone at once
        third = nullptr;
        DisplayObject::FreeReleased();
    };
    SkeletonClock::Advance(0.5);
    EXPECT_EQ(listener->Take(), "end;[walk]");
    // The same record as from the first half second: second was removed before its turn, so its
    // end is missing.
    EXPECT_EQ(other->Take(), "left foot;half;right foot;");
    EXPECT_TRUE(first->Player().IsPlaying());
    EXPECT_FALSE(SkeletonClock::Holds(second));
    EXPECT_TRUE(SkeletonClock::Holds(late));

    SkeletonClock::Add(second);
    // Now the clock is emptied and the test lets go of first while that armature is still
    // reporting.
    listener->then = [&] {
        SkeletonClock::Clear();
        first = nullptr;
    };
    SkeletonClock::Advance(1);
    EXPECT_EQ(listener->Take(), "[up]");
    EXPECT_EQ(other->Take(), "");
    EXPECT_FALSE(SkeletonClock::Holds(second));
    SkeletonClock::Advance(1);
    EXPECT_EQ(listener->Take(), "");
    DisplayObject::FreeReleased();
}
