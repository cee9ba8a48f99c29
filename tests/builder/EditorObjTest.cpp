/*
 * Builds the builder's editable objects from short pieces of XML, drives them with settings,
 * touches and frames, and compares what they offer, write and show. An object declares its
 * settings as soon as it is made, so configuration flags and the status bar registry have to be in
 * place before that. GetXML of a plain object gives a body without a root, which Edit wraps and
 * loads again, so several tests save and reload in a single expression. Locks differ: their XML
 * carries a root named after the kind of lock. Static state, namely the status bar registry and
 * the active undo manager, is shared between tests and is cleared when the fixture goes.
 */
#include "ProjectFile.h"
#include "builder/Editor/EditorGuiStatusBars.h"
#include "builder/Editor/EditorTimer.h"
#include "builder/Editor/LockControllerEditor.h"
#include "builder/UndoManager/UndoManager.h"
#include "core/Configuration/Translations.h"
#include "core/Hand.h"
#include "core/UI/GlobalMessage.h"
#include "framework/GamePlay/WrittenBranch.h"
#include "framework/Locks/LockController.h"

#include "runtime/data/Json.h"
#include "runtime/display/Bitmap.h"
#include "runtime/display/TextField.h"

#include <gtest/gtest.h>

using namespace Runtime;
using namespace Velm;
using namespace Velm::Builder;
using namespace Velm::Kivoro;
using Bars = EditorGuiStatusBars;

namespace
{

// Resource ids. The same number opens the file name handed to Load, and Image writes it as the
// img_id, so 101 becomes res101.
constexpr int RABBIT = 101, TUNE = 106, FLOWER = 107, DOG = 109;

// Gives the body a single root, because the text that an object writes is a row of sibling
// elements.
Xml ObjectOf(const std::string& body)
{
    return Xml::Read(Tag("object", body));
}

// Starting at from leaves out the settings in front, so a test can compare just those that a clip
// or a skeleton adds behind the common ones.
std::string Keywords(const EditorObj& object, size_t from = 0)
{
    std::vector<std::string> keywords;
    for (size_t i = from; i < object.settings->Count(); i++)
        keywords.push_back(object.settings->At(i)->keyword);
    return Text::Join(keywords, " ");
}

// The choices as JSON without quotation marks, which keeps the expected texts readable. A number
// and the same digits as text therefore look alike here. A negative list gives all the lists
// together, and a setting without choices gives null. The keyword has to be declared, since the
// result of GetDependency is used unchecked.
std::string Offered(const EditorObj& object, const char* keyword, int list = -1)
{
    const Value data = object.settings->GetDependency(keyword)->editor_data;
    return Text::Replace(Json::Write(list < 0 ? data : data[list]), "\"", "");
}

/// A kind of object that pays coins and hides a preset.
struct Card : EditorObj
{
    void InitSettings() override
    {
        // Filled in before the base call, so that it is already there while the base declares
        // click_ani and its choices.
        disabled_animations["click_ani"] = {"jump_click"};
        EditorObj::InitSettings();
        // Both default to 1, the value that the migration test reads back when nothing was carried
        // over.
        for (const char* keyword : {"give_coins", "give_exp"})
            settings->Add(
                Make<SettingData>(keyword, SettingData::Items{{"value", "1"}}, 0, 1, std::nullopt, "Pays"));
    }
};

// The rabbit is loaded for each test, so res101 can be used at once. A test that needs another
// resource loads it before it builds the object.
struct EditorObjTest : HandOn<WrittenBranch>, testing::Test
{
    EditorObjTest()
    {
        PutSample();
        Load(RABBIT, "101_rabbit.png");
    }
    // Both are static and would outlive the test. A registry left behind would, for instance, give
    // show_or_hide_on_stat a list where the first test expects null.
    ~EditorObjTest() override
    {
        Bars::registry = {};
        UndoManager::active_manager = nullptr;
    }

