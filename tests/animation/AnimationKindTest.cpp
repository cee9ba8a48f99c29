
/*
 * Checks what the kinds of animation draw, first at fixed shares of a run and then over whole
 * runs. The table of poses writes a share into a started animation and draws it with no time
 * passing, so its cases depend on neither speed nor frame rate. The tests below it step through
 * time in beats of a sixtieth of a second. Those about masks and frames go through the controller,
 * because they look at the object and not just at the animation's progress.
 */
#include "animation/Animations/AnimationKind.h"

#include "Allocations.h"
#include "Toy.h"
#include "core/Math/XorRandom.h"

#include <cmath>
#include <gtest/gtest.h>

using namespace Runtime;
using namespace Velm::Kivoro;

namespace
{

// What an animation adds to its object. Position, scale and rotation are offsets, so the defaults,
// with a scale of 0 and an alpha of 1, mean an object drawn just as it stands.
struct Pose
{
    Point position = {};
    Point scale = {};
    double rotation = 0;
    double alpha = 1;
};

struct PoseCase
{
    SettingData::Items items;
    double completed;
    Pose pose;
};

// GoogleTest finds this through the namespace of PoseCase and names a failed case with it;
// otherwise the report would show the bytes of the struct.
void PrintTo(const PoseCase& test, std::ostream* out)
{
    for (const auto& [name, value] : test.items)
        *out << name << "=" << value.value_or("") << " ";
    *out << "at " << test.completed;
}

class PoseTest : public testing::TestWithParam<PoseCase>
{
};

} // namespace

TEST_P(PoseTest, IsDrawnFromProgress)
{
    const PoseCase& test = GetParam();
    const auto toy = Make<Toy>();
    const auto animation = toy->Add(test.items);
    animation->Start();
    // Start begins the run anew, so the share is written after it. The step of 0 then draws the
    // pose without moving the share on.
    animation->progress.completed = test.completed;
    animation->Animate(0);
    const AnimationData& drawn = animation->progress;
    constexpr double NEAR = 1e-6;
    EXPECT_NEAR(drawn.position.x, test.pose.position.x, NEAR);
    EXPECT_NEAR(drawn.position.y, test.pose.position.y, NEAR);
    EXPECT_NEAR(drawn.scale.x, test.pose.scale.x, NEAR);
    EXPECT_NEAR(drawn.scale.y, test.pose.scale.y, NEAR);
    EXPECT_NEAR(drawn.rotation, test.pose.rotation, NEAR);
    EXPECT_NEAR(drawn.alpha, test.pose.alpha, NEAR);
}

