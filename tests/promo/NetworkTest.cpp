/*
 * Runs the internet check and the store search against test servers, looking at both the outcome
 * and the requests made. Each test points addresses in MakerSettings at its servers before it
 * makes the object, then beats the application so that the answers can arrive.
 */
#include "core/Configuration/MakerSettings.h"
#include "core/HeardLog.h"
#include "core/TestServer.h"
#include "promo/AppStoreSearch.h"
#include "promo/CheckInternet.h"

#include "runtime/TestApplication.h"

#include <gtest/gtest.h>

using namespace Velm;
using Quibbo::CheckInternet;
using Runtime::Make;

TEST(NetworkCheckInternet, AsksTheProbeThreeTimesAndTheWebSiteTwice)
{
    for (const int last_status : {200, 500}) {
        TestApplication test;
        HeardLog log;
        // The website's second answer decides the outcome: 200 after the first 500 ends in
        // STAT_CONNECTED with nothing logged, while a second 500 ends in STAT_ERROR with one
        // logged error.
        TestServer probe({TestAnswer{500}}), website({{500}, {last_status}});
        Kept kept_probe(MakerSettings::probe_url), kept_website(MakerSettings::website_url);
        MakerSettings::probe_url = probe.address;
        MakerSettings::website_url = website.address;

        const auto check = Make<CheckInternet>();
        check->Check();
        EXPECT_EQ(check->state, CheckInternet::STAT_LOADING);
        test.Beat(10);
        EXPECT_EQ(probe.Count(), 3u);
        EXPECT_EQ(website.Count(), 2u);
        EXPECT_EQ(check->state,
                  last_status == 200 ? CheckInternet::STAT_CONNECTED : CheckInternet::STAT_ERROR);
        EXPECT_EQ(log.Count("CheckInternet load error: "), last_status == 200 ? 0 : 1);
    }
}

TEST(NetworkAppStoreSearch, TheBundleIdWinsOverTheTitleAndAFailureIsNoMatch)
{
    const std::string titled =
        R"({"bundleId":"other","trackName":"Cat & Dog #1","ipadScreenshotUrls":["t"]})";
    const std::string bare = R"({"bundleId":"org.cat","trackName":"Cat","ipadScreenshotUrls":[]})";
    const std::string full = R"({"bundleId":"org.cat","trackName":"Cat","ipadScreenshotUrls":["a","b"]})";
    const auto results = [](const std::string& list) {
        return TestAnswer{200, "{\"results\":[" + list + "]}"};
    };
    // In the first list the org.cat entry without screenshots is passed over for the later one
    // with a and b. The second list has no such entry, so the title match gives t. A bare number
    // in the list, a body that is not JSON and a 500 all leave the result empty.
    const std::pair<TestAnswer, std::vector<std::string>> cases[] = {
        {results(titled + "," + bare + "," + full + "," + titled), {"a", "b"}},
        {results(bare + "," + titled), {"t"}},
        {results(bare + ",7"), {}},
        {{200, "<html>"}, {}},
        {{500}, {}},
    };
    TestApplication test;
    HeardLog log;
    Kept kept(MakerSettings::store_search_url);
    for (const auto& [answer, screenshots] : cases) {
        TestServer store({answer});
        MakerSettings::store_search_url = store.address + "search";
        const auto search = Make<AppStoreSearch>("Cat & Dog #1", "org.cat");
        test.Beat(2);
        // A failed search must still complete, with no screenshots.
        EXPECT_TRUE(search->completed) << answer.body;
        EXPECT_EQ(search->screenshots, screenshots) << answer.body;
        EXPECT_EQ(store.Requests().at(0).target, "/search?term=Cat+%26+Dog+%231&media=software");
    }
}
