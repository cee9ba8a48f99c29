/*
 * Turns a game's XML document into settings, notifications and scenes, and answers questions about
 * them or edits them for the builder. Reading runs in a fixed order: header and settings, then
 * scenes, then the main map and the shop, as later steps use what earlier ones stored. Scenes are
 * kept in a list, which holds their order, and in a map by id, which serves links between them.
 * Many results go to static members of Config and GuiCoins rather than staying here. Rewards for
 * levels are gathered by a separate call, and the queries about them find nothing before it.
 */
#include "data/AppData/AppData.h"

#include "ads/Ads/AdServices.h"
#include "ads/Notifications/NotificationsController.h"
#include "core/Configuration/Config.h"
#include "core/Configuration/MakerSettings.h"
#include "core/Configuration/Translations.h"
#include "core/Debugging/ErrorLog.h"
#include "core/Loading/DataLoader.h"
#include "core/Loading/ImageLoader.h"
#include "core/Storage/Data.h"
#include "core/Storage/SavedData.h"
#include "core/UI/GlobalMessage.h"
#include "data/ObjectSubType.h"
#include "data/Resources/ResourceList.h"
#include "framework/CustomStatusBar/PlayStatusBar.h"
#include "framework/GamePlay/PlayReward.h"
#include "framework/GuiCoins/GuiCoins.h"
#include "framework/Locks/BranchData.h"
#include "framework/SceneButtons/ColoredUIObject.h"

#include "runtime/base/Numbers.h"
#include "runtime/base/Random.h"

#include <algorithm>
#include <unordered_set>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

constexpr const char* TRACKING_KEY = "google_analytics_tracking";
constexpr double TRACKED_SHARE = 0.1; // of all installs
constexpr const char* LOCK_WITH_LEVEL = "lock_with_level";
constexpr size_t MOST_SCENES = 5000; // reading more would freeze the hub; a large game has fifty
constexpr Point THUMBNAIL_PLACE = {5, 5};

/// A setting that every branch has, and how the builder shows it.
struct Declared
{
    const char* keyword;
    const char* value;
    int type;
    const char* label;
    double minimum = 0; // of a number
    double maximum = 0;
    const char* display = SettingData::NUMBER_DISPLAY_TYPE_INT;
    const char* shown_while = nullptr; // shown only while this setting has the value `holds`
    const char* holds = nullptr;
};

constexpr int CHECKBOX = SettingData::TYPE_CHECKBOX, NUMBER = SettingData::TYPE_NUMBER,
              LIST = SettingData::TYPE_NUMBER_LIST;
// The order matters: InitSettings looks up the setting that a row depends on among those already
// added, so that row must come earlier. The score for levelling up, for example, follows the
// switch that reveals it. An empty label is passed on without looking up a translation.
constexpr Declared DECLARED[] = {
    {AppData::SETTING_MEMORY_OPTIMISATION, "1", CHECKBOX, "memory_optimisation"},
    {AppData::SETTING_CUSTOM_UI_POSITION, "0", CHECKBOX, "custom_ui_position"},
    {AppData::SETTING_HINTS, "1", CHECKBOX, "app_data_hints"},
    {AppData::SETTING_COINS, "1", CHECKBOX, "app_data_coins"},
    {AppData::SETTING_VISUAL_EFFECTS, "1", CHECKBOX, "app_data_visual_effects"},
    {AppData::SETTING_TRANSITION, "1", CHECKBOX, "app_data_scene_transitions"},
    {AppData::SETTING_NAVIGATION_ARROWS, "0", CHECKBOX, "app_data_navigation_arrows"},
    {AppData::SETTING_LEVEL_UP, "0", CHECKBOX, "app_data_level_up"},
    {AppData::SETTING_LEVEL_UP_SCORE, "100", NUMBER, "app_data_coins_to_level_1", 1, 1000,
     SettingData::NUMBER_DISPLAY_TYPE_INT, AppData::SETTING_LEVEL_UP, "1"},
    {AppData::SETTING_BG_SIZE, AppData::SETIING_BG_SIZE_TRANS[1], LIST, ""},
    {AppData::SETTING_LEVEL_INCREMENT_TYPE, AppData::TYPE_LEVEL_EXPONENTIAL, LIST, ""},
    {AppData::SETTING_NEXT_LEVEL_EXPONENTIAL, "1.5", NUMBER, "app_data_next_level_score_exponential", 0.1, 2,
     SettingData::NUMBER_DISPLAY_TYPE_FLOAT, AppData::SETTING_LEVEL_INCREMENT_TYPE,
     AppData::TYPE_LEVEL_EXPONENTIAL},
    {AppData::SETTING_NEXT_LEVEL_LINEAR, "10", NUMBER, "app_data_next_level_score_linear", 1, 1000,
     SettingData::NUMBER_DISPLAY_TYPE_INT, AppData::SETTING_LEVEL_INCREMENT_TYPE, AppData::TYPE_LEVEL_LINEAR},
    {AppData::SETTING_CUSTOM_STATUS_BAR, "0", CHECKBOX, "app_data_enable_custom_status_bar"},
    {AppData::SETTING_SHOP_BUTTON, "1", CHECKBOX, "app_data_enable_shop_button"},
    {AppData::SETTING_REUSE_OBJECTS, "0", CHECKBOX, "app_data_enable_reuse_object"},
    {AppData::SETTING_STATUS_BARS_VISIBLE, "1", CHECKBOX, "app_data_status_bars_visible"},
    {AppData::SETTING_UI_COLOR, "1", SettingData::TYPE_COLOR, "app_data_select_button_color"},
};

