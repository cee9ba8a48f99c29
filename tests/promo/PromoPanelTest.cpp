/*
 * Plays the panel that offers other apps, in a small game with music and against test servers. The
 * fixture builds the XML of an app list, serves it with pictures, films and category documents,
 * and drives the panel by simulated touches and frames. Load sets up the category server before it
 * builds the list, because the list carries that server's address; Serve then points the
 * configuration at the list and shows the panel. Configuration, saved data and the app list are
 * static state, so whatever the loading has to see is set before Load.
 */
#include "promo/Panel/PromoPanel.h"

#include "ads/AirKivoro.h"
#include "ads/PlayableAd/PlayableAdController.h"
#include "ads/PlayableAd/PlayableAdData.h"
#include "core/Configuration/MakerSettings.h"
#include "core/HeardLog.h"
#include "core/TestServer.h"
#include "framework/GuiCoins/GuiCoins.h"
#include "promo/Common.h"
#include "promo/Panel/MoreApps.h"
#include "telemetry/ABTesting/ABTesting.h"
#include "templates/PlayedBranch.h"

#include "runtime/device/Extension.h"
#include "runtime/video/TestFilm.h"

using namespace Velm;
using namespace Runtime;
using namespace Velm::Kivoro::MoreApps;
using Details::AppScreenshot;
using Details::MoreAppsDetails;
using Kivoro::AirKivoro;
using Kivoro::Png;
using Kivoro::Tag;
using Facade = Velm::Kivoro::MoreApps::MoreApps;

namespace
{

std::string AsText(const Bytes& bytes)
{
    // The pair of iterators copies the bytes with their zeros, at which a C string would end.
    return {bytes.begin(), bytes.end()};
}

// A count of 0 gives an empty text, as the video cases below need; a negative one would turn into
// a huge size_t.
std::string Repeat(const std::string& text, int count)
{
    return Text::Join(std::vector<std::string>(size_t(count), text), "");
}

/// A game window with a panel, whose pictures all come from one server.
struct PromoPanelTest : Kivoro::PlayedBranch<Kivoro::TemplatePlay>
{
    PromoPanelTest()
    {
        Config::SetDeviceName("and");
        Data::SetSize(1024, 768);
        AddFile("5.mp3", Kivoro::SampleContent()["106_tune.mp3"]);
        Play(ABOUT, Kivoro::Setting("sound_track", "res5", "sound_res"), "");
        Data::current_app = app;
        app->bundle_id = "org.own.free";
        Facade::Init(window);
        panel = Facade::Instance();
        Facade::EnableExpandButton();
    }
    // Runs before the members are destroyed, so the panel and the app list are reset while the
    // servers they load from still exist.
    ~PromoPanelTest() override
    {
        Facade::Reset();
        AppsData::Reset();
    }

    static std::string App(int id, const std::string& more = "", const std::string& bundle_id = "")
    {
        return Tag("app_data",
                   Tag("data_id", id) + more + Tag("link_android", "market://" + std::to_string(id)) +
                       Tag("bundle_id", bundle_id.empty() ? "app." + std::to_string(id) : bundle_id) +
                       "<icons><icon url='i'/></icons>");
    }
    static std::string AppList(int count)
    {
        std::string list;
        for (int id = 1; id <= count; id++)
            list += "<app data_id='" + std::to_string(id) + "'/>";
        return Tag("apps", Tag("android", list));
    }
    /// The list of so many apps, which is also the document of each category.
    std::string List(const std::string& apps, int count, const std::string& tabs = TAB) const
    {
        std::string roots = Tag("videos_root", videos.address) + Tag("facebook_link_android", SOCIAL_PAGE);
        for (const char* root : {"icons_root", "banners_root", "screenshots_root"})
            roots += Tag(root, pictures.address);
        return Tag("data", Tag("settings", roots + Tag("categories_root", categories->address)) +
                               Tag("apps_data", apps) + AppList(count) +
                               Tag("categories", Tag("android", tabs)));
    }
    void Load(const std::string& apps, int count, const std::string& tabs = TAB)
    {
        // Comes first, since List writes the address of this server into the document.
        categories = std::make_unique<TestServer>(std::vector{TestAnswer{200, Tag("data", AppList(count))}});
        Serve(List(apps, count, tabs));
    }
    void Serve(const std::string& document)
    {
        // The list server ends with this method, so the document has to arrive during Init or the
        // eight frames. Pictures, films and categories can load later, as their servers are
        // members.
        const TestServer list({TestAnswer{200, document}});
        Config::MORE_APPS_URL = list.address;
        AppsData::Init();
        Facade::Show();
        Run(8);
    }

