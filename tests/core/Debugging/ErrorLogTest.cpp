/*
 * Checks what the error log keeps, shows on the stage, hears from the runtime and sends to a
 * server after a crash. Lines enter through `ErrorLog::Trace` or the runtime's own log, and their
 * level decides where they turn up. A crash sets `fatal_error`, after which further lines are
 * refused. Since the log, its hooks and the configuration are static, the fixture resets them
 * before and after each test.
 */
#include "core/Debugging/ErrorLog.h"

#include "core/Configuration/Config.h"
#include "core/Debugging/CrashReporter.h"
#include "core/QuietLog.h"
#include "core/TestServer.h"

#include "runtime/TestApplication.h"
#include "runtime/display/TextField.h"

#include <gtest/gtest.h>

using namespace Runtime;
using namespace Velm;

namespace
{

class ErrorLogTest : public testing::Test
{
protected:
    ErrorLogTest()
    {
        // Must be cleared before lines are traced, because a crash in an earlier test would leave
        // the log shut.
        ErrorLog::fatal_error = false;
        Config::debug = false;
        ErrorLog::Init(test.stage);
    }
    ~ErrorLogTest() override
    {
        ErrorLog::fatal_error = false;
        ErrorLog::SetEnabled(false);
        Config::base_url.clear();
        // The listener and the hook belong to the whole process and would otherwise still be
        // called after this test.
        SetLogListener(nullptr);
        SetErrorHook(nullptr);
    }

    QuietLog quiet;
    TestApplication test;
};

} // namespace

TEST_F(ErrorLogTest, KeepsTheLastLinesInTheirOrder)
{
    for (int i = 1; i <= 130; i++)
        ErrorLog::Trace(std::to_string(i));
    std::string expected;
    // Of 130 lines the first two are gone, so the log holds 128. No beat runs in between, hence
    // the time 0.000 on each line.
    for (int i = 3; i <= 130; i++)
        expected += "0.000: " + std::to_string(i) + "\n";
    EXPECT_EQ(ErrorLog::GetAllLog("\n"), expected);

    ErrorLog::FlushLog();
    // A breadcrumb is kept apart from the ordinary lines and doesn't appear in `GetAllLog`.
    ErrorLog::Trace("a breadcrumb", ErrorLog::BREADCRUMB);
    ErrorLog::Trace("new");
    EXPECT_EQ(ErrorLog::GetAllLog("\n"), "0.000: new\n");
}

TEST_F(ErrorLogTest, ShowsTestersWhatIsMeantForThem)
{
    // Traced before the display is enabled, so it isn't shown later either. Once enabled, "low" is
    // left out for its level and only "high" remains.
    ErrorLog::Trace("before", ErrorLog::SCREEN);
    ErrorLog::SetEnabled(true);
    ErrorLog::Trace("low", ErrorLog::INFORMATION);
    ErrorLog::Trace("high", ErrorLog::SCREEN);
    const Ref<TextField> all = ErrorLog::error_cont.Lock(), last = ErrorLog::error_cont_small.Lock();
    EXPECT_TRUE(last->IsVisible());
    EXPECT_EQ(all->Text(), "high\n");

    // A press on the full text leaves it open. One beside it hides the full text, while the short
    // one stays.
    test.stage->PointerPress({5, 5});
    EXPECT_TRUE(all->IsVisible());
    test.stage->PointerPress({1000, 300}); // beside it
    EXPECT_FALSE(all->IsVisible());
    EXPECT_TRUE(last->IsVisible());
}

TEST_F(ErrorLogTest, HearsTheRuntimeOnceEach)
{
    ErrorLog::HearRuntime();
    Log("from below");
    // With the listener installed, a line traced here must not come back through the runtime and
    // be stored twice.
    ErrorLog::Trace("from above");
    EXPECT_EQ(ErrorLog::GetAllLog("\n"), "0.000: from below\n0.000: from above\n");
    Guarded([] { throw Error("a handler fell"); });
    EXPECT_NE(ErrorLog::GetAllLog().find("a handler fell"), std::string::npos);
}

TEST_F(ErrorLogTest, SendsOneCrashWithTheWholeLog)
{
    TestServer server;
    Config::base_url = server.address + "v3/";
    Config::device_name = "and";
    // The percent sign and the two-byte letter survive in the name, while the tab, line break, "&"
    // and "#" between the words come out as a single space.
    CrashReporter::Init("50% Garten\t\n&#\xC3\xA4");

    ErrorLog::Trace("where it was", ErrorLog::BREADCRUMB);
    ErrorLog::Trace("an ordinary line");
    CrashReporter::Guard([] { throw Error("it broke"); });
    // The first error has already been sent and has shut the log, so this one causes no second
    // request.
    CrashReporter::Guard([] { throw Error("again"); });
    ErrorLog::Trace("too late");
    test.Beat(2);

    ASSERT_EQ(server.Count(), 1u);
    const httplib::Request sent = server.Requests().front();
    EXPECT_EQ(sent.method, "POST");
    EXPECT_EQ(sent.path, "/v3/insert/error");
    EXPECT_EQ(sent.get_param_value("version"), "305");
    EXPECT_EQ(sent.get_param_value("app"), "50% Garten \xC3\xA4 (Quibbo) (and)");
    const std::string text = sent.body;
    const size_t line = text.find("an ordinary line"), crash = text.find("it broke"),
                 breadcrumb = text.find("(last message) where it was");
    // The breadcrumb was traced first but is sent last, behind the log and the crash, as the last
    // message.
    EXPECT_TRUE(line < crash && crash < breadcrumb && breadcrumb != std::string::npos) << text;
    EXPECT_EQ(ErrorLog::GetAllLog().find("too late"), std::string::npos);
}