/// The limits of a number or the keys of a list.
Value EditorData(const Declared& row)
{
    // The level-up score, for example, gives 1, 1000 and the integer display type.
    if (row.type == NUMBER)
        return Value::NewList({row.minimum, row.maximum, row.display});
    if (row.type != LIST)
        return {};
    // The keyword is a character pointer; wrapping it in a string_view compares the characters
    // rather than the addresses.
    if (std::string_view(row.keyword) == AppData::SETTING_BG_SIZE)
        return Value::NewList(
            Value::List(AppData::SETIING_BG_SIZE_TRANS.begin(), AppData::SETIING_BG_SIZE_TRANS.end()));
    // The increment type is the one other list in the table. Another list row would need its own
    // case above, or it would be offered these keys.
    return Value::NewList({AppData::TYPE_LEVEL_EXPONENTIAL, AppData::TYPE_LEVEL_LINEAR});
}

double RealOf(const Xml& element)
{
    // Gives 0 when no number can be read from the text.
    return Numbers::Or(Numbers::LeadingReal(element.Text()), 0);
}

std::vector<Xml> ObjectsOf(const TemplateData& scene)
{
    return scene.data.Child("objects").Children("object");
}

int SubtypeOf(const Xml& object)
{
    return Numbers::Integer(object.Child("subtype").Text());
}

Ref<SettingDataList> SettingsOf(const Xml& object)
{
    // Parses the settings anew on each call, so a caller that needs several values should keep the
    // list.
    auto settings = Make<SettingDataList>();
    settings->InitWithXML(object.Child("settings"));
    return settings;
}

/// Reads where the builder placed the placeholder for the coins or the experience bar.
void ReadPlace(const Xml& object, std::optional<Point>& place, int& alignment)
{
    place = Point{RealOf(object.Child("pos_x")), RealOf(object.Child("pos_y"))};
    // An object without settings leaves the alignment as it was, while settings without an
    // alignment entry set it to 0.
    if (object.Child("settings"))
        alignment = SettingsOf(object)->GetInt("align_to_screen", "alignment", 0);
}

std::string EditionOf(const std::string& bundle_id)
{
    // The edition is the last part of the id, with its point: "a.b.full" gives ".full". An id
    // without a point, or one that begins with a point, counts as the free edition.
    const size_t point = bundle_id.rfind('.');
    return point == std::string::npos || bundle_id[0] == '.' ? Config::BUNDLE_ID_POSTFIX_FREE
                                                             : bundle_id.substr(point);
}

} // namespace

AppData::AppData()
    : title(Translations::Get("app_data_new_game"))
    , version(Config::version)
    , notifications_controller(Make<NotificationsController>())
    , visual_effects_enabled(Data::particles_enabled)
{
    // Reset drops the scenes and the button data but leaves the settings alone, so they are
    // created separately.
    Reset();
    InitSettings();
}

AppData::~AppData() = default;

void AppData::Reset()
{
    template_start = template_end = template_about = nullptr;
    template_sticker_book = template_rewards = template_shop = nullptr;
    templates.clear();
    templates_assoc.clear();
    buttons_data = Xml::New("buttons");
    loaded = false;
}