    // Moves the game and then the panel, which gets a sixtieth of a second each time: Run(60) is
    // one second for it.
    void Run(int frames)
    {
        for (int i = 0; i < frames; i++) {
            Frames();
            Facade::UpdateInstance(1.0 / 60);
        }
    }
    // The frames between press, move and lift let the panel see the phases of the touch, and the
    // 30 at the end give it half a second to react. With two equal points this is a tap held for
    // four frames.
    void Stroke(Point from, Point to)
    {
        Press(from);
        Run(2);
        Move(to);
        Run(2);
        Lift(to);
        Run(30);
    }
    void Click(const Ref<DisplayObject>& object)
    {
        const Point centre = object->BoundsIn(nullptr).Centre();
        Stroke(centre, centre);
    }
    // Needs a list with a category and at least one app, whose icon is clicked.
    void OpenDetails()
    {
        Click(panel->btn_expand);
        Click(panel->list->icons.at(0));
    }

    static constexpr const char* TAB = "<category url='all'>All</category>";
    static constexpr const char* SOCIAL_PAGE = "https://example.org/maker";
    HeardLog log;
    // Initialised before the body of the constructor, so this and current_app hold the static
    // values from before the fixture changes them.
    Kept<std::string> list_url{Config::MORE_APPS_URL};
    Kept<Ref<Kivoro::AppData>> current_app{Data::current_app};
    TestServer pictures{{TestAnswer{200, AsText(Png(64, 36, 0xFFFF0000))}}};
    TestServer videos{{TestAnswer{200, AsText(*TestFilm{.seconds = 2}.Encode())}}};
    std::unique_ptr<TestServer> categories = std::make_unique<TestServer>();
    Ref<PromoPanel> panel;
};

} // namespace

TEST(PromoList, CutsThePostfixesOfEditionsInAFixedOrder)
{
    EXPECT_EQ(CategoryData::TrimBundleID("a.kids.free"), "a");
    EXPECT_EQ(CategoryData::TrimBundleID("a.free.kids"), "a.free");
    EXPECT_EQ(CategoryData::TrimBundleID("a.freebie"), "a.freebie");
}

TEST_F(PromoPanelTest, TheListLeavesOutTheRunningGameAndKeepsToOneVariant)
{
    Kept number(SavedData::rand_num);
    // The remainder picks the variant: 7 % 3 = 1 is the index of icon 2 among three, and 7 % 2 = 1
    // that of banner 5 among two.
    SavedData::rand_num = 7;
    const std::string variants = "<icons><icon graphics_id='1' url='a'/><icon graphics_id='2' url='b'/>"
                                 "<icon graphics_id='3' url='c'/></icons>"
                                 "<banners><banner graphics_id='4'/><banner graphics_id='5'/></banners>";
    // App 1 is another edition of the running org.own.free, as both are org.own without their
    // postfix. Id 3 is listed but has no app_data. Of the four ids, 2 and 4 remain.
    Load(App(1, "", "org.own.full") + App(2, variants) + App(4), 4);

    const auto& apps = AppsData::list.intro_category->apps;
    ASSERT_EQ(apps.size(), 2u);
    EXPECT_EQ(apps[0]->icon_data->id, 2);
    EXPECT_EQ(apps[0]->banner->id, 5);
    EXPECT_EQ(panel->promo_app_data, apps[0]);
    EXPECT_TRUE(panel->IsOnStage());
}

