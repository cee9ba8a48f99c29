/*
 * Runs single animations through time and checks when they wait, turn, call back, stop and end.
 * The usual subject is rotate, whose cycle takes 2 / speed seconds and whose angle is the share of
 * the cycle times 360, so that time can be read off the rotation. The tests call Animate
 * themselves, with steps chosen to meet or to leap over the moments that matter. Two measures are
 * kept apart: progress.completed belongs to the current cycle, Completed() to the whole run.
 */
#include "Toy.h"
#include "core/Math/XorRandom.h"

#include <cmath>
#include <gtest/gtest.h>

using namespace Runtime;
using namespace Velm::Kivoro;

namespace
{

constexpr double STEP = 0.01;

struct Listener : Object
{
    void Hear(ObjectAnimation& animation) { heard.push_back(animation.Completed()); }
    std::vector<double> heard;
};

/// Seconds from the start of a run to its end; 100 for one without end.
double Length(ObjectAnimation& animation)
{
    int steps = 0;
    for (animation.Start(); animation.IsPlaying() && steps < 10000; steps++)
        animation.Animate(STEP);
    return steps * STEP;
}

} // namespace

TEST(ObjectAnimation, RunsForItsTime)
{
    struct
    {
        // A bounce goes there and back, 2 x 0.4 = 0.8 s. A timeout waits between cycles but not
        // after the last, 0.4 + 1 + 0.4 = 1.8, and start_timeout puts one more wait in front, 2.8.
        SettingData::Items items; // of a cycle of 0.4 s
        double seconds;
        // A bounce ends where it began, at 0, and a run without end has no share to tell and gives
        // -1.
        double share; // at the end
        // Of the current cycle, so 2.5 repeats end at 0.5. A negative value is not checked, as an
        // endless run is cut off anywhere.
        double completed;
    } const cases[] = {
        {{}, 0.4, 1, 1},
        {{{"bounce", "1"}}, 0.8, 0, 0},
        {{{"repeat", "3"}}, 1.2, 1, 1},
        {{{"repeat", "2.5"}}, 1, 1, 0.5},
        {{{"repeat", "0.5"}}, 0.2, 1, 0.5},
        {{{"repeat", "2"}, {"bounce", "1"}}, 1.6, 0, 0},
        {{{"repeat", "0"}}, 100, -1, -1},
        {{{"timeout", "1"}}, 0.4, 1, 1},
        {{{"timeout", "1"}, {"repeat", "2"}}, 1.8, 1, 1},
        {{{"timeout", "1"}, {"start_timeout", "1"}, {"repeat", "2"}}, 2.8, 1, 1},
        {{{"speed", "0"}}, 100, 0, 0},
    };
    for (const auto& test : cases) {
        const auto toy = Make<Toy>();
        SettingData::Items items = test.items;
        items.push_back({"keyword", "rotate"});
        // Comes after the items of the case, so that a speed of its own, such as the 0 above,
        // stands first and is the one that counts.
        items.push_back({"speed", "5"});
        const auto animation = toy->Add(items);
        std::string name;
        for (const auto& [key, value] : test.items)
            name += key + "=" + *value + " ";
        SCOPED_TRACE(name);
        EXPECT_NEAR(Length(*animation), test.seconds, 0.05);
        EXPECT_DOUBLE_EQ(animation->Completed(), test.share);
        if (test.completed >= 0) {
            EXPECT_DOUBLE_EQ(animation->progress.completed, test.completed);
        }
    }
}

TEST(ObjectAnimation, TellsTheShareOfARunOfSeveralCycles)
{
    const auto animation = Make<Toy>()->Add({{"keyword", "rotate"}, {"speed", "2"}, {"repeat", "4"}});
    double before = 0;
    for (animation->Start(); animation->IsPlaying(); animation->Animate(0.125)) {
        EXPECT_GE(animation->Completed(), before);
        before = animation->Completed();
    }
    // The loop ends before the finished share is read, so the last one seen is that after 31 of 32
    // steps, 0.96875. An eighth is exact in binary, so rounding adds no step.
    EXPECT_DOUBLE_EQ(before, 1 - 0.125 / 4);
}

TEST(ObjectAnimation, WaitsAPartOfAStepAndDrawsItsWaits)
{
    const auto toy = Make<Toy>();
    const auto animation = toy->Add({{"keyword", "rotate"},
                                     {"speed", "1"},
                                     {"timeout", "0.75"},
                                     {"repeat", "0"},
                                     {"random_timeout", "1"},
                                     {"start_timeout", "1"}});
    animation->Start();
    EXPECT_EQ(animation->progress.timeout, 0.75); // the first wait is never drawn
    animation->Animate(0.5);
    EXPECT_EQ(animation->progress.completed, 0);
    // Half of this step goes to the rest of the wait and half to the run: 0.25 s of a cycle of 2 s
    // is 0.125.
    animation->Animate(0.5);
    EXPECT_DOUBLE_EQ(animation->progress.completed, 0.125);

    Velm::XorRandom::SetSeed(7);
    for (int i = 0; i < 20; i++) {
        // 10 s outlast a wait and a cycle together, yet a step ends one cycle and draws one new
        // wait. The count of draws below relies on that.
        animation->Animate(10);
        const double hundredths = animation->progress.timeout * 100;
        EXPECT_NEAR(hundredths, std::round(hundredths), 1e-9);
        EXPECT_LE(hundredths, 75);
    }
    const double drawn = Velm::XorRandom::Random();
    Velm::XorRandom::SetSeed(7);
    for (int i = 0; i < 20; i++)
        Velm::XorRandom::Random();
    EXPECT_EQ(drawn, Velm::XorRandom::Random()); // one draw for each wait
}