// Reading the document

void AppData::InitWithXML(const Xml& xml)
{
    // Holds until CheckTemplate meets a rewards scene and turns it off, so it must be set before
    // the scenes are read.
    Config::level_screen_pop_up = true;
    if (!xml)
        return ErrorLog::Report("AppData.InitWithXML: no xml");
    // The data may be wrapped in an app_data element or be the root itself.
    const Xml app = xml.Child("app_data") ? xml.Child("app_data") : xml;
    id = Numbers::Integer(app.Child("id").Text());
    title = app.Child("title").Text();
    if (const Xml icon = app.Child("icon"))
        icon_url = icon.Text();
    // A document without scenes gives just the id, title and icon, and does not change `loaded`.
    if (!app.Child("template_data"))
        return;

    // The header comes first because the rest builds on it: the edition is cut from its bundle id,
    // ReadSettings copies its settings, ReadScenes continues its id counter, and CheckTemplate
    // consults the settings for the start scene.
    ReadHeader(app);
    ReadNotifications(app);
    Config::bundle_id_postfix = EditionOf(bundle_id);
    ReadSettings();
    ReadScenes(app);
    // Follows links by id, which may point to scenes further on in the document, so the id map
    // must be complete.
    SetMainMap();
    loaded = true;
    modified = false;
    ErrorLog::Trace("AppData templates: " + std::to_string(templates.size()));
    SetShop();
}

void AppData::ReadHeader(const Xml& xml)
{
    // Both helpers assign only when the element exists, so an absent one keeps the field's present
    // value.
    const auto text = [&](const std::string& name, auto& field) {
        if (const Xml element = xml.Child(name))
            field = element.Text();
    };
    const auto integer = [&](const char* name, int& field) {
        if (const Xml element = xml.Child(name))
            field = Numbers::Integer(element.Text());
    };
    text("bundle_id", bundle_id);
    text("bundle_id_android", bundle_id_android);
    // Read after the general id so that the platform's own id wins. On "android", the element
    // bundle_id_android fills its own field and also replaces bundle_id.
    text("bundle_id_" + Config::platform_name, bundle_id);
    integer("version", version);
    text("app_version", build_version);
    text("account", account);
    integer("last_local_scene_id", last_local_scene_id);
    integer("last_branch_id", last_branch_id);
    if (const Xml scale = xml.Child("global_assets_scale"))
        Config::global_assets_scale = RealOf(scale);
    integer("state", production_state);
    if (const Xml property = xml.Child("ga_id"))
        AssignGAID(property.Text());
    text("flurry_id_ios", flurry_id_ios);
    text("flurry_id_android", flurry_id_android);
    settings->InitWithXML(xml.Child("settings"), true, false, true);
    if (const Xml buttons = xml.Child("buttons"))
        buttons_data = buttons;
    text("cb_android_app_id", cb_android_app_id);
    text("cb_android_app_signature", cb_android_app_signature);
    text("cb_amazon_app_id", cb_amazon_app_id);
    text("cb_amazon_app_signature", cb_amazon_app_signature);
    text("cb_ios_app_id", cb_ios_app_id);
    text("cb_ios_app_signature", cb_ios_app_signature);
    text("production_app_id", production_app_id);
}

void AppData::AssignGAID(const std::string& text)
{
    // A stored "0" means that this install was left out.
    bool is_tracked = !Value::EqualAsText(SavedData::GetGlobal(TRACKING_KEY), "0");
    if (SavedData::first_run) {
        // One draw on the first run decides for this install: 0.07 is tracked, 0.4 is not. The
        // answer is saved, so later runs keep to it instead of drawing again.
        is_tracked = Random::Next() < TRACKED_SHARE;
        SavedData::SetGlobal(TRACKING_KEY, is_tracked ? "1" : "0");
    }
    // An untracked install leaves both ids as they were.
    if (is_tracked)
        Config::ga_id = ga_id = text;
}

void AppData::ReadNotifications(const Xml& xml)
{
    for (const Xml& element : xml.Child("push_notifications").Children("notification"))
        notifications_controller->AddNotification(
            {element.Attribute("keyword"), Numbers::Integer(element.Attribute("id")),
             element.Child("title").Text(), element.Child("description").Text()});
}

