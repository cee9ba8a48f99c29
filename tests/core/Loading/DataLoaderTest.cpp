/*
 * Checks how a loader builds its address, repeats failed requests and reports to its caller,
 * against a small server that gives prepared answers. `Load` only starts the request, and the
 * callback comes in a later beat, so each test lets some beats pass before it looks at the result.
 * The fixture's `Load` makes a new loader and a new `Caller` every time. Address, token and error
 * flag are static and are cleared after each test.
 */
#include "core/Loading/DataLoader.h"

#include "core/Configuration/Config.h"
#include "core/Debugging/ErrorLog.h"
#include "core/Loading/URLRequestHelper.h"
#include "core/QuietLog.h"
#include "core/TestServer.h"

#include "runtime/TestApplication.h"

#include <gtest/gtest.h>

using namespace Runtime;
using namespace Velm;

namespace
{

struct Caller : Object
{
    void OnLoaded(DataLoader& loader)
    {
        calls++;
        // Copied during the call, to show that the loader has its final state before it reports.
        state = loader.state;
        if (breaks)
            throw Error("the caller broke");
    }

    int calls = 0;
    int state = DataLoader::STAT_EMPTY;
    bool breaks = false;
};

class DataLoaderTest : public testing::Test
{
protected:
    ~DataLoaderTest() override
    {
        Config::base_url.clear();
        Config::token.clear();
        ErrorLog::fatal_error = false;
    }

    Ref<DataLoader> Load(const std::string& url, const std::optional<Bytes>& body = {}, int budget = 3)
    {
        caller = Make<Caller>();
        const auto loader = Make<DataLoader>();
        // These fields must be set before `Load` is called. `rand` is off so that the address has
        // no changing part and can be compared exactly.
        loader->repeats_left = budget;
        loader->full_url = url.find("://") != std::string::npos;
        loader->rand = false;
        loader->CallbackLoaded = {caller, &Caller::OnLoaded};
        loader->Load(url, body);
        // Still loading directly after the call, even where the request can't succeed: a failure
        // is never reported from inside `Load`.
        EXPECT_EQ(loader->state, DataLoader::STAT_LOADING);
        test.Beat(5);
        return loader;
    }

    QuietLog quiet;
    TestApplication test;
    Ref<Caller> caller;
};

} // namespace

TEST_F(DataLoaderTest, TriesAgainAsOftenAsItMay)
{
    struct Case
    {
        const char* what;
        std::vector<TestAnswer> answers;
        int budget;
        bool is_post;
        int state;
        size_t requests;
        bool has_xml;
    };
    constexpr int LOADED = DataLoader::STAT_LOADED, ERROR = DataLoader::STAT_ERROR;
    // The budget counts all tries and not only the repeats, so 3 gives three requests, but 0 still
    // gives one. A post is sent once whatever the budget, since it may already have had its effect
    // on the server. Text that isn't valid XML still counts as loaded and only leaves `data_xml`
    // empty.
    const Case cases[] = {
        {"at once", {{200, "<a>1</a>"}}, 3, false, LOADED, 1, true},
        {"garbage", {{200, "<a>1"}}, 3, false, LOADED, 1, false},
        {"after a drop", {{0}, {404}, {200, "<a/>"}}, 3, false, LOADED, 3, true},
        {"refused", {{403}}, 3, false, ERROR, 3, false},
        {"no budget", {{404}, {200}}, 0, false, ERROR, 1, false},
        {"a post", {{404}, {200}}, 3, true, ERROR, 1, false},
        {"a good post", {{200, "<a/>"}}, 3, true, LOADED, 1, true},
    };
    for (const Case& c : cases) {
        TestServer server(c.answers);
        const std::optional<Bytes> body = c.is_post ? std::optional<Bytes>({1, 2, 3}) : std::nullopt;
        const Ref<DataLoader> loader = Load(server.address + "list.xml", body, c.budget);
        EXPECT_EQ(loader->state, c.state) << c.what;
        EXPECT_EQ(server.Count(), c.requests) << c.what;
        EXPECT_EQ(bool(loader->data_xml), c.has_xml) << c.what;
        // The caller hears of the final outcome only, not of the tries in between.
        EXPECT_EQ(caller->calls, 1) << c.what;
        if (c.is_post) {
            EXPECT_EQ(server.Requests()[0].get_header_value("Form"),
                      "multipart/form-data; boundary=" + URLRequestHelper::GetBoundary());
        }
        EXPECT_EQ(caller->state, c.state) << c.what;
    }
}