    // Loads the body into a fresh object, as if it stood in a saved scene. The type can be changed
    // to edit a Card or a timer.
    template <class Kind = EditorObj>
    static Ref<Kind> Edit(const std::string& body)
    {
        const auto object = Make<Kind>();
        object->InitWithXML(ObjectOf(body));
        return object;
    }
    static std::string Image(int id) { return Tag("img_id", "res" + std::to_string(id)); }
    // Parses the output and keeps the settings alone, so that a search cannot hit a match
    // elsewhere in the object.
    static std::string SettingsOf(EditorObj& object)
    {
        return ObjectOf(object.GetXML()).Child("settings").ToText();
    }
};

} // namespace

TEST_F(EditorObjTest, DeclaresItsSettingsInTheirOrder)
{
    // The expected order is cut in two where the status bar settings are inserted. This part ends
    // in a space so that either continuation can follow it directly.
    const std::string first =
        "on_hold_ani touch_start_ani touch_end_ani appear_ani disappear_ani idle_ani click_ani correct_ani "
        "wrong_ani show_ani hide_ani restart_ani click_on_touch_start tap_through draw_into_smart_object2 "
        "clickable_transparent_part scene_link action_on_scene_complete change_image_on_scene_complete "
        "obj_id "
        "url_link url_link_webview appear_sound idle_sound click_sound touch_start_sound touch_end_sound "
        "end_sound visual_effect visual_effect_on_hold idle_visual_effect touch_start_visual_effect "
        "touch_end_visual_effect ";
    const std::string last = "objects_links increase_status_popup_v2 increase_status_popup_with_coins_v2 "
                             "change_image_depending_on_status show_or_hide_objs play_show_ani_at_start "
                             "action_if_coin_val_is_higher block_touch_for_settings settings_logic_operator";
    const auto plain = Make<EditorObj>();
    EXPECT_EQ(Keywords(*plain), first + last);
    EXPECT_EQ(Offered(*plain, "block_touch_for_settings", 1), "[touch_start_ani,touch_end_ani,click_ani]");
    EXPECT_EQ(plain->settings->GetValue("visual_effect", "bound_width"), "100");
    EXPECT_NE(plain->GetXML().find("<img_id>0</img_id>"), std::string::npos);
    // All the settings are declared, yet none is written, because none differs from its default.
    EXPECT_TRUE(plain->GetXML().ends_with("</scale_y><settings></settings>"));
    EXPECT_NE(Offered(*plain, "click_ani").find("jump_click"), std::string::npos);
    EXPECT_EQ(Offered(*Make<Card>(), "click_ani").find("jump_click"), std::string::npos);

    // Has to be set before the next object is made. The settings of the plain one above were
    // declared without it.
    Config::custom_status_bar_enabled = true;
    const auto with_bars = Make<EditorObj>();
    EXPECT_EQ(Keywords(*with_bars), first +
                                        "status_bar_increase lock_with_status get_status_for_coins "
                                        "show_or_hide_on_stat show_or_hide_on_stat_eq set_status_amount " +
                                        last);
    EXPECT_EQ(Offered(*with_bars, "show_or_hide_on_stat"), "null"); // there is no registry
    // The settings that can block a touch grow along with the declared ones, here by two at the
    // end.
    EXPECT_TRUE(Offered(*with_bars, "block_touch_for_settings", 1)
                    .ends_with("get_status_for_coins,set_status_amount]"));
}

