/*
 * Runs the game list, its downloads and the pages built on it against a TestServer that gives
 * prepared answers. A test usually calls Load, which serves a list document for AppsData to read,
 * then Open to lay out the tiles of the page, and then Hold or Play, which advance the frame and
 * the page together. Loaders are stepped by Finish or by hand, with Frame to let network answers
 * arrive. The list, the videos, the clock and the saved data are shared, so the order of Load,
 * Install and Open decides what a page sees.
 */
#include "builder/GameLoader/GameLoader.h"
#include "builder/MiniGame/MiniGame.h"
#include "core/Configuration/MakerSettings.h"
#include "core/Configuration/QuibboConfig.h"
#include "core/Hand.h"
#include "core/HeardLog.h"
#include "core/Loading/PictureAllowance.h"
#include "core/TestServer.h"
#include "core/UI/GlobalMessage.h"
#include "core/UI/TextObj.h"
#include "framework/GamePlay/WrittenBranch.h"
#include "promo/Common.h"
#include "promo/GiveFeedback.h"
#include "promo/MoreApps/AppsList/MoreAppsList.h"
#include "promo/MoreApps/Details/MoreAppsDetails.h"
#include "promo/MoreApps/Line/MoreAppsLine.h"
#include "promo/MoreApps/StatsTracker.h"
#include "promo/MoreApps/Storage.h"
#include "promo/MoreApps/VidPlayer/VidPlayer.h"
#include "promo/PromoVideoPlayer.h"

#include "runtime/base/Text.h"
#include "runtime/files/Archive.h"
#include "runtime/loop/Clock.h"

#include <csignal>
#include <gtest/gtest.h>
#include <sys/resource.h>

using namespace Runtime;
using namespace Velm;
using namespace Velm::Quibbo;
using namespace Velm::Quibbo::MoreApps;
using AppsList::MoreAppsList;
using Details::MoreAppsDetails;
using Kivoro::ToBytes;
using Markup::Tag;

namespace
{

// DT is in seconds, DAY in milliseconds, the unit that Clock::Advance takes.
constexpr double DT = 1.0 / 60, DAY = 86'400'000;
const std::string WENT_WRONG = "Sorry, something went wrong. Try again later.";
const std::string NO_SPACE = "Sorry, not enough space in device storage.";

// A short document that still counts as a game. One without template_data is refused, as
// APackageWithoutAGameIsAFailedDownload shows.
const std::string GAME = "<data><app_data><template_data/></app_data></data>";

std::string AsText(const Bytes& bytes)
{
    return {bytes.begin(), bytes.end()};
}

// Makes an archive of `files` entries, at least 3: the document, the content folder, files - 3
// files of one byte, and the extra one. So 250 gives 247 small files. The extra entry comes last,
// so whatever is wrong with it shows up after the others are unpacked.
std::string Package(int files, const std::string& extra_name = "content/extra", size_t extra_size = 1)
{
    std::vector<std::pair<std::string, Bytes>> entries = {{"app_data.xml", ToBytes(GAME)}, {"content/", {}}};
    for (int i = 3; i < files; i++)
        entries.emplace_back("content/" + std::to_string(i), Bytes{'.'});
    entries.emplace_back(extra_name, Bytes(extra_size));
    return AsText(MakeArchive(entries));
}

/// The clock stands on Tuesday, 14 November 2023.
struct GameListTest : testing::Test, HandOn<Kivoro::WrittenBranch>
{
    GameListTest()
    {
        Data::SetSize(1024, 768);
        // The Kept members are constructed before this body runs, so they have already noted the
        // old values of both flags.
        QuibboConfig::internet_connection = true;
        QuibboConfig::first_time_user = false;
        offer = [this](const Ref<InputPoint>& touch) { page->CheckTouch(touch); };
        stage->Add(page);
    }
    ~GameListTest() override
    {
        // These are static and would otherwise still be there for the next test.
        AppsData::Reset();
        PromoVideoPlayer::videos.clear();
        MoreApps::StatsTracker::tracker_url = "";
    }

    static std::string Entry(int id, const std::string& more = "", const std::string& type = "app")
    {
        // `more` stands before the default tags, and the tests that pass their own bundle_id rely
        // on this: the first of two tags with the same name counts.
        return Tag("app_data", more + Tag("data_id", id) + Tag("app_id", id) + Tag("type", type) +
                                   Tag("bundle_id", "game." + std::to_string(id)));
    }
    static std::string Games(int count)
    {
        std::string entries;
        for (int id = 1; id <= count; id++)
            entries += Entry(id);
        return entries;
    }
    /// A list whose two categories both name the entries 1 to `count`.
    static std::string Document(const std::string& entries, int count, const std::string& settings = "")
    {
        // Categories name entries by data_id alone, so a `count` above the number of entries
        // yields names without an entry.
        std::string apps;
        for (int id = 1; id <= count; id++)
            apps += "<app data_id='" + std::to_string(id) + "'/>";
        const std::string category = Tag("category", Tag("apps", apps));
        return Tag("data", Tag("settings", settings) + Tag("apps_data", entries) +
                               Tag("categories", category + category));
    }
    void Load(const std::string& entries, int count, const std::string& settings = "")
    {
        // The server lives until this method returns, so the two frames have to bring the whole
        // answer. Icons or packages that are loaded later need a server of the test's own.
        const TestServer server({{200, Document(entries, count, settings)}});
        AppsData::Start(server.address);
        Frame(2);
    }
    static Ref<AppData> App(int id) { return AppsData::list.apps_assoc.at(id); }
    static std::string Stored(const std::string& name) { return Files::Join(Files::StorageFolder(), name); }
    static void Install(AppData& app)
    {
        // The text differs from GAME, so a test can tell whether a package has replaced it.
        // SetDownloaded also records the version, and AddToDownloads puts the game into the list
        // of downloads.
        Files::WriteText(Stored(app.bundle_id + "/resources/app_data.xml"), "old");
        app.SetDownloaded();
        app.AddToDownloads();
    }

