/*
 * Fills a scene object's list of settings, one table for each topic, from rows that join a keyword
 * with default items, a widget, a use and a title. Small helpers shape the data that the widgets
 * choose from. Declare turns each row into a SettingData, while the animation table has its
 * settings made by AnimationUtils. Choices come from SettingChoices, the status bar registry and
 * the effect keywords, and are gathered anew at each call, so declaring a table again picks up
 * their present state. Most choices are lists read by position, so the order inside them matters
 * as much as their content.
 */
#include "builder/Editor/SettingTables.h"

#include "animation/AnimationController/AnimationUtils.h"
#include "animation/VisualEffects/VisualEffects.h"
#include "builder/Editor/EditorGuiStatusBars.h"
#include "builder/Editor/EditorObj.h"
#include "core/Configuration/Config.h"
#include "core/Configuration/Translations.h"
#include "data/AppData/MechanicsData.h"
#include "data/ObjectSubType.h"
#include "framework/Object/ObjectRules.h"

#include "runtime/base/Numbers.h"

namespace Velm::Builder::SettingTables
{

using namespace Runtime;
using namespace Kivoro;
using enum SettingData::Type;
using enum SettingData::Group;
using Items = SettingData::Items;
using Choices = SettingChoices;

namespace
{

// A setting is always there or added on request, and stands once or several times.
constexpr int ONE = SettingData::SETTING_TYPE_DEFAULT_SINGLE_USE;
constexpr int MANY = SettingData::SETTING_TYPE_DEFAULT_MULTI_USE;
constexpr int OPTIONAL_ONE = SettingData::SETTING_TYPE_OPTIONAL_SINGLE_USE;
constexpr int OPTIONAL_MANY = SettingData::SETTING_TYPE_OPTIONAL_MULTI_USE;

// Tables fill a row by position, so the order of these members is the order in which each table
// writes its columns. A new member belongs at the end with a default, or every table has to
// change.
struct Row
{
    std::string keyword;
    // The names given here are also those under which a saved document's items are matched to the
    // setting.
    Items items; // with their defaults
    int widget;
    int use;
    std::string title;
    // Stays empty for widgets that need no choices, such as a checkbox. Their rows simply end with
    // the title.
    Value editor_data = {};
};

// Each row becomes one new SettingData, added in the order written. The group holds for the whole
// call, so settings of another group need a call of their own.
void Declare(EditorObj& object, int group, std::initializer_list<Row> rows)
{
    for (const Row& row : rows)
        object.settings->Add(Make<SettingData>(row.keyword, row.items, group, row.widget, std::nullopt,
                                               row.title, row.editor_data, row.use));
}

// Items that many settings share

const Items NO_VALUE = {{"value", ""}};
// Defaults are texts, even where a checkbox or a number widget edits them.
const Items ONE_VALUE = {{"value", "0"}};
const Items TWO_VALUES = {{"value", "0"}, {"second_value", "0"}};
const Items AMOUNT = {{"value", "0"}, {"amount", "10"}};
const Items ADDRESS = {{"value", "all"}, {"text_value", ""}};
const Items ON_STATUS = {{"action", "0"}, {"status_id", "0"}, {"value", "10"}};
const Items SOUND = {{"sound_res", SettingData::DEFAULT_SND_EMPTY}, {"volume", "1"}};
// Equals SOUND but for the additional item "end_check", which starts switched on.
const Items AWAITED_SOUND = {
    {"sound_res", SettingData::DEFAULT_SND_EMPTY}, {"volume", "1"}, {"end_check", "1"}};

/// Returns the items "value_1", "value_2" and so on.
Items Numbered(std::initializer_list<const char*> defaults)
{
    Items items;
    // The number is taken before the item is appended, so counting starts at 1: {"0", "0", "10"}
    // gives value_1 = "0", value_2 = "0" and value_3 = "10".
    for (const char* value : defaults)
        items.emplace_back("value_" + std::to_string(items.size() + 1), value);
    return items;
}

// Titles and editor data

std::string Title(const char* key)
{
    // Looked up at each call and not kept in a constant, so a table declared again gets the text
    // that the translations hold by then.
    return Translations::Get(key);
}

// Parts that are lists themselves stay nested and are not joined: two lists give a list of two
// lists.
Value ListOf(std::initializer_list<Value> items)
{
    return Value::NewList(items);
}

// Serves editor data whose parts are found by name, such as "min_value", where ListOf serves data
// found by position.
Value Record(std::initializer_list<std::pair<const char*, Value>> fields)
{
    Value record = Value::NewMap();
    for (const auto& [name, value] : fields)
        record.Entries().Set(name, value);
    return record;
}

// Describes whole numbers from 0 up to the given limit, which is a text like the defaults.
// Range("100") is a map with named fields. Choices::RangeList(0, 100) holds the same limits as a
// plain list, so the two can't be exchanged.
Value Range(const char* most)
{
    return Record(
        {{"min_value", "0"}, {"max_value", most}, {"value_type", SettingData::NUMBER_DISPLAY_TYPE_INT}});
}

// Has the form of Range under other field names. Both records stand side by side in the data of
// the pop-up with two sliders.
Value PriceRange(const char* most)
{
    return Record(
        {{"min_price", "0"}, {"max_price", most}, {"value_type", SettingData::NUMBER_DISPLAY_TYPE_INT}});
}

// Accepts any range whose elements convert to a string view. Each one is copied into a string of
// its own, so the resulting list doesn't point into the source.
Value Keywords(const auto& keywords)
{
    Value list = Value::NewList();
    for (const std::string_view keyword : keywords)
        list.Items().push_back(std::string(keyword));
    return list;
}

// Hands out the registry's own value, so what a table offers depends on what the registry holds at
// the time of declaration.
const Value& Bars()
{
    return EditorGuiStatusBars::registry.list_data;
}

// The counterpart of Bars for widgets that ask for a bar together with a number.
const Value& BarsWithRange()
{
    return EditorGuiStatusBars::registry.list_and_number_data;
}

/// Returns the parts as one list, of which the first is a list of status bars; none without a registry.
Value WithBars(std::initializer_list<Value> parts)
{
    // Only the first part is tested, so the bars have to come first and the parts must not be
    // empty. Returning none for the whole keeps the other parts from being offered without a bar
    // to go with them.
    return parts.begin()->IsNone() ? Value() : ListOf(parts);
}

/// An older setting stays where the object uses it. Elsewhere its successor takes its place.
void DeclareOrReplace(EditorObj& object, bool (EditorObj::*uses_older)() const, const Row& older,
                      const Row& newer)
{
    // The older setting is declared in either case, and the object is asked only afterwards
    // whether it uses it. An object that does keeps this row with its title and choices refreshed.
    Declare(object, GROUP_MAIN, {older});
    if ((object.*uses_older)())
        return;
    // On this path the row declared above is taken out again before its successor comes in, so the
    // two are not offered together.
    object.settings->RemoveSettingByKeyword(older.keyword);
    Declare(object, GROUP_MAIN, {newer});
}

} // namespace

// clang-format off

void DeclareAnimations(EditorObj& object)
{
    using Fields = AnimationUtils;
    // AnimationUtils describes each field, so this table adds only the use and goes past Declare.
    // The first seven fields are always there. The other five are added on request, and of those
    // show, hide and fail stand only once.
    const std::pair<const Fields::FieldSetting&, int> table[] = {
        {Fields::APPEAR,         MANY},
        {Fields::DISAPPEAR,      MANY},
        {Fields::IDLE,           MANY},
        {Fields::ON_HOLD,        MANY},
        {Fields::CLICK,          MANY},
        {Fields::TOUCH_START,    MANY},
        {Fields::TOUCH_END,      MANY},
        {Fields::CORRECT_ACTION, OPTIONAL_MANY},
        {Fields::WRONG_ACTION,   OPTIONAL_MANY},
        {Fields::SHOW,           OPTIONAL_ONE},
        {Fields::HIDE,           OPTIONAL_ONE},
        {Fields::FAIL,           OPTIONAL_ONE}};
    for (const auto& [field, use] : table)
        object.settings->Add(Fields::Prepare(field, {}, "none", "none", use));
}

void DeclareMain(EditorObj& object)
{
    // Narrows the object list to the two subtypes of smart objects. The empty entry, shown as
    // "Default", matches the empty value that NO_VALUE starts with.
    const Value smart_objects = Record({
        {"object_subtypes", ListOf({int(ObjectSubType::TYPE_SMART_OBJECT),
                                    int(ObjectSubType::TYPE_SMART_OBJ_WITHOUT_RES)})},
        {"add_empty", true},
        {"default_text", "Default"}});
    // The two settings for a completed scene differ in the scenes they offer: the image change
    // leaves out those of the map template, while action_on_scene_complete passes no template to
    // leave out. Both take two values, one for the scene and one for what follows.
    Declare(object, GROUP_MAIN, {
        {"click_on_touch_start",           ONE_VALUE,  TYPE_CHECKBOX,                 ONE,
            Title("editor_obj_click_on_touch_start")},
        {"tap_through",                    ONE_VALUE,  TYPE_CHECKBOX,                 ONE,
            Title("template_editor_setting_tap_through")},
        {"draw_into_smart_object2",        NO_VALUE,   TYPE_OBJECT_LIST,              ONE,
            Title("template_editor_setting_draw_into_smart_object"), smart_objects},
        {"clickable_transparent_part",     ONE_VALUE,  TYPE_CHECKBOX,                 ONE,
            Title("template_editor_clickable_transparent_part")},
        {"scene_link",                     ONE_VALUE,  TYPE_LIST,                     OPTIONAL_ONE,
            Title("template_editor_setting_link_scene"), Choices::GetSceneList()},
        {"action_on_scene_complete",       TWO_VALUES, TYPE_ACTION_ON_SCENE_COMPLETE, OPTIONAL_MANY,
            Title("template_editor_action_on_scene_complete"), Choices::GetSceneCompleteActionsList()},
        {"change_image_on_scene_complete", TWO_VALUES, TYPE_LIST_AND_IMAGE,           OPTIONAL_MANY,
            Title("template_editor_image_change_on_scene_complete"),
            Choices::GetSceneCompleteActionsList({MechanicsData::MAP_ID})},
        {"obj_id",                         NO_VALUE,   TYPE_TEXT,                     OPTIONAL_ONE,
            Title("template_editor_setting_obj_id")},
        {"url_link",                       ADDRESS,    TYPE_LIST_AND_TEXTFIELD,       OPTIONAL_MANY,
            Title("template_editor_setting_url_link"), Choices::GetPlatformsList()},
        {"url_link_webview",               ADDRESS,    TYPE_LIST_AND_TEXTFIELD,       OPTIONAL_MANY,
            Title("template_editor_setting_url_link_web_view"), Choices::GetPlatformsList()}});
}

void DeclareSounds(EditorObj& object)
{
    // Here the key of each title equals the keyword, so renaming one means looking after the
    // other. Only idle_sound goes without "end_check".
    Declare(object, GROUP_SOUND, {
        {"appear_sound",      AWAITED_SOUND, TYPE_SOUND, MANY, Title("appear_sound")},
        {"idle_sound",        SOUND,         TYPE_SOUND, MANY, Title("idle_sound")},
        {"click_sound",       AWAITED_SOUND, TYPE_SOUND, MANY, Title("click_sound")},
        {"touch_start_sound", AWAITED_SOUND, TYPE_SOUND, MANY, Title("touch_start_sound")},
        {"touch_end_sound",   AWAITED_SOUND, TYPE_SOUND, MANY, Title("touch_end_sound")},
        {"end_sound",         AWAITED_SOUND, TYPE_SOUND, MANY, Title("end_sound")}});
}

void DeclareEffects(EditorObj& object)
{
    // All five settings start from the defaults of the empty effect, made for this very object.
    const Items items = SettingData::GetDefaultsForEffect(VisualEffects::EFFECT_NONE, &object);
    // Click, touch start and touch end share this list, while the idle effect takes the one below
    // it.
    const Value once = Keywords(VisualEffects::EFFECTS_MONO);
    const Value lasting = Keywords(VisualEffects::EFFECTS_MULTIPLE);
    // Holding has a selection of its own, written out here. An effect added to either of the two
    // arrays above doesn't appear in it by itself.
    const Value held = ListOf({"none", "explode", "sparkle", "fireworks", "bubble", "burst", "smoke", "spray",
                               "watter", "snow", "stream"});
    Declare(object, GROUP_EFFECT, {
        {"visual_effect",             items, TYPE_EFFECT, MANY, Title("click_effect"),       once},
        {"visual_effect_on_hold",     items, TYPE_EFFECT, MANY, Title("on_hold_effect"),     held},
        {"idle_visual_effect",        items, TYPE_EFFECT, MANY, Title("idle_effect"),        lasting},
        {"touch_start_visual_effect", items, TYPE_EFFECT, MANY, Title("touch_start_effect"), once},
        {"touch_end_visual_effect",   items, TYPE_EFFECT, MANY, Title("touch_end_effect"),   once}});
}

// Doesn't look at Config::custom_status_bar_enabled, as DeclareSkeletonAnimations does, so the
// caller has to decide whether this table applies.
void DeclareStatusBars(EditorObj& object)
{
    const Items purchase = {{"status", "0"}, {"value", "10"}, {"coins", "10"}};
    // With bars this is a list of two parts, the bars and the two words; without a registry it is
    // none. The two settings that hide or show the object share it.
    const Value hide_or_show = WithBars({Bars(), ListOf({"Hide", "Show"})});
    // Settings with a bar and one number take the bars that come with a range. The purchase has
    // two numbers besides its bar and gets the bars alone.
    Declare(object, GROUP_MAIN, {
        {"status_bar_increase",     AMOUNT,    TYPE_LIST_AND_NUMBER,         OPTIONAL_ONE,
            Title("template_editor_status_bar_increase"), BarsWithRange()},
        {"lock_with_status",        AMOUNT,    TYPE_LIST_AND_NUMBER,         OPTIONAL_MANY,
            Title("editor_obj_lock_with_status"), BarsWithRange()},
        {"get_status_for_coins",    purchase,  TYPE_LIST_AND_TWO_NUMBERS,    OPTIONAL_ONE,
            Title("get_status_for_coins"), Bars()},
        {"show_or_hide_on_stat",    ON_STATUS, TYPE_SHOW_OR_HIDE_ON_STAT,    OPTIONAL_MANY,
            Title("show_when_reaching_specific_status_value"), hide_or_show},
        {"show_or_hide_on_stat_eq", ON_STATUS, TYPE_SHOW_OR_HIDE_ON_STAT_EQ, OPTIONAL_MANY,
            "-", hide_or_show},
        {"set_status_amount",       AMOUNT,    TYPE_LIST_AND_NUMBER,         OPTIONAL_MANY,
            Title("template_editor_57_set_status_amount"), BarsWithRange()}});
}

void DeclareClosing(EditorObj& object)
{
    const std::string pop_up = Title("template_25_increase_status_popup");
    // A semicolon separates the labels within one title. The base title is followed by "Price",
    // and the form with two sliders below appends ";Value" as a third part.
    const std::string paid_pop_up = Title("template_editor_increase_status_popup_with_coins") + ";Price";
    const Value hide_or_show = ListOf({"hide", "show"});
    const Items operation = {{"value", ObjectRules::LOGIC_AND}};

    // A call of its own, since the pop-ups that come next are declared in pairs of an older and a
    // newer form.
    Declare(object, GROUP_MAIN, {
        {"objects_links", ONE_VALUE, TYPE_OBJECT_LIST, OPTIONAL_MANY,
            Title("template_editor_setting_objects_links"), Record({{"show_self", false}})}});
    // The older form holds two values, a bar and an image. The newer one adds value_3, set by a
    // slider from 0 to 100 that starts at 10.
    DeclareOrReplace(object, &EditorObj::HasOldIncreasePopupSetting,
        {"increase_status_popup", TWO_VALUES, TYPE_LIST_AND_IMAGE, OPTIONAL_MANY,
            pop_up, BarsWithRange()},
        {"increase_status_popup_v2", Numbered({"0", "0", "10"}), TYPE_LIST_WITH_IMAGE_AND_SLIDER, OPTIONAL_MANY,
            pop_up, WithBars({BarsWithRange(), Range("100")})});
    // The older form has one slider from 0 to 1000 that starts at 100. The newer one has two, up
    // to 1000 and up to 100, and both start at 10. Its defaults therefore need four values instead
    // of three.
    DeclareOrReplace(object, &EditorObj::HasOldIncreaseWithPopupSetting,
        {"increase_status_popup_with_coins", Numbered({"0", "0", "100"}),
            TYPE_LIST_WITH_IMAGE_AND_SLIDER, OPTIONAL_MANY,
            paid_pop_up, WithBars({BarsWithRange(), Range("1000")})},
        {"increase_status_popup_with_coins_v2", Numbered({"0", "0", "10", "10"}),
            TYPE_LIST_WITH_IMAGE_AND_TWO_SLIDERS, OPTIONAL_MANY,
            paid_pop_up + ";Value", WithBars({BarsWithRange(), Range("1000"), PriceRange("100")})});
    // The image that depends on a status starts in the middle of its slider, at 50 of 100.
    // RangeList(0, 1000) puts "0", "1000", "int" as the third list beside the two hide and show
    // lists. The logic operator starts as LOGIC_AND and can stand only once, so one operator
    // applies to the object.
    Declare(object, GROUP_MAIN, {
        {"change_image_depending_on_status", Numbered({"0", "0", "50"}),
            TYPE_LIST_WITH_IMAGE_AND_SLIDER, OPTIONAL_MANY,
            Title("template_editor_change_image_depending_on_status") + ";Value",
            WithBars({BarsWithRange(), Range("100")})},
        {"show_or_hide_objs",            TWO_VALUES, TYPE_PLAY_HIDE_ANI_FOR_OBJ,    OPTIONAL_MANY,
            "", Record({{"show_self", false}, {"objects", nullptr}})},
        {"play_show_ani_at_start",       ONE_VALUE,  TYPE_CHECKBOX,                 OPTIONAL_ONE,
            Title("template_editor_play_show_ani_at_start")},
        {"action_if_coin_val_is_higher", AMOUNT,     TYPE_LIST_AND_NUMBER,          OPTIONAL_MANY,
            Title("template_editor_action_if_coin_val_is_higher"),
            ListOf({hide_or_show, hide_or_show, Choices::RangeList(0, 1000)})},
        {"block_touch_for_settings",     TWO_VALUES, TYPE_BLOCK_TOUCH_FOR_SETTINGS, OPTIONAL_MANY,
            Title("template_editor_block_touch_for_setting"), object.choices.GetSettingsList()},
        {"settings_logic_operator",      operation,  TYPE_NUMBER_LIST,              OPTIONAL_ONE,
            "", ListOf({ObjectRules::LOGIC_AND, ObjectRules::LOGIC_OR})}});
}

void DeclareFrames(EditorObj& object, int frame_count)
{
    // Holds the scene titles at index 0 and their keys at index 1, which the newer setting below
    // takes apart.
    const Value scenes = Choices::GetSceneList();
    // The two frame settings want the same facts in different shapes. With 12 frames, change_frame
    // gets the whole scene list wrapped in a list, then a list with the text "12".
    // change_frame_new gets titles, keys and the limits "1", "12", "int" as three lists side by
    // side. Frames count from 1. change_frame declares no items, because its items have no names.
    Declare(object, GROUP_MAIN, {
        {"change_frame",      Items(),   TYPE_CHANGE_FRAME_OLD, OPTIONAL_MANY,
            Title("template_editor_setting_change_frame"),
            ListOf({ListOf({scenes}), ListOf({Numbers::ToText(frame_count)})})},
        {"change_frame_new",  AMOUNT,    TYPE_CHANGE_FRAME,     OPTIONAL_MANY,
            Title("template_editor_setting_change_frame_on_scene"),
            ListOf({scenes[0], scenes[1], Choices::RangeList(1, frame_count)})},
        {"go_to_first_frame", ONE_VALUE, TYPE_NUMBER,           ONE,
            Title("template_25_back_to_first"), Range("120")}});
}

void DeclareClipAnimations(EditorObj& object)
{
    // The image is passed along because GetAnimationList gives none for a vector clip without it.
    // The keyword is also used by DeclareSkeletonAnimations with another title, so an object
    // should get only one of these two tables; a second would replace the title and choices of the
    // first.
    Declare(object, GROUP_MAIN, {
        {"play_anim_from_swf", TWO_VALUES, TYPE_SWF_ANIM_LIST, OPTIONAL_MANY,
            Title("template_editor_play_animation_from_swf"),
            object.choices.GetAnimationList(object.image_obj.As<Clip>().Get())}});
}

void DeclareSkeletonAnimations(EditorObj& object)
{
    // Is none for the skeleton of a smart object, so it has to be tested before it is indexed.
    const Value animations = object.choices.GetAnimationList();
    const Value scenes = Choices::GetSceneList(), names = object.choices.GetFrameLabelList();
    // Puts four lists side by side: scene titles, scene keys, and the two lists of the skeleton's
    // animations. The order is what the widgets rely on.
    const Value scenes_and_names = ListOf({scenes[0], scenes[1], names[0], names[1]});

    // Both settings are declared even when there are no animations; their choices are then none.
    Declare(object, GROUP_MAIN, {
        {"play_anim_from_swf",        TWO_VALUES, TYPE_SWF_ANIM_LIST, OPTIONAL_MANY,
            Title("template_editor_play_animation_from_dragon_bones"), animations},
        {"play_animation_after_time", AMOUNT,     TYPE_LIST_AND_TIME, OPTIONAL_MANY,
            Title("template_editor_play_animation_after_time"), object.choices.GenerateListAndNumberData()}});
    // Both conditions are needed: the setting compares a status bar, and animations[2], the frame
    // labels after the titles and keys of the animation settings, can't be read from none.
    // WithBars still covers the case that bars are enabled but the registry is empty.
    if (Config::custom_status_bar_enabled && !animations.IsNone())
        Declare(object, GROUP_MAIN, {
            {"change_idle_on_stat_higher_than", ON_STATUS, TYPE_SHOW_OR_HIDE_ON_STAT, OPTIONAL_MANY,
                Title("play_idle_animation_when_status_is_higher_than"), WithBars({Bars(), animations[2]})}});
    Declare(object, GROUP_MAIN, {
        {"change_animation_on_scene",     TWO_VALUES, TYPE_SCENE_AND_ANIMATIONS_LIST, OPTIONAL_MANY,
            Title("template_editor_setting_change_animation_on_scene"), scenes_and_names},
        {"link_to_scene_if_playing",      TWO_VALUES, TYPE_SCENE_AND_ANIMATIONS_LIST, OPTIONAL_MANY,
            Title("template_editor_setting_link_to_scene_if_anim_is_playing"), scenes_and_names},
        {"send_touch_if_anim_is_playing", TWO_VALUES, TYPE_OJECT_AND_BASIC_LIST,      OPTIONAL_MANY,
            Title("template_editor_setting_send_touch_if_anim_is_playing"), scenes_and_names}});
}

// The event's name serves as keyword and as title, so it is shown untranslated. Call this once for
// each event; a repeated name refreshes the same setting.
void DeclareSoundEvent(EditorObj& object, const std::string& event)
{
    Declare(object, GROUP_SOUND, {{event, SOUND, TYPE_SOUND, ONE, event}});
}

void DeclareActionsForOthers(EditorObj& object)
{
    // One row stores three choices, as value_1 to value_3, and each starts at "0".
    Declare(object, GROUP_MAIN, {
        {"play_dba_for_other_obj", Numbered({"0", "0", "0"}), TYPE_TRIPLE_LIST, OPTIONAL_MANY,
            Title("editor_obj_play_dba_for_other_obj"), object.choices.GetDragonBonesAnimationsList()}});
}

void DeclareUnlockSound(EditorObj& object)
{
    // Differs from SOUND in its default: a lock starts with the unlock sound already chosen
    // instead of the empty one.
    const Items items = {{"sound_res", SettingData::DEFAULT_SND_UNLOCK}, {"volume", "1"}};
    Declare(object, GROUP_SOUND, {
        {"unlock_sound", items, TYPE_SOUND, ONE, Title("template_25_lock_unlock_sound")}});
}

void DeclareLevelDisplay(EditorObj& object)
{
    // ONE_VALUE would start at "0". This checkbox starts ticked, so the level is displayed until
    // someone turns it off.
    const Items items = {{"value", "1"}};
    Declare(object, GROUP_MAIN, {{"display_level", items, TYPE_CHECKBOX, ONE, Title("editor_lock_level")}});
}

// clang-format on

} // namespace Velm::Builder::SettingTables