TEST_F(EditorObjTest, EveryTitleIsTranslated)
{
    // The project's real translations go to the place that Init reads, so the copy has to come
    // first.
    Files::Copy(ProjectFile("content/translations.xml"), folder + "/app/translations.xml");
    Translations::Init();
    Config::custom_status_bar_enabled = true;
    Load(FLOWER, "107_flower.swf");
    Load(DOG, "109_dog.zip");
    // A level lock is used because it declares display_level, which the other kinds lack.
    const auto lock = Make<LockControllerEditor>();
    LockData terms;
    terms.locked_with_level = true;
    terms.level_to_unlock = 2;
    ASSERT_TRUE(lock->InitItemLockWithLockData({}, terms));
    // An element with the old change_frame keeps that setting in place of change_frame_new. The
    // flower thus covers the old title and the dog the new one.
    const std::string older = Tag("settings", "<setting keyword='change_frame'><item frame='2'/></setting>");
    for (const Ref<EditorObj>& object : {Edit(Image(FLOWER) + older), Edit(Image(DOG)), Ref<EditorObj>(lock)})
        for (const Ref<SettingData>& setting : *object->settings)
            EXPECT_FALSE(setting->title.value().starts_with("_")) << *setting->title;
    EXPECT_TRUE(
        Offered(*Edit(Image(DOG)), "play_dba_for_other_obj", 0).starts_with("[Hold Action,Brushing Action,"));
}

TEST_F(EditorObjTest, OffersTheScenesOfTheBranchSorted)
{
    // The scene with id 5 is written first and titled b, the one with id 3 second and titled A, so
    // the sorted list has to reverse them.
    Write(Scene(MAP, 5, 0) + Scene(20, 3, 0));
    app->templates[0]->SetSceneTitle("b");
    app->templates[1]->SetSceneTitle("A");
    const auto object = Make<EditorObj>();
    // Titles and values are two lists in the same order: A stands second in the first and
    // [scene_id:3] second in the other. None stays in front and the two built-in targets stay
    // behind, outside the sorting.
    EXPECT_EQ(Offered(*object, "scene_link"),
              "[[None,A,b,More Apps,Shop IAP],[0,[scene_id:3],[scene_id:5],[scene_id:2],[scene_id:1]]]");
    // The map scene b is missing here, so this setting offers fewer scenes than scene_link does.
    EXPECT_EQ(Offered(*object, "change_image_on_scene_complete", 0), "[None,A,More Apps,Shop IAP]");
    EXPECT_EQ(Offered(*object, "action_on_scene_complete", 3), "[hide,show,lock,unlock,hard_hide,hard_show]");
    // The first argument names the kinds of scene to list. With no kind both lists are empty, and
    // with MAP only the scene b is left.
    EXPECT_EQ(Json::Write(SettingChoices::GetSceneList({}, true)), "[[],[]]");
    EXPECT_EQ(Json::Write(SettingChoices::GetSceneList({MAP}, true)[0]), "[\"b\"]");
}

TEST_F(EditorObjTest, WritesItsBodyExactly)
{
    const auto object = Make<EditorObj>();
    object->type = "image";
    object->depth_index = 3;
    object->SetImage(ResourceList::GetResource(RABBIT));
    object->transf->SetPos(512, 384);
    object->settings->Get("tap_through")->SetValue("value", "1");
    // The argument of GetXML goes in front of the object's own elements. The scale of 0.5 was not
    // set by the test: it is what an image gets by default. Of all the settings only tap_through
    // was changed, so it alone is written.
    EXPECT_EQ(
        object->GetXML("<x/>"),
        "<x/><type>image</type><subtype>0</subtype><img_id>res101</img_id><depth_index>3</depth_index>"
        "<align>0</align><pos_x>512</pos_x><pos_y>384</pos_y><scale_x>0.5</scale_x><scale_y>0.5</scale_y>"
        "<settings><setting keyword=\"tap_through\"><item name=\"value\" value=\"1\"/><type>0</type>"
        "</setting></settings>");
    EXPECT_EQ(object->image_obj->Position(), (Point{-15, -10}));

    // Replacing the image must keep a scale that the user has chosen instead of going back to 0.5,
    // and must take the old picture away, which leaves one child.
    object->transf->SetScale(2, 2);
    object->ReplaceWithImage(object->image);
    EXPECT_EQ(object->transf->scale_x, 2);
    EXPECT_EQ(object->Count(), 1);
    // An id of zero, with or without the prefix, and one that is not a number all leave the object
    // without an image.
    for (const char* none : {"res0", "0", "abc"})
        EXPECT_FALSE(Edit(Tag("img_id", none))->image);
    Load(TUNE, "106_tune.mp3");
    EXPECT_NE(Edit(Image(TUNE))->GetXML().find("res106"), std::string::npos); // a sound shows nothing
}

