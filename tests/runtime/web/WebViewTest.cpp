/*
 * Checks web pages that run in a process of their own, first with shell scripts in place of the
 * page program and then with the real one on a private display. A Listener joins the view's events
 * into one string, so one comparison covers both their content and their order. What the other
 * process does arrives only with time, so the tests wait with BeatUntil before they look at a
 * result.
 */
#include "runtime/web/WebView.h"

#include "TemporaryFolder.h"
#include "core/QuietLog.h"
#include "core/TestServer.h"

#include "runtime/TestApplication.h"
#include "runtime/device/Device.h"
#include "runtime/screen/Screen.h"
#include "runtime/web/VirtualDisplay.h"
#include "runtime/web/WebProcess.h"

#include <gtest/gtest.h>

using namespace Runtime;

namespace
{

struct Listener : Object
{
    void Hear(WebView& view)
    {
        view.on_complete = {this, &Listener::Complete};
        view.on_location = {this, &Listener::Location};
    }
    void Complete() { heard += "complete;"; }
    void Location(const std::string& address) { heard += address + ";"; }
    std::string heard;
};

} // namespace

TEST(WebViewTest, APageThatCrashesHangsOrTalksNonsenseTakesNothingWithIt)
{
    QuietLog quiet;
    TestApplication test;
    // Open is reached only if IsSupported is false, so this passes only when both say no.
    EXPECT_FALSE(WebView::IsSupported() || WebView::Open({0, 0, 100, 100}));
    EXPECT_THROW(Make<WebProcess>(test.folder + "/none", 0), Error);

    // The second text is what the listener must have heard by the end. The first script echoes the
    // first address it reads, which shows that the file: and javascript: addresses were not passed
    // on and that the space became %20. Two scripts sleep for 100 seconds, longer than the 4000
    // waits of 10 ms in BeatUntil, so they pass only if the view gives up on them by itself.
    const std::pair<const char*, const char*> PROGRAMS[] = {
        {"read word address <&3; echo \"location $address\" >&3; echo complete >&3; kill -KILL $$",
         "http://example.org/a%20b;complete;"},
        {"read load <&3; printf 'location %s\\n' market://1 market://2 http://3 amzn://4 >&3",
         "market://1;http://3;"},
        {"echo 'delete everything' >&3; echo complete >&3; sleep 100", ""},
        {"printf 'location \\033[2J\\n' >&3; sleep 100", ""},
        {"yes | tr -d '\\n' >&3", ""},
    };
    const auto start = [&](const std::string& script) {
        Files::WriteText(test.folder + "/page", "#!/bin/sh\n" + script);
        std::filesystem::permissions(test.folder + "/page", std::filesystem::perms::owner_all);
        return Make<WebProcess>(test.folder + "/page", 0);
    };
    for (const auto& [script, heard] : PROGRAMS) {
        const auto view = start(script);
        const auto listener = Make<Listener>();
        listener->Hear(*view);
        view->Load("file:///etc/passwd");
        view->Load("javascript:alert(1)");
        view->Load("http://example.org/a b");
        EXPECT_TRUE(BeatUntil(*test.application, [&] { return !view->IsRunning(); })) << script;
        EXPECT_EQ(listener->heard, heard) << script;
    }

    // This script never reads its messages, so they pile up until the view must stop running
    // instead of blocking its caller.
    const auto deaf = start("sleep 1000");
    for (int i = 0; i < 100'000 && deaf->IsRunning(); i++)
        deaf->SetViewPort({0, 0, 100, 100});
    EXPECT_FALSE(deaf->IsRunning());
    test.Beat(); // waits for its end
}

TEST(WebViewTest, APageShowsOverItsPartOfTheWindow)
{
    if (!Files::Exists(Device::ProgramFolder() + "/web_page"))
        GTEST_SKIP() << "the packages of packages-check.txt are not installed";
    constexpr uint32_t PAGE = 0x44C177;
    TestServer server({{200, "<body bgcolor='#44c177'>Hello<iframe src='file:///etc/passwd' hidden></iframe>",
                        0, "text/html"}});
    // Must come before the application, whose window opens on the display that DISPLAY names at
    // that moment.
    const VirtualDisplay display;
    const TemporaryFolder folder;
    const auto application = Make<Application>(ApplicationSettings{.title = "test",
                                                                   .application_folder = folder.path,
                                                                   .storage_folder = folder.path,
                                                                   .width = 800,
                                                                   .height = 600,
                                                                   .silent = true});
    // Waits for either outcome: with `page` false it holds as soon as the pixel has any other
    // colour.
    const auto comes = [&](int x, int y, bool page) {
        return BeatUntil(*application, [&] {
            application->GetScreen().Draw(*application->GetStage()); // as `Run` does when a part is uncovered
            return (display.ColourAt(*application, x, y) == PAGE) == page;
        });
    };

    const Ref<WebView> view = WebView::Open({100, 50, 300, 200});
    ASSERT_TRUE(view);
    const auto listener = Make<Listener>();
    listener->Hear(*view);
    view->Load(server.address);
    ASSERT_TRUE(BeatUntil(*application, [&] { return listener->heard.ends_with("complete;"); }));
    EXPECT_EQ(listener->heard, server.address + ";complete;");
    // The view covers x from 100 to 399 and y from 50 to 249, so these are its outermost corners
    // and the next line looks one pixel beyond them.
    EXPECT_TRUE(comes(100, 50, true) && comes(399, 249, true));
    EXPECT_TRUE(comes(99, 50, false) && comes(400, 249, false));

    view->SetViewPort({400, 300, 350, 250});
    EXPECT_TRUE(comes(749, 549, true) && comes(100, 50, false));
    view->Dispose();
    EXPECT_TRUE(comes(749, 549, false));
}
