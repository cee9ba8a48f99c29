/*
 * Sets a progress bar and a timer to chosen values in a running scene and checks what they show.
 * Both take their value directly from the test, so the edges can be hit exactly: values below
 * zero, above the whole, and just around a threshold.
 */
#include "framework/ObjectKinds/PlayProgressBar.h"
#include "framework/ObjectKinds/PlayTimer.h"
#include "framework/Scene/SceneRig.h"

#include "runtime/display/TextField.h"

using namespace Runtime;
using namespace Velm::Kivoro;

using TimeDisplay = SceneRig;

TEST_F(TimeDisplay, TheStripSlidesInUnderItsMask)
{
    const std::string area = Tag("progress_area", Tag("pos_x", "100") + Tag("pos_y", "60") +
                                                      Tag("scale_x", "0.5") + Tag("scale_y", "2"));
    Start("");
    const auto bar =
        scene->AddObject<PlayProgressBar>(Xml::Read(Thing("progress_bar", 2, 200, 30, "", area)));
    // This image joins the scene after the bar, yet the strip must end up as the last child, in
    // front of it.
    scene->InitObject(Xml::Read(Image(1, 200, 30)));
    Frame();
    EXPECT_FALSE(bar->bar_bg->Parent());
    EXPECT_EQ(scene->obj_cont->Children().back(), bar->bar_progress);
    EXPECT_EQ(bar->bar_mask->BoundsIn(nullptr), (Rect{100, 4, 200, 56}));
    // The strip keeps its size and is moved under the mask, which spans 100 to 300. At 25 percent
    // its right edge is at 100 + 0.25 * 200 = 150; -5 and 150 are held to the ends.
    for (const auto& [percent, right] : {std::pair{-5, 100.0}, {25, 150}, {150, 300}}) {
        bar->updateProgress(percent);
        EXPECT_EQ(bar->bar_progress->BoundsIn(nullptr), (Rect{right - 200, 4, 200, 56}));
    }
}

TEST_F(TimeDisplay, TheClockWarnsOnceAndRingsAtTheEnd)
{
    const auto timer = Start("")->AddObject<PlayTimer>(Xml::Read(Thing("timer", 0, 676, 8)));
    // Seconds are rounded up, so 60.5 reads 1:01, but less than 0.05 counts as the end and reads
    // 0. The warning comes 1.5 seconds before the true quarter: at 16.5 of 60, and below at 4 of
    // 10.
    const std::tuple<double, const char*, const char*> STEPS[] = {{600, "10:00", ""},
                                                                  {60.5, "1:01", ""},
                                                                  {59, "59", ""},
                                                                  {16.6, "17", ""},
                                                                  {16.5, "17", "25% of time left"},
                                                                  {0.06, "1", "25% of time left"},
                                                                  {0.04, "0", "end time"},
                                                                  {-3, "0", "end time"}};
    for (const auto& [left, text, label] : STEPS) {
        timer->UpdateProgress(left, 60);
        Frame(70);
        EXPECT_EQ(timer->time_field->Child<TextField>("timer_text")->Text(), text);
        EXPECT_EQ(timer->clock->CurrentLabel(), label) << left;
        EXPECT_EQ(timer->time_ended, left < 0.05);
    }
    timer->ResetTimer();
    EXPECT_FALSE(timer->time_ended);
    timer->UpdateProgress(4, 10);
    EXPECT_EQ(timer->clock->CurrentLabel(), "25% of time left");
}