TEST_F(EditorObjTest, ReservedCharactersSurviveExceptInTheId)
{
    const std::string text = "a<b>\"c&'", escaped = Text::EscapeXml(text);
    // The inner Edit loads the escaped text and saves it, and the outer one loads the result. Text
    // that was not escaped again on saving would break the second reading or change the values.
    const auto object =
        Edit(Edit(Tag("link", escaped) +
                  Tag("settings", Setting("obj_id", escaped) + Setting("url_link", escaped, "text_value")))
                 ->GetXML());
    EXPECT_EQ(object->link, text);
    EXPECT_EQ(object->settings->GetValue("url_link", "text_value"), text);
    // The id loses the angle brackets and the quotation mark, while the ampersand and the
    // apostrophe stay: a<b>"c&' becomes abc&'.
    EXPECT_EQ(object->object_id, "abc&'");
}

TEST_F(EditorObjTest, AnItemThatWasLeftOutIsWrittenOnceItIsChanged)
{
    // Only sound_res is given. The volume can be read as its default of 1 but stays out of the XML
    // until a value is set, so loading and saving adds nothing to the element.
    const auto object = Edit(Tag("settings", Setting("click_sound", "res106", "sound_res")));
    EXPECT_EQ(SettingsOf(*object).find("volume"), std::string::npos);
    EXPECT_EQ(object->settings->GetValue("click_sound", "volume"), "1");
    object->settings->Get("click_sound")->SetValue("volume", "0.5");
    EXPECT_NE(SettingsOf(*object).find("name=\"volume\" value=\"0.5\""), std::string::npos);
}

TEST_F(EditorObjTest, MigratesTheOldCoinValueIntoSettingsThatTheElementLacks)
{
    // The first coin_value wins, so give_coins becomes 25 and the 9 is ignored. The element has
    // its own give_exp, which keeps its 3.
    const auto card = Edit<Card>(
        Tag("settings", Setting("coin_value", "25") + Setting("coin_value", "9") + Setting("give_exp", "3")));
    EXPECT_EQ(card->settings->GetValue("give_coins", "value"), "25");
    EXPECT_EQ(card->settings->GetValue("give_exp", "value"), "3");
    // A coin_value with a further item is not taken for the old form, so give_coins stays at its
    // default of 1.
    const auto odd = Edit<Card>(Tag("settings", Setting("coin_value", "25", "value", Item("more", "1"))));
    EXPECT_EQ(odd->settings->GetValue("give_coins", "value"), "1");
}

TEST_F(EditorObjTest, MergesTheSettingsOfAnotherObject)
{
    const auto from = Edit(Tag("settings", Setting("scene_link", "7") + Setting("objects_links", "a") +
                                               Setting("objects_links", "b") + Setting("unknown", "1")));
    const auto to = Make<EditorObj>();
    // MergeSettings returns XML, which has to be loaded to see the result. Both rows of the
    // repeated objects_links arrive in their order, and a keyword that the receiving object does
    // not declare is left out.
    const auto merged = Edit(to->MergeSettings(*from->settings));
    EXPECT_EQ(merged->settings->GetValue("scene_link", "value"), "7");
    EXPECT_EQ(merged->settings->GetValuesArray("objects_links", "value"),
              (std::vector<OptionalText>{"a", "b"}));
    EXPECT_FALSE(merged->settings->Get("unknown"));
}