TEST(ObjectAnimation, KeepsItsEndOrStops)
{
    const auto toy = Make<Toy>();
    const auto animation = toy->Add({{"keyword", "rotate"}, {"speed", "5"}});
    EXPECT_FALSE(animation->IsActivated());
    Length(*animation);
    EXPECT_EQ(animation->state, ObjectAnimation::STAT_FINISHED);

    // With false the run ends in STAT_STOP, but it still counts as finished and activated and
    // keeps its last pose.
    animation->Start(false);
    animation->Animate(1);
    EXPECT_EQ(animation->state, ObjectAnimation::STAT_STOP);
    EXPECT_TRUE(animation->IsFinished());
    EXPECT_TRUE(animation->IsActivated());
    EXPECT_EQ(animation->progress.rotation, 360);

    animation->Play(); // once more from its beginning
    animation->Animate(0.1);
    EXPECT_EQ(animation->progress.rotation, 90);
}

TEST(ObjectAnimation, IsLocked)
{
    const auto toy = Make<Toy>();
    const auto animation = toy->Add({{"keyword", "rotate"}, {"speed", "5"}});
    Length(*animation);
    animation->lock_active = animation->lock_playing = true;
    animation->Stop();
    EXPECT_TRUE(animation->IsFinished());
    animation->Start(); // stays at its end
    EXPECT_EQ(animation->state, ObjectAnimation::STAT_FINISHED);
    EXPECT_EQ(animation->progress.rotation, 360);

    // With a second repeat the locks no longer hold it at its end: this Start runs, and the Pause
    // after it is ignored.
    animation->repeat = 2;
    animation->Start();
    animation->Pause();
    EXPECT_TRUE(animation->IsPlaying());
    animation->Stop(true);
    EXPECT_FALSE(animation->IsActivated());
}

TEST(ObjectAnimation, IsForcedToItsEnd)
{
    struct
    {
        const char* bounce;
        double played;  // seconds before
        int steps_left; // of 0.1 s
    } const cases[] = {{"0", 0.1, 1}, {"1", 0.1, 5}, {"1", 0.6, 4}};
    for (const auto& test : cases) {
        for (const bool paused : {false, true}) {
            const auto toy = Make<Toy>();
            const auto animation = toy->Add({{"keyword", "rotate"}, {"speed", "5"}, {"bounce", test.bounce}});
            animation->Start();
            for (double time = 0; time < test.played - 1e-9; time += 0.1)
                animation->Animate(0.1);
            if (paused)
                animation->Pause();
            // Forcing cuts the way out to about one step, but a way back still takes its four
            // steps of 0.1 s, so a bounce forced on the way out needs 1 + 4 = 5. A paused run must
            // be set going again, or it would keep the angle at which it was paused.
            toy->animator->ForceFinishAnimation(animation);
            int steps = 0;
            for (; animation->IsPlaying(); steps++)
                animation->Animate(0.1);
            EXPECT_NEAR(steps, test.steps_left, 1) << test.bounce << " " << test.played << " " << paused;
            EXPECT_EQ(animation->progress.rotation, *test.bounce == '1' ? 0 : 360);
        }
    }
}

TEST(ObjectAnimation, CallsBackOnTheWayAndAtTheEnd)
{
    const auto half = Make<Listener>(), late = Make<Listener>(), end = Make<Listener>();
    const auto toy = Make<Toy>();
    const auto animation = toy->Add({{"keyword", "rotate"}, {"speed", "2"}});
    animation->AddCallback({half, &Listener::Hear}, 0.5);
    animation->AddCallback({late, &Listener::Hear}, 0.9);
    animation->AddCallback({end, &Listener::Hear});
    // A cycle takes 1 s. Steps of 0.125 meet 0.5 exactly but pass 0.9 between 0.875 and 1, so the
    // late listener hears 1. The callbacks stay for the second run and are called once more each.
    for (const double step : {0.125, 2.0}) { // the second leaps over all of them
        for (animation->Start(); animation->IsPlaying(); animation->Animate(step))
            continue;
        animation->Preheat(); // doesn't end it again
    }
    EXPECT_EQ(half->heard, (std::vector<double>{0.5, 1}));
    EXPECT_EQ(late->heard, (std::vector<double>{1, 1}));
    EXPECT_EQ(end->heard, (std::vector<double>{1, 1}));

    animation->bounce = true; // the turning point is not the end
    animation->Start();
    for (int i = 0; i < 9; i++)
        animation->Animate(0.125);
    EXPECT_EQ(end->heard.size(), 2u);
}

TEST(ObjectAnimation, IsAimed)
{
    const auto toy = Make<Toy>();
    const auto turn = toy->Add({{"keyword", "rotate"}}, "turn");
    turn->AnimateRotationTo(90);
    EXPECT_DOUBLE_EQ(turn->amount, 25);
    turn->AnimatePositionTo(310, 180);
    EXPECT_EQ(turn->direction, (Point{10, -20}));

    const auto grow = toy->Add({{"keyword", "scale"}}, "grow");
    toy->SetScale(-1, 1);
    // The toy is mirrored in x, so the offset counts in its own sense: 1.1 - (-1) = 2.1 becomes
    // -2.1. In y it is plainly 1.1 - 1.
    grow->AnimateScaleTo(1.1, 1.1);
    EXPECT_NEAR(grow->scale.x, -2.1, 1e-9);
    EXPECT_NEAR(grow->scale.y, 0.1, 1e-9);
}
