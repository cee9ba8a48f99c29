/*
 * Puts objects with settings into a playground and checks how bars, coins and completed scenes
 * show, hide, lock or change them. Settings are rows of text that an object reads when it is
 * added, so the saved data must be prepared before that. Rules on bars and coins are checked again
 * in later frames, which is why the tests set a value, run Frame() or Tap() and then look at the
 * object. Thresholds differ between the rules: some must be exceeded, others just reached.
 */
#include "framework/Object/ObjectRules.h"

#include "framework/GuiCoins/GuiCoins.h"
#include "framework/Locks/LockController.h"
#include "framework/Locks/SceneLockManager.h"
#include "framework/Object/DragonBonesObject.h"
#include "framework/Playground.h"

#include <gtest/gtest.h>

using namespace Runtime;

namespace Velm::Kivoro
{

namespace
{

// The squares all lie here, so Tap(HERE) hits whichever the test has added.
constexpr Point HERE = {300, 200};
// UNLOCK is the state between the other two: the scene is completed, but the player hasn't yet
// seen the lock open.
constexpr int UNLOCKED = LockController::SCENE_LOCK_STATE_UNLOCKED,
              UNLOCK = LockController::SCENE_LOCK_STATE_UNLOCK,
              LOCKED = LockController::SCENE_LOCK_STATE_LOCKED;

struct ObjectRulesTest : testing::Test, Playground
{
    ObjectRulesTest() { coins->Init(); }

    static std::string OnStat(const char* keyword, const char* action, int value)
    {
        return Row(keyword, {{"status_id", "food"}, {"action", action}, {"value", std::to_string(value)}});
    }
    static std::string OnCoins(const char* action, int amount)
    {
        return Row("action_if_coin_val_is_higher", {{"value", action}, {"amount", std::to_string(amount)}});
    }
    // Puts the scenes into one row, joined by ";", so that completing one of them is enough. Two
    // calls give two rows instead, which are judged separately.
    static std::string After(const std::vector<int>& scenes, const char* action)
    {
        std::vector<std::string> links;
        for (const int scene : scenes)
            links.push_back(SceneRef(scene));
        return Pair("action_on_scene_complete", Text::Join(links, ";"), action);
    }
    // The key under which a completed action is saved. Scene 2 with "hard_hide" gives
    // "scene_completed_72_res_901_action_hard_hidenull", where "null" stands for the missing
    // obj_id.
    static std::string Record(int scene, const std::string& action)
    {
        return "scene_completed_7" + std::to_string(scene) + "_res_901_action_" + action + "null";
    }
    Ref<PlayObj> Square(const std::string& settings) { return Add(Element(SQUARE, HERE, settings)); }