TEST_F(EditorObjTest, AClipOrASkeletonBringsItsOwnSettings)
{
    Config::custom_status_bar_enabled = true;
    // With status bars on, an object declares 33 settings, then 6 for the bars, then 9 more, which
    // makes 48. What follows was added by the image. A new common setting changes this number as
    // well as the lists in the first test.
    constexpr size_t COMMON = 48;
    Load(FLOWER, "107_flower.swf");
    const auto flower = Edit(Image(FLOWER));
    EXPECT_EQ(Keywords(*flower, COMMON),
              "play_anim_from_swf play_dba_for_other_obj change_frame_new go_to_first_frame");
    EXPECT_EQ(Offered(*flower, "change_frame_new", 2), "[1,5,int]");
    // A clip stands still in the builder.
    EXPECT_FALSE(flower->image_obj.As<Clip>()->IsPlaying());
    const std::string frames =
        "<setting keyword='change_frame'><item list_item='1' scene='[scene_id:4]' frame='3'/></setting>";
    // Saved and loaded once more, to show that the old setting survives a save and still keeps
    // change_frame_new out.
    const auto older = Edit(Edit(Image(FLOWER) + Tag("settings", frames))->GetXML());
    EXPECT_EQ(Keywords(*older, COMMON),
              "play_anim_from_swf play_dba_for_other_obj change_frame go_to_first_frame");
    EXPECT_EQ(older->settings->GetChangeFrame("change_frame").at(0).frame, 3);

    const auto skeleton = Load(DOG, "109_dog.zip");
    const auto dog = Edit(Image(DOG) + Tag("settings", Setting("boing", "res106", "sound_res")));
    // The image is the one that the object already has. Setting it again must neither add the
    // skeleton's settings twice nor lose the value of boing.
    dog->SetImage(skeleton);
    EXPECT_EQ(Keywords(*dog, COMMON),
              "boing land play_anim_from_swf play_animation_after_time change_idle_on_stat_higher_than "
              "change_animation_on_scene link_to_scene_if_playing send_touch_if_anim_is_playing "
              "play_dba_for_other_obj change_frame_new go_to_first_frame");
    EXPECT_EQ(dog->settings->GetValue("boing", "sound_res"), "res106");
    EXPECT_EQ(Offered(*dog, "play_animation_after_time"), "[[idle,hop],[idle,hop],[1,120,int]]");
    // With subtype 29 the same skeleton gives no animations to choose from, and its own settings
    // are missing.
    const auto smart = Edit(Tag("subtype", 29) + Image(DOG));
    EXPECT_EQ(Offered(*smart, "play_anim_from_swf"), "null");
    EXPECT_FALSE(smart->settings->Get("change_idle_on_stat_higher_than"));

    PackageFiles files = DogFiles();
    // Takes the place of the first file in the package with a description that holds no armature.
    // The object then shows a plain bitmap, without the settings for frames, but it still declares
    // the animation settings with an empty list.
    files[0].second = ToBytes(R"({"frameRate": 10, "armature": []})");
    Put("120_empty.zip", MakeArchive(files));
    Load(120, "120_empty.zip");
    const auto empty = Edit(Image(120));
    EXPECT_TRUE(empty->image_obj.As<Bitmap>());
    EXPECT_FALSE(empty->settings->Get("go_to_first_frame"));
    EXPECT_EQ(Offered(*empty, "change_animation_on_scene", 2), "[]");
}

