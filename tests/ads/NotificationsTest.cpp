/*
 * Checks which notifications are scheduled when the player leaves and at what delay, how they are
 * looked up, and how the native library's reports become events. A recorder is registered in place
 * of the library, so what the controller asks of AirKivoro can be read as lines of text while the
 * real library still answers. Library, AirKivoro instance, configuration and clock are shared by
 * the whole process, so the fixture sets them up before each test and puts the library and the
 * clock back afterwards.
 */
#include "ads/AirKivoro.h"
#include "ads/Notifications/NotificationUtils.h"
#include "ads/Notifications/NotificationsController.h"
#include "core/Configuration/Config.h"
#include "core/Storage/SavedData.h"

#include "runtime/base/Text.h"
#include "runtime/loop/Background.h"
#include "runtime/loop/Clock.h"

#include <gtest/gtest.h>

using namespace Runtime;

namespace Velm::Kivoro
{

namespace
{

constexpr const char* LIBRARY = "com.kivoro.ane.AirKivoro";

/// Stands between the hub and its native library and notes the calls.
struct Recorder : Extension
{
    explicit Recorder(const Ref<Extension>& library)
        : library(library)
    {
    }
    // Writes the call down before passing it on, so it is on record even if the library throws. An
    // empty argument shows as two bars in a row.
    Value Call(const std::string& function, const std::vector<Value>& arguments) override
    {
        std::vector<std::string> texts = {function};
        for (const Value& argument : arguments)
            texts.push_back(argument.ToText());
        calls.push_back(Text::Join(texts, "|"));
        return library->Call(function, arguments);
    }
    using Extension::SendStatus;

    Ref<Extension> library;
    std::vector<std::string> calls;
};

class Notifications : public testing::Test
{
protected:
    // The initializer opens the library while its name still leads to the real one; the body then
    // puts the recorder under that name. Reset comes after that, so that the next GetInstance
    // starts from the recorder and not from an instance made earlier.
    Notifications()
        : recorder(Make<Recorder>(Extension::Open(LIBRARY)))
    {
        Extension::Library(LIBRARY, [this] { return recorder; });
        AirKivoro::Reset();
        Config::platform_name = "android";
        Config::country = "";
        SavedData::player_id = "me";
    }
    ~Notifications() override
    {
        // Replaces the constructor's lambda, which holds this and would dangle once the fixture is
        // gone. The new one keeps its own reference to the library.
        Extension::Library(LIBRARY, [library = recorder->library] { return library; });
        AirKivoro::Reset();
        Clock::Reset();
    }

    static void SetClock(int day, int hour, int minute = 0) // 1 November 2026 is a Sunday
    {
        LocalTime time;
        time.year = 2026;
        time.month = 11;
        time.day = day;
        time.hour = hour;
        time.minute = minute;
        // Has to come before FromLocal, so that the hour given is read in the simulated calendar
        // and not in the machine's time zone.
        Clock::Simulate(); // its calendar is UTC
        Clock::Simulate(Clock::FromLocal(time));
    }

