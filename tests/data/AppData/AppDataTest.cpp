/*
 * Reads whole branch documents, a sample file or fragments put together by the Markup helpers, and
 * checks both the resulting AppData and the global settings that reading changes. The base
 * SavedBranch gives each test a fresh store and makes the branch just read the current one. Much
 * of the behaviour depends on globals such as the platform name, the first run and the saved
 * level, so a test sets these before it reads or counts.
 */
#include "data/AppData/AppData.h"

#include "ProjectFile.h"
#include "ads/Notifications/NotificationsController.h"
#include "data/AppData/SavedBranch.h"
#include "data/Resources/ResourceRelation.h"
#include "framework/GamePlay/PlayReward.h"

#include <gtest/gtest.h>

using namespace Markup;
using namespace Runtime;
using namespace Velm;
using namespace Velm::Kivoro;

namespace
{

class AppDataTest : public testing::Test, public SavedBranch
{
protected:
    static Ref<AppData> ReadSample()
    {
        // Has to be set before reading, because the platform decides which bundle id counts.
        Config::platform_name = "android";
        return Read(Xml::Read(Files::ReadText(ProjectFile("tests/fixtures/branch/app_data.xml"))));
    }

    // Lists the scene ids in the order of the branch's list, if asked just those of scenes marked
    // as used.
    static std::vector<int> Ids(const AppData& app, bool used_only = false)
    {
        std::vector<int> ids;
        for (const Ref<TemplateData>& scene : app.templates)
            if (scene->used || !used_only)
                ids.push_back(scene->scene_id);
        return ids;
    }

    // Added to documents that are about the header or the settings: without a scene a document is
    // taken as a mere list entry, and much of it is not applied.
    const std::string a_scene = Scene(20, 1);
};

} // namespace

TEST_F(AppDataTest, ReadsTheHeaderOfTheSample)
{
    // On a first run a draw decides whether ga_id is kept, which would make the comparison below
    // fail most of the time.
    SavedData::first_run = false;
    const Ref<AppData> app = ReadSample();
    EXPECT_TRUE(app->loaded);
    EXPECT_FALSE(app->modified);
    EXPECT_EQ((std::vector{app->id, app->version, app->production_state, app->last_branch_id}),
              (std::vector{4711, 304, 2, 5}));
    // Joined into one text, so that a single comparison covers the fields and a failure shows
    // which one is off. The gap after the bundle id is the empty apple_id.
    EXPECT_EQ(Text::Join({app->title, *app->icon_url, app->bundle_id, app->apple_id, app->build_version,
                          app->account, app->ga_id, app->flurry_id_ios, app->flurry_id_android,
                          *app->production_app_id, app->cb_android_app_id, app->cb_android_app_signature,
                          app->cb_amazon_app_id, app->cb_amazon_app_signature, app->cb_ios_app_id,
                          app->cb_ios_app_signature},
                         "|"),
              "Rabbit & friends|https://games.example/icons/4711.png|com.example.rabbit.full||1.2.3|"
              "tessaly_works|UA-0000-1|FLURRYIOS|FLURRYAND|88|cb-and|cb-and-signature|cb-ama|"
              "cb-ama-signature|cb-ios|cb-ios-signature");
    EXPECT_EQ(app->buttons_data.Count("object"), 2);

    const std::vector<Notification>& notifications = app->notifications_controller->notification_list;
    ASSERT_EQ(notifications.size(), 2u);
    EXPECT_EQ(notifications[0].Message, "The rabbit waits for you.");
    EXPECT_EQ(notifications[1].Keyword, "daily_bonus");
    EXPECT_EQ(notifications[1].Id, 2);
}