    Ref<GuiCoins> coins = Symbol::Named("Velm.Kivoro.GuiCoins").New<GuiCoins>();
    // Starts at 50, and the first checks of several tests depend on that.
    Ref<PlayStatusBar> food = Bar("food", 50);
};

} // namespace

TEST_F(ObjectRulesTest, TheHighestThresholdThatABarExceedsShowsOrHides)
{
    const auto object =
        Square(OnStat("show_or_hide_on_stat", "Show", 60) + OnStat("show_or_hide_on_stat", "Hide", 30) +
               OnStat("show_or_hide_on_stat", "Show", 10) + Sounds("appear_sound", CHIME));
    // At 50 the highest threshold exceeded is 30, which hides. An object that starts hidden must
    // not play its appear_sound.
    EXPECT_TRUE(object->hidden_object);
    EXPECT_EQ(Audio::Playing(), 0);
    // A threshold must be exceeded, not just reached: 61 passes 60 and shows, 60 passes only 30
    // and hides, 30 passes only 10 and shows. 10 passes none, and the object is hidden.
    for (const auto& [value, shown] : {std::pair{61, true}, {60, false}, {30, true}, {10, false}}) {
        food->value = value;
        Frame();
        EXPECT_EQ(object->IsVisible(), shown) << value;
    }
}

TEST_F(ObjectRulesTest, AUsedObjectFollowsItsRulesButDoesNotComeBackOnceItIsTaken)
{
    const auto object = Square(OnStat("show_or_hide_on_stat", "Show", 40));
    object->used = true;
    const auto is_shown_at = [&](int value) {
        food->value = value;
        Frame();
        return object->IsVisible();
    };
    EXPECT_TRUE(is_shown_at(50));
    EXPECT_FALSE(is_shown_at(30));
    EXPECT_TRUE(is_shown_at(50));
    // From now on the bar must not bring it back, although 60 is above the 40 of its rule. Hiding
    // by the rule itself, as at 30, could still be undone.
    object->SetVisible(false); // by the game that it was found in
    EXPECT_FALSE(is_shown_at(60));
}

TEST_F(ObjectRulesTest, CoinsShowOrHideAloneOrTogetherWithBars)
{
    const std::string by_coins = OnCoins("hide", 50) + OnCoins("show", 100);
    const std::string both = by_coins + OnStat("show_or_hide_on_stat", "Show", 10);
    const auto alone = Square(by_coins), by_bar = Square(both),
               all = Square(both + Setting("settings_logic_operator", ObjectRules::LOGIC_AND)),
               any = Square(both + Setting("settings_logic_operator", ObjectRules::LOGIC_OR));
    // The digits stand for alone, by_bar, all and any, in the order in which they were added. The
    // bar's own rule shows at 50, so by_bar, which has no operator, is visible throughout. At 80
    // the coins alone hide, LOGIC_AND shows and LOGIC_OR hides; at 50 these two change places.
    for (const auto& [count, expected] : {std::pair{120, "1111"}, {80, "0110"}, {50, "0101"}}) {
        coins->view_count = count;
        Frame();
        std::string seen;
        for (const auto& object : objects)
            seen += object->IsVisible() ? "1" : "0";
        EXPECT_EQ(seen, expected) << count;
    }
    coins->view_count = 7; // of the equal amounts the second comes first
    // 7 passes both fives but not 10, so the later of the two equal rows decides and hides.
    EXPECT_FALSE(Square(OnCoins("show", 5) + OnCoins("hide", 5) + OnCoins("show", 10))->IsVisible());
}

TEST_F(ObjectRulesTest, AValueThatABarWasSetToCountsOnceAndIsRemembered)
{
    const std::string show = OnStat("show_or_hide_on_stat_eq", "Show", 20),
                      hide = OnStat("show_or_hide_on_stat_eq", "Hide", 70);
    // The bar was never set to 70, so the row for hiding has no effect. The obj_id keeps this
    // square's place in the bar's history apart from that of the squares below, which have none.
    EXPECT_TRUE(Square(hide + Setting("obj_id", "crumb"))->IsVisible());
    EXPECT_TRUE(Square(show + hide)->hidden_object);
    // The bar ends at 35, but it was set to 20 on the way, and that is enough to show.
    food->SetStatus(20), food->SetStatus(35);
    EXPECT_TRUE(Square(show + hide)->IsVisible());
    // The index tells how many of the bar's settings have been taken into account, here 20 and 35.
    // The next square finds nothing new and stays shown by what is remembered.
    EXPECT_EQ(SavedData::GetInt("null_food_history_ind"), 2);
    EXPECT_TRUE(Square(show + hide)->IsVisible());
    // Both values match a row, and the 70, set first, decides. After 21 and 20 just the 20
    // matches, and the object shows again.
    food->SetStatus(70), food->SetStatus(20);
    EXPECT_FALSE(Square(show + hide)->IsVisible());
    food->SetStatus(21), food->SetStatus(20);
    EXPECT_TRUE(Square(show + hide)->IsVisible());
}

TEST_F(ObjectRulesTest, ABarChoosesTheImageWhichIsMadeOnlyOnce)
{
    const auto above = [](int image, const char* value) {
        return Row("change_image_depending_on_status",
                   {{"value_1", Res(image)}, {"value_2", "food"}, {"value_3", value}});
    };
    const auto object = Square(above(SMALL, "80") + above(DOG, "30"));
    const auto image = object->image_obj;
    // Several frames with an unchanged bar must keep the same image object instead of making a new
    // one each time.
    Frame(3);
    EXPECT_EQ(object->img_res->id, DOG);
    EXPECT_EQ(object->image_obj, image);
    // 81 exceeds 80 and gives SMALL, 80 exceeds only 30 and gives DOG, and 29 exceeds neither, so
    // the object returns to its own image.
    for (const auto& [value, id] : {std::pair{81, SMALL}, {80, DOG}, {29, SQUARE}}) {
        food->value = value;
        Frame();
        EXPECT_EQ(object->img_res->id, id) << value;
    }
}

TEST_F(ObjectRulesTest, ABarChoosesHowASkeletonIdles)
{
    const auto dog = Add(Element(DOG, HERE,
                                 OnStat("change_idle_on_stat_higher_than", "hop", 60) +
                                     OnStat("change_idle_on_stat_higher_than", "idle", 0)));
    // Here reaching the value is enough, despite the keyword: 60 already hops, 59 idles, and 0
    // meets the row for 0.
    for (const auto& [value, name] : {std::pair{59, "idle"}, {60, "hop"}, {0, "idle"}}) {
        food->value = value;
        Frame();
        EXPECT_TRUE(dog->dragon_bones_obj->AnimationIsPlaying(name)) << value;
    }
}

TEST_F(ObjectRulesTest, TheFirstBarBelowItsMinimumLocksAndRefusesTheLink)
{
    const auto sleep = Bar("sleep", 40);
    const auto needs = [](const char* id, const char* amount) {
        return Row("lock_with_status", {{"value", id}, {"amount", amount}});
    };
    // No bar is called "nothing", so that row is passed over. Food has 50 of the 10 it needs, and
    // sleep with 40 of 50 is the first that falls short.
    const auto door = Square(needs("nothing", "99") + needs("food", "10") + needs("sleep", "50") +
                             Setting("scene_link", SceneRef(5)));
    EXPECT_TRUE(door->status_locked);
    EXPECT_EQ(door->status, sleep);
    Tap(HERE);
    EXPECT_FALSE(door->goto_link);
    // Exactly the minimum suffices, and the same tap that was refused before now follows the link.
    sleep->value = 50;
    Tap(HERE);
    EXPECT_FALSE(door->status_locked);
    EXPECT_TRUE(door->goto_link);
}

TEST_F(ObjectRulesTest, TheOlderFormOfAnOfferCountsWhenItHasAPicture)
{
    const auto numbered = [](const char* keyword, const char* image, const char* amount) {
        return Row(keyword, {{"value_1", image}, {"value_2", "food"}, {"value_3", amount}});
    };
    const std::string newer = numbered("increase_status_popup_v2", "res2", "25") +
                              numbered("increase_status_popup_with_coins_v2", "res4", "40");

    // A reference into a temporary Ref is fine here, because Add() keeps the object among the
    // playground's objects.
    const ObjectRules& by_older = Square(newer + Pair("increase_status_popup", "res1", "food") +
                                         numbered("increase_status_popup_with_coins", "res3", "30"))
                                      ->rules;
    // The older rows have pictures, so they win and the newer lists are emptied. The older offer
    // without coins has just an image and a bar, hence no amount.
    EXPECT_TRUE(by_older.increase_status_popup_v2.empty() &&
                by_older.increase_status_popup_with_coins_v2.empty());
    EXPECT_EQ(by_older.increase_status_popup.at(0).status_id, "food");
    EXPECT_FALSE(by_older.increase_status_popup.at(0).amount);
    EXPECT_EQ(by_older.increase_status_popup_with_coins.at(0).amount, "30");

    // An image of "0" means no picture. The older rows then drop out and the newer ones stay, with
    // their own image and amount.
    const ObjectRules& by_newer = Square(newer + Pair("increase_status_popup", "0", "food") +
                                         numbered("increase_status_popup_with_coins", "0", "30"))
                                      ->rules;
    EXPECT_TRUE(by_newer.increase_status_popup.empty() && by_newer.increase_status_popup_with_coins.empty());
    EXPECT_EQ(by_newer.increase_status_popup_v2.at(0).image, "res2");
    EXPECT_EQ(by_newer.increase_status_popup_with_coins_v2.at(0).amount, "40");
}

TEST_F(ObjectRulesTest, AClickBuysStatusOnlyWithCoinsThatAreThere)
{
    Square(Row("get_status_for_coins", {{"status", "food"}, {"coins", "10"}, {"value", "25"}}));
    struct Case
    {
        int shown, balance, value, left, raised;
    };
    // The price is 10 for 25 points. Exactly 10 coins suffice, but both the shown count and the
    // saved balance must cover the price, so 9 in either one buys nothing. A full bar at 100 takes
    // no coins either.
    for (const Case& row :
         {Case{10, 10, 50, 0, 75}, {9, 20, 50, 20, 50}, {20, 9, 50, 9, 50}, {20, 20, 100, 20, 100}}) {
        coins->view_count = row.shown;
        SavedData::coins = row.balance;
        food->value = row.value;
        Tap(HERE);
        EXPECT_EQ(std::tuple(SavedData::coins, food->value), std::tuple(row.left, row.raised)) << row.shown;
    }
    // This sets the bar outright: the 100 left by the last case becomes 5, not 105.
    Square(Row("set_status_amount", {{"value", "food"}, {"amount", "5"}}));
    Tap(HERE);
    EXPECT_EQ(food->value, 5);
}

TEST_F(ObjectRulesTest, ATapBuysStatusOnceAlsoWhereAnObjectIsUpdatedTwiceInAFrame)
{
    const auto seller = Square(Row("get_status_for_coins", {{"status", "food"}, {"coins", "10"}}));
    // The object is now updated twice in each frame, but one tap may cost 10 just once, leaving 90
    // and not 80.
    objects.push_back(seller); // as the scene and the window both update a status bar
    coins->view_count = SavedData::coins = 100;
    Tap(HERE);
    EXPECT_EQ(SavedData::coins, 90);
}

TEST_F(ObjectRulesTest, CompletedScenesShowAndHide)
{
    struct Case
    {
        std::string settings;
        std::vector<std::pair<int, const char*>> completed;
        bool shown;
    };
    const std::string hard_show = After({1}, "hard_show"), hard_hide = After({2}, "hard_hide");
    // One row with two scenes needs one of them, while two "show" rows need both. A "show" row for
    // scene 0 waits for nothing. Among the hard actions the last row decides, even before a scene
    // is completed, so swapping hard_show and hard_hide turns the result round. A completed
    // hard_hide also outweighs a completed "show".
    const Case cases[] = {{After({1, 2}, "show"), {}, false},
                          {After({1, 2}, "show"), {{2, "show"}}, true},
                          {After({1}, "show") + After({2}, "show"), {{2, "show"}}, false},
                          {After({1}, "show") + After({2}, "show"), {{1, "show"}, {2, "show"}}, true},
                          {After({1}, "hide") + After({1}, "hide"), {{1, "hide"}}, true},
                          {After({1}, "hide"), {{1, "hide"}}, false},
                          {After({0}, "show"), {}, true},
                          {hard_show, {}, true},
                          {hard_show + hard_hide, {}, false},
                          {hard_show + hard_hide, {{1, "hard_show"}, {2, "hard_hide"}}, false},
                          {hard_hide + hard_show, {{1, "hard_show"}, {2, "hard_hide"}}, true},
                          {hard_hide + After({3}, "show"), {{2, "hard_hide"}, {3, "show"}}, false}};
    for (const Case& row : cases) {
        for (const auto& [scene, action] : row.completed)
            SavedData::Set(Record(scene, action), "true");
        // Reading the records changes some of them, so a second visit must come to the same result
        // as the first.
        for (int visit = 0; visit < 2; visit++) {
            const auto object = Square(row.settings);
            EXPECT_EQ(object->IsVisible(), row.shown) << row.settings;
            EXPECT_NE(object->hidden_object, row.shown);
            EXPECT_NE(object->rules.hidden_by_scene, row.shown);
        }
        // Removes the records, since later cases use the same scenes and would otherwise find them
        // completed.
        for (const auto& [scene, action] : row.completed)
            SavedData::Set(Record(scene, action), nullptr);
    }

    SavedData::Set(Record(2, "hard_hide"), "true"), SavedData::Set(Record(3, "lock"), "true");
    EXPECT_EQ(Square(hard_show + hard_hide + After({3}, "lock"))->rules.scene_lock_state, UNLOCKED);
    // Adding the square uses up the record of "lock", whereas that of "hard_hide" stays and
    // changes from "true" to the action's name.
    EXPECT_TRUE(SavedData::Get(Record(3, "lock")).IsNone());
    EXPECT_EQ(SavedData::Get(Record(2, "hard_hide")).Text(), "hard_hide");
}

TEST_F(ObjectRulesTest, ALockOpensBeforeThePlayersEyesOnceAfterItsSceneIsCompleted)
{
    const std::string by_action = After({5}, "unlock"),
                      by_level = Setting("level_lock", SceneRef(5)) + Setting("level_lock", SceneRef(6)),
                      by_all = by_level + Setting("unlock_after_all", "1");
    // The manager records completions just for scenes that some object waits for. The map must
    // therefore carry these settings and be read by Init() before CheckScene() is called.
    Write(Scene(MAP, 1, 0, "", Element(SQUARE, HERE, by_action + by_level + After({6}, "lock"))) +
          Scene(20, 5, 1) + Scene(20, 6, 1));
    SceneLockManager::Init(app);
    // Adds a new object for each question, as a new visit to the map would, so what carries over
    // between two calls is the saved data.
    const auto state = [&](const std::string& settings) {
        return Square(settings)->rules.GetSceneLockState();
    };

    EXPECT_EQ(state(Setting("level_lock", "0")), UNLOCKED);
    EXPECT_EQ(state(by_action), LOCKED);
    EXPECT_EQ(state(by_level), LOCKED);
    SceneLockManager::CheckScene(app->GetTemplateById(5));
    // The first visit after the completion gets UNLOCK and plays the opening, later ones find it
    // UNLOCKED. The action and the level lock keep separate records, so each has its own opening.
    for (const std::string& settings : {by_action, by_level}) {
        EXPECT_EQ(state(settings), UNLOCK);
        EXPECT_EQ(state(settings), UNLOCKED);
    }
    // One of the two scenes was enough for by_level, but unlock_after_all also needs 6. Scene 5
    // still counts later, although its opening has already been seen.
    EXPECT_EQ(state(by_all), LOCKED);
    SceneLockManager::CheckScene(app->GetTemplateById(6));
    EXPECT_EQ(state(by_all), UNLOCK);
    // The "lock" action works the other way round: completing its scene closes the object.
    EXPECT_EQ(state(After({6}, "lock")), LOCKED);
    // The manager's state is static and would outlast this test.
    SceneLockManager::ResetShowUnlockSettingsArray();
}

} // namespace Velm::Kivoro