TEST_F(PromoPanelTest, StaysHiddenAndTakesNoTouchWithoutAUsableList)
{
    // Broken XML, a document without settings and a list without apps must have the same effect.
    // The rounds share one panel, so each starts from what the failed one before it left.
    for (const std::string& document : {std::string("<html"), std::string("<data/>"), List("", 0)}) {
        Serve(document);
        EXPECT_EQ(panel->state, PromoPanel::STAT_LOADING) << document;
        Facade::ExpandInstance();
        Run(30);
        EXPECT_FALSE(panel->IsOnStage());
        EXPECT_FALSE(Facade::CheckTouch(Make<InputPoint>(Point{964, 540})));
    }
    Load(App(1), 1, "");
    Click(panel->btn_expand);
    // The log lives as long as the fixture, so the count takes in the three rounds above as well
    // as this click.
    EXPECT_EQ(log.Count("MoreApps.TryShowAppList: no categories"), 3);
    EXPECT_EQ(panel->state, PromoPanel::STAT_DISABLED);
}

TEST_F(PromoPanelTest, OfAHugeListOnlyTheFirstAppsAreRead)
{
    std::string apps;
    // There are as many descriptions as references to them, because the limit is checked on two
    // collections.
    for (int id = 1; id <= 3000; id++)
        apps += Tag("app_data", Tag("data_id", id));
    Load(apps, 3000);
    EXPECT_EQ(AppsData::list.apps_assoc.size(), Promo::MOST_APPS);
    EXPECT_EQ(AppsData::list.intro_category->apps.size(), Promo::MOST_APPS);
}

TEST_F(PromoPanelTest, NoPlayableAdStartsBeneathAnOpenPanel)
{
    using Kivoro::PlayableAdController;
    Load(App(1), 1);
    PlayableAdController::Init(stage);
    const auto ad = Make<Kivoro::PlayableAdData>();
    ad->InitWithXML(Xml::Read(Tag("data", Scene(ABOUT, 50, 0))));
    PlayableAdController::Register(ad);
    // The ad is refused from the moment of Expand, not just once the panel has arrived. After
    // Collapse it may start at once, with no frame in between.
    panel->Expand();
    EXPECT_FALSE(PlayableAdController::Show()) << "while it opens";
    Run(60);
    EXPECT_FALSE(PlayableAdController::Show());
    panel->Collapse();
    EXPECT_TRUE(PlayableAdController::Show());
    // The destructor of the fixture resets the panel and the app list but not this controller, so
    // the test does it.
    PlayableAdController::Reset();
}

TEST_F(PromoPanelTest, NeverReadsALocalFileOrOpensOneThatTheListNames)
{
    // The file exists and holds a proper picture, so a missing icon below means that the address
    // was refused and not that there was nothing to read.
    Files::Write(folder + "/secret.png", Png(8, 8));
    const std::string file = Files::ToAddress(folder + "/secret.png");
    const std::string graphic = " absolute='1' url='" + file + "'/>";
    Load(App(1, Tag("icons", "<icon" + graphic) + Tag("screenshots", "<screenshot" + graphic) +
                    Tag("link_android", file)),
         1);
    OpenDetails();
    EXPECT_FALSE(panel->promo_app_data->icon);
    EXPECT_EQ(panel->details->state, MoreAppsDetails::STAT_LOADED);
    EXPECT_EQ(panel->details->screenshots[0]->state, AppScreenshot::STAT_DISABLED);
    Click(panel->details->btn_download);
    EXPECT_EQ(log.Count("ignores a link"), 1);
    EXPECT_EQ(log.Count("opens "), 0);
}

TEST_F(PromoPanelTest, TabsThatDontFitGoIntoTheDropDownList)
{
    Load(App(1), 1, Repeat(TAB, 4));
    CategoryList& row = *panel->list->category_list;
    EXPECT_FALSE(row.btn_more->IsVisible());
    // With these widths and a gap of 47 the places follow from one another: 477 + 150 + 47 = 674,
    // and 674 + 180 + 47 = 901. There btn_more takes the place of the fourth button, which becomes
    // a child of the drop-down list.
    const double widths[] = {200, 150, 180, 220};
    for (size_t i = 0; i < 4; i++)
        row.buttons[i]->btn_width = widths[i];
    row.Resize();
    EXPECT_EQ(row.buttons[1]->X(), 477);
    EXPECT_EQ(row.buttons[2]->X(), 674);
    EXPECT_EQ(row.buttons[3]->Parent(), row.more_list->obj);
    EXPECT_EQ(row.btn_more->X(), 901);
    EXPECT_NEAR(row.X(), -15.5, 1);

    row.buttons[3]->btn_width = 600;
    row.Resize();
    EXPECT_LE(row.buttons[3]->Width(), row.more_list->Child("bg")->Width());
}