void AppData::ReadScenes(const Xml& xml)
{
    for (const Xml& element : xml.Children("template_data")) {
        // Tested before the next scene is made, so a document with exactly 5000 scenes is read
        // whole and without a report.
        if (templates.size() == MOST_SCENES) {
            ErrorLog::Report("AppData: only the first " + std::to_string(MOST_SCENES) + " scenes are read");
            break;
        }
        const auto scene = Make<TemplateData>(element);
        scene->app_data = this;
        templates.push_back(scene);
        CheckTemplate(scene);
    }
    // Every scene needs an id before it enters the map, so those that came with 0 get a local one
    // here. If two scenes share an id, the map keeps the later one while the list keeps both.
    for (const Ref<TemplateData>& scene : templates) {
        if (scene->scene_id == 0)
            scene->SetSceneID(NewLocalSceneId());
        templates_assoc[scene->scene_id] = scene;
    }
}

int AppData::NewLocalSceneId()
{
    // Counts upwards and skips 0, which marks a scene without an id. After 4 comes 5, which gives
    // the id -5; a counter at -1 passes over 0 to 1, which gives -1. Adding in double avoids int
    // overflow at the largest value.
    do
        last_local_scene_id = Numbers::ToInt(last_local_scene_id + 1.0);
    while (last_local_scene_id == 0); // a document may start the counter at any value
    // Negated as a double because the smallest int has no positive counterpart.
    return Numbers::ToInt(-double(last_local_scene_id));
}

// Settings

void AppData::InitSettings()
{
    // Starts from the defaults in the table; ReadHeader later reads the document's settings into
    // this same list.
    settings = Make<SettingDataList>();
    for (const Declared& row : DECLARED) {
        std::optional<SettingData::Dependency> dependency;
        if (row.shown_while)
            dependency = {settings->GetDependency(row.shown_while), "value", row.holds};
        settings->Add(Make<SettingData>(row.keyword, SettingData::Items{{"value", row.value}},
                                        SettingData::GROUP_MAIN, row.type, dependency,
                                        *row.label ? Translations::Get(row.label) : "", EditorData(row)));
    }
}

void AppData::ReadSettings()
{
    // A switch is read as a number: above 0 is on, and a missing one falls back to 0, which is
    // off.
    const auto number = [&](const char* keyword) { return settings->GetInt(keyword, "value", 0); };
    Config::memory_optimisation = number(SETTING_MEMORY_OPTIMISATION) > 0;
    Config::hints_enabled = number(SETTING_HINTS) > 0;
    coins_enabled = number(SETTING_COINS) > 0;
    visual_effects_enabled = number(SETTING_VISUAL_EFFECTS) > 0;
    transition_enabled = number(SETTING_TRANSITION) > 0;
    navigation_arrows_enabled = number(SETTING_NAVIGATION_ARROWS) > 0;
    Config::level_up_enabled = number(SETTING_LEVEL_UP) > 0;
    level_up_score = number(SETTING_LEVEL_UP_SCORE);

    const std::string width = settings->GetValue(SETTING_BG_SIZE, "value", "");
    // The two arrays run in parallel: a text that equals entry 1 of the first picks entry 1 of the
    // second. A text that matches no entry leaves the background size unchanged.
    for (size_t i = 0; i < SETIING_BG_SIZE_TRANS.size(); i++)
        if (width == SETIING_BG_SIZE_TRANS[i])
            background_size = SETIING_BG_SIZE_VALUES[i];

    level_calc_type = settings->GetValue(SETTING_LEVEL_INCREMENT_TYPE, "value");
    // Any type other than the exponential one is treated as linear. The increment is read as a
    // real number for the first, such as 1.5, and as a whole number for the second, such as 10.
    if (level_calc_type == TYPE_LEVEL_EXPONENTIAL) {
        Config::level_calc_type = Config::LEVEL_CALC_EXPONENTIAL;
        Config::exp_increment = settings->GetReal(SETTING_NEXT_LEVEL_EXPONENTIAL, "value", 0);
    } else {
        Config::level_calc_type = Config::LEVEL_CALC_LINEAR;
        Config::exp_increment = number(SETTING_NEXT_LEVEL_LINEAR);
    }

    Config::custom_status_bar_enabled = number(SETTING_CUSTOM_STATUS_BAR) > 0;
    shop_button_visible = number(SETTING_SHOP_BUTTON) > 0;
    reuse_objects = number(SETTING_REUSE_OBJECTS) > 0;
    status_bars_visible_by_default = number(SETTING_STATUS_BARS_VISIBLE) > 0;
    ColoredUIObject::SetColor(number(SETTING_UI_COLOR));
}

