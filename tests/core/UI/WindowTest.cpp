/*
 * Plays windows, a toast, a text field with a hint and the edge mask against a test application.
 * Time passes in frames of a sixtieth of a second: the application beats first, then the object
 * under test is updated, and the states are checked shortly before and after a deadline. The
 * windows take their animations from frame labels, so the clip written out here needs the labels
 * for coming in and going out.
 */
#include "core/UI/Window.h"

#include "core/Storage/Data.h"
#include "core/UI/Art.h"
#include "core/UI/DynamicMask.h"
#include "core/UI/GlobalMessage.h"

#include "runtime/TestApplication.h"
#include "runtime/screen/Screen.h"

#include <cmath>
#include <gtest/gtest.h>

using namespace Runtime;
using namespace Velm;

namespace
{

constexpr std::string_view WINDOW = R"(<clips>
    <clip name="Window">
        <frame label="anim_in"/>
        <frame at="5" label="in" do="stop"/>
        <frame label="anim_out"/>
        <frame at="10" label="out" do="stop"/>
    </clip>
</clips>)";

// Counts the calls of Finalize, so that a test can tell how often a window was finished and not
// just which state it reached.
struct CountingWindow : Window
{
    using Window::Window;
    void Finalize() override { finalized++; }
    int finalized = 0;
};

class WindowTest : public testing::Test
{
protected:
    template <class T>
    void Frames(T& object, double seconds)
    {
        // Rounding keeps the number of frames exact where the product isn't: 1.9 x 60 may fall
        // just short of 114, and truncating would lose a frame.
        for (int i = 0; i < std::lround(seconds * 60); i++) {
            test.Beat();
            object.Update(1.0 / 60);
        }
    }

    TestApplication test;
    Art art;
};

} // namespace

TEST_F(WindowTest, ClosesAfterATimeAndPlaysOut)
{
    const auto library = ClipLibrary::Read(Bytes(WINDOW.begin(), WINDOW.end()));
    const auto window = Make<CountingWindow>(library->Root());
    EXPECT_FALSE(window->IsVisible());
    window->Show();
    EXPECT_EQ(window->state, Window::STAT_ENABLED);
    EXPECT_TRUE(window->IsVisible());
    window->Close(2);
    Frames(*window, 1.9);
    EXPECT_EQ(window->state, Window::STAT_CLOSE_TIMEOUT);
    EXPECT_EQ(window->finalized, 1);
    // 1.9 + 0.15 = 2.05 seconds, just past the timeout of 2.
    Frames(*window, 0.15);
    EXPECT_EQ(window->state, Window::STAT_ANIM_OUT);
    EXPECT_EQ(window->finalized, 2);

    // Showing a window that is closing calls the closing off; otherwise it would be hidden within
    // the second that follows.
    window->Show(); // while it goes
    Frames(*window, 1);
    EXPECT_TRUE(window->IsVisible());
    window->Close();
    Frames(*window, 0.2);
    EXPECT_EQ(window->state, Window::STAT_DISABLED);
    EXPECT_FALSE(window->IsVisible());

    // Without a label for going out there is nothing to wait for, and an update of no duration is
    // enough to hide the window.
    window->anim_out.clear();
    window->Show();
    window->Close();
    window->Update(0);
    EXPECT_FALSE(window->IsVisible());
}

TEST_F(WindowTest, ShowsAToastForThreeSecondsAfterTheLastMessage)
{
    // No toast exists yet, and the call has to bear that.
    GlobalMessage::Show("too early");
    const auto toast = Symbol::Named("Velm.GlobalMessage").New<GlobalMessage>();
    test.stage->Add(toast);
    GlobalMessage::Show("one");
    Frames(*toast, 1);
    EXPECT_EQ(toast->state, GlobalMessage::STAT_ENABLED);
    GlobalMessage::Show("two");
    EXPECT_EQ(toast->obj->t_text->Text(), "two");
    // This is 3.9 seconds after "one" but 2.9 after "two", so the toast is still up only because
    // the second message restarted the time.
    Frames(*toast, 2.9);
    EXPECT_EQ(toast->state, GlobalMessage::STAT_ENABLED);
    Frames(*toast, 0.2);
    EXPECT_EQ(toast->state, GlobalMessage::STAT_ANIM_OUT);
    // A message that arrives while the toast goes out brings it back in from the start of its
    // animation.
    GlobalMessage::Show("three");
    EXPECT_EQ(toast->CurrentLabel(), "anim_in");
    Frames(*toast, 4);
    EXPECT_EQ(toast->state, GlobalMessage::STAT_DISABLED);
    EXPECT_FALSE(toast->IsVisible());
}

TEST_F(WindowTest, HidesTheHintWhileSomethingIsTyped)
{
    constexpr std::string_view FIELD = R"(<clips>
        <clip name="Field"><text name="t_hint" width="90">Name?</text><text name="t_text" width="90" input="yes"/></clip>
    </clips>)";
    const auto field = Make<TextObj>(ClipLibrary::Read(Bytes(FIELD.begin(), FIELD.end()))->Root());
    test.stage->Add(field);
    field->Show("Ann");
    EXPECT_FALSE(field->t_hint->IsVisible());
    field->Show();
    EXPECT_TRUE(field->t_hint->IsVisible());
    // The field is still empty here, so the focus alone hides the hint, and losing it brings the
    // hint back.
    test.stage->SetFocus(field->t_text);
    EXPECT_FALSE(field->t_hint->IsVisible());
    test.stage->SetFocus(nullptr);
    EXPECT_TRUE(field->t_hint->IsVisible());
}

TEST_F(WindowTest, CoversWhatLiesBeyondTheDesign)
{
    const auto mask = Symbol::Named("Velm.DynamicMask").New<DynamicMask>();
    test.stage->Add(mask);
    // The design measures 1024 x 768, and each side must begin exactly where the border ends: with
    // x = 170 the right one starts at 1194, with y = 96 the bottom one at 864.
    for (const auto& [x, y] : {std::pair(170.0, 0.0), std::pair(0.0, 96.0)}) {
        Data::border_x = x;
        Data::border_y = y;
        mask->Resize();
        EXPECT_EQ(mask->left_side->BoundsIn(nullptr).Right(), -x);
        EXPECT_EQ(mask->right_side->BoundsIn(nullptr).Left(), 1024 + x);
        EXPECT_EQ(mask->top_side->BoundsIn(nullptr).Bottom(), -y);
        EXPECT_EQ(mask->bottom_side->BoundsIn(nullptr).Top(), 768 + y);
    }
    // The loop leaves 96 here, while border_x is already back at 0 from its second round.
    Data::border_y = 0;

    Screen& screen = test.application->GetScreen();
    screen.Resize(1920, 1043); // where the stage begins between two pixels
    Data::CalcSize();
    mask->Resize();
    // The side has to meet the screen's edge to a millionth of a pixel, so a position rounded to
    // whole pixels of the stage would fail.
    EXPECT_NEAR(screen.ToDevice(mask->right_side->BoundsIn(nullptr)).x, 1920, 1e-6);
}