TEST_F(PromoPanelTest, TheGridScrollsToItsEndAndADragSelectsNothing)
{
    std::string apps;
    for (int id = 1; id <= 22; id++)
        apps += App(id);
    Load(apps, 22);
    Click(panel->btn_expand);
    const auto& icons = panel->list->icons;
    EXPECT_EQ(icons.at(6)->Position(), (Point{-200, 210}));
    const double top = icons[0]->ToStage({}).y;
    // The drag up ends with the last icon on 768, the lower edge of the window. The way back is
    // 550 pixels against 520, so the grid has to stop at its start for the first icon to be
    // exactly where it was. Had a drag selected an icon, the state would no longer be STAT_LIST.
    Stroke({512, 620}, {512, 100});
    EXPECT_NEAR(icons.back()->BoundsIn(nullptr).Bottom(), 768, 1);
    Stroke({512, 150}, {512, 700});
    EXPECT_EQ(icons[0]->ToStage({}).y, top);
    EXPECT_EQ(panel->state, PromoPanel::STAT_LIST);
}

TEST_F(PromoPanelTest, VideosFollowTheScreenshotsAndKeepOneThumbnail)
{
    // There are six thumbnails, written as s for a screenshot, v for a video and - for a hidden
    // one. Where the screenshots would fill the row, the last place goes to a video: 6 and 2 give
    // sssssv. Without a screenshot the video isn't shown either.
    const std::tuple<int, int, const char*> cases[] = {
        {3, 2, "sssvv-"}, {6, 2, "sssssv"}, {7, 0, "ssssss"}, {0, 1, "------"}};
    for (const auto& [screenshot_count, video_count, expected] : cases) {
        // Closes the details page of the round before, so that OpenDetails finds the expand button
        // again.
        Facade::Hide();
        Load(App(1, Tag("screenshots", Repeat("<screenshot url='s'/>", screenshot_count)) +
                        Tag("videos", Repeat("<video url='v'/>", video_count))),
             1);
        OpenDetails();
        EXPECT_EQ(panel->details->state, MoreAppsDetails::STAT_LOADED);
        std::string shown;
        for (const Ref<AppScreenshot>& view : panel->details->screenshots)
            shown += !view->IsVisible() ? "-" : view->video_data ? "v" : "s";
        EXPECT_EQ(shown, expected);
    }
}

TEST_F(PromoPanelTest, AVideoPausesEndsAndReplaysFromMemoryAndHidingThePanelEndsIt)
{
    Load(App(1, "<screenshots><screenshot url='s'/></screenshots><videos><video url='v'/></videos>"), 1);
    OpenDetails();
    AppScreenshot& view = *panel->details->img1;
    const Ref<DisplayObject> control = view.Child("btn_play_video");
    Click(panel->details->screenshots[1]);
    EXPECT_EQ(view.state, AppScreenshot::STAT_PLAYING);
    Click(control);
    // These 120 frames are the two seconds of the film, which would have ended by now if the pause
    // didn't hold it. After the next click the 30 frames in Stroke and 90 more make two seconds
    // again, enough for whatever is left.
    Run(120);
    EXPECT_EQ(view.state, AppScreenshot::STAT_PAUSED);
    Click(control);
    Run(90);
    EXPECT_EQ(view.state, AppScreenshot::STAT_VIDEO_ENDED);
    Click(control);
    EXPECT_TRUE(view.video_data->is_playing);
    EXPECT_EQ(videos.Count(), 1u);

    // Pausing the game drops the details page with its film: after Resume the expand button is
    // back instead.
    EXPECT_TRUE(Facade::Pause());
    EXPECT_EQ(Audio::Playing(), 1) << "only the game's music";
    EXPECT_EQ(panel->details->state, MoreAppsDetails::STAT_DISABLED);
    EXPECT_TRUE(Facade::Resume());
    EXPECT_TRUE(panel->btn_expand->IsVisible());
}