TEST_F(EditorObjTest, ADragIsUndoneAndRedoneAndOneThatReturnsIsNotRecorded)
{
    // Made before the drag, because the test reads can_undo after each one.
    Make<UndoManager>()->Init();
    const auto object = Edit(Image(RABBIT) + Tag("pos_x", 100) + Tag("pos_y", 100));
    object->transf->active_movement = true;
    // Hands the simulated touches straight to the object.
    offer = [&](const Ref<InputPoint>& touch) { object->SetTouch(touch); };
    // Each step advances both the simulated hand and the object, since the object is updated by
    // the test itself.
    const auto frames = [&](int count) {
        for (int i = 0; i < count; i++) {
            Frame();
            object->Update(1.0 / 60);
        }
    };
    // The object stands at (100, 100) and is held 5 to the right of that. The first drag wanders
    // to (200, 200) but returns to its start, so there is nothing to undo. The second ends at
    // (305, 150), which puts the object at (300, 150) and makes can_undo true.
    for (const Point end : {Point{105, 100}, Point{305, 150}}) {
        Press({105, 100});
        frames(3);
        Move({200, 200});
        frames(2);
        Move(end);
        Lift(end);
        frames(7);
        EXPECT_TRUE(object->modified);
        EXPECT_EQ(UndoManager::can_undo, end.x == 305);
    }
    EXPECT_EQ(object->state, EditorObj::STAT_STATIC);
    UndoManager::Undo();
    EXPECT_EQ(object->Position(), (Point{100, 100}));
    UndoManager::Redo();
    EXPECT_EQ(object->Position(), (Point{300, 150}));

    // The object goes from 300 to 310 and then to 320. One undo has to lead to 310: if the quick
    // second drag were joined to the first, it would lead back to 300.
    for (const double x : {310, 320}) { // the second drag begins one frame after the first has ended
        Press({x - 10, 150});
        frames(4);
        Move({x, 150});
        frames(2);
        Lift({x, 150});
        frames(1);
    }
    frames(7);
    EXPECT_EQ(object->Position(), (Point{320, 150}));
    UndoManager::Undo();
    EXPECT_EQ(object->Position(), (Point{310, 150}));
}

TEST_F(EditorObjTest, ASceneLockComesAndGoesWithItsSetting)
{
    const auto object = Edit(Tag("settings", Setting("action_on_scene_complete", "lock", "second_value")) +
                             Tag("scene_lock_obj", Image(RABBIT) + Tag("pos_x", 7) + Tag("pos_y", 8)));
    // The lock is made during an update, because the setting asks for it, and takes its image and
    // place from scene_lock_obj.
    object->Update(0);
    const Xml lock = ObjectOf(object->GetXML()).Child("scene_lock_obj");
    // The three texts are joined without a gap: subtype 12, image res101 and position 7.
    EXPECT_EQ(lock.Child("subtype").Text() + lock.Child("img_id").Text() + lock.Child("pos_x").Text(),
              "12res1017");
    // Kept aside, so that its parent can still be asked for once the object has let go of it.
    const auto editor = object->lock_controller_editor;
    editor->SetImage(editor->image);
    EXPECT_EQ(editor->IndexOf(editor->image_obj.Get()), 0); // beneath the controller

    // Any other action ends the lock: with the next update it leaves the saved XML and its parent.
    object->settings->Get("action_on_scene_complete")->SetValue("second_value", "hide");
    object->Update(0);
    EXPECT_FALSE(ObjectOf(object->GetXML()).Child("scene_lock_obj") || editor->Parent());
}

TEST_F(EditorObjTest, ALockIsShownAtTheSizeThatThePlayerGivesIt)
{
    Config::global_assets_scale = 0.5;
    // Once without a scale, where both sides have to agree on the default, and once with an
    // explicit scale of 2.
    for (const Xml& element : {Xml(), ObjectOf(Tag("scale_x", 2) + Tag("scale_y", 2))}) {
        const auto edited = Make<LockControllerEditor>();
        edited->InitSceneLock(element);
        edited->Update(0);
        // The player reads the original element and then the one that the builder saved. Both have
        // to give the width seen in the builder, so saving must not apply the assets scale a
        // second time.
        for (const Xml& read : {element, Xml::Read(edited->GetXML())}) {
            const auto played = Make<LockController>();
            played->InitSceneLockWithState(read, LockController::SCENE_LOCK_STATE_LOCKED);
            played->Update(0);
            EXPECT_DOUBLE_EQ(played->Width(), edited->Width());
        }
    }
}

