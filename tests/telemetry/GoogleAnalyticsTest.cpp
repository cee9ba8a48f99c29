/*
 * Compares the requests that the analytics client sends to a local server with the exact text
 * expected, and checks how failures are logged. A hit reaches the server only after a beat, so the
 * tests beat before they look.
 */
#include "telemetry/GoogleAnalytics.h"

#include "core/Configuration/MakerSettings.h"
#include "core/Debugging/ErrorLog.h"
#include "core/QuietLog.h"
#include "core/Storage/SavedData.h"
#include "core/TestServer.h"

#include "runtime/TestApplication.h"

#include <gtest/gtest.h>

using namespace Runtime;
using namespace Velm;

TEST(GoogleAnalyticsTest, SendsOneRequestAHit)
{
    const QuietLog quiet;
    TestApplication test;
    TestServer server;
    MakerSettings::analytics_url = server.address + "collect";
    SavedData::player_id = "17000";
    const auto client = Make<GoogleAnalytics>();
    // Sends nothing, as the count of three at the end confirms.
    client->TrackEvent("App"); // no property yet
    client->Init("UA-1");
    client->app_version = "1.1";
    const std::string head = "/collect?v=1&tid=UA-1&an=Quibbo&av=1.1&t=";
    const auto expect = [&](const std::string& hit) {
        test.Beat();
        ASSERT_GT(server.Count(), 0u);
        EXPECT_EQ(server.Requests().back().target, head + hit);
    };
    client->TrackEvent("App", "Version", "305.28");
    expect("event&cid=17000&ec=App&ea=Version&el=305.28");
    // An empty action is left out of the request, but a value of 0 is sent.
    client->TrackEvent("App", "", "Play time", 0);
    expect("event&cid=17000&ec=App&el=Play%20time&ev=0");
    // The first "&" is dropped and the second becomes %26. A lone "%" becomes %25, while "%41"
    // already is an escape and stays as it is.
    client->TrackPageview("Tom & Ann & \xC3\xA4 100% %41");
    expect("pageview&cid=17000&dp=Tom%20%20Ann%20%26%20%C3%A4%20100%25%20%41");
    EXPECT_EQ(server.Count(), 3u);
    MakerSettings::analytics_url.clear();
}

TEST(GoogleAnalyticsTest, TellsOfErrorsOnceARun)
{
    const QuietLog quiet;
    TestApplication test;
    ErrorLog::Init(test.stage);
    TestServer server({{500, "broken"}});
    MakerSettings::analytics_url = server.address + "collect";
    // Two clients with two hits each make four failed requests but one line in the log, so the
    // client must remember across its objects that it has reported.
    for (int i = 0; i < 2; i++) {
        const auto client = Make<GoogleAnalytics>("UA-1");
        client->TrackEvent("App");
        client->TrackEvent("App");
    }
    test.Beat(2);
    const std::string log = ErrorLog::GetAllLog();
    const size_t first = log.find("GoogleAnalytics IO Error: ");
    EXPECT_NE(first, std::string::npos);
    EXPECT_EQ(log.find("GoogleAnalytics IO Error: ", first + 1), std::string::npos);
    EXPECT_EQ(server.Count(), 4u);
    MakerSettings::analytics_url.clear();
}