    void Open(int category = MoreAppsList::CAT_GAMES_ID) { page->Init(AppsData::list.categories, category); }
    void Play(int frames)
    {
        for (int i = 0; i < frames; i++) {
            Frame();
            page->Update(DT);
            // This counts frames, not taps: a result of 1 also means that the page stayed in
            // STAT_SELECTED for a single frame.
            selections += page->state == MoreAppsList::STAT_SELECTED;
        }
    }
    void Hold(Point at, int frames = 2)
    {
        // Two frames make a tap, while 70 or more on a downloaded game start delete mode. The
        // eight frames afterwards let the release take effect.
        Press(at);
        Play(frames);
        Lift(at);
        Play(8);
    }
    // Worked out anew at each call, so it follows a tile that has scrolled or moved to another
    // slot.
    Point Middle(size_t tile) const { return page->icons[tile]->ToStage({0, 64}); }

    /// Runs a download to its end, and returns the frames that it spent unpacking.
    int Finish(ZipLoader& loader)
    {
        int unpacking = 0;
        // This relies on the order of the states: those below STAT_COMPLETED count as still
        // running. The limit of 100 frames ends the loop for a loader that gets stuck.
        for (int i = 0; i < 100 && loader.state < ZipLoader::STAT_COMPLETED; i++) {
            unpacking += loader.state == ZipLoader::STAT_EXTRACTING;
            loader.Update(DT);
            Frame();
        }
        return unpacking;
    }
    std::string TakeToast()
    {
        const std::string text = toast->obj->t_text->Text();
        // Emptying the text makes the next call report a newer message or none.
        toast->obj->t_text->SetText("");
        return text;
    }

    Kept<bool> online{QuibboConfig::internet_connection}, first_time{QuibboConfig::first_time_user};
    const Ref<GlobalMessage> toast = Symbol::Named("Velm.GlobalMessage").New<GlobalMessage>();
    const Ref<MoreAppsList> page =
        Symbol::Named("Velm.Quibbo.MoreApps.AppsList.MoreAppsList").New<MoreAppsList>();
    int selections = 0;
};

} // namespace

TEST_F(GameListTest, ReadsEntriesWithTheVariantsOfThisDevice)
{
    const Kept<uint32_t> kept(SavedData::rand_num);
    // A fixed number makes the choice among the icons repeatable: 7 leads to the second of three,
    // file_id 5. The address of the package comes from the first file all the same.
    SavedData::rand_num = 7;
    // Entry 2 comes twice, and the later one, which this hub is too old for, takes effect. The
    // categories also name an entry 3 that does not exist.
    Load(Entry(1, "<icons><icon file_id='4'/><icon file_id='5' url='a.png'/><icon file_id='6'/></icons>"
                  "<date_added>on 2023-11-02 10:00</date_added><files><file url='1'/><file url='2'/></files>"
                  "<screenshots><screenshot url='s'/><screenshot url='file:///etc/passwd' "
                  "absolute='1'/></screenshots>"
                  "<videos><video url='v.mp4'/><video url='v.MP4'/><video url='v'/></videos>") +
             Entry(2) + Entry(2, Tag("version", 99999) + Tag("pull_external_images", 0)),
         3, "<screenshots_root>http://r/</screenshots_root><sizes><size keyword='small' path='s/'/></sizes>");
    // Both categories keep two games, as the name without an entry is dropped, and the intro
    // category holds the 2 + 2 of them.
    EXPECT_EQ(AppsData::list.intro_category->apps.size(), 4u);
    EXPECT_EQ(AppsData::list.categories.at(2)->apps.size(), 2u);
    EXPECT_TRUE(App(1)->icon_id == 5 && App(1)->icon_testing_active && App(1)->zip_url == "1");
    // This is midnight UTC at the start of 2 November 2023: the words before the date and the time
    // of day after it are ignored.
    EXPECT_EQ(App(1)->date_added, 1698883200);
    // The address is put together from the root, the path of the size and the screenshot's own
    // url. An absolute url replaces all of that, but one that names a local file gives nothing.
    EXPECT_EQ(App(1)->screenshots[0]->GetURL(), "http://r/s/s");
    EXPECT_EQ(App(1)->screenshots[1]->GetURL(), "");
    // An ending in capitals counts too, while the video without an ending is dropped.
    EXPECT_EQ(PromoVideoPlayer::videos.size(), 2u);
    EXPECT_TRUE(App(1)->supported && App(1)->pull_external_images);
    EXPECT_FALSE(App(2)->supported || App(2)->pull_external_images);
}

TEST_F(GameListTest, ANewerVersionIsFlaggedUntilItIsDownloaded)
{
    const Kept<bool> kept(Data::quibbo_debug_mode);
    Data::quibbo_debug_mode = true;
    Load(Entry(1, Tag("version", 3)), 1);
    Install(*App(1));
    // The device has version 3 on record, so a list that offers 4 raises needs_update and leaves
    // the game downloaded. The next SetDownloaded records 4 and lowers the flag.
    Load(Entry(1, Tag("version", 4)), 1);
    EXPECT_TRUE(App(1)->downloaded && App(1)->needs_update);
    App(1)->SetDownloaded();
    EXPECT_FALSE(App(1)->needs_update);
    EXPECT_EQ(SavedData::GetGlobalInt("app_version_1"), 4);
}

TEST_F(GameListTest, NamesFromTheListNeverLeaveTheirPlace)
{
    TestServer server({{200, Package(3)}});
    // This is where an empty bundle id would lead, so the file would be lost if DeleteResources
    // accepted one.
    Files::WriteText(Stored("resources/app_data.xml"), "");
    // Besides paths and stray dots there are names that the hub uses in its storage folder, one of
    // them in different capitals. Marking, deleting and loading all have to leave these places
    // alone.
    for (const char* id : {"", ".", "..", "../a.b", "a.b/c", "stores", "branches", ".a", "a.", "a b.c",
                           "Game_List.xml", "stats_events.txt"}) {
        Load(Entry(1, Tag("bundle_id", id) + "<files><file url='" + server.address + "'/></files>"), 1);
        App(1)->AddToDownloads();
        App(1)->DeleteResources();
        const auto loader = Make<ZipLoader>();
        loader->Load(App(1), true);
        EXPECT_EQ(loader->state, ZipLoader::STAT_ERROR) << id;
    }
    EXPECT_EQ(server.Count(), 0u);
    EXPECT_TRUE(Files::Exists(Stored("resources/app_data.xml")) && Files::Exists(Stored("game_list.xml")));
    EXPECT_NE(Storage::GameFolder("com.a-b.c_1"), "");

    // An address without a plain ending of its own has no format: here a query, a folder or a
    // quotation mark follows the dot, or the ending is too long.
    for (const char* address : {"a", "a.", "a.png?x=1", "a.b/../../c", "a.mp4'", "a.toolong"})
        EXPECT_EQ(Storage::FormatOf(address), "") << address;
    Load(Entry(1, "<videos><video url='" + server.address + "a.mp4/x'/></videos>", "video"), 1);
    const auto video = Make<VideoLoader>();
    video->Load(App(1));
    EXPECT_EQ(video->state, VideoLoader::STAT_ERROR);
    EXPECT_EQ(TakeToast(), WENT_WRONG);
}

