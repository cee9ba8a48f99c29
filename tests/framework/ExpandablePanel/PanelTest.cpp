/*
 * Tests the panel that slides a web page in from the side, and the controller that opens links.
 * The fixture places a panel on a stage and sends the touches of a simulated hand to it; taken
 * holds the panel's latest answer. The panel reports opening and closing to Owner, which collects
 * them as letters, so the order and the number of the calls can be compared.
 */
#include "Kept.h"
#include "core/Hand.h"
#include "core/HeardLog.h"
#include "core/Storage/Data.h"
#include "core/UI/Art.h"
#include "framework/ExpandablePanel/WebViewPanel.h"
#include "framework/WebView/WebViewController.h"

#include "runtime/picture/Drawing.h"

#include <gtest/gtest.h>

using namespace Runtime;
using namespace Velm;
using Controllers::WebViewController;

namespace
{

constexpr Point ON_PAGE = {512, 400};
constexpr Point BESIDE_PAGE = {20, 400};

struct Owner : Object
{
    void Expanded() { heard += "E"; }
    void Collapsed() { heard += "C"; }
    std::string heard;
};

struct PanelTest : testing::Test
{
    PanelTest()
    {
        // Set before AlignLeft, which takes the border into account: the button stands at 104 -
        // 50.
        Data::border_x = 50;
        hand.stage->Add(panel);
        hand.offer = [this](const auto& point) { taken = panel->CheckTouch(point); };
        panel->expand_callback = {owner, &Owner::Expanded};
        panel->collapse_callback = {owner, &Owner::Collapsed};
        panel->InitContent();
        panel->AlignLeft();
        panel->url = "https://example.org/privacy";
        panel->Show();
        hand.Frame(30);
    }
    // Returns whether the panel took the touch, as last noted by the offer callback.
    bool Tap(Point at)
    {
        Hand::Press(at);
        hand.Frame(2);
        Hand::Lift(at);
        hand.Frame(2);
        return taken;
    }

    HeardLog log;
    Hand hand;
    Art art;
    // Members are initialised before the constructor's body runs, so this sees the border before
    // it becomes 50.
    Kept<double> border{Data::border_x};
    const Ref<Owner> owner = Make<Owner>();
    const Ref<Kivoro::WebViewPanel> panel =
        Symbol::Named("Velm.Kivoro.WebViewPanelPrivacy").New<Kivoro::WebViewPanel>();
    bool taken = false;
};

} // namespace

TEST_F(PanelTest, ItsButtonOpensThePageAndATapBesideThePageClosesIt)
{
    EXPECT_EQ(panel->btn_expand->X(), 104 - 50);
    EXPECT_EQ(panel->bg_overlay->BoundsIn(nullptr).Centre().x, 512);
    EXPECT_FALSE(Tap(ON_PAGE));
    // Opening is heard twice, when it starts and when it is done, and closing once. The text grows
    // over both rounds.
    for (const char* heard : {"EEC", "EECEEC"}) {
        EXPECT_TRUE(Tap(panel->btn_expand->Position()));
        EXPECT_EQ(panel->ui_state, panel->UI_STAT_EXPANDING);
        // While the panel is still moving, a tap on the page isn't taken.
        EXPECT_FALSE(Tap(ON_PAGE));
        hand.Frame(20);
        EXPECT_TRUE(panel->IsExpanded());
        EXPECT_NE(panel->web_view->text_warning->Text(), ""); // there is no window for a page

        EXPECT_TRUE(Tap(ON_PAGE));
        EXPECT_TRUE(panel->IsExpanded());
        EXPECT_TRUE(Tap(BESIDE_PAGE));
        EXPECT_TRUE(panel->IsCollapsed());
        EXPECT_FALSE(panel->web_view->IsVisible() || panel->bg_overlay->IsVisible());
        EXPECT_EQ(owner->heard, heard);
        hand.Frame(30);
    }
}