TEST_F(EditorObjTest, ALockIsWrittenUnderTheNameOfItsKind)
{
    // Before one of the Init methods has run there is no kind, hence no name to write under. A
    // promo lock without promo data is refused in the same way, with false.
    const auto fresh = Make<LockControllerEditor>();
    EXPECT_EQ(fresh->GetXML(), "");
    EXPECT_EQ(fresh->GetLockSize(), (Point{1, 1}));
    EXPECT_EQ(fresh->settings->Count(), 33u);
    EXPECT_EQ(Keywords(*fresh, 32), "unlock_sound");
    EXPECT_FALSE(fresh->InitPromoLock({}, nullptr));

    Write(Scene(PROMO, 1, 0,
                Setting("unlock_with_coins", "1") + Setting("price_coins", "9") +
                    Setting("lock_with_level", "3")));
    const auto promo = Make<PromoTemplateData>(app->templates[0]);
    LockData coins, level;
    coins.locked_with_coins = level.locked_with_level = true;
    coins.coins_to_unlock = level.level_to_unlock = 4;
    using Lock = LockControllerEditor;
    // Coins and level lead to different names even through the same method: the terms in the lock
    // data decide. The functions hold promo, coins and level by reference, so these must not
    // change until the loop is done.
    const std::pair<std::function<bool(Lock&)>, std::string> kinds[] = {
        {[&](Lock& lock) { return lock.InitPromoLock({}, promo); }, "lock_obj"},
        {[&](Lock& lock) { return lock.InitLevelLockWithPromoData({}, promo); }, "lock_level_obj"},
        {[&](Lock& lock) { return lock.InitItemLockWithLockData({}, coins); }, "lock_obj"},
        {[&](Lock& lock) { return lock.InitItemLockWithLockData({}, level); }, "lock_level_obj"},
        {[&](Lock& lock) { return lock.InitSceneLock({}); }, "scene_lock_obj"}};
    for (const auto& [init, name] : kinds) {
        const auto lock = Make<Lock>();
        ASSERT_TRUE(init(*lock)) << name;
        lock->Update(0.1);
        const Xml written = Xml::Read(lock->GetXML());
        EXPECT_EQ(written.Name(), name);
        // None of the settings was changed, so the element is there but empty.
        EXPECT_EQ(written.Child("settings").Count("setting"), 0);
        EXPECT_EQ(bool(lock->settings->Get("display_level")), name == "lock_level_obj");
        EXPECT_NE(bool(lock->settings->Get("idle_visual_effect")), name == "lock_level_obj");
    }

    coins.ignore_init = true;
    coins.parent_rotation = 30;
    // The lock undoes its parent's scale: 2 gives 0.5 and -2 gives -0.5. With a positive scale the
    // parent's turn is taken off as well, 10 - 30 = -20. A mirrored parent needs another angle,
    // here 30.
    for (const auto& [scale, rotation] : {std::pair(-2.0, 30), std::pair(2.0, -20)}) {
        coins.parent_scale_x = scale;
        const auto lock = Make<Lock>();
        lock->InitItemLockWithLockData(ObjectOf(Tag("rotation", 10)), coins);
        EXPECT_EQ(lock->transf->rotation, rotation);
        EXPECT_EQ(lock->transf->scale_x, 1 / scale);
    }
}

TEST_F(EditorObjTest, TheTimerShowsItsTimeAndIsDeletedOnce)
{
    const auto timer = Edit<EditorTimer>("");
    timer->Update(0);
    // The usual place of a timer whose element names none.
    EXPECT_EQ(timer->Position(), (Point{676, 8}));
    EXPECT_FALSE(timer->transf->copying_enabled || timer->clock->Child<Clip>("arrow_seconds")->IsPlaying());
    EXPECT_TRUE(timer->GetXML().starts_with("<type>timer</type><subtype>62</subtype>"));
    // Below a minute the seconds stand alone. From then on they have two digits, so 65 is 1:05,
    // and an hour stays in minutes as 60:00. For -1 the field reads the same as in the row before.
    const std::pair<int, const char*> times[] = {
        {0, "0"}, {59, "59"}, {65, "1:05"}, {3600, "60:00"}, {-1, "60:00"}};
    for (const auto& [seconds, text] : times) {
        timer->SetTime(seconds);
        EXPECT_EQ(timer->time_field->Child<TextField>("timer_text")->Text(), text);
    }
    // The second call must find nothing left to do and leave the state as deleted.
    timer->Delete();
    timer->Delete();
    EXPECT_EQ(timer->Count(), 0);
    EXPECT_EQ(timer->state, EditorObj::STAT_DELETED);
}