TEST_F(GameListTest, TheStoredListIsReadOnlyWithAnErrorCallback)
{
    // This leaves a stored list of two games, which the failing starts below can fall back on.
    Load(Games(2), 2);
    // A server error is retried up to three requests in all, while a login page with status 200 is
    // a complete answer that merely is no list, so one request is enough.
    for (const auto& [answer, requests] :
         {std::pair(TestAnswer{500}, 3u), {TestAnswer{200, "<html><body>Log in</body></html>"}, 1u}})
        for (const bool has_callback : {false, true}) {
            TestServer server({answer});
            AppsData::Start(server.address);
            // The callback is set after Start and before the first frame, which is when the
            // failure can arrive. With it the stored list is read and the hub counts as offline;
            // without it the list stays empty and the flag keeps its value.
            if (has_callback)
                AppsData::list.intro_category->CallbackDataError = &AppsData::IntroDataError;
            Frame(8);
            EXPECT_EQ(server.Count(), requests);
            EXPECT_EQ(TakeToast(), "No internet connection");
            EXPECT_EQ(AppsData::list.apps_assoc.size(), has_callback ? 2u : 0u);
            EXPECT_EQ(QuibboConfig::internet_connection, !has_callback);
            QuibboConfig::internet_connection = true;
        }
}

TEST_F(GameListTest, AFirstStartAsksAFailingServerLessAndLessOften)
{
    for (const bool has_half_a_copy : {false, true}) {
        // The previous round ended with a list on the device, so each round has to remove it to be
        // a first start again. Half a document must count as no copy at all.
        Files::Delete(Stored("game_list.xml"));
        if (has_half_a_copy)
            Files::WriteText(Stored("game_list.xml"), "<data><apps_da");
        std::vector<TestAnswer> answers(9, TestAnswer{500});
        answers.push_back({200, Document(Games(2), 2)});
        TestServer server(answers);
        AppsData::Start(server.address);
        AppsData::list.intro_category->CallbackDataError = &AppsData::IntroDataError;
        std::vector<size_t> requests;
        for (const int seconds : {1, 2, 2, 15}) {
            Frame(60 * seconds);
            requests.push_back(server.Count());
        }
        // Each failed round makes three requests. The second round comes within 3 seconds, the
        // third is still to come after 5, and by second 20 the tenth request has brought the list.
        EXPECT_EQ(requests, (std::vector<size_t>{3, 6, 6, 10})) << has_half_a_copy;
        EXPECT_EQ(AppsData::list.apps_assoc.size(), 2u);
    }
}

TEST_F(GameListTest, AListThatTakesOverTwoMinutesIsAskedForAgain)
{
    for (const int seconds : {119, 121}) {
        TestServer server({{200, "<list/>"}});
        const auto loader = Make<Kivoro::XMLLoader>();
        loader->full_url = true;
        loader->Load(server.address + "?a");
        // The clock jumps while the answer is on its way. Up to two minutes the answer is used;
        // beyond that a message appears and a second request fetches the list.
        Clock::Advance(seconds * 1000);
        Frame(3);
        EXPECT_TRUE(loader->data);
        EXPECT_EQ(server.Count(), seconds > 120 ? 2u : 1u);
        EXPECT_EQ(TakeToast().empty(), seconds < 120);
    }
}

TEST_F(GameListTest, APackageIsUnpackedInSlicesWithoutWhatLeadsOutside)
{
    // The first answer is an error, so the package arrives with the second request.
    const TestServer server({{500}, {200, Package(250, "../../outside")}});
    Load(Entry(1, "<files><file url='" + server.address + "'/></files>"), 1);
    Install(*App(1));
    const auto loader = Make<ZipLoader>();
    loader->Load(App(1), true);
    // The 250 entries take three frames. The one that leads outside is skipped without failing the
    // download, which leaves the 247 small files in the content folder.
    EXPECT_EQ(Finish(*loader), 3);
    EXPECT_EQ(loader->percents_completed, 100);
    EXPECT_EQ(Files::ReadText(Stored("game.1/resources/app_data.xml")), GAME);
    EXPECT_EQ(Files::List(Stored("game.1/resources/content")).size(), 247u);
    EXPECT_EQ(Files::List(Stored("game.1")).size(), 2u);
    EXPECT_FALSE(Files::Exists(Stored("outside")));
}