// Where some numbers come from: jump at 0.4 shrinks the height to 0.6, which lifts the lower edge
// from 40 to 24, and the offset of 16 puts it back. rotate takes its amount as a percentage of a
// full turn, so 25 gives 90. swing_around keeps its anchor in place: turned by 90 degrees, (0,
// -50) comes to (50, 0), and (-50, -50) brings it back. swing_around_axis adds the angle of its
// direction, 45 for (10, 10), to 180 or -180. A scale to nothing hides the object shortly before
// the end, between 0.98 and 0.99.
INSTANTIATE_TEST_SUITE_P(
    Kinds, PoseTest,
    testing::Values(
        PoseCase{{{"keyword", "jump"}}, 0.4, {.position = {0, 16}, .scale = {0, -0.4}}},
        PoseCase{{{"keyword", "jump"}}, 0.6, {}}, PoseCase{{{"keyword", "jump"}}, 1, {.position = {0, -100}}},
        PoseCase{{{"keyword", "_pulsate"}}, 1, {.scale = {0.2, 0.2}}},
        PoseCase{{{"keyword", "bounce"}}, 0, {.scale = {0.5, 0.5}}}, PoseCase{{{"keyword", "bounce"}}, 1, {}},
        PoseCase{{{"keyword", "scale"}, {"scale", "-1,-1"}}, 0.98, {.scale = {-0.98, -0.98}}},
        PoseCase{{{"keyword", "scale"}, {"scale", "-1,-1"}}, 0.99, {.scale = {-0.99, -0.99}, .alpha = 0}},
        PoseCase{{{"keyword", "scale"}, {"scale", "1,0"}, {"amount", "25"}}, 0.5, {.scale = {0.25, 0}}},
        PoseCase{
            {{"keyword", "smoke"}, {"amount", "100"}, {"direction", "0,-80"}},
            std::sqrt(0.5),
            {.position = {0, -80 * std::sqrt(0.5)}, .scale = {1.5 * std::sqrt(0.5), 1.5 * std::sqrt(0.5)}}},
        PoseCase{{{"keyword", "slide_curved"}, {"direction", "100,0"}, {"amount", "0"}},
                 0.5,
                 {.position = {50, 250}}},
        PoseCase{{{"keyword", "slide_wavy"}, {"direction", "0,100"}}, 0.05, {.position = {-10, 5}}},
        PoseCase{{{"keyword", "slide_float"}, {"direction", "100,0"}}, 0, {}},
        PoseCase{{{"keyword", "slide_float"}, {"direction", "100,0"}}, 0.5, {.position = {125, 0}}},
        PoseCase{{{"keyword", "slide_float"}, {"direction", "100,0"}}, 1, {.position = {100, 0}}},
        PoseCase{
            {{"keyword", "slide_float"}, {"direction", "100,0"}, {"invert", "1"}}, 0, {.position = {125, 0}}},
        PoseCase{{{"keyword", "slide_float"}, {"direction", "100,0"}, {"invert", "1"}},
                 0.5,
                 {.position = {25, 0}}},
        PoseCase{{{"keyword", "slide_float"}, {"direction", "100,0"}, {"invert", "1"}}, 1, {}},
        PoseCase{{{"keyword", "wave"}, {"direction", "10,0"}}, 1, {.position = {-10, 0}}},
        PoseCase{{{"keyword", "wave"}, {"direction", "10,0"}, {"amount", "10"}}, 1, {}},
        PoseCase{{{"keyword", "rotate"}, {"amount", "25"}}, 1, {.rotation = 90}},
        PoseCase{
            {{"keyword", "rotate"}, {"direction", "30,40"}}, 0.5, {.position = {60, 80}, .rotation = 180}},
        PoseCase{{{"keyword", "swing"}}, 0, {.rotation = -180}},
        PoseCase{{{"keyword", "swing"}}, 1, {.rotation = 180}},
        PoseCase{{{"keyword", "swing_around"}, {"anchor", "0,-50"}, {"amount", "50"}},
                 1,
                 {.position = {-50, -50}, .rotation = 90}},
        PoseCase{{{"keyword", "swing_around_axis"}, {"direction", "10,10"}}, 0.25, {.rotation = 225}},
        PoseCase{{{"keyword", "swing_around_axis"}, {"direction", "10,10"}}, 0.75, {.rotation = -135}},
        PoseCase{{{"keyword", "swing_around_axis"}}, 0.25, {.rotation = 180}},
        PoseCase{{{"keyword", "fade"}}, 0.25, {.alpha = 0.75}},
        PoseCase{{{"keyword", "fade"}, {"invert", "1"}, {"amount", "50"}}, 1, {.alpha = 0.5}},
        PoseCase{{{"keyword", "blink"}}, 0.49, {.alpha = 1}},
        PoseCase{{{"keyword", "blink"}}, 0.5, {.alpha = 0}}));

namespace
{

constexpr double BEAT = 1.0 / 60;

/// Steps an animation until it has ended, and gives the positions that it drew on the way.
std::vector<Point> WayOf(ObjectAnimation& animation)
{
    std::vector<Point> way;
    animation.Start();
    way.push_back(animation.progress.position);
    // The cap ends the loop for a run without end, after 999 beats or about 17 s.
    while (animation.IsPlaying() && way.size() < 1000) {
        animation.Animate(BEAT);
        way.push_back(animation.progress.position);
    }
    return way;
}

} // namespace

TEST(AnimationKind, SlidesThereAndBackInTurns)
{
    const auto toy = Make<Toy>();
    const auto slide = toy->Add({{"keyword", "slideCycle"}, {"direction", "100,0"}});
    // The order counts: a new Start turns the slide round, so the first run comes home from 100
    // and the second goes away from 0.
    const std::vector<Point> home = WayOf(*slide), away = WayOf(*slide);
    EXPECT_EQ(home.front().x, 100);
    EXPECT_EQ(home.back().x, 0);
    EXPECT_EQ(away.front().x, 0);
    EXPECT_EQ(away.back().x, 100);

    // A preheat, as every object gets one, must not make the first slide a leap.
    const auto fresh = toy->Add({{"keyword", "slideCycle"}, {"direction", "100,0"}}, "another");
    fresh->Preheat();
    const std::vector<Point> first = WayOf(*fresh);
    // More than 100 positions take at least 100 beats, or 1.67 s, so the way is really slid and
    // not done in one step.
    EXPECT_GT(first.size(), 100u);
    EXPECT_EQ(first.front().x, 0);
    EXPECT_EQ(first.back().x, 100);
}