    Ref<Recorder> recorder;
};

} // namespace

TEST_F(Notifications, AreScheduledAnewWheneverThePlayerLeaves)
{
    struct Case
    {
        int day, hour, minute;
        std::string update, weekly; // seconds
    };
    // The weekly one aims at Sunday 18:00: from Wednesday 10:00 that is 4 days and 8 hours, 104 *
    // 3600 = 374400. On Sunday at 19:00 it yields -3600, an hour ago, and does not move on to the
    // next week. The update comes after 24 hours; from 22:10 that would be 22:10 again, so 43200
    // are added, which makes 129600.
    const Case cases[] = {
        {4, 10, 0, "86400", "374400"},   // a Wednesday
        {1, 12, 0, "86400", "21600"},    // Sunday before 18:00
        {1, 19, 0, "86400", "-3600"},    // and after
        {7, 18, 0, "86400", "86400"},    // Saturday
        {2, 22, 10, "129600", "503400"}, // at night the reminder comes twelve hours later
    };
    const auto controller = Make<NotificationsController>();
    // The ids given here do not reach the library, which gets 2 and 3, the ids that belong to the
    // keywords. The order of the list does not matter either: the update goes out first. Of two
    // entries with one keyword the first is used, and inactive_24_hours is not scheduled at all.
    controller->notification_list = {{"quibbo_weekly", 0, "New", "games"},
                                     {"inactive_24_hours", 1, "Not", "this"},
                                     {"app_update", 77, "Hello", "there"},
                                     {"app_update", 78, "Nor", "this"}};
    for (const Case& each : cases) {
        SetClock(each.day, each.hour, each.minute);
        recorder->calls.clear();
        controller->SetNotificationsOnExit();
        const std::string rest = "||me||uid=;sid=;v=8";
        EXPECT_EQ(recorder->calls,
                  (std::vector<std::string>{"CancelAllNotifications",
                                            "ScheduleNotification|Hello|there|" + each.update + "|2" + rest,
                                            "ScheduleNotification|New|games|" + each.weekly + "|3" + rest}));
    }
    SetClock(1, 19);
    controller->SetNotificationsOnExit();
    EXPECT_EQ(AirKivoro::GetInstance()->GetActiveNotificationList(), std::vector<std::string>{"2"})
        << "what is past is not pending";

    recorder->calls.clear();
    // With this country the old notifications are still cancelled, but no new ones follow.
    Config::country = "US";
    controller->SetNotificationsOnExit();
    EXPECT_EQ(recorder->calls, std::vector<std::string>{"CancelAllNotifications"});
    // The calls are not cleared in between, so the one counted below is the cancelling from
    // before: on these platforms not even that is asked for.
    for (const char* const platform : {"ios", "web"}) {
        Config::platform_name = platform;
        controller->SetNotificationsOnExit();
    }
    EXPECT_EQ(recorder->calls.size(), 1u);
}

TEST_F(Notifications, ComeByDay)
{
    struct Case
    {
        int hour, minute, delay, confirmed;
    };
    // What counts is the hour of arrival, not that of leaving: 8:59 plus one hour is 9:59, too
    // early, so twelve hours are added, 3600 + 43200 = 46800, while 9:00 leads to 10:00 and stays.
    // 23:30 plus 25 hours is 0:30 and moves to 12:30. A negative delay is judged likewise: 19:10
    // less an hour is 18:10, and it stays negative.
    const Case cases[] = {{19, 30, 86400, 86400}, {21, 15, 86400, 129600}, {8, 59, 3600, 46800},
                          {9, 0, 3600, 3600},     {23, 30, 90000, 133200}, {19, 10, -3600, -3600}};
    for (const Case& each : cases) {
        SetClock(3, each.hour, each.minute);
        EXPECT_EQ(AirKivoro::ConfirmedTime(each.delay), each.confirmed) << each.hour << ":" << each.minute;
    }
}

TEST_F(Notifications, AreListedByKeywordAndId)
{
    for (const auto& [id, keyword] :
         {std::pair(0, "not_defined"), std::pair(2, "app_update"), std::pair(3, "quibbo_weekly")}) {
        EXPECT_EQ(NotificationUtils::GetIdByKeyword(keyword), id);
        EXPECT_EQ(NotificationUtils::GetKeywordByID(id), keyword);
    }
    EXPECT_EQ(NotificationUtils::GetIdByKeyword("other"), 0);
    EXPECT_EQ(NotificationUtils::GetKeywordByID(9), "");

    const auto controller = Make<NotificationsController>();
    // Duplicates are kept side by side. Looking up and removing both take the first match, so it
    // needs two removals to get rid of them, and the third finds nothing.
    controller->AddNotification({"a", 5, "first", ""});
    controller->AddNotification({"a", 5, "second", ""});
    EXPECT_EQ(controller->GetNoticationById(5)->Title, "first");
    EXPECT_TRUE(controller->RemoveNotificationByKeyword("a"));
    EXPECT_EQ(controller->GetNoticationByKeyword("a")->Title, "second");
    EXPECT_TRUE(controller->RemoveNotificationById(5));
    EXPECT_FALSE(controller->RemoveNotificationById(5));
}

TEST_F(Notifications, NeedTheNativeLibrary)
{
    // The fixture has reset AirKivoro, so there is no earlier instance to fall back on. The
    // controller already fails while being made, not at its first scheduling.
    Extension::Library(LIBRARY, []() -> Ref<Extension> { return nullptr; });
    EXPECT_THROW(AirKivoro::GetInstance(), Error);
    EXPECT_THROW(Make<NotificationsController>(), Error);
}

TEST_F(Notifications, TheLibraryReportsByType)
{
    struct Listener : Object
    {
        void Hear(AirKivoroEvent& event)
        {
            heard += event.type + " " + event.code + " " + event.level + "\n";
        }
        std::string heard;
    };
    const auto listener = Make<Listener>();
    const Ref<AirKivoro> kivo = AirKivoro::GetInstance();
    for (const char* const type :
         {AirKivoroEvent::REWARDED_VIDEO_COMPLETED, AirKivoroEvent::INTERSTITIAL_VIDEO_CLOSED})
        kivo->On(type).Add(listener.Get(), &Listener::Hear);
    // The type is found inside the longer text, and the event's code is the bare name without
    // "on". The second argument arrives as the level. The unknown name at the end must not reach
    // the listener.
    recorder->SendStatus("on REWARDED_VIDEO_COMPLETED", "fine");
    recorder->SendStatus("INTERSTITIAL_VIDEO_CLOSED", "");
    recorder->SendStatus("SOMETHING_ELSE", "");
    Background::Update();
    EXPECT_EQ(listener->heard, "rewarded_video_completed REWARDED_VIDEO_COMPLETED fine\n"
                               "rinterstitial_video_closed INTERSTITIAL_VIDEO_CLOSED \n");
    EXPECT_FALSE(kivo->ShowRewardedVideo());
    EXPECT_TRUE(kivo->SetDebugMode(true));
}

} // namespace Velm::Kivoro
