/*
 * Checks how the player page and its web view talk to each other: commands go in as javascript:
 * addresses, and reports come back as addresses the page tries to move to. The first test uses a
 * view that only records what it is told to load, so exact scripts can be compared. The other two
 * run the real web view on a virtual display with a generated film, and are skipped when web_page
 * is absent.
 */
#include "promo/MoreApps/VidPlayer/PlayerPage.h"

#include "TemporaryFolder.h"
#include "core/QuietLog.h"
#include "core/Storage/Data.h"
#include "core/TestServer.h"

#include "runtime/device/Device.h"
#include "runtime/video/TestFilm.h"

#include <gtest/gtest.h>

// Last, since the window system's header defines many short names.
#include "runtime/web/VirtualDisplay.h"

using namespace Runtime;
using Velm::Quibbo::MoreApps::VidPlayer::PlayerPage;

namespace
{

// Appends every callback to one string, each ended by a semicolon, so a single comparison checks
// which came, how often and in what order.
struct Owner : Object
{
    void Back() { heard += "back;"; }
    void Ended() { heard += "ended;"; }
    void Loaded() { heard += "loaded;"; }
    void Location(const std::string& address) { heard += address + ";"; }
    std::string heard;
};

struct RecordingView : WebView
{
    void SetViewPort(const Rect&) override {}
    void Load(const std::string& address) override { calls.push_back(address); }
    void Dispose() override {}
    std::vector<std::string> calls;
};

Ref<Owner> Own(PlayerPage& page)
{
    const auto owner = Make<Owner>();
    page.on_back = {owner, &Owner::Back};
    page.on_ended = {owner, &Owner::Ended};
    return owner;
}

// The tests that read pixels or run the real page pass false for offscreen and create a
// VirtualDisplay first, so that the display outlives the application.
Ref<Application> OpenApplication(const std::string& storage, bool offscreen)
{
    Velm::Data::SetSize(1024, 768);
    return Make<Application>(ApplicationSettings{.title = "test",
                                                 .application_folder = Device::ProgramFolder() + "/app",
                                                 .storage_folder = storage,
                                                 .width = 800,
                                                 .height = 600,
                                                 .offscreen = offscreen,
                                                 .silent = true});
}

} // namespace

TEST(PlayerPageTest, SpeaksToThePageByAddresses)
{
    const TemporaryFolder folder;
    const auto application = OpenApplication(folder.path, true);
    const auto view = Make<RecordingView>();
    const auto page = Make<PlayerPage>(view);
    const auto owner = Own(*page);
    page->Play("/videos/1.mp4");
    // A video asked for before the page has loaded is held back, and on_complete then sends it.
    // Later calls to Play go out at once.
    EXPECT_TRUE(view->calls.empty());
    view->on_complete();
    // The quotes, the backslash and the line break must arrive as \x27, \x5c and \x0a, or the path
    // would end the script's string early and its rest would run as code.
    page->Play("/a');evil('\\\n");
    EXPECT_EQ(view->calls,
              (std::vector<std::string>{"javascript:LoadVideo('file:///videos/1.mp4')",
                                        "javascript:ResizeUI('0', '0')",
                                        R"(javascript:LoadVideo('file:///a\x27);evil(\x27\x5c\x0a'))",
                                        "javascript:ResizeUI('0', '0')"}));

    // Only the last two count. The first lacks the .html, the second names a state that calls
    // nothing, and the third has an empty query. The fourth shows that state need not come first
    // and that %5F is decoded to an underscore.
    for (const char* address :
         {"file:///p?state=back_clicked", "file:///p.html?state=video_started", "file:///p.html?",
          "file:///p.html?a=1&state=video%5Fended", "file:///p.html?state=back_clicked"})
        view->on_location(address);
    EXPECT_EQ(owner->heard, "ended;back;");

    view->calls.clear();
    application->SetForeground(false);
    application->SetForeground(true);
    EXPECT_EQ(view->calls,
              (std::vector<std::string>{"javascript:SetHidden(true)", "javascript:SetHidden(false)"}));
}

