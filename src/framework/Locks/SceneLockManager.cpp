/*
 * Keeps the saved records of completed scenes that other scenes and objects wait for. `Init` scans
 * a branch and lists the completion keys its settings mention: level locks on maps, redirects and
 * object actions. `CheckScene` later compares a finished scene's key with these lists and writes a
 * record for each match, so a scene nobody mentions leaves no trace. The lists are static and
 * shared, and `Init` has to run before `CheckScene` can find the branch's entries.
 */
#include "framework/Locks/SceneLockManager.h"

#include "core/Storage/Data.h"
#include "core/Storage/SavedData.h"

#include "runtime/base/Numbers.h"
#include "runtime/base/Text.h"

#include <algorithm>
#include <limits>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

constexpr std::pair<std::string_view, std::string_view> OPPOSITES[] = {
    {"show", "hide"}, {"unlock", "lock"}, {"hard_show", "hard_hide"}};

bool AreOpposite(std::string_view a, std::string_view b)
{
    // Both orders match, but only within a pair: "show" and "hard_hide" are not opposites.
    return std::ranges::any_of(
        OPPOSITES, [&](const auto& pair) { return pair == std::pair(a, b) || pair == std::pair(b, a); });
}

/// Returns, for each setting with this keyword, its item values concatenated, with "value" first wherever it
/// stands. They are read from the document, because a lookup in a settings list would use the seeded random
/// generator.
std::vector<std::string> SettingTexts(const Xml& owner, std::string_view keyword)
{
    std::vector<std::string> texts;
    for (const Xml& setting : owner.Child("settings").Children("setting")) {
        if (setting.Attribute("keyword") != keyword)
            continue;
        std::string value, others;
        for (const Xml& item : setting.Children("item"))
            (item.Attribute("name") == "value" ? value : others) += item.Attribute("value");
        // With the items "show" and then "value" = "[5]", the text is "[5]show". `ReadActions`
        // relies on this order to split the scenes from the action.
        texts.push_back(value + others);
    }
    return texts;
}

int KeyOfFirstScene(std::string_view text)
{
    return SceneLockManager::CompletionKey(TemplateData::DecodeSceneID(text));
}

/// Returns true if the key was not set before.
bool MarkOnce(const std::string& key)
{
    // Any saved value counts as set, so completing a scene again doesn't turn "unlocked" back into
    // "true".
    if (!SavedData::Get(key).IsNone())
        return false;
    SavedData::Set(key, "true");
    return true;
}

} // namespace

int SceneLockManager::CompletionKey(int scene_id)
{
    const Ref<AppData> app = app_data ? app_data.Lock() : Data::current_app;
    const int scene_key = TemplateData::GetSceneIdKey(scene_id);
    if (scene_key == 0)
        return 0;
    // Branch 12 and scene key 345 are joined as text to "12345"; without any branch the text
    // starts with 0.
    return Numbers::ToInt(
        Numbers::WholeReal(Numbers::ToText(app ? app->id : 0) + Numbers::ToText(scene_key)));
}

std::string SceneLockManager::LevelLockKey(int completion_key)
{
    return "completed_scene_id_" + Numbers::ToText(completion_key);
}

std::string SceneLockManager::StampKey(int completion_key)
{
    return "completed_scene_" + Numbers::ToText(completion_key);
}

std::string SceneLockManager::ActionKey(int completion_key, const std::string& resource_number,
                                        const std::string& action, const OptionalText& object_id)
{
    return "scene_completed_" + Numbers::ToText(completion_key) + "_res_" + resource_number + "_action_" +
           action + object_id.value_or("null");
}

// Which locks and objects wait for which scene

void SceneLockManager::Init(const Ref<AppData>& app)
{
    // `show_unlock_scenes` and the counter are kept on purpose of the lists' sharing between
    // branches. `app_data` must be set before the scan, because `CompletionKey` takes the branch's
    // id from it.
    unlock_scenes.clear();
    completed_scenes.clear();
    app_data = app;
    if (app)
        GetUnlockScenes(*app);
}