TEST_F(AppDataTest, TheSampleSetsUpTheFramework)
{
    const Ref<AppData> app = ReadSample();
    EXPECT_EQ(Config::global_assets_scale, 0.5);
    EXPECT_FALSE(Config::memory_optimisation);
    EXPECT_TRUE(Config::level_up_enabled && Config::custom_status_bar_enabled && Config::custom_ui);
    EXPECT_EQ(Config::level_calc_type, Config::LEVEL_CALC_LINEAR);
    EXPECT_EQ(Config::exp_increment, 20);
    EXPECT_EQ(app->level_up_score, 120);
    EXPECT_EQ(app->background_size, 3160);
    EXPECT_EQ(ColoredUIObject::color, 3);
    EXPECT_EQ(app->settings->Count(), 18u); // filled, not doubled

    EXPECT_EQ(GuiCoins::custom_coin_pos, (Point{120.5, 40}));
    EXPECT_EQ(GuiCoins::coins_alignment, 1);
    EXPECT_EQ(GuiCoins::custom_exp_pos, (Point{900, 44}));
    EXPECT_EQ(app->coin_res, ResourceList::GetResource(113));
    EXPECT_TRUE(app->coin_res->do_not_age);
    EXPECT_EQ(GuiCoins::custom_coin_res.Lock(), app->coin_res);

    // The next branch takes back its settings and its coin, but leaves what it doesn't name.
    Read(Scene(0, 1));
    EXPECT_TRUE(Config::memory_optimisation);
    EXPECT_FALSE(Config::custom_ui);
    EXPECT_EQ(Config::exp_increment, 1.5);
    EXPECT_FALSE(GuiCoins::custom_coin_res);
    EXPECT_EQ(Config::global_assets_scale, 0.5);
    EXPECT_TRUE(GuiCoins::custom_coin_pos);
}

TEST_F(AppDataTest, ReadsTheScenesOfTheSample)
{
    const Ref<AppData> app = ReadSample();
    // The -3 is a local id, given to a scene that has none of its own; the others keep theirs, and
    // the list isn't sorted by id.
    EXPECT_EQ(Ids(*app), (std::vector{10, 11, 12, 13, -3, 15, 16, 14}));
    EXPECT_EQ(app->GetTemplateById(-3)->title, "Scene 3");
    EXPECT_FALSE(app->GetTemplateById(99));
    EXPECT_EQ(app->template_start->scene_id, 10);
    EXPECT_EQ(app->template_end->scene_id, 14);
    EXPECT_EQ(app->template_sticker_book->scene_id, 16);
    EXPECT_TRUE(app->GetTemplateById(13)->IsMainMap());
    EXPECT_EQ(app->GetTemplateById(11)->resource_relations.size(), 12u);
    EXPECT_EQ(app->GetTemplateById(11)->resource_relations[0]->res,
              app->template_start->resource_relations[0]->res);
    EXPECT_EQ(TemplateData::GetSceneIdKey(12), 11);

    EXPECT_TRUE(app->template_shop->IsShop()); // a blank one, outside the list
    EXPECT_EQ(app->template_shop->app_data.Lock(), app);
    EXPECT_FALSE(app->template_shop->used);

    EXPECT_EQ(app->GetItemById("carrot").Child("img_id").Text(), "res103");
    EXPECT_FALSE(app->GetItemById("res106")); // under another name than "value"
}

TEST_F(AppDataTest, WithoutScenesItIsAListEntry)
{
    Config::level_screen_pop_up = false;
    // A null document is survived with one line in the log, and the app keeps its default version.
    EXPECT_EQ(Read(Xml())->version, 305);
    EXPECT_EQ(Logged("AppData.InitWithXML: no xml"), 1);
    EXPECT_TRUE(Config::level_screen_pop_up);

    // Without scenes the id is still read, up to the first character that is no digit, but the
    // scale of 2 doesn't reach Config and the empty account gives way to the default. With a
    // scene, an empty account stays empty.
    const Ref<AppData> app = Read("<id>7x</id><account/><global_assets_scale>2</global_assets_scale>");
    EXPECT_EQ(app->id, 7);
    EXPECT_FALSE(app->loaded);
    EXPECT_EQ(app->account, "kivoro");
    EXPECT_EQ(Config::global_assets_scale, 1);
    EXPECT_EQ(Read("<account/>" + a_scene)->account, "");
}