TEST_F(GameListTest, ADownloadThatGoesWrongLeavesNoGame)
{
    constexpr size_t LARGE = 1 << 20;
    const std::string whole = Package(250, "content/large", LARGE);
    std::string damaged = whole;
    // The first place with this name is the header of the last entry, so 100 bytes further on lie
    // its contents. The length stays the same, and the entries before it are intact.
    damaged.replace(damaged.find("content/large") + 100, 8, "nonsense");
    const struct
    {
        const char* what;
        TestAnswer answer;
        // The largest file that the process may write, which imitates a full disk. 1000 bytes stop
        // the archive while it is saved; half of LARGE lets the compressed archive through but not
        // the entry of a full LARGE inside it.
        rlim_t largest_file = RLIM_INFINITY;
        int cancel_after = 0; // frames
    } CASES[] = {
        {"breaks off", {TestAnswer::BREAKS_OFF}},
        {"stalls", {TestAnswer::STALLS}},
        {"is cut", {200, whole.substr(0, whole.size() / 2)}},
        {"claims more", {200, whole, whole.size() * 2}},
        {"claims less", {200, whole, whole.size() / 2}},
        {"is empty", {200}},
        {"has a damaged last entry", {200, damaged}},
        {"names a file twice", {200, Package(9, "./app_data.xml")}},
        {"has a file where a folder must be", {200, Package(9, "app_data.xml/a")}},
        {"has a name too long for the disk", {200, Package(150, std::string(300, 'n'))}},
        {"fills the disk while saving", {200, whole}, 1000},
        {"fills the disk while unpacking", {200, whole}, LARGE / 2},
        {"is cancelled while unpacking", {200, whole}, RLIM_INFINITY, 4},
    };
    // Writing beyond the limit raises this signal, which ends the process by default. Ignored, it
    // makes the write fail with an error that the loader can handle.
    const auto handler = std::signal(SIGXFSZ, SIG_IGN);
    Load(Games(2), 2);
    // The second game stands by: no failure of the first one may touch its files.
    Install(*App(2));
    for (const auto& test : CASES) {
        const TestServer server({test.answer});
        App(1)->zip_url = server.address;
        App(1)->AddToDownloads(); // so that only its files decide
        const auto loader = Make<ZipLoader>();
        loader->seconds_without_progress = test.answer.status == TestAnswer::STALLS ? 0.2 : 30;
        // Only the soft limit is lowered. With the hard one left at infinity, the process may
        // raise it again below.
        rlimit limit = {test.largest_file, RLIM_INFINITY};
        setrlimit(RLIMIT_FSIZE, &limit);
        loader->Load(App(1));
        for (int i = 1; i <= test.cancel_after; i++) {
            Frame();
            // The loader is updated in the first frames and closed in the last one, so it is
            // cancelled in the middle of unpacking.
            i < test.cancel_after ? loader->Update(DT) : loader->Close();
        }
        Finish(*loader);
        // The limit holds for the whole process, so it is lifted before the checks and the next
        // server run.
        limit.rlim_cur = RLIM_INFINITY;
        setrlimit(RLIMIT_FSIZE, &limit);

        EXPECT_EQ(loader->state, test.cancel_after ? ZipLoader::STAT_EMPTY : ZipLoader::STAT_ERROR)
            << test.what;
        EXPECT_EQ(TakeToast().empty(), test.cancel_after > 0) << test.what;
        EXPECT_FALSE(App(1)->CheckIfDownloaded()) << test.what;
        EXPECT_TRUE(App(2)->CheckIfDownloaded()) << test.what;
        // A failed download clears up after itself at once. After a cancelled one these may remain
        // until a later download removes them.
        for (const char* remains : {"game.1/content.zip", "game.1/resources.unpacking"})
            EXPECT_TRUE(test.cancel_after || !Files::Exists(Stored(remains))) << test.what;
    }
    std::signal(SIGXFSZ, handler);

    TestServer server({{200, whole}});
    App(1)->zip_url = server.address;
    const auto refused = Make<ZipLoader>(), loader = Make<ZipLoader>();
    // No device has this much space, so the download is refused before it asks the server. The
    // count of 1 at the end belongs to the other loader alone.
    refused->required_space = UINT64_MAX;
    Files::WriteText(Stored("game.1/content.zip"), "from a hub that was closed while it unpacked");
    Files::WriteText(Stored("game.3/resources.unpacking/a"), "");
    Files::WriteText(Stored("game.2/resources.unpacking/a"), "");
    refused->Load(App(1));
    Frame(2);
    EXPECT_EQ(TakeToast(), NO_SPACE);
    // Starting a download removes what earlier ones left behind: the whole folder where there is
    // no game in it, but only the half unpacked part beside a complete game. Game 3 is not even in
    // the list.
    for (const char* left_over : {"game.1", "game.3", "game.2/resources.unpacking"})
        EXPECT_FALSE(Files::Exists(Stored(left_over))) << left_over;
    EXPECT_TRUE(App(2)->CheckIfDownloaded());
    loader->Load(App(1));
    Finish(*loader);
    EXPECT_TRUE(App(1)->CheckIfDownloaded());
    EXPECT_EQ(server.Count(), 1u);
}

TEST_F(GameListTest, TheChildsDrawingsOutliveTheirGame)
{
    // The package brings a file of the same name as the drawing, so keeping the drawing means that
    // it wins over the one in the package.
    const TestServer server({{200, Package(9, "content/SmartObj/smartObj_7.png")}});
    const std::string drawing = Stored("game.1/resources/content/SmartObj/smartObj_7.png");
    Load(Entry(1, "<files><file url='" + server.address + "'/></files>"), 1);
    for (const bool updates : {true, false}) {
        Install(*App(1));
        Files::WriteText(Stored("game.1/resources/content/old"), "");
        Files::WriteText(drawing, "a cat");
        // Without its resources the game no longer counts as downloaded, but the drawing has to
        // survive the deletion too, for the download that follows.
        if (!updates)
            App(1)->DeleteResources();
        EXPECT_EQ(App(1)->CheckIfDownloaded(), updates);
        const auto loader = Make<ZipLoader>();
        loader->Load(App(1), true);
        Finish(*loader);
        EXPECT_EQ(loader->state, ZipLoader::STAT_COMPLETED);
        EXPECT_EQ(Files::ReadText(drawing), "a cat");
        EXPECT_EQ(Files::ReadText(Stored("game.1/resources/app_data.xml")), GAME);
        EXPECT_FALSE(Files::Exists(Stored("game.1/resources/content/old")));
    }
}