TEST_F(PromoPanelTest, TheGamesMusicWaitsUntilTheDetailsPageIsGone)
{
    Load(App(1), 1);
    const Ref<VelmSound> music = window->soundtracksList->soundtrackList.at(0);
    OpenDetails();
    EXPECT_NE(music->state, VelmSound::STAT_PLAYING);
    // Coming back to the window mustn't start the music while the page is open. Hide does so at
    // once, without a frame.
    window->Deactivate(); // a visit to the store
    window->Activate();
    EXPECT_NE(music->state, VelmSound::STAT_PLAYING);
    Facade::Hide();
    EXPECT_EQ(music->state, VelmSound::STAT_PLAYING);
}

TEST_F(PromoPanelTest, TheSocialStripShowsWhileTheFirstCategoryLoadsAndNeedsAHoldInChildMode)
{
    app->child_mode = true;
    // Set by hand and followed by Serve, because Load would replace this server with one that
    // answers 200.
    categories = std::make_unique<TestServer>(std::vector{TestAnswer{404}});
    Serve(List(App(1), 1));
    Click(panel->btn_expand);
    const Ref<ButtonProtected> strip = panel->list->btn_fb;
    const std::string opened = std::string("opens ") + SOCIAL_PAGE;
    Click(strip);
    // A tap is held for four frames, and waiting 200 more opens nothing. The press below isn't
    // lifted, and 220 frames, about 3.7 seconds, are enough for the hold.
    Run(200);
    EXPECT_EQ(log.Count(opened), 0);

    Press(strip->BoundsIn(nullptr).Centre());
    Run(220);
    EXPECT_EQ(log.Count(opened), 1);
    EXPECT_TRUE(SavedData::fb_clicked);
    EXPECT_FALSE(strip->IsVisible());
}

TEST_F(PromoPanelTest, InAWebPageTheStoreIsReachedThroughTheProxy)
{
    TestServer proxy({TestAnswer{200, R"({"results": [{"bundleId": "app.1",
                                          "ipadScreenshotUrls": ["https://store/a b.png?c=d"]}]})"}});
    Load(App(1, Tag("title_ios", "Cats &amp; dogs")), 1);
    Kept type(Config::app_type);
    Kept base(Config::base_url);
    Kept search_url(MakerSettings::store_search_url);
    // Switched after Load, when the app list has already come straight from its own server.
    Config::app_type = Config::APP_TYPE_REMOTE;
    Config::base_url = proxy.address + "?action=";
    MakerSettings::store_search_url = "https://store/search";
    OpenDetails();
    std::vector<std::string> asked;
    for (const httplib::Request& request : proxy.Requests())
        if (request.get_param_value("action") == "get_url")
            asked.push_back(request.get_param_value("url"));
    ASSERT_GE(asked.size(), 2u);
    // httplib decodes the parameter once and the term is still encoded, so the address was encoded
    // again for the proxy. Otherwise &media would arrive as a separate parameter. The picture
    // comes second because its address is taken from the answer to the search.
    EXPECT_EQ(asked[0], "https://store/search?term=Cats+%26+dogs&media=software");
    EXPECT_EQ(asked[1], "https://store/a b.png?c=d");
}

TEST_F(PromoPanelTest, AnOpenPanelSurvivesAShowAndGivesTheCoinCounterBack)
{
    Load(App(1), 1);
    Facade::ExpandInstance();
    Facade::Show(); // as the window does at the start of a scene
    Run(30);
    EXPECT_TRUE(panel->list->IsVisible());
    EXPECT_FALSE(window->gui_coins->get_coins_enabled);
    Facade::Hide();
    EXPECT_TRUE(window->gui_coins->get_coins_enabled);

    Facade::Show();
    Run(30);
    Click(panel->btn_expand);
    Click(panel->btn_close);
    EXPECT_FALSE(panel->list->IsVisible());
    EXPECT_TRUE(panel->btn_expand->icon_image->IsOnStage());
    EXPECT_TRUE(window->gui_coins->get_coins_enabled);

    Kept enabled(Config::more_apps_enabled);
    // The switch also works on a panel that is already shown, within one frame.
    Config::more_apps_enabled = false;
    Run(1);
    EXPECT_FALSE(panel->IsOnStage());
}