TEST_F(DataLoaderTest, PutsTheAddressTogether)
{
    TestServer server;
    Config::base_url = server.address;
    Config::token = "secret";
    Config::user_id = 7;
    Config::platform_name = "android";
    ErrorLog::Init(test.stage);
    Config::debug = true;
    Load("get/times?full=1");
    Config::debug = false;
    // The path already has a question mark, so the further parameters are joined with "&".
    EXPECT_EQ(server.Requests().front().target, "/get/times?full=1&user_id=7&token=secret&platform=android");
    const std::string log = ErrorLog::GetAllLog();
    EXPECT_NE(log.find("DataLoader.Load URL: " + server.address), std::string::npos) << log;
    // The address is logged, but the token must not be readable in it.
    EXPECT_EQ(log.find("secret"), std::string::npos) << log;

    Config::token.clear();
    const auto loader = Make<DataLoader>();
    loader->Load("get/times");
    test.Beat();
    // Without a token the user's parameters are left out. `rand` is on by default and adds a
    // changing number, so only the beginning is compared.
    EXPECT_EQ(server.Requests().back().target.rfind("/get/times?rand=0.", 0), 0u);
}

TEST_F(DataLoaderTest, FailsLaterWithoutAServer)
{
    ErrorLog::Init(test.stage);
    EXPECT_EQ(Load("insert/feedback")->state, DataLoader::STAT_ERROR);
    EXPECT_EQ(Load("insert/feedback", Bytes{1})->state, DataLoader::STAT_ERROR);
    // Each `Load` has made its own caller, so this is the one call for the post.
    EXPECT_EQ(caller->calls, 1);
}

TEST_F(DataLoaderTest, ReportsACallerThatBreaks)
{
    TestServer server;
    caller = Make<Caller>();
    caller->breaks = true;
    const auto loader = Make<DataLoader>();
    loader->full_url = true;
    loader->CallbackLoaded = {caller, &Caller::OnLoaded};
    loader->Load(server.address);
    test.Beat(2);
    // An error in the callback is reported as fatal, but the loader keeps its result and the error
    // doesn't come out of `Beat`.
    EXPECT_EQ(loader->state, DataLoader::STAT_LOADED);
    EXPECT_TRUE(ErrorLog::fatal_error);
}

TEST_F(DataLoaderTest, KeepsItsCallerUntilItHasReported)
{
    TestServer server;
    caller = Make<Caller>();
    const Weak<Caller> seen = caller;
    {
        // The loader goes out of scope while its request is under way, and the test gives up its
        // caller as well. The request has to keep the caller alive until it has reported, and to
        // let go of it afterwards.
        const auto loader = Make<DataLoader>();
        loader->full_url = true;
        loader->CallbackLoaded = {caller, &Caller::OnLoaded};
        loader->Load(server.address);
    }
    caller = nullptr;
    EXPECT_TRUE(seen);
    test.Beat(2);
    EXPECT_FALSE(seen);
}

TEST(URLRequestHelperTest, WritesTheFormByteForByte)
{
    // The boundary has to be the same on each call, since the header and the body both use it.
    const std::string b = URLRequestHelper::GetBoundary();
    EXPECT_EQ(b.size(), 32u);
    EXPECT_EQ(b.find_first_not_of("abcdefghijklmnopqrstuvwxy"), std::string::npos);
    const Bytes data = URLRequestHelper::GetPostData("file.jpg", {'h', 'i'});
    EXPECT_EQ(std::string(data.begin(), data.end()),
              "--" + b + "\r\nContent-Disposition: form-data; name=\"Filename\"\r\n\r\nfile.jpg\r\n--" + b +
                  "\r\nContent-Disposition: form-data; name=\"filedata\"; filename=\"file.jpg\"\r\n"
                  "Content-Type: application/octet-stream\r\n\r\nhi\r\n\r\n--" +
                  b + "\r\nContent-Disposition: form-data; name=\"Upload\"\r\n\r\nSubmit Query\r\n--" + b +
                  "--");
    // Two bytes of the file, and 384 around them: four boundaries of 32 make 128, and the fixed
    // text with the file name in it twice makes 256.
    EXPECT_EQ(data.size(), 2u + 384u);
}