TEST_F(GameListTest, ADownloadMarksItsOwnGameAndAFailedOneBringsTheButtonBack)
{
    const TestServer server({{200, Package(3)}});
    // The empty bundle id makes the download of the second game fail at once, so its button is
    // back right after the click.
    Load(Entry(1, "<files><file url='" + server.address + "'/></files>") + Entry(2, Tag("bundle_id", "")), 2);
    const auto details = Symbol::Named("Velm.Quibbo.MoreApps.Details.MoreAppsDetails").New<MoreAppsDetails>();
    const auto btn_play = details->Child<Button>("btn_play");
    details->Show(App(2));
    btn_play->SetClicked();
    EXPECT_TRUE(btn_play->IsVisible());

    details->Show(App(1));
    btn_play->SetClicked();
    EXPECT_FALSE(btn_play->IsVisible());
    // The page turns to the other game while the first is being downloaded. The result has to go
    // to the game that was clicked, not to the one on display.
    details->Show(App(2));
    for (int i = 0; i < 6; i++) {
        Frame();
        details->Update(DT);
    }
    EXPECT_TRUE(App(1)->downloaded && !App(2)->downloaded);
    EXPECT_EQ(details->state, MoreAppsDetails::STAT_LOAD_APP);
    EXPECT_EQ(Data::current_app_bundle, "game.1");

    const HeardLog log;
    DownloadWatch watch("Game", "Page");
    // The division is a whole number, so the progress stands at 0 for 15 calls and then at 1. The
    // freeze is reported from the eleventh call on, and the count stays at one although the second
    // value stands still just as long.
    for (int second = 0; second < 30; second++) {
        watch.Update(second / 15, 1);
        EXPECT_EQ(log.Count("Download freeze"), second >= 10);
    }
}

TEST_F(GameListTest, APackageWithoutAGameIsAFailedDownload)
{
    const auto details = Symbol::Named("Velm.Quibbo.MoreApps.Details.MoreAppsDetails").New<MoreAppsDetails>();
    const auto btn_play = details->Child<Button>("btn_play");
    // The document is below a folder, is itself a folder, lies outside the game's folder, or is no
    // game. In each case the archive itself is sound, so the failure has to be noticed after
    // unpacking.
    const std::pair<const char*, std::string> packages[] = {
        {"game/app_data.xml", GAME},
        {"app_data.xml/a", GAME},
        {"../app_data.xml", GAME},
        {"/app_data.xml", GAME},
        {"a/../../../app_data.xml", GAME},
        {"..\\..\\app_data.xml", GAME},
        {"app_data.xml", "Not found"},
        {"app_data.xml", "<data><app_data><title>no scenes</title></app_data></data>"}};
    for (const auto& [only_entry, document] : packages) {
        const TestServer server({{200, AsText(MakeArchive({{only_entry, ToBytes(document)}}))}});
        Load(Entry(1, "<files><file url='" + server.address + "'/></files>"), 1);
        details->Show(App(1));
        btn_play->SetClicked();
        // The button that comes back marks the end of the download; the limit ends the wait if it
        // does not.
        for (int i = 0; i < 100 && !btn_play->IsVisible(); i++) {
            Frame();
            details->Update(DT);
        }
        EXPECT_EQ(TakeToast(), WENT_WRONG) << only_entry;
        EXPECT_TRUE(btn_play->IsVisible() && !App(1)->downloaded) << only_entry;
        EXPECT_FALSE(Files::Exists(Stored("game.1")) || Files::Exists(Stored("app_data.xml"))) << only_entry;
    }
}

TEST_F(GameListTest, TilesFillTheirSectionsAndScrollWithinTheirEnds)
{
    Load(Games(22), 22);
    Install(*App(3));
    Open();
    EXPECT_EQ(page->weekly_egg->Position(), (Point{-480, -20.5}));
    EXPECT_EQ(page->icons[2]->Position(), (Point{-200, 0}));
    EXPECT_EQ(page->icons[0]->Position(), (Point{-400, 266}));
    // A row has five tiles 200 apart, and rows are 210 apart. Without the downloaded game 3, this
    // is tile 20 counted from 0: row 20 / 5 = 4, first column.
    EXPECT_EQ(page->icons[21]->Position(), (Point{-400, 266 + 4 * 210}));

    Play(30);
    // At rest, strips are shown in place of the tiles. A tap has to find its tile even though the
    // tile is hidden.
    ASSERT_TRUE(page->strips.IsShown() && !page->icons[0]->IsVisible());
    Hold(Middle(1));
    EXPECT_EQ(selections, 1);
    EXPECT_EQ(page->selected_app, App(2));

    // A finger that moves this far scrolls and selects nothing. The page stops with its last tile
    // just above the lower edge at 768, however far the finger goes.
    Press(Middle(1));
    Play(2);
    Move({300, -2000});
    Play(2);
    Lift({300, -2000});
    Play(8);
    EXPECT_EQ(selections, 1);
    EXPECT_NEAR(page->icons[21]->BoundsIn(nullptr).Bottom(), 756, 2);

    Load(Games(2), 2);
    Open(MoreAppsList::CAT_VIDEOS_ID);
    EXPECT_EQ(page->icons[0]->X(), -363);
    Open(7);
    EXPECT_EQ(page->state, MoreAppsList::STAT_CLOSE);
    // The only game needs a newer hub, so the page has no tile to show and reports an error.
    Load(Entry(1, Tag("version", 99999)), 1);
    Open();
    EXPECT_EQ(page->state, MoreAppsList::STAT_ERROR);
}

TEST_F(GameListTest, ABrokenFileInTheCacheIsReplacedByTheServersIcon)
{
    Files::WriteText(Stored("game_icons/4.png"), "half an ic");
    const TestServer server({{200, AsText(Make<Picture>(8, 8)->EncodePng())}});
    const auto load = [&] {
        Load(Entry(1, "<icons><icon file_id='4' absolute='1' url='" + server.address + "a.png'/></icons>"),
             1);
        Frame(10);
        EXPECT_EQ(AppsData::list.state, AppsData::STAT_LOADED);
    };
    load();
    EXPECT_TRUE(App(1)->icon);
    EXPECT_NE(Files::ReadText(Stored("game_icons/4.png")), "half an ic");

    Kept limit{Promo::picture_allowance.limit};
    // No picture fits into an allowance of 0, so the icon is missing again, this time with a good
    // file in the cache.
    limit.global = 0;
    load();
    EXPECT_FALSE(App(1)->icon);
    EXPECT_TRUE(Files::Exists(Stored("game_icons/4.png")))
        << "a sound icon stays, also if there is no room for it now";
}