TEST(AnimationKind, CrossesTheSceneInPassesOfOneLength)
{
    const auto toy = Make<Toy>();
    const auto slide =
        toy->Add({{"keyword", "slide_scene"}, {"direction", "180,0"}, {"amount", "0"}, {"repeat", "0"}});
    slide->Start();
    std::vector<int> starts;
    double before = -1;
    for (int beat = 0; beat < 200; beat++) {
        slide->Animate(BEAT);
        EXPECT_LE(slide->progress.position.x, 180.000001);
        if (slide->progress.position.x < before)
            starts.push_back(beat);
        before = slide->progress.position.x;
    }
    // Needed before the loop, which would pass without one comparison if the slide never turned
    // back. At 36 beats a pass, 200 beats hold five turns.
    ASSERT_GE(starts.size(), 4u);
    for (size_t i = 1; i < starts.size(); i++) // 3 / 5 seconds, and a step to turn back
        EXPECT_NEAR(starts[i] - starts[i - 1], 36, 2);
}

TEST(AnimationKind, HidesAfterItsWait)
{
    const auto toy = Make<Toy>();
    const auto hide = toy->Add({{"keyword", "hide"}, {"timeout", "2"}, {"start_timeout", "1"}});
    hide->Start();
    hide->Preheat(); // as objects do once they stand
    // 119 beats are 1.98 s, just short of the wait. Two more follow below instead of one, because
    // 120 sixtieths added up may fall a hair short of 2.
    for (int beat = 0; beat < 119; beat++)
        hide->Animate(BEAT);
    EXPECT_EQ(hide->progress.alpha, 1);
    EXPECT_TRUE(hide->AcceptsTouches());
    hide->Animate(BEAT);
    hide->Animate(BEAT);
    EXPECT_EQ(hide->progress.alpha, 0);
    EXPECT_TRUE(hide->IsFinished());
    EXPECT_FALSE(hide->AcceptsTouches());
}

TEST(AnimationKind, StepsThroughFrames)
{
    const std::string_view markup = "<clips><clip name='Five'><frame at='5'/></clip></clips>";
    const auto clips = ClipLibrary::Read(Bytes(markup.begin(), markup.end()));
    struct Flipbook : AnimatedObject
    {
        using AnimatedObject::AnimatedObject;
    };
    const auto book = Make<Flipbook>(clips->Root());
    const auto animator = Make<AnimationController>(book);
    animator->object_child = book;
    const auto back = animator->SetAnim(
        Make<SettingData>("field", SettingData::Items{{"keyword", "change_frame"}, {"invert", "1"}}));
    EXPECT_EQ(book->CurrentFrame(), 1);
    // Inverted, a run goes one frame back, and before frame 1 comes the last one. A single beat
    // ends the run, so the next frame needs a new start.
    for (const int frame : {5, 4, 3}) {
        animator->StartAnimation(back);
        animator->Update(BEAT);
        EXPECT_EQ(book->CurrentFrame(), frame);
        EXPECT_TRUE(back->IsFinished());
    }
    const auto random = animator->SetAnimByKeyword("another", "random_frame");
    random->repeat = 0;
    random->Start();
    for (int i = 0; i < 50; i++) {
        animator->Update(BEAT);
        EXPECT_GE(random->progress.frame, 1);
        EXPECT_LE(random->progress.frame, 5);
    }
}

TEST(AnimationKind, FliesAboutWithinItsMargin)
{
    const auto toy = Make<Toy>();
    Velm::XorRandom::SetSeed(1);
    const auto fly = toy->Add({{"keyword", "random_fly"}, {"scale", "2,2"}});
    fly->Start();
    Rect flown;
    for (int beat = 0; beat < 3000; beat++) {
        fly->Animate(BEAT);
        flown = flown.Union({fly->progress.position.x, fly->progress.position.y, 1e-9, 1e-9});
    }
    // The way may reach one object size to either side, 100 across and 80 down. The checks of
    // width and height are needed as well, since standing still would keep within these limits
    // too.
    EXPECT_GE(flown.x, -100);
    EXPECT_LE(flown.Right(), 101);
    EXPECT_GE(flown.y, -80);
    EXPECT_LE(flown.Bottom(), 81);
    EXPECT_GT(flown.width, 50);
    EXPECT_GT(flown.height, 50);

    const auto no_margin = toy->Add({{"keyword", "random_fly"}, {"repeat", "1"}});
    no_margin->Start();
    no_margin->Animate(1);
    EXPECT_EQ(no_margin->progress.rotation, 0) << "without room to fly it stands still";
    EXPECT_TRUE(no_margin->IsEndless()) << "so that no scene waits for it";
}

