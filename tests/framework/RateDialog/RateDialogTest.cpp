/*
 * Leads the rate dialog through its paths with simulated taps: a yes to the store, a no to a
 * feedback form that is posted to a local server, and a tap beside it to nothing. Each tap is a
 * press and a lift with frames between them, in which the dialog is updated and offered the touch.
 * The dialog depends on global settings, saved data and the current app, so the fixture sets these
 * before it calls InitRateUs, and a test that changes them calls it again.
 */
#include "framework/RateDialog/RateDialog.h"

#include "Kept.h"
#include "core/Configuration/Config.h"
#include "core/Hand.h"
#include "core/HeardLog.h"
#include "core/Storage/Data.h"
#include "core/Storage/SavedData.h"
#include "core/TestServer.h"
#include "core/UI/Art.h"
#include "data/AppData/AppData.h"

#include <gtest/gtest.h>

using namespace Runtime;
using namespace Velm;
using namespace Velm::Kivoro;

namespace
{

struct RateDialogTest : testing::Test
{
    RateDialogTest()
    {
        // The Kept members are initialised before this body, so they are handed the global values
        // before these lines overwrite them.
        Config::show_rate_us = true;
        Config::editor_mode = false;
        Config::device = Config::DEVICE_AND;
        SavedData::InitGlobal();
        SavedData::Init("farm");
        Data::current_app = Make<AppData>();
        // The ampersand shows whether the title is encoded when it is sent.
        Data::current_app->title = "Cows & hens";
        Data::current_app->bundle_id = "com.farm";
        hand.stage->Add(dialog);
        // Does the part of the game window, which would pass touches on to the dialog.
        hand.offer = [this](const auto& point) { dialog->CheckTouch(point); };
        dialog->InitRateUs();
    }
    ~RateDialogTest() override { SavedData::Reset(); }

    void Run(int frames)
    {
        for (int i = 0; i < frames; i++) {
            hand.Frame();
            dialog->Update(1.0 / 60);
        }
    }
    void Tap(Point at)
    {
        // Lets a running transition finish, so that the tap meets a dialog that is ready for it. A
        // whole tap takes 20 + 2 + 10 = 32 frames.
        Run(20);
        Hand::Press(at);
        Run(2);
        Hand::Lift(at);
        Run(10);
    }
    void Tap(const Ref<DisplayObject>& child) { Tap(child->Position()); }

    HeardLog log;
    Hand hand;
    Art art;
    Kept<bool> shown{Config::show_rate_us}, editor{Config::editor_mode},
        button{RateDialog::rate_button_visible};
    Kept<int> device{Config::device};
    Kept<std::string> api{Config::base_url};
    Kept<Ref<AppData>> app{Data::current_app};
    const Ref<RateDialog> dialog = Symbol::Named("Velm.Kivoro.RateDialog").New<RateDialog>();
};

} // namespace

TEST_F(RateDialogTest, AYesLeadsToTheStore)
{
    dialog->ShowRateManual();
    EXPECT_EQ(SavedData::GetInt("RatePopUp"), 1);
    Tap(dialog->btn_yes);
    EXPECT_EQ(log.Count("opens market://details?id=com.farm&reviewId=0"), 1);
    Run(30);
    EXPECT_EQ(dialog->fade->FrameLabel(), "completed");

    // In this second setup a yes asks for the stars before it leads to the store, and the id in
    // the store link gains "air." in front.
    Data::current_app->account = AppData::ACCOUNT_VELM;
    dialog->InitRateUs();
    dialog->ShowRateAuto();
    Tap(dialog->btn_yes);
    EXPECT_EQ(dialog->local_state, RateDialog::RATE_FINAL);
    // The stars are chosen by the distance of the tap from their middle: 100 to the left gives
    // two, 215 to the right gives all five.
    for (const auto& [from_middle, stars] : {std::pair{-100.0, 2}, std::pair{215.0, 5}}) {
        Tap(dialog->rate_stars->Position() + Point{from_middle, 0});
        EXPECT_EQ(dialog->rate_stars->rate, stars);
    }
    Tap(dialog->btn_rate);
    EXPECT_EQ(log.Count("opens market://details?id=air.com.farm&reviewId=0"), 1);
    EXPECT_TRUE(dialog->canceled && !dialog->IsVisible());
}

TEST_F(RateDialogTest, ANoAsksWhyAndSendsIt)
{
    TestServer server;
    Config::base_url = server.address;
    dialog->ShowRateAuto();
    Tap(dialog->btn_no);
    Tap(dialog->btn_send);
    EXPECT_EQ(dialog->local_state, RateDialog::SUBMIT_DISLIKE); // there is nothing to send

    // The tap gives the field the focus, without which the typed text would not go there.
    Tap(dialog->feedback_field);
    // Unencoded, the ampersand would end the parameter after "too loud " and the percent sign
    // would be read as the start of an escape.
    Runtime::Input::TypeText("too loud & 100% hard");
    Tap(dialog->btn_send);
    // The dialog stays a while after the text is sent: it is still in TIMER after these frames,
    // and 40 more complete its fade.
    Run(100);
    EXPECT_EQ(dialog->local_state, RateDialog::TIMER);
    Run(40);
    EXPECT_EQ(dialog->fade->FrameLabel(), "completed");
    // This has to stop the test on failure, because the next line reads the first request. A count
    // of one also shows that the empty form sent nothing.
    ASSERT_EQ(server.Count(), 1u);
    const httplib::Request request = server.Requests()[0];
    EXPECT_EQ(request.path, "/insert/save_rate_feedback");
    EXPECT_EQ(request.get_param_value("app_title"), "Cows & hens");
    EXPECT_EQ(request.get_param_value("rate_feedback"), "too loud & 100% hard");
}

TEST_F(RateDialogTest, ItIsDismissedBesideItAndNeverComesWithoutItsSwitchOrAStorePage)
{
    dialog->ShowRateAuto();
    Tap(Point{20, 400});
    EXPECT_TRUE(dialog->canceled && !dialog->IsVisible());

    // Cleared so that the 1 found below can only come from InitRateUs, which marks the dialog as
    // shown when this device has no store page to lead to.
    SavedData::Set("RatePopUp", 0);
    Config::device = Config::DEVICE_IOS;
    dialog->InitRateUs();
    EXPECT_FALSE(RateDialog::rate_button_visible);
    EXPECT_EQ(SavedData::GetInt("RatePopUp"), 1);

    // With the switch off, neither way of showing the dialog works, and a hidden dialog takes no
    // touch even in its middle.
    Config::show_rate_us = false;
    dialog->ShowRateAuto();
    dialog->ShowRateManual();
    EXPECT_FALSE(dialog->IsVisible() || dialog->CheckTouch(Make<InputPoint>(Point{512, 384})));
}