TEST_F(GameListTest, IconsOfTheSizeThatStoresAskForLeaveRoomForOtherPictures)
{
    const TestServer server({{200, AsText(Make<Picture>(1024, 1024)->EncodePng())}});
    Kept limit{Promo::picture_allowance.limit};
    // One icon takes 1024 * 1024 * 4 bytes, or 4 MiB, so a second one at full size would exceed
    // the 5 MiB. Each has to be reduced to twice ICON_SIZE for the next to find room.
    limit.global = 5 << 20; // for one such icon
    std::string entries;
    for (const char* id : {"1", "2", "3"})
        entries += Entry(Numbers::Integer(id),
                         Tag("icons", "<icon file_id='" + std::string(id) + "' absolute='1' url='" +
                                          server.address + "a.png'/>"));
    Load(entries, 3);
    Frame(20);
    for (const int id : {1, 2, 3}) {
        ASSERT_TRUE(App(id)->icon);
        EXPECT_EQ(App(id)->icon->Height(), 2 * AppIcon::ICON_SIZE);
    }
}

TEST_F(GameListTest, AnIconThatArrivesLateGetsIntoTheStrips)
{
    Load(Games(1), 1);
    Open();
    Play(5);
    ASSERT_TRUE(page->strips.IsShown());
    // The strips were drawn without this icon, so they have to be drawn again. The pixel is taken
    // from a picture of the whole page, while the strips are still shown.
    App(1)->icon = Make<Picture>(64, 64, 0xFFFF0000);
    Play(5);
    const auto shot = Make<Picture>(1024, 768);
    shot->Draw(*page);
    EXPECT_TRUE(page->strips.IsShown());
    EXPECT_EQ(shot->Pixel(int(Middle(0).x), int(Middle(0).y)), 0xFFFF0000);
}

TEST_F(GameListTest, NewGamesHatchOnTheirDayAndOldOnesSimplyAppear)
{
    const std::string settings = Tag("new_app_lapse_time", 7), soon = Tag("date_added", "2023-11-16");
    // Opening the page once makes game 1 a known one; games 2 to 4 are new to the next Open.
    Load(Games(1), 1, settings);
    Open();
    Load(Entry(1) + Entry(2, soon) + Entry(3, soon) + Entry(4), 4, settings);
    Open();
    // Games 2 and 3 are not due for two days and stay out of the section. Game 4 has no date, so
    // it appears without an egg.
    EXPECT_EQ(page->new_games_icons, (MoreAppsList::Tiles{page->icons[0], page->icons[3]}));
    Hold({20, 100}); // where a tile that is off the stage would be hit
    EXPECT_EQ(selections, 0);

    Clock::Advance(2 * DAY);
    Open();
    ASSERT_EQ(page->hatched_eggs.size(), 2u);
    EXPECT_FALSE(page->weekly_egg);
    Hold(Middle(1));
    Hold(Middle(2)); // still hatching when the first one rearranges the page
    Play(100);
    // A hatched game goes to the front: 2 makes it 2, 1, 4, and then 3 makes it 3, 2, 1, 4. So the
    // tile of game 3 ends in the first slot, at -400.
    EXPECT_EQ(SavedData::GetGlobal(QuibboConfig::all_apps_key), Value::NewList({3, 2, 1, 4}));
    EXPECT_EQ(page->icons[2]->X(), -400);
    EXPECT_EQ(page->icons[2]->obj->X(), -64);
    EXPECT_EQ(selections, 0);
}

TEST_F(GameListTest, EggsThatHatchInQuickSuccessionLeaveEveryTileItsOwnSlot)
{
    const std::string settings = Tag("new_app_lapse_time", 7), recent = Tag("date_added", "2023-11-13");
    Load(Games(1), 1, settings);
    Open();
    Load(Entry(1) + Entry(2, recent) + Entry(3, recent) + Entry(4, recent), 4, settings);
    Open();
    Hold(Middle(1));
    Hold(Middle(2)); // it hatches while the third egg is on its way to the second slot
    Play(150);
    ASSERT_EQ(page->hatched_eggs.size(), 1u);
    // The egg of game 4 is still closed and moves up to the first slot. Game 3, which hatched
    // last, comes right after it.
    EXPECT_EQ(page->icons[3]->X(), -400);
    EXPECT_EQ(page->icons[2]->X(), -200);
}

TEST_F(GameListTest, TheWeeklyEggCountsTheDays)
{
    // On a Tuesday, day 3 is one day away and day 2 a full week; 0 and 7 both mean Sunday, in five
    // days. The scale grows from 0.6 as the hatching time passes: with 5 of 10 days left it is 0.6
    // + 0.4 * 0.5 = 0.8. It stays at 0.6 before that time and if the time is 0.
    const struct
    {
        int hatch_day, hatching_time, days;
        double scale;
    } CASES[] = {{3, 2, 1, 0.8}, {4, 2, 2, 0.6}, {2, 2, 7, 0.6}, {7, 10, 5, 0.8}, {0, 0, 5, 0.6}};
    for (const auto& test : CASES) {
        AppsData::list.new_app_day = test.hatch_day;
        AppsData::list.new_app_hatching_time = test.hatching_time;
        const auto egg = Symbol::Named("EggIconList").New<EggIcon::EggIcon>();
        egg->Init();
        egg->Update(DT);
        EXPECT_EQ(egg->GetDays(), test.days);
        EXPECT_NEAR(egg->Child("egg_mc")->ScaleX(), test.scale, 1e-9);
        EXPECT_EQ(egg->CurrentLabel(), test.days == 1 ? "cracked" : "hatching");
    }
}