TEST(PlayerPageTest, PlaysOneVideoAfterAnotherToItsEnd)
{
    if (!Files::Exists(Device::ProgramFolder() + "/web_page"))
        GTEST_SKIP() << "the packages of packages-check.txt are not installed";
    const QuietLog quiet;
    const VirtualDisplay display;
    const TemporaryFolder folder;
    // The quote, spaces, # and % in the folder name each have a meaning in a script or an address,
    // so the film plays only if its path is escaped for both.
    const auto application = OpenApplication(folder / "Zoe's #1 at 100%", false);
    const std::string file = Files::Join(Files::StorageFolder(), "1.mp4");
    Files::Write(file, *TestFilm{.is_mp4 = true}.Encode());

    const Ref<PlayerPage> page = PlayerPage::Open();
    ASSERT_TRUE(page);
    const auto owner = Own(*page);
    page->Play(file);
    const auto is_blue = [&] { // the film's last second
        // Samples the middle of the 800 by 600 window. The lowest byte must exceed 0xC0 and the
        // two bytes above it must stay below 0x40, so 0x1020F0 passes and 0x4000FF does not.
        const uint32_t colour = display.ColourAt(*application, 400, 300);
        return (colour & 0xFF) > 0xC0 && (colour & 0xC0C000) == 0;
    };
    EXPECT_TRUE(BeatUntil(*application, is_blue));
    ASSERT_TRUE(BeatUntil(*application, [&] { return owner->heard == "ended;"; }));

    // Had the report been followed, the page would have been loaded anew.
    page->Play(file);
    EXPECT_TRUE(BeatUntil(*application, [&] { return owner->heard == "ended;ended;"; }));
    page->Close();
}

TEST(PlayerPageTest, ThePageIsNeverLeftAndReachesNeitherTheNetworkNorOtherFiles)
{
    if (!Files::Exists(Device::ProgramFolder() + "/web_page"))
        GTEST_SKIP() << "the packages of packages-check.txt are not installed";
    const QuietLog quiet;
    TestServer server;
    const VirtualDisplay display;
    const TemporaryFolder folder;
    const auto application = OpenApplication(folder.path, false);
    // Were this page opened, it would replace the player, and the scripts below would no longer
    // find report or video.
    Files::WriteText(folder / "other.html", "<script>location = 'left:'</script>");
    const std::string other = Files::ToAddress(folder / "other.html");

    // The view is used without a PlayerPage, so the owner hears every location unfiltered.
    const Ref<WebView> view = WebView::Open({0, 0, 800, 600}, WebView::Source::LOCAL_PAGE);
    ASSERT_TRUE(view);
    const auto owner = Make<Owner>();
    view->on_complete = {owner, &Owner::Loaded};
    view->on_location = {owner, &Owner::Location};
    const auto hears = [&](const std::string& text) {
        return BeatUntil(*application, [&] { return owner->heard.find(text) != std::string::npos; });
    };
    view->Load(Files::ToAddress(Files::ApplicationFolder() + "/HTMLVideoPlayer/VideoPlayer.html"));
    ASSERT_TRUE(hears("loaded;"));
    view->Load(other);
    view->Load(server.address);

    // A move from inside the page is heard as a location but not followed, and a fetch is
    // rejected. The string is never cleared and the refusal also ends in the address, so the plain
    // address has to be awaited first.
    for (const std::string& address : {server.address, other}) {
        view->Load("javascript:location = '" + address + "'");
        EXPECT_TRUE(hears(address + ";"));
        view->Load("javascript:fetch('" + address + "').catch(() => report('refused " + address + "'))");
        EXPECT_TRUE(hears("refused%20" + address + ";"));
    }
    view->Load("javascript:video.src = '" + server.address + "'");
    EXPECT_TRUE(hears("video_failed"));

    Files::Write(folder / "1.mp4", *TestFilm{.is_mp4 = true}.Encode());
    // It is hidden before it plays, since WebKit can freeze if a video is paused while it draws a frame.
    view->Load("javascript:LoadVideo('file://" + (folder / "1.mp4") + "'); SetHidden(true); " +
               "const pauses = video.paused; SetHidden(false); " +
               "video.onplaying = () => report(pauses + '_' + video.paused)");
    // The first half is video.paused read right after hiding, the second its value once playing
    // resumes: hiding pauses the film and showing it starts it again.
    EXPECT_TRUE(hears("state=true_false")) << owner->heard;
    view->Load("javascript:back.dispatchEvent(new Event('click'))");
    EXPECT_TRUE(hears("VideoPlayer.html?state=back_clicked")) << owner->heard;
    // Counted last, so that it covers the direct load, the move, the fetch and the video source.
    EXPECT_EQ(server.Count(), 0u);
    view->Dispose();
}