TEST(AnimationKind, FillsFromBelow)
{
    const auto toy = Make<Toy>();
    const auto fill = toy->Add({{"keyword", "fill"}});
    toy->animator->StartAnimation(fill);
    fill->progress.completed = 0.25;
    toy->animator->Update(0);
    EXPECT_EQ(toy->Mask(), fill->object_mask);
    // A quarter of the height of 80 is 20, measured up from the lower edge at 40. On the stage
    // that is 220 to 240, so a touch at 225 hits and one at 200 does not.
    EXPECT_EQ(fill->object_mask->BoundsIn(toy.Get()), (Rect{-50, 20, 100, 20}));
    EXPECT_TRUE(toy->HitsShape({300, 225}));
    EXPECT_FALSE(toy->HitsShape({300, 200}));

    // Renaming the running animation is enough for the next update to draw the other kind at the
    // same share: 0.75 x 80 = 60 is left.
    fill->preset_keyword = "empty_ani"; // from above then, and ever less
    toy->animator->Update(0);
    EXPECT_EQ(fill->object_mask->BoundsIn(toy.Get()), (Rect{-50, -40, 100, 60}));
}

TEST(AnimationKind, SlidesUnderAWindowThatStands)
{
    const auto toy = Make<Toy>();
    toy->SetRotation(30);
    toy->SetScale(-0.5, 2);
    const auto slide = toy->Add({{"keyword", "slide_masked"}, {"direction", "70,-20"}, {"scale", "0,0"}});
    toy->animator->StartAnimation(slide);
    slide->progress.completed = 0.5;
    toy->animator->Update(0);
    // The controller gives the offset, here (35, -10), and the test adds it to the toy's place
    // itself. The window must not go along.
    toy->SetPosition(300 + toy->animator->x, 200 + toy->animator->y);
    EXPECT_EQ(toy->animator->x, 35);
    // Seen from outside, the window stays centred on (300, 200). It takes the size of the scaled
    // toy, 100 x 0.5 = 50 by 80 x 2 = 160, but not its turn of 30 degrees, which would make this
    // box larger.
    const Rect window = slide->object_mask->BoundsIn(nullptr);
    EXPECT_NEAR(window.x, 275, 1e-9);
    EXPECT_NEAR(window.y, 120, 1e-9);
    EXPECT_NEAR(window.width, 50, 1e-9);
    EXPECT_NEAR(window.height, 160, 1e-9);
}

TEST(AnimationKind, MeasuresItsObjectWithoutTheMaskOfAnother)
{
    const auto toy = Make<Toy>();
    const auto in = toy->Add({{"keyword", "slide_masked"}}, "in");
    const auto out = toy->Add({{"keyword", "slide_masked"}}, "out");
    toy->animator->StartAnimation(in);
    toy->animator->StartAnimation(out);
    // Without a scale the window is twice the object each way. 200 x 160 shows that the second
    // slide was measured from the 100 x 80 of the toy, although the first had already been
    // started.
    EXPECT_EQ(out->object_mask->Bounds(), (Rect{-100, -80, 200, 160}));
}

TEST(AnimationKind, AllRunWithoutAllocating)
{
    for (const AnimationKind& kind : AnimationKind::ALL) {
        const auto toy = Make<Toy>();
        // Building and starting allocate, so they stay outside the count. The endless repeat keeps
        // the animation from running out early, and the scale gives random_fly the room without
        // which it would stand still.
        toy->animator->StartAnimation(
            toy->Add({{"keyword", kind.keyword}, {"repeat", "0"}, {"direction", "30,40"}, {"scale", "1,1"}}));
        const auto run = [&] {
            for (int beat = 0; beat < 400; beat++)
                toy->animator->Update(BEAT);
        };
        EXPECT_EQ(AllocationsOf(run), 0) << kind.keyword;
    }
}