TEST_F(GameListTest, DeleteModeEndsByATapOrWithTheLastGame)
{
    Load(Games(3), 3);
    Install(*App(1));
    Open();
    Hold(Middle(0), 70);
    EXPECT_EQ(page->state, MoreAppsList::STAT_DELETE_MODE);
    // This tap ends delete mode and does nothing else: the game under it is not selected.
    Hold(Middle(1));
    Play(15);
    EXPECT_EQ(page->state, MoreAppsList::STAT_ENABLED);
    EXPECT_FALSE(page->icons[0]->obj->delete_obj->IsVisible());

    Hold(Middle(0), 80);
    // The badge sits at the origin of the tile's obj. A finger that moves 30 units from there
    // scrolls, while one that stays put deletes.
    const Point badge = page->icons[0]->obj->ToStage({});
    Press(badge);
    Play(2);
    Move(badge + Point{0, -30});
    Play(2);
    Lift(badge + Point{0, -30});
    Play(8);
    EXPECT_TRUE(App(1)->downloaded) << "scrolling deletes nothing";
    Hold(page->icons[0]->obj->ToStage({}));
    Play(40);
    EXPECT_FALSE(App(1)->downloaded || Files::Exists(Stored("game.1")));
    EXPECT_EQ(page->state, MoreAppsList::STAT_ENABLED);
    EXPECT_EQ(page->new_games_icons.size(), 3u);
    EXPECT_EQ(selections, 0);
}

TEST_F(GameListTest, WhatIsOnTheDeviceKeepsItsTile)
{
    const std::string coming = Tag("date_added", "2024-01-01"), too_new = Tag("version", 99999);
    const std::string entries = Entry(1) + Entry(2, coming) + Entry(3, too_new) + Entry(4, too_new);
    Load(entries, 4);
    Install(*App(2));
    Install(*App(3));
    // The list is loaded again so that the games are read with their files in place, as after a
    // restart. Of the two that need a newer hub, only the one on the device gets a tile.
    Load(entries, 4);
    Open();
    ASSERT_EQ(page->icons.size(), 3u);
    // The latest download comes first, so game 3 stands before game 2.
    EXPECT_EQ(page->my_games_icons, (MoreAppsList::Tiles{page->icons[2], page->icons[1]}));
    EXPECT_EQ(page->new_games_icons, MoreAppsList::Tiles{page->icons[0]});

    const auto line = Symbol::Named("Velm.Quibbo.MoreApps.Line.MoreAppsLine").New<Line::MoreAppsLine>();
    line->Show();
    const auto tiles = line->Child<Container>("cont")->Children();
    EXPECT_TRUE(std::ranges::none_of(tiles, [](const Ref<DisplayObject>& tile) {
        return tile.As<AppIcon>() && tile.As<AppIcon>()->data == App(4);
    }));
}

TEST_F(GameListTest, AGameThatIsDownloadedBeforeItsDayGetsItsTileAtOnce)
{
    Load(Entry(1) + Entry(2, Tag("date_added", "2024-01-01")), 2);
    Open();
    ASSERT_TRUE(page->my_games_icons.empty());
    Install(*App(2)); // from the strip, which shows every game
    // Refresh is enough to sort the tile into its new section; the page is not opened again.
    page->Refresh();
    EXPECT_EQ(page->my_games_icons, MoreAppsList::Tiles{page->icons[1]});
}

TEST_F(GameListTest, NoBadgeStaysOnATileThatMovesWhenDeleteModeEnds)
{
    Load(Games(2), 2);
    Install(*App(1));
    Install(*App(2));
    Open();
    Hold(Middle(1), 80);
    Hold(page->icons[1]->obj->ToStage({}));
    // Deleting game 2 sends the tile of game 1 to the free slot at -200. The tap on the weekly egg
    // opens a popup and ends delete mode while that tile is still moving, and its badge has to go
    // all the same.
    ASSERT_EQ(page->icons[0]->state, AppIcon::STAT_MOVING);
    Hold(page->weekly_egg->BoundsIn(nullptr).Centre());
    ASSERT_EQ(page->state, MoreAppsList::STAT_EGG_POPUP);
    Hold({5, 760});
    Play(40);
    EXPECT_FALSE(page->icons[0]->obj->delete_obj->IsVisible());
    EXPECT_EQ(page->icons[0]->X(), -200);
}

TEST_F(GameListTest, ADeletedGameKeepsATileThoughItsFilesWereAlreadyGone)
{
    Load(Games(1), 1);
    Install(*App(1));
    Open();
    // The files vanish behind the page's back, so there is nothing left to delete. The tile still
    // has to change to the new games.
    Files::Delete(Stored("game.1"));
    Hold(Middle(0), 80);
    Hold(page->icons[0]->obj->ToStage({}));
    EXPECT_EQ(page->new_games_icons, page->icons);
}

TEST_F(GameListTest, APromoVideoThatCannotBePlayedSaysSoAndCanBeClosed)
{
    const TestServer server({{200, "not a video"}});
    const auto popup = Symbol::Named("Velm.Quibbo.PromoVideoPlayer").New<PromoVideoPlayer>();
    Load(Entry(1, "<videos><video absolute='1' url='" + server.address + "a.flv'/></videos>"), 1);
    PromoVideoPlayer::Show();
    for (int i = 0; i < 10; i++) {
        popup->Update(DT);
        Frame();
    }
    EXPECT_EQ(TakeToast(), "Failed to load video");
    // The touch lies outside the popup, and that closes it even after a failed video.
    EXPECT_FALSE(popup->CheckTouch(Make<InputPoint>(Point{-500, -500})));
    EXPECT_FALSE(popup->IsVisible());
}

TEST_F(GameListTest, TheCarouselSkipsOwnGamesUnlessItMustFillTheScreen)
{
    std::string entries;
    for (int id = 1; id <= 5; id++)
        entries += Entry(id, "<banners><banner file_id='" + std::to_string(id) + "'/></banners>");
    Load(entries, 5);
    Install(*App(2));
    // Without a limit, the ring leaves out the downloaded game 2. A limit of 3 leaves 1 and 3, too
    // few to turn, so a second run adds all five, with game 2 among them. A limit of 2 leaves 1
    // alone, which needs no second run.
    for (const auto& [limit, ring] : {std::pair{-1, "1345"}, {3, "1312345"}, {2, "1"}}) {
        Load(entries, 5, Tag("banners_limit", limit));
        Open();
        std::string ids;
        for (const auto& banner : page->banners_row->banners)
            ids += std::to_string(banner->data->id);
        EXPECT_EQ(ids, ring);
    }
    Play(10);
    EXPECT_EQ(page->banners_row->banners[0]->state, AppsList::AppBanner::STAT_NONE);
}