TEST_F(PanelTest, NoWayOfClosingLeavesThePageBehind)
{
    panel->Collapse();
    EXPECT_EQ(owner->heard, ""); // it was never open

    panel->Expand();
    panel->btn_close->SetClicked();
    EXPECT_FALSE(panel->web_view->IsVisible());
    // Just one E, because no frame has run in which the opening could finish.
    EXPECT_EQ(owner->heard, "EC");

    // With false the page is enabled at once, without a frame in between.
    panel->Expand(false);
    EXPECT_EQ(panel->web_view->state, panel->web_view->STAT_ENABLED);
    panel->Destroy();
    EXPECT_EQ(panel->web_view->state, panel->web_view->STAT_DISABLED);
    // Destroying the open panel is heard as two C after the E of this opening.
    EXPECT_EQ(owner->heard, "ECECC");
    EXPECT_FALSE(panel->Parent());
}

TEST_F(PanelTest, AnIconIsFittedIntoTheButtonsBox)
{
    const Ref<Clip> holder = panel->btn_expand->obj;
    // Measured before the first SetIcon, since this is the box that later icons must fit.
    const Rect box = panel->btn_expand->icon_obj->BoundsIn(holder.Get());
    const int children = holder->Count();
    // The longer side decides: 300 by 200 is scaled by its width and 10 by 40 by its height. Small
    // icons grow to the box as well.
    for (const Point size : {Point{300, 200}, Point{10, 40}, Point{7, 7}}) {
        const auto icon = Make<Shape>();
        icon->GetDrawing().BeginFill(0);
        icon->GetDrawing().Rectangle(0, 0, size.x, size.y);
        icon->GetDrawing().EndFill();
        panel->SetIcon(icon);
        const Rect shown = icon->BoundsIn(holder.Get());
        EXPECT_NEAR(std::max(shown.width, shown.height), box.width, 0.01);
        EXPECT_NEAR(shown.width / shown.height, size.x / size.y, 0.01);
        EXPECT_NEAR((shown.Centre() - box.Centre()).Length(), 0, 0.01);
        // The count is the same after each round, so a new icon takes the place of the last one.
        EXPECT_EQ(holder->Count(), children + 1);
    }
}

TEST_F(PanelTest, TheFrameOfLinksOpensWebPagesAloneAndThenIsGoneAgain)
{
    const auto frame = Symbol::Named("Velm.Controllers.WebViewController").New<WebViewController>();
    // Put behind the panel, so that the index of 1 after Show proves that the frame came to the
    // front.
    hand.stage->AddAt(frame, 0);
    const auto run = [&](int frames) {
        for (int i = 0; i < frames; i++) {
            hand.Frame();
            // The controller is updated by hand after each frame, so 40 frames give it two thirds
            // of a second.
            frame->Update(1.0 / 60);
        }
    };
    const auto touch = [&](Point at) { return frame->CheckTouch(Make<InputPoint>(at)); };
    // Three of these are refused, the empty one included. The market address is passed on to be
    // opened elsewhere, so no page covers the stage for it either.
    for (const char* other : {"file:///etc/passwd", "javascript:alert(1)", "", "market://details?id=farm"}) {
        frame->Show(other);
        EXPECT_FALSE(touch(ON_PAGE)) << other;
    }
    EXPECT_EQ(log.Count("is not opened"), 3);
    EXPECT_EQ(log.Count("opens market://details?id=farm"), 1);

    // The scheme is accepted in capitals too.
    frame->Show("HTTP://example.org");
    EXPECT_EQ(hand.stage->IndexOf(frame.Get()), 1);
    run(10);
    EXPECT_TRUE(touch(BESIDE_PAGE)); // too early to close it
    run(40);
    EXPECT_EQ(frame->panel->state, frame->panel->STAT_ENABLED);
    EXPECT_TRUE(touch(BESIDE_PAGE));
    run(40);
    EXPECT_FALSE(touch(ON_PAGE) || hand.stage->TopmostAt(ON_PAGE));

    frame->Show("http://example.org");
    run(40);
    frame->RemoveFromParent(); // with the game
    EXPECT_EQ(frame->panel->state, frame->panel->STAT_DISABLED);
}
