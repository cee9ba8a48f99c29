/*
 * Turns a scene's XML element into fields, resource relations and a settings list, and gives the
 * builder ways to change, measure and list scenes. The constructor declares the default settings
 * first, because reading the id may already write a title into them; then it reads the resources
 * and the properties. The title lives both in `title` and in the setting "scene_title", and the
 * setting wins unless it is empty. Lookups across scenes go through `Data::current_app`, while a
 * scene finds its own branch through the weak `app_data`.
 */
#include "data/AppData/TemplateData.h"

#include "core/Configuration/Config.h"
#include "core/Configuration/Translations.h"
#include "core/Debugging/ErrorLog.h"
#include "core/Loading/ImageLoader.h"
#include "core/Storage/Data.h"
#include "data/AppData/AppData.h"
#include "data/AppData/MechanicsData.h"
#include "data/Resources/ResourceList.h"
#include "data/Resources/ResourceRelation.h"
#include "data/Resources/ResourceUtils.h"

#include "runtime/base/Numbers.h"
#include "runtime/base/Text.h"

#include <algorithm>
#include <cstdlib>

using namespace Runtime;

namespace Velm::Kivoro
{

namespace
{

constexpr int DRESS_UP = 45; // the template with categories
constexpr int SHOP_SCENE = 1;
constexpr Point THUMBNAIL_PLACE = {5, 5};
constexpr int THUMBNAIL_SIZE = 128;

int IntegerOf(const Xml& element)
{
    return Numbers::Integer(element.Text());
}

/// Returns 0 unless there is exactly one element with this name.
int SingleInteger(const Xml& scene, std::string_view name)
{
    return scene.Count(name) == 1 ? IntegerOf(scene.Child(name)) : 0;
}

/// Returns the first number that stands between the two texts, or nullopt.
std::optional<int> NumberBetween(std::string_view text, std::string_view before, std::string_view after)
{
    // Steps past each `before` that isn't followed by digits and then `after`. In "[scene_id:17]"
    // the digits start at 10 and end at 12, where "]" follows, so the result is 17. A number that
    // ends the text or has a minus sign isn't accepted.
    for (size_t at = 0; (at = text.find(before, at)) != std::string_view::npos;) {
        at += before.size();
        const size_t end = text.find_first_not_of("0123456789", at);
        if (end != at && end != std::string_view::npos && text.substr(end).starts_with(after))
            return Numbers::Integer(text.substr(at));
    }
    return std::nullopt;
}

/// The settings that every scene declares.
void Declare(SettingDataList& settings, int template_number)
{
    using S = SettingData;
    const auto add = [&](const char* keyword, const S::Items& items, int group, int type, int setting_type,
                         const char* label) {
        // An empty label skips the translation and leaves the setting without a label.
        settings.Add(Make<S>(keyword, items, group, type, std::nullopt,
                             *label ? Translations::Get(label) : "", Value(), setting_type));
    };
    const auto sound = [](const char* end_check) {
        return S::Items{{"sound_res", S::DEFAULT_SND_EMPTY}, {"volume", "1"}, {"end_check", end_check}};
    };

    add("scene_title", {{"value", ""}}, S::GROUP_MAIN, S::TYPE_TEXT, S::SETTING_TYPE_DEFAULT_SINGLE_USE,
        "editor_scene_title");
    // The default is the number known at this moment. In the constructor that is its argument, not
    // yet the number in the document.
    add("template", {{"id", Numbers::ToText(template_number)}}, S::GROUP_OPTIONS, S::TYPE_TEMPLATE,
        S::SETTING_TYPE_DEFAULT_SINGLE_USE, "editor_change_scene_type");
    add("template_completed", S::GetDefaultsForEffect("none"), S::GROUP_EFFECT, S::TYPE_EFFECT,
        S::SETTING_TYPE_DEFAULT_SINGLE_USE, "complete_effect");
    add("sound_track", sound("0"), S::GROUP_SOUND, S::TYPE_SOUND, S::SETTING_TYPE_DEFAULT_MULTI_USE,
        "soundtrack");
    add("redirect_to_scene_if_scene_completed", {{"value", "0"}, {"second_value", "0"}}, S::GROUP_MAIN,
        S::TYPE_DOUBLE_LIST_WITH_DESCRIPTION, S::SETTING_TYPE_OPTIONAL_MULTI_USE, "");
    add("sound", sound("0"), S::GROUP_SOUND, S::TYPE_SOUND, S::SETTING_TYPE_DEFAULT_SINGLE_USE,
        "intro_sound");
    // The only sound here that is declared with "end_check" at "1".
    add("completed_sound", sound("1"), S::GROUP_SOUND, S::TYPE_SOUND, S::SETTING_TYPE_DEFAULT_SINGLE_USE,
        "complete_sound");
    add("override_home_button_with_condition", {{"value", "0"}}, S::GROUP_MAIN, S::TYPE_MULTI_SELECT_LIST,
        S::SETTING_TYPE_OPTIONAL_SINGLE_USE, "template_editor_override_home_button_with_condition");
}

void DeclareCategories(SettingDataList& settings)
{
    settings.Add(Make<SettingData>("one_category_removes_other",
                                   SettingData::Items{{"value", "0"}, {"second_value", "0"}},
                                   SettingData::GROUP_MAIN, SettingData::TYPE_DOUBLE_LIST_REPLACE_CATEGORY,
                                   std::nullopt, "", Value(), SettingData::SETTING_TYPE_OPTIONAL_MULTI_USE));
}

} // namespace

TemplateData::TemplateData(const Xml& template_data, int template_number)
    : template_number(template_number)
    , data(template_data)
{
    // Must come first: `SetSceneID` and `ReadProperties` use `settings` without checking it for
    // null.
    InitSettings();
    if (!data) {
        ErrorLog::Trace("TemplateData data = null");
        return;
    }
    saved = true;
    // The parameter hides the field, hence `this->`. A missing or repeated "template" element
    // gives 0, which is also `START_ID`, so such a scene counts as a start scene.
    this->template_number = SingleInteger(data, "template");
    ReadResources();
    ReadProperties();
}

TemplateData::~TemplateData() = default;

void TemplateData::ReadResources()
{
    ErrorLog::Trace("TemplateData reading resources", ErrorLog::BREADCRUMB);
    // The resource list is set up before the first relation is made, and only if the scene has a
    // "resources" element.
    if (data.Child("resources"))
        ResourceList::Init();
    const std::vector<Xml> elements = data.Child("resources").Children("resource");
    if (!elements.empty())
        ErrorLog::Trace("TemplateData resource count: " + std::to_string(elements.size()),
                        ErrorLog::BREADCRUMB);
    // Elements whose resource isn't found are dropped, so relations read from the document have a
    // non-null `res`.
    for (const Xml& element : elements)
        if (const auto relation = Make<ResourceRelation>(element); relation->res)
            resource_relations.push_back(relation);
}

void TemplateData::ReadProperties()
{
    ErrorLog::Trace("TemplateData reading XML properties", ErrorLog::BREADCRUMB);
    title = data.Child("title").Text();
    // `title` must be read by now, because `SetSceneID` makes up a title if it finds none. Without
    // the element `scene_id` keeps its value and no title is made up.
    if (data.Child("scene_id"))
        SetSceneID(SingleInteger(data, "scene_id"));
    next_scene_id = IsMap() ? 0 : IntegerOf(data.Child("next_scene_id"));
    original_scene_id = SingleInteger(data, "original_scene_id");
    // `SingleInteger` returns 0 for a missing element, which would turn the fade off; the check
    // keeps the default of 1.
    if (data.Child("transition"))
        transition = SingleInteger(data, "transition");
    buttons_data = data.Child("buttons");
    // Read after `SetSceneID`, so a scene that is named only by its "scene_title" setting still
    // gets a `title` such as "Scene 17".
    settings->InitWithXML(data.Child("settings"));
    if (const Xml modified = data.Child("modified"))
        modified_time = modified.Text();
}

void TemplateData::InitSettings()
{
    if (settings)
        return;
    settings = Make<SettingDataList>();
    Declare(*settings, template_number);
    if (template_number == DRESS_UP)
        DeclareCategories(*settings);
}

void TemplateData::InitSettingsFromXML(bool reset_template)
{
    const Xml element = data.Child("settings");
    // Dropping the list makes `InitSettings` build a new one with default values. By then
    // `template_number` holds the document's number, so template 45 also gets its category
    // setting.
    if (element && reset_template)
        settings = nullptr;
    InitSettings();
    if (element)
        settings->InitWithXML(element, reset_template, true);
}

void TemplateData::SetTemplate(int number)
{
    template_number = number;
    if (number == DRESS_UP)
        DeclareCategories(*settings);
}

std::string TemplateData::EncodeSceneID(int id)
{
    return id == 0 ? "0" : "[scene_id:" + Numbers::ToText(id) + "]";
}

int TemplateData::DecodeSceneID(std::string_view text)
{
    // The current form is tried first, and the older one only if it isn't found. "0" matches
    // neither and gives 0.
    if (const auto id = NumberBetween(text, "[scene_id:", "]"))
        return *id;
    return NumberBetween(text, "(id:", ")").value_or(0);
}

int TemplateData::GetSceneIdKey(int scene_id)
{
    // If scene 17 was copied from scene 5, the key is 5. The search takes a single step: it
    // doesn't ask whether scene 5 is a copy too.
    if (Data::current_app)
        for (const Ref<TemplateData>& scene : Data::current_app->templates)
            if (scene->scene_id == scene_id && scene->original_scene_id != 0)
                return scene->original_scene_id;
    return scene_id;
}

void TemplateData::SetSceneID(int id)
{
    scene_id = id;
    if (!GetSceneTitle().empty())
        return;
    // The local number is set only along with a made-up title; a scene that has a title keeps the
    // one it had.
    local_scene_id = id;
    // Ids can be negative, and -17 also gives "Scene 17". Widening to 64 bits first keeps the
    // lowest int from overflowing in `abs`.
    SetSceneTitle("Scene " + Numbers::ToText(std::abs(int64_t(id))));
}

void TemplateData::SetSceneTitle(const std::string& text)
{
    // Both copies are written, since `GetSceneTitle` prefers the setting and would otherwise
    // return the old text.
    title = text;
    if (const Ref<SettingData> setting = settings->Get("scene_title"))
        setting->SetValue("value", text);
}

std::string TemplateData::GetSceneTitle() const
{
    const std::string text = settings->GetValue("scene_title", "value", "");
    return text.empty() ? title : text;
}

void TemplateData::OverrideTitle(const std::string& text)
{
    SetSceneTitle(text + " " + Numbers::ToText(std::abs(int64_t(local_scene_id))));
}

bool TemplateData::IsStart() const
{
    return template_number == MechanicsData::START_ID || fake_start_scene;
}

bool TemplateData::IsMainMap() const
{
    // False if the branch is gone or has no main map. The scenes are compared by id, not by
    // identity.
    const Ref<AppData> app = app_data.Lock();
    return app && app->template_main_map && app->template_main_map->scene_id == scene_id;
}

bool TemplateData::IsRandomMap() const
{
    return settings->GetValue("random_branch", "value", "0") == "1";
}

bool TemplateData::AllowMoreAppsPanel() const
{
    // Allowed unless the setting says otherwise, whereas `IsRandomMap` is false when its setting
    // is missing.
    return settings->GetValue("panel_ads", "value", "1") == "1";
}

void TemplateData::AddResource(const Ref<Resource>& resource)
{
    // A resource has one relation per scene, so using it again raises the count of the existing
    // relation.
    for (const Ref<ResourceRelation>& relation : resource_relations)
        if (relation->res == resource)
            return relation->Used();
    const Ref<ResourceRelation>& relation = resource_relations.emplace_back(Make<ResourceRelation>());
    relation->res = resource;
    relation->Used();
}

bool TemplateData::ReplaceResource(const Ref<Resource>& resource, const Ref<Resource>& by)
{
    // The ids are replaced in the text form and the result is parsed into a new element. If
    // nothing refers to the resource, the scene stays unchanged and isn't marked as modified.
    std::string text = data.ToText();
    if (ResourceUtils::ReplaceReferences(text, resource->id, by->id) == 0)
        return false;
    data = Xml::Read(text);
    AddResource(by);
    data_modified = true;
    return true;
}

int TemplateData::CountResourceUses(const Ref<Resource>& resource) const
{
    // Replacing the id by itself in a temporary text yields the number of references and leaves
    // the scene alone.
    std::string text = data.ToText();
    return ResourceUtils::ReplaceReferences(text, resource->id, resource->id);
}

std::string TemplateData::GetDataString() const
{
    // An element is left out only if both its name and its number match an entry.
    std::vector<std::pair<std::string, int>> kept_apart = {{"scene_id", scene_id},
                                                           {"next_scene_id", next_scene_id},
                                                           {"template", template_number},
                                                           {"transition", transition}};
    std::string text;
    for (const Xml& element : data.Children()) {
        const auto found =
            std::find(kept_apart.begin(), kept_apart.end(), std::pair(element.Name(), IntegerOf(element)));
        if (found != kept_apart.end())
            kept_apart.erase(found);
        else if (element.Name() != "modified_by")
            text += element.ToText();
    }
    return text;
}

std::string TemplateData::GetTemplateSettings() const
{
    return settings->GetXML();
}

void TemplateData::LoadThumbnail()
{
    // Does nothing if a loader exists already or the id isn't positive. Scene 17 asks for
    // "17.jpg".
    if (thumbnail || scene_id <= 0)
        return;
    thumbnail = Make<ImageLoader>(Config::SCENE_THUMBS_URL + Numbers::ToText(scene_id) + ".jpg");
    thumbnail->SetPosition(THUMBNAIL_PLACE);
}

Ref<Bitmap> TemplateData::GetThumbnail() const
{
    // Null without a loader, and also while the loader has no bitmap to give.
    Ref<Bitmap> picture = thumbnail ? thumbnail->GetBitmap() : nullptr;
    if (picture) {
        picture->SetWidth(THUMBNAIL_SIZE);
        picture->SetHeight(THUMBNAIL_SIZE);
    }
    return picture;
}

TemplateData::SceneList TemplateData::GetSceneList(bool show_map)
{
    // `titles` and `keys` run in parallel: the title at an index belongs to the key at the same
    // index. Without an open branch these two entries are the whole list.
    SceneList list = {{"None", "Shop IAP"}, {EncodeSceneID(0), EncodeSceneID(SHOP_SCENE)}};
    if (Data::current_app) {
        for (const Ref<TemplateData>& scene : Data::current_app->templates) {
            if (scene->IsMap() && !show_map)
                continue;
            list.titles.push_back(scene->title);
            list.keys.push_back(EncodeSceneID(scene->scene_id));
        }
    }
    return list;
}

TemplateData::SceneList TemplateData::GetCategoryList()
{
    return {{"None"}, {"0"}};
}

void TemplateData::SceneList::SortByTitle()
{
    // Each swap moves a title and its key together, so lists of unequal length are left as they
    // are.
    if (titles.size() != keys.size())
        return;
    // An insertion sort that ignores case and never touches index 0: "None", "b", "A" becomes
    // "None", "A", "b". Equal titles keep their order, because only a strictly smaller one moves
    // forward.
    for (size_t next = 2; next < titles.size(); next++) {
        for (size_t i = next; i > 1 && Text::Lower(titles[i]) < Text::Lower(titles[i - 1]); i--) {
            std::swap(titles[i], titles[i - 1]);
            std::swap(keys[i], keys[i - 1]);
        }
    }
}

} // namespace Velm::Kivoro
