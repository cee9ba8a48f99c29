/*
 * Checks how the number of likes is fetched and compared, against a local server that gives
 * scripted answers in order. Use must come first, since it writes the server's address into the
 * settings and loads them. Check(false) notes the number in SavedData, and Check(true) compares a
 * new number with the noted one.
 */
#include "framework/GamePlay/Facebook.h"

#include "core/Configuration/MakerSettings.h"
#include "core/TestServer.h"
#include "data/AppData/SavedBranch.h"

#include <gtest/gtest.h>

using namespace Runtime;
using namespace Velm;
using namespace Velm::Kivoro;

namespace
{

class FacebookTest : public testing::Test, public SavedBranch
{
protected:
    void Use(const TestServer& server)
    {
        Files::WriteText(
            folder + "/app/settings.xml",
            "<settings><servers><social_graph>" + server.address.substr(0, server.address.size() - 1) +
                "</social_graph><social_site>social.example</social_site></servers><like>"
                "<page>77</page><app>88</app><client_token>hush</client_token></like></settings>");
        MakerSettings::Load();
        ErrorLog::HearRuntime();
    }
    ~FacebookTest() override
    {
        // Removed and loaded again, so that later tests don't keep this server's address.
        std::filesystem::remove(folder + "/app/settings.xml");
        MakerSettings::Load();
    }

    void Check(bool compare)
    {
        like->CheckFacebookLikes(compare);
        Beat(3);
    }

    const Ref<Facebook> like = Make<Facebook>();
};

} // namespace

TEST_F(FacebookTest, OneMoreLikeUnlocksUntilTheNumberIsNotedAgain)
{
    TestServer server({{200, R"({"likes":120})"},
                       {200, R"({"likes":120})"},
                       {200, R"({"likes":121})"},
                       {200, R"({"likes":119})"}});
    Use(server);
    Check(false);
    // %7C is the encoded bar between the app's id and its token.
    EXPECT_EQ(server.Requests().at(0).target, "/v2.4/77/?fields=likes&access_token=88%7Chush");
    EXPECT_EQ(SavedData::Get("Facebook_likes"), 120);
    EXPECT_EQ(like->state, Facebook::STAT_WAITING);
    EXPECT_EQ(Logged("https://social.example/77"), 1);

    // 120 equals the noted number and 121 exceeds it. 119 doesn't, but the unlock once gained
    // stays until the number is noted again.
    for (const bool unlocks : {false, true, true}) {
        Check(true);
        EXPECT_EQ(like->state, Facebook::STAT_COMPLETED);
        EXPECT_EQ(like->unlock_branch, unlocks);
    }
    Check(false);
    EXPECT_FALSE(like->unlock_branch);
}

TEST_F(FacebookTest, AFailureEndsTheWaitAndKeepsTheTokenOutOfTheLog)
{
    TestServer server({{400, "{}"},
                       {200, "<html>"},
                       {TestAnswer::BREAKS_OFF},
                       {200, R"({"id":"77"})"},
                       {200, R"({"likes":"many"})"},
                       {200, R"({"likes":120})"}});
    Use(server);
    for (int i = 0; i < 5; i++) {
        Check(false);
        EXPECT_EQ(like->state, Facebook::STAT_COMPLETED) << i;
    }
    EXPECT_TRUE(SavedData::Get("Facebook_likes").IsNone());
    EXPECT_EQ(Logged("ioErrorHandler: status 400"), 1);
    // After a failure neither the token nor the page's address may be in the log.
    EXPECT_EQ(Logged("hush") + Logged("social.example"), 0);
    Check(true);
    EXPECT_TRUE(like->unlock_branch) << "any like is more than no saved count";
}