TEST_F(AppDataTest, TheBundleIdOfThePlatformNamesTheEdition)
{
    const std::string both = "<bundle_id>a.b</bundle_id><bundle_id_android>c.d.full</bundle_id_android>";
    // The edition is the last part of the bundle id with its dot: "c.d.full" gives ".full".
    // Android prefers its own element and falls back to the general one. An id that begins with a
    // dot, an unfilled placeholder between asterisks and a missing id give ".free".
    const struct
    {
        std::string platform, header, edition;
    } cases[] = {{"android", both, ".full"},
                 {"ios", both, ".b"},
                 {"android", "<bundle_id>a.kids</bundle_id>", ".kids"},
                 {"android", "<bundle_id>.a.b</bundle_id>", ".free"},
                 {"android", "<bundle_id_android>*bundle_id_android*</bundle_id_android>", ".free"},
                 {"android", "", ".free"}};
    for (const auto& [name, header, edition] : cases) {
        Config::platform_name = name;
        Read(header + a_scene);
        EXPECT_EQ(Config::bundle_id_postfix, edition) << name << header;
    }
}

TEST_F(AppDataTest, OddSettingsFallBack)
{
    // "yes" doesn't switch a setting on, and a background size of 3600 is replaced by 2732. An
    // unknown level type counts as linear with a step of 10, unlike a branch that names no type,
    // which gets 1.5.
    const Ref<AppData> app = Read(SettingsOf(Setting("coins_enabled", "yes") + Setting("bg_size", "3600") +
                                             Setting("level_increment_type", "steep")) +
                                  a_scene);
    EXPECT_FALSE(app->coins_enabled);
    EXPECT_EQ(app->background_size, 2732);
    EXPECT_EQ(Config::level_calc_type, Config::LEVEL_CALC_LINEAR);
    EXPECT_EQ(Config::exp_increment, 10);
}

TEST_F(AppDataTest, OneInstallInTenIsTrackedAndStaysSo)
{
    const std::string document = "<ga_id>UA-1</ga_id>" + a_scene;
    int tracked = 0;
    for (int i = 0; i < 300; i++) {
        const bool is_tracked = Read(document)->ga_id == "UA-1";
        // The outcome of the draw is stored along with the id, so that later starts can follow it.
        ASSERT_EQ(SavedData::GetGlobal("google_analytics_tracking"), is_tracked ? "1" : "0");
        tracked += is_tracked;
    }
    // The expected count is 300 / 10 = 30 with a standard deviation of about 5.2, so 18 is some
    // three and a half deviations and chance seldom breaks the test.
    EXPECT_NEAR(tracked, 30, 18);

    SavedData::first_run = false;
    // After the first run nothing is drawn any more: a stored "0" clears the id, while "1" or no
    // stored choice at all keeps it.
    for (const auto& [stored, id] :
         {std::pair<Value, const char*>{"0", ""}, {"1", "UA-1"}, {nullptr, "UA-1"}}) {
        SavedData::SetGlobal("google_analytics_tracking", stored);
        EXPECT_EQ(Read(document)->ga_id, id);
    }
}

TEST_F(AppDataTest, ReadsALimitedNumberOfScenes)
{
    std::string scenes;
    for (int i = 0; i < 6000; i++)
        scenes += "<template_data/>";
    // Scenes beyond the limit are dropped without failing the document.
    EXPECT_EQ(Read(scenes)->templates.size(), 5000u);
}

TEST_F(AppDataTest, TheLastSceneOfAnIdOrARoleCounts)
{
    const Ref<AppData> app =
        Read(Scene(0, 1) + Scene(0, 2) + Scene(20, 7) + Scene(21, 7) + Scene(4, 8) + Scene(51, 9));
    EXPECT_EQ(app->templates.size(), 6u);
    EXPECT_EQ(app->GetTemplateById(7)->template_number, 21);
    EXPECT_EQ(app->template_start->scene_id, 2);
    EXPECT_TRUE(app->GetTemplateById(8)->used);
    EXPECT_FALSE(Config::level_screen_pop_up);

    // Deleting a scene has to clear its role and its id as well. The setting that the scene of
    // rewards had switched off comes back with it gone.
    app->DeleteTemplate(app->template_rewards);
    EXPECT_FALSE(app->template_rewards || app->GetTemplateById(9));
    EXPECT_TRUE(Config::level_screen_pop_up);
}

TEST_F(AppDataTest, LocalIdsCountOnAndAreNeverZero)
{
    // A scene with the id 0 gets the negated counter after counting up. From 2 the counter goes to
    // 3 and 4, giving -3 and -4. From -2 it goes to -1, skips 0 and goes to 1, giving 1 and -1.
    // From the largest int it wraps to the smallest, whose negation is itself, and then gives the
    // largest.
    const std::pair<const char*, std::vector<int>> cases[] = {
        {"2", {-3, 5, -4}}, {"-2", {1, 5, -1}}, {"2147483647", {INT32_MIN, 5, INT32_MAX}}};
    for (const auto& [counter, ids] : cases)
        EXPECT_EQ(
            Ids(*Read(Tag("last_local_scene_id", counter) + Scene(20, 0) + Scene(20, 5) + Scene(20, 0))),
            ids);
}