TEST_F(GameListTest, TheStripHoldsWhatFitsWithoutTheRunningGame)
{
    Load(Games(30), 30);
    AppsData::list.current_app_id = 1;
    const auto line = Symbol::Named("Velm.Quibbo.MoreApps.Line.MoreAppsLine").New<Line::MoreAppsLine>();
    line->Show();
    const auto cont = line->Child<Container>("cont");
    // Game 1 is running and is left out, so the row starts with game 2. The 14 tiles stand 936 /
    // 13 = 72 apart, evenly around the centre.
    ASSERT_EQ(cont->Count(), 14);
    EXPECT_EQ(cont->At(0).As<AppIcon>()->data, App(2));
    EXPECT_EQ(cont->At(0)->X(), -468);
    EXPECT_EQ(cont->At(13)->X(), 468);
}

TEST_F(GameListTest, TheVideoPlayerDownloadsOnlyWhenAskedAndOnline)
{
    using Player = VidPlayer::VidPlayer;
    TestServer server({TestAnswer{500}});
    Load(Entry(1, "<videos><video url='" + server.address + "a.mp4'/></videos>", "video"), 1);
    const auto player = Symbol::Named("Velm.Quibbo.MoreApps.VidPlayer.VidPlayer").New<Player>();
    // With the second argument the player waits instead of downloading, and offline it merely says
    // so. The three requests counted below are thus the attempts of the last Show alone.
    player->Show(App(1), true);
    EXPECT_EQ(player->state, Player::STAT_WAITING_NEXT);
    QuibboConfig::internet_connection = false;
    player->Show(App(1));
    EXPECT_EQ(TakeToast(), "An internet connection is required");
    QuibboConfig::internet_connection = true;
    player->Show(App(1));
    Frame(5);
    EXPECT_EQ(server.Count(), 3u);
    EXPECT_TRUE(player->state == Player::STAT_DISABLED && !player->IsVisible() && !player->modified);
}

TEST_F(GameListTest, OnlyVideosAreKeptAndTheyAreDownloadedOnce)
{
    using Player = VidPlayer::VidPlayer;
    // The contents decide, not the ending in the address: a login page and an empty file are
    // turned down, and a file that begins like an FLV video is kept.
    for (const auto& [answer, is_video] :
         {std::pair("<html>Log in</html>", false), {"", false}, {"FLV\1 and so on", true}}) {
        TestServer server({{200, answer}});
        Load(Entry(1, "<videos><video url='" + server.address + "a.mp4'/></videos>", "video"), 1);
        const auto player = Symbol::Named("Velm.Quibbo.MoreApps.VidPlayer.VidPlayer").New<Player>();
        player->stage_video_on = true;
        player->Show(App(1));
        Frame(3);
        EXPECT_EQ(App(1)->downloaded, is_video) << answer;
        EXPECT_EQ(TakeToast().empty(), false) << "the file is too short to play";
        EXPECT_FALSE(player->IsVisible());

        const size_t asked = server.Count();
        const auto view =
            Symbol::Named("Velm.Quibbo.MoreApps.Details.AppScreenshot").New<Details::AppScreenshot>();
        for (int i = 0; i < 3; i++) { // taps while it is on its way
            view->LoadVideo(App(1)->videos[0]);
            EXPECT_EQ(view->state, Details::AppScreenshot::STAT_LOADING_VIDEO);
        }
        Frame(3);
        view->Clear(); // as for a picture that is chosen in between
        view->LoadVideo(App(1)->videos[0]);
        Frame(3);
        // The taps share one request. After Clear, what was fetched is used again, unless the
        // answer was empty and there was nothing to keep. answer[0] is zero just for the empty
        // text, which therefore takes two requests.
        EXPECT_EQ(server.Count() - asked, answer[0] ? 1u : 2u);
    }
}

TEST_F(GameListTest, FeedbackIsAskedForOnceUnlessItIsWanted)
{
    const auto dialog = Symbol::Named("Velm.Quibbo.GiveFeedback").New<GiveFeedback>();
    // The list has to enable feedback before the dialog opens at all. Then the default call opens
    // it once, while Show(false) opens it again even after feedback_given is set.
    EXPECT_FALSE(dialog->Show(false));
    AppsData::list.feedback_enabled = true;
    EXPECT_TRUE(dialog->Show());
    dialog->Close();
    EXPECT_FALSE(dialog->Show());
    EXPECT_TRUE(dialog->feedback_given && dialog->Show(false));
}

TEST_F(GameListTest, TheLoaderFindsNoGameInAFolderWithoutOne)
{
    const auto loader = Symbol::Named("Velm.Kivoro.GameLoader").New<Kivoro::GameLoader>();
    for (const char* bundle_id : {"game.1", ".."}) {
        Write(""); // the game that was played last
        Data::current_app_bundle = bundle_id;
        loader->Init();
        Frame(5);
        loader->Update(DT);
        EXPECT_EQ(loader->state, Kivoro::GameLoader::STAT_ERROR) << bundle_id;
    }
}

TEST_F(GameListTest, TheTapGameScoresOnlyFiguresThatAreUp)
{
    const auto game = Symbol::Named("Velm.Kivoro.MiniGame").New<Kivoro::MiniGame>();
    const auto run = [&](int frames) {
        for (int i = 0; i < frames; i++) {
            Frame();
            game->Update(DT);
        }
    };
    // The figure is looked up at each tap, since it changes during the game, and the point lies 50
    // units above its origin.
    const auto tap = [&] { game->CheckTouch(Make<InputPoint>(game->current_figure->ToStage({0, -50}))); };
    game->Init();
    run(3);
    tap(); // on its way up
    run(10);
    // The figure is up now. The first tap scores and the second finds it already hit, so the score
    // is 1.
    tap();
    tap();
    EXPECT_EQ(game->current_score, 1);
    run(40); // the next one is up
    tap();
    run(1);
    // A new round clears the score but keeps the best one, which is 2 after the second figure.
    game->Init();
    EXPECT_TRUE(game->current_score == 0 && game->best_score == 2);
    run(42); // on its way down
    tap();
    EXPECT_EQ(game->current_score, 0);
}