void SceneLockManager::GetUnlockScenes(const AppData& app)
{
    for (const Ref<TemplateData>& scene : app.templates) {
        for (const Xml& object : scene->data.Child("objects").Children("object")) {
            if (scene->IsMap())
                for (const std::string& text : SettingTexts(object, "level_lock"))
                    if (const int key = KeyOfFirstScene(text))
                        unlock_scenes.push_back(key);
            ReadActions(object);
        }
        ReadRedirects(scene->data);
    }
}

void SceneLockManager::ReadActions(const Xml& object)
{
    constexpr size_t RES_PREFIX = 3;
    for (const std::string& text : SettingTexts(object, "action_on_scene_complete")) {
        // "[5];[7]show" is cut after the last ']', at 7: the scenes are "[5]" and "[7]", and the
        // action is "show".
        const size_t scenes_end = text.rfind(']') + 1; // 0 if there is no ']'
        const std::string action = text.substr(scenes_end);
        if (action == "0" || action == "00")
            continue;
        // Only what follows the first three characters is kept, so "res17" gives "17"; a shorter
        // text gives an empty number.
        const std::string resource_number = object.Child("img_id").Text().erase(0, RES_PREFIX);
        const std::vector<std::string> ids = SettingTexts(object, "obj_id");
        // The last `obj_id` setting wins. A row with key 0 may be registered here, but it never
        // matches, since `CheckScene` returns early for 0.
        for (const std::string& scene : Text::Split(text.substr(0, scenes_end), ";"))
            PushSceneAndImageId(KeyOfFirstScene(scene), resource_number, action,
                                ids.empty() ? OptionalText() : ids.back());
    }
}

void SceneLockManager::ReadRedirects(const Xml& scene)
{
    for (const std::string& text : SettingTexts(scene, "redirect_to_scene_if_scene_completed")) {
        for (const std::string& piece : Text::Split(text, ";")) {
            if (const int key = KeyOfFirstScene(piece)) {
                // Continues from the highest saved stamp, so that completions in this run rank
                // above older ones: with 3 and 7 saved, the next stamp is 8.
                completed_scene_count = std::max(completed_scene_count, SavedData::GetInt(StampKey(key)));
                completed_scenes.push_back(key);
            }
        }
    }
}

bool SceneLockManager::PushSceneAndImageId(int completion_key, const std::string& resource_number,
                                           const std::string& action, const OptionalText& object_id)
{
    const Action row = {completion_key, resource_number, action, object_id};
    if (std::ranges::find(show_unlock_scenes, row) != show_unlock_scenes.end())
        return false;
    show_unlock_scenes.push_back(row);
    return true;
}

// A scene is completed

void SceneLockManager::CheckScene(const Ref<TemplateData>& scene)
{
    const int key = scene ? CompletionKey(scene->scene_id) : 0;
    if (key == 0) // nothing can name a scene with a local id
        return;
    if (std::ranges::count(unlock_scenes, key) > 0)
        MarkOnce(LevelLockKey(key));
    // A scene mentioned twice is stamped twice and keeps the higher number, which leaves the order
    // intact. At the largest int no more stamps are written, as the increment would overflow.
    for (const int listed : completed_scenes)
        if (listed == key && completed_scene_count < std::numeric_limits<int>::max())
            SavedData::Set(StampKey(key), ++completed_scene_count);
    for (const Action& row : show_unlock_scenes)
        if (row.completion_key == key)
            RecordAction(row);
}

/// The newer action wins: the object's opposite action is erased, whichever scene caused it.
void SceneLockManager::RecordAction(const Action& row)
{
    // An action already on record changes nothing. Once its opposite has erased it, it can be
    // recorded again: after "show" by one scene and "hide" by another, replaying the first
    // restores "show" and erases "hide".
    if (!MarkOnce(ActionKey(row.completion_key, row.resource_number, row.action, row.object_id)))
        return;
    for (const Action& other : show_unlock_scenes) {
        if (!AreOpposite(row.action, other.action))
            continue;
        // Scene and action come from the other row but the object from this one, so the records of
        // other objects are not touched.
        const std::string key =
            ActionKey(other.completion_key, row.resource_number, other.action, row.object_id);
        if (!SavedData::Get(key).IsNone())
            SavedData::Set(key, nullptr);
    }
}

} // namespace Velm::Kivoro