TEST_F(AppDataTest, TheMainMapIsTheFirstAfterTheStart)
{
    // The search follows the next ids from the start scene to the first scene of template 25, so
    // 1, 2, 3 finds 3 although 9 comes first in the list. The others find nothing: no next scene,
    // a next id that doesn't exist, no start scene, and a chain that leads back to itself and
    // still has to end.
    const std::pair<std::string, int> cases[] = {
        {Scene(25, 9) + Scene(0, 1, 2) + Scene(20, 2, 3) + Scene(25, 3, 9), 3},
        {Scene(0, 1) + Scene(25, 2), 0},
        {Scene(0, 1, 4) + Scene(25, 2), 0},
        {Scene(20, 1, 2) + Scene(25, 2), 0},
        {Scene(0, 1, 2) + Scene(20, 2, 1) + Scene(25, 3), 0}}; // a circle
    for (const auto& [scenes, id] : cases) {
        const Ref<TemplateData> map = Read(scenes)->template_main_map;
        EXPECT_EQ(map ? map->scene_id : 0, id) << scenes;
    }
}

TEST_F(AppDataTest, CountsTheRewardsThatExperienceReaches)
{
    const Ref<AppData> app = ReadSample(); // levels take 120, 140, 160
    SavedData::experience = 1000;
    // The rewards haven't been gathered yet, so no amount of experience counts; GetLocksByLevel
    // has to come first.
    EXPECT_EQ(app->GetRewardCountByExp(), 0);

    app->GetLocksByLevel();
    ASSERT_EQ(app->rewards->size(), 2u);
    EXPECT_EQ(app->rewards->at(0)->lock_type, PlayReward::LOCK_PROMO);
    EXPECT_EQ(app->rewards->at(0)->res_id, 111);
    EXPECT_EQ(app->rewards->at(1)->scene_id, 16);
    EXPECT_TRUE(app->IsInRewards(111, 16));
    EXPECT_FALSE(app->IsInRewards(101, 16));

    // Experience counts from the current level. From level 0 the first reward takes 120 + 140 =
    // 260 and the second another 160, so 420. From level 2 the next level alone costs 160, which
    // is why 159 gives none.
    for (const auto& [level, experience, count] :
         {std::tuple{0, 259, 0}, {0, 260, 1}, {0, 420, 2}, {2, 159, 0}, {2, 160, 1}}) {
        SavedData::level = level;
        SavedData::experience = experience;
        EXPECT_EQ(app->GetRewardCountByExp(), count) << level << " " << experience;
    }
    // Levels now cost nothing, so experience never runs out; the count still has to end. The level
    // is 2, left over from the last case above.
    app->level_up_score = 0;
    Config::exp_increment = 0;
    SavedData::experience = INT32_MAX;
    EXPECT_EQ(app->GetRewardCountByExp(), 1);
}

TEST_F(AppDataTest, TheBuilderFindsUsedScenesAndWritesTheSettingsBack)
{
    const Ref<AppData> app = ReadSample();
    app->FindUsedTemplates();
    // Four of the eight scenes in the list count as used; the others stay in it unmarked.
    EXPECT_EQ(Ids(*app, true), (std::vector{10, 11, 12, 13}));
    EXPECT_EQ(app->CreateNewTemplate(2), app->template_about);
    // The new scene takes the next local id after the -3 of the sample and fills the role that
    // belongs to its template number.
    EXPECT_EQ(app->template_about->scene_id, -4);

    // GetXML gives the content without the enclosing element, which Read adds. The counter of 4
    // must survive, or the next local scene would get an id that is already taken.
    const Ref<AppData> again = Read(app->GetXML() + a_scene);
    EXPECT_EQ(again->last_local_scene_id, 4);
    EXPECT_EQ(again->level_up_score, 120);
    EXPECT_EQ(again->buttons_data.Count("object"), 2);
}