TEST_F(PromoPanelTest, NeitherATapNorTheThirdVariantOpensTheStoreInChildMode)
{
    // In variant 3 expanding leads to the details of the app without the list, and outside child
    // mode on to the store link, with no click on the download button.
    SavedData::Set("selected_test_id", int(ABTesting::TEST_PANEL_AD));
    SavedData::Set("active_variant_id", 3);
    app->child_mode = true;
    Load(App(1), 1);
    Click(panel->btn_expand);
    EXPECT_EQ(panel->state, PromoPanel::STAT_DETAILS);
    Click(panel->details->btn_download);
    Run(200);
    EXPECT_EQ(log.Count("opens market://1"), 0);

    app->child_mode = false;
    Facade::ExpandInstance();
    Run(2);
    EXPECT_EQ(log.Count("opens market://1"), 1);
}

TEST_F(PromoPanelTest, ADeviceWithoutAStoreOffersTheLinksThatTheAppHas)
{
    Load(App(1, Tag("link_web", "https://example.org/1")), 1);
    // Switched after Load, so the list has been read for the device of the fixture. The buttons
    // then follow the links: App gives a market link, link_web is added here, and btn_appStore has
    // none.
    Config::device = Config::DEVICE_WIN;
    OpenDetails();
    EXPECT_FALSE(panel->details->btn_download->IsVisible());
    EXPECT_FALSE(panel->details->Child("btn_appStore")->IsVisible());
    Click(panel->details->Child("btn_play"));
    Click(panel->details->Child("btn_googlePlay"));
    EXPECT_EQ(log.Count("opens https://example.org/1"), 1);
    EXPECT_EQ(log.Count("opens market://1"), 1);
    // The device isn't among the kept values, so it is set back by hand.
    Config::SetDeviceName("and");
}

TEST_F(PromoPanelTest, TheStoresScreenshotsFillAllThumbnailsInTheScreensSize)
{
    // Eight addresses are offered and six requested, one for each thumbnail, with the size in the
    // name changed from 480x480 to 960x960. Unlike the app's own screenshots, these leave no place
    // for the video.
    const std::string picture = '"' + pictures.address + "480x480.png\"";
    TestServer store({TestAnswer{200, R"({"results": [{"bundleId": "app.1", "ipadScreenshotUrls": [)" +
                                          Repeat(picture + ",", 7) + picture + "]}]}"}});
    Kept search_url(MakerSettings::store_search_url);
    Kept height(Config::original_height);
    MakerSettings::store_search_url = store.address;
    Config::original_height = 1080;
    Load(App(1, Tag("title_ios", "One") + Tag("videos", "<video url='v'/>")), 1);
    OpenDetails();
    EXPECT_EQ(std::ranges::count(pictures.Requests(), "/960x960.png", &httplib::Request::path), 6);
    EXPECT_FALSE(panel->details->screenshots[5]->video_data);
}

TEST_F(PromoPanelTest, InstalledAppsAndTheirBannersComeLast)
{
    // Reports app 1 by its bundle id and app 3 by air.app.3, the id in its market link; other
    // calls get false.
    struct Device : Extension
    {
        Value Call(const std::string& function, const std::vector<Value>& arguments) override
        {
            return function == "IsInstalled" && (arguments[0] == "app.1" || arguments[0] == "air.app.3");
        }
    };
    const std::string id = "com.kivoro.ane.AirKivoro";
    // Replace hands back the library that was there, which goes in again once the list is loaded.
    const auto library = Extension::Replace(id, [] { return Make<Device>(); });
    AirKivoro::Reset();
    const std::string banner = "<banners><banner url='b'/></banners>";
    Load(App(1, banner) + App(2) + App(3, Tag("link_android", "market://?id=air.app.3")) + App(4, banner), 4);
    Extension::Replace(id, library);
    AirKivoro::Reset();

    std::string order;
    for (const auto& entry : AppsData::list.intro_category->apps)
        order += std::to_string(entry->data_id);
    // Apps 2 and 4 keep their order in front of the installed 1 and 3. The banner of 4 precedes
    // that of 1 for the same reason, and app 2 is promoted although it has no banner.
    EXPECT_EQ(order, "2413");
    EXPECT_EQ(AppsData::list.intro_category->banners.at(0)->app_data.Lock()->data_id, 4);
    EXPECT_EQ(panel->promo_app_data->data_id, 2);
}