// Ads

void AppData::InitChartboost() const
{
    // Each row pairs a platform with its own id and signature. The service starts only for the
    // current platform and only if both texts are filled in; a platform outside the table starts
    // nothing.
    for (const auto& [platform, app_id, signature] :
         {std::tuple("ios", cb_ios_app_id, cb_ios_app_signature),
          std::tuple("android", cb_android_app_id, cb_android_app_signature),
          std::tuple("amazon", cb_amazon_app_id, cb_amazon_app_signature)})
        if (Config::platform_name == platform && !app_id.empty() && !signature.empty())
            AdServices::InitChartBoost(app_id, signature);
}

void AppData::InitDravik() const
{
    // No id or signature is passed here, so the platform alone decides.
    const std::string& platform = Config::platform_name;
    if (platform == "ios" || platform == "android" || platform == "amazon")
        AdServices::InitDravik();
}

// Scenes with a role

Ref<TemplateData> AppData::GetTemplateById(int scene_id) const
{
    // An unknown id gives null, and callers count on it: SetMainMap ends its walk there and
    // FindUsedTemplates drops it.
    const auto found = templates_assoc.find(scene_id);
    return found == templates_assoc.end() ? nullptr : found->second;
}

void AppData::CheckTemplate(const Ref<TemplateData>& scene)
{
    // The tests run in order and the first that holds decides, so one call gives a scene at most
    // one of these roles. If several scenes qualify for the same role, the last one checked keeps
    // it.
    if (scene->IsStart()) {
        template_start = scene;
        // The start scene holds the placeholders for the status bars and names the coin image, so
        // both are taken from it as soon as it is recognised.
        InitCustomUI(*scene);
        InitCustomCoin(*scene);
    } else if (scene->IsEnd()) {
        template_end = scene;
    } else if (scene->IsAbout()) {
        template_about = scene;
    } else if (scene->IsStickerBook()) {
        template_sticker_book = scene;
    } else if (scene->IsRewards()) {
        template_rewards = scene;
        // DeleteTemplate turns the pop-up on again when this scene goes.
        Config::level_screen_pop_up = false;
    } else if (scene->IsShop()) {
        template_shop = scene;
    }
}

void AppData::CheckTemplates()
{
    // Nothing is cleared first, so a role that no listed scene claims keeps its former holder.
    for (const Ref<TemplateData>& scene : templates)
        CheckTemplate(scene);
}

void AppData::InitCustomUI(const TemplateData& start)
{
    Config::custom_ui = settings->GetInt(SETTING_CUSTOM_UI_POSITION, "value", 0) > 0;
    if (!Config::custom_ui)
        return;
    // If there are several placeholders of one kind, the last in the document wins, since each
    // ReadPlace overwrites the position.
    for (const Xml& object : ObjectsOf(start)) {
        const int subtype = SubtypeOf(object);
        if (subtype == ObjectSubType::TYPE_FAKE_COINS_BAR)
            ReadPlace(object, GuiCoins::custom_coin_pos, GuiCoins::coins_alignment);
        else if (subtype == ObjectSubType::TYPE_FAKE_EXP_BAR)
            ReadPlace(object, GuiCoins::custom_exp_pos, GuiCoins::exp_alignment);
    }
}

void AppData::InitCustomCoin(const TemplateData& start)
{
    coin_res = ResourceList::GetResource(start.settings->GetValue("gui_coin_res", "value", "0"));
    // Without a resource the custom coin is reset, rather than left over from an earlier start
    // scene.
    if (!coin_res)
        return GuiCoins::ResetCustomCoinRes();
    coin_res->do_not_age = true;
    GuiCoins::SetCustomCoinRes(coin_res);
}