TEST_F(EditorObjTest, TheChildrenOfItsArtAreHiddenForAnImageAndComeBackWithout)
{
    const auto timer = Make<EditorTimer>();
    // The image is given twice in a row, since the second call finds the art already hidden and
    // must still let it come back when the image goes.
    for (const bool has_image : {true, true, false}) {
        timer->HandleDefaultObjects(has_image ? ResourceList::GetResource(RABBIT) : nullptr);
        EXPECT_EQ(timer->clock->IsVisible(), !has_image);
    }
}

TEST_F(EditorObjTest, AChildCanStandUprightInATurnedAndScaledObject)
{
    const auto object = Edit(Tag("rotation", 30) + Tag("scale_x", 2) + Tag("scale_y", 2));
    const auto plain = Make<EditorObj>(), edited = Make<EditorObj>();
    object->Add(plain);
    object->Add(edited);
    object->IgnoreParentTransformation(*plain);
    object->IgnoreEditorObjTransform(*edited); // which also halves it
    // A point 10 to the right is taken through the child's matrix first and then through the
    // object's. Both have to land on the horizontal axis: the plain child at the full 10, the
    // other at 5.
    for (const auto& [child, length] : {std::pair(plain, 10.0), std::pair(edited, 5.0)}) {
        const Point shown = object->GetMatrix().Apply(child->GetMatrix().Apply(Point{10, 0}));
        EXPECT_NEAR(shown.x, length, 1e-6);
        EXPECT_NEAR(shown.y, 0, 1e-6);
    }
}

TEST_F(EditorObjTest, TheStatusBarListsFollowTheRegistry)
{
    // Made first, so that the warning about a repeated id has a message to appear in.
    const auto toast = Symbol::Named("Velm.GlobalMessage").New<GlobalMessage>();
    Config::custom_status_bar_enabled = true;
    Make<Bars>();
    const auto object = Make<EditorObj>();
    EXPECT_EQ(Offered(*object, "lock_with_status"), "[[None],[None],[0,100,int]]");
    for (const char* id : {"x_2_", "x_5_", "x_9"}) {
        Bars::AddStatusBar(id);
        Bars::SetStatusSceneID(id, 4);
    }
    EXPECT_EQ(toast->state, GlobalMessage::STAT_DISABLED);
    // Three different ids left the message disabled. The repeated one brings it up.
    Bars::AddStatusBar("x_2_");
    EXPECT_NE(toast->state, GlobalMessage::STAT_DISABLED);
    // Three bars are on scene 4 and the answer is 5, so this is not simply the number of bars.
    EXPECT_EQ(Bars::GetUseCountForScene(4), 5);
    EXPECT_EQ(Bars::GetUseCountForScene(3), 0);

    // This leaves the offered list as it was, yet removing x_2_ afterwards takes x_9 out with it,
    // and only x_5_ is left. The object is not made again in between: its lists follow the
    // registry.
    Bars::SetStatusID("x_9", "x_2_");
    EXPECT_EQ(Offered(*object, "get_status_for_coins", 1), "[None,x_2_,x_5_,x_9]");
    Bars::RemoveStatusBar("x_2_");
    EXPECT_EQ(Offered(*object, "get_status_for_coins", 1), "[None,x_5_]");
    // An unknown id is logged and otherwise ignored.
    Bars::SetStatusSceneID("gone", 1);
    EXPECT_EQ(Logged("status with id gone is null"), 1);
}