void AppData::SetMainMap()
{
    std::unordered_set<int> seen; // a chain may lead back to its beginning
    Ref<TemplateData> scene = template_start ? GetTemplateById(template_start->scene_id) : nullptr;
    // Follows the next scene from the start and takes the first map it meets. If 1 leads to 2 and
    // 2 is a map, 2 is chosen. If 2 leads back to 1 instead, inserting 1 a second time fails and
    // the walk ends without a choice.
    while (scene && seen.insert(scene->scene_id).second) {
        if (scene->IsMap()) {
            template_main_map = scene;
            return;
        }
        scene = GetTemplateById(scene->next_scene_id);
    }
}

void AppData::SetShop()
{
    // Looking in the list, rather than testing for null, also rules out a default shop that an
    // earlier call made below.
    if (std::ranges::count(templates, template_shop) > 0) {
        template_shop->used = true;
        return;
    }
    // The default shop stays out of the list and the id map, so it is reached through this member
    // and not by walking the scenes.
    template_shop = Make<TemplateData>(Xml(), MechanicsData::SHOP_ID);
    template_shop->app_data = this;
}

Xml AppData::GetItemById(const std::string& item_id) const
{
    // Looks for a setting whose "value" item equals the id and returns the whole object around it.
    // The first match in scene order wins; an empty Xml means that there is none.
    for (const Ref<TemplateData>& scene : templates)
        for (const Xml& object : ObjectsOf(*scene))
            for (const Xml& setting : object.Child("settings").Children("setting"))
                for (const Xml& item : setting.Children("item"))
                    if (item.Attribute("name") == "value" && item.Attribute("value") == item_id)
                        return object;
    return {};
}

// What levels unlock

void AppData::GetLocksByLevel()
{
    // With levels switched off the rewards stay as they are. If they were never gathered, the
    // count below is 0 and IsInRewards gives false.
    if (!Config::level_up_enabled)
        return;
    // Starting from an empty list keeps a repeated call from adding the same rewards again.
    ResetLocksByLevel();
    const auto add_if_locked = [&](int scene_id, const SettingDataList& terms, const Xml& object) {
        if (terms.GetInt(LOCK_WITH_LEVEL, "value", 0) > 0)
            rewards->push_back(Make<PlayReward>(scene_id, terms, object));
    };
    for (const Ref<TemplateData>& scene : templates) {
        for (const Xml& object : ObjectsOf(*scene))
            if (object.Child("settings").ToText().find(LOCK_WITH_LEVEL) != std::string::npos)
                add_if_locked(scene->scene_id, *SettingsOf(object), object);
        // A promo scene can be locked as a whole, so its own settings are tested and no object is
        // passed.
        if (scene->HasData() && scene->IsPromo()) {
            scene->InitSettingsFromXML();
            add_if_locked(scene->scene_id, *scene->settings, {});
        }
    }
}

void AppData::ResetLocksByLevel()
{
    // Leaves an empty list, which differs from having no list: the rewards then count as gathered,
    // with none found.
    rewards.emplace();
}

int AppData::GetRewardCountByExp() const
{
    if (!rewards)
        return 0;
    // No reward asks for a level above this one, so the climb below can stop here however much
    // experience there is. This also ends the loop if a step costs nothing.
    int highest = 0;
    for (const Ref<PlayReward>& reward : *rewards)
        highest = std::max(highest, reward->lock_level);

    int reached = SavedData::level;
    // Spends the experience level by level without changing the saved values. At level 2 with 250
    // points, if the next steps cost 100 and 150, the first leaves 150 and the second leaves 0, so
    // level 4 is reached. Having exactly the cost is enough.
    for (int left = SavedData::experience; reached < highest; reached++) {
        const int step = GuiCoins::ExpToLevel(level_up_score, reached);
        if (left < step)
            break;
        left -= step;
    }
    // Counts what the experience newly brings within reach. In that example, rewards locked at
    // levels 3 and 4 count, while those at 2 or 5 do not.
    return int(std::ranges::count_if(*rewards, [&](const Ref<PlayReward>& reward) {
        return reward->lock_level > SavedData::level && reward->lock_level <= reached;
    }));
}

bool AppData::IsInRewards(int resource_id, int scene_id) const
{
    // Entries from the given scene are ignored, so the answer is true only if a reward in a
    // different scene uses the resource.
    return rewards && std::ranges::any_of(*rewards, [&](const Ref<PlayReward>& reward) {
               return reward->res_id == resource_id && reward->scene_id != scene_id;
           });
}

// For the builder

Ref<TemplateData> AppData::CreateNewTemplate(int template_number)
{
    auto scene = Make<TemplateData>(Xml(), template_number);
    scene->app_data = this;
    // The id must be set before the scene enters the map, which is keyed by it.
    scene->SetSceneID(NewLocalSceneId());
    scene->params_modified = scene->data_modified = true;
    templates.push_back(scene);
    templates_assoc[scene->scene_id] = scene;
    // The new scene may take a role at once, replacing the scene that held it.
    CheckTemplate(scene);
    modified = true;
    return scene;
}

// Takes its own reference, because the caller may pass an element of the list or one of the role
// members. The copy keeps the scene alive and the argument unchanged while those are erased and
// cleared below.
void AppData::DeleteTemplate(Ref<TemplateData> scene)
{
    scene->deleted = true;
    scene->used = false;
    templates_assoc.erase(scene->scene_id);
    const auto listed = std::ranges::find_if(
        templates, [&](const Ref<TemplateData>& each) { return each->scene_id == scene->scene_id; });
    if (listed != templates.end())
        templates.erase(listed);
    // Tested before the loop below clears the role.
    if (template_rewards == scene)
        Config::level_screen_pop_up = true;
    // Every role is checked without stopping at a match, since the main map is chosen apart from
    // the others and may be the same scene as one of them. No successor is picked here: the role
    // stays empty until a later assignment.
    for (Ref<TemplateData>* role : {&template_start, &template_end, &template_about, &template_sticker_book,
                                    &template_rewards, &template_shop, &template_main_map})
        if (*role == scene)
            *role = nullptr;
}

void AppData::FindUsedTemplates()
{
    // A stack of scenes still to visit, beginning with the start scenes.
    std::vector<Ref<TemplateData>> reached;
    for (const Ref<TemplateData>& scene : templates)
        if (scene->IsStart())
            reached.push_back(scene);
    while (!reached.empty()) {
        const Ref<TemplateData> scene = reached.back();
        reached.pop_back();
        // Links to unknown scenes arrive as null and are dropped before use. The exchange tests
        // and sets the mark in one step, so links that form a circle still come to an end; a scene
        // that already carries the mark is not followed.
        if (!scene || std::exchange(scene->used, true))
            continue;
        // An ordinary scene leads to its next scene. A map leads wherever its link buttons point,
        // so its own next scene is not followed.
        if (!scene->IsMap()) {
            reached.push_back(GetTemplateById(scene->next_scene_id));
            continue;
        }
        for (const Xml& object : ObjectsOf(*scene))
            if (SubtypeOf(object) == ObjectSubType::TYPE_LINK_BUTTON)
                reached.push_back(GetTemplateById(BranchData(object).link_scene_id));
    }
}

void AppData::ResetStatusBars()
{
    status_bars.clear();
}

std::string AppData::GetXML()
{
    // The names must match those that ReadHeader looks for. The result is a run of elements
    // without a common root, and the scenes are not part of it.
    const auto line = [](const std::string& name, double value) {
        return "<" + name + ">" + Numbers::ToText(value) + "</" + name + ">\n";
    };
    return line("last_local_scene_id", last_local_scene_id) + line("last_branch_id", last_branch_id) +
           line("global_assets_scale", Config::global_assets_scale) + settings->GetXML() +
           buttons_data.ToText();
}

void AppData::BuildApp() const
{
    const auto loader = Make<DataLoader>();
    loader->full_url = true;
    loader->Load(MakerSettings::build_request_url + "?register_request=" + Numbers::ToText(id) +
                 "&user_id=" + Numbers::ToText(Config::user_id));
    // Says that the request was passed to the loader, not that it was accepted.
    GlobalMessage::Show("Game submitted for building");
}

void AppData::LoadThumbnail()
{
    // Loads at most once while a thumbnail is held. The test of the address also protects the
    // dereference below when the document gave no icon.
    if (thumbnail || !icon_url)
        return;
    thumbnail = Make<ImageLoader>(*icon_url);
    thumbnail->SetPosition(THUMBNAIL_PLACE);
}

std::vector<std::string> AppData::GetNumberListValues() const
{
    // These are the keys that EditorData offers for the increment type; a new type must be added
    // in both places and handled in ReadSettings.
    return {TYPE_LEVEL_EXPONENTIAL, TYPE_LEVEL_LINEAR};
}

} // namespace Velm::Kivoro
