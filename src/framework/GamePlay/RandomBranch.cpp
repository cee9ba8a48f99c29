/*
 * Chooses a scene for a random map by reading the map's objects as the player would find them. The
 * constructor goes through the objects in order and fills the excluded links and the extra scenes,
 * which `Pick` then turns into a list of candidates. The order matters, because the awaited scene
 * carries over from one object to the next. The branch and the map are held by reference and must
 * outlive this object.
 */
#include "framework/GamePlay/RandomBranch.h"

#include "core/Math/XorRandom.h"
#include "core/Storage/SavedData.h"
#include "data/Resources/Resource.h"
#include "framework/BranchMap/Template25PlayButton.h"
#include "framework/CustomStatusBar/GuiStatusBar.h"
#include "framework/Locks/LockController.h"
#include "framework/Locks/SceneLockManager.h"
#include "framework/Object/ObjectRules.h"

#include "runtime/base/Numbers.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

int LinkOf(const Xml& object)
{
    return Numbers::Integer(object.Child("link_scene_id").Text());
}

/// Builds a silent object that is only used to read its settings.
template <class T>
Ref<T> Specimen(const Xml& xml)
{
    Ref<T> object = Make<T>();
    object->Init(xml);
    object->StopSounds();
    return object;
}

bool IsLockedByScene(const PlayObj& object)
{
    return object.rules.scene_lock_state == LockController::SCENE_LOCK_STATE_LOCKED;
}

} // namespace

RandomBranch::RandomBranch(const AppData& app, const TemplateData& map)
    : app(app)
    , map(map)
{
    for (const Xml& object : map.GetData().Child("objects").Children("object"))
        ReadObject(object);
}

void RandomBranch::ReadObject(const Xml& object)
{
    const auto settings = Make<SettingDataList>();
    settings->InitWithXML(object.Child("settings"));
    // Stopping early skips only the remaining settings; the lock below is still checked.
    for (const Ref<SettingData>& setting : *settings)
        if (!ReadSetting(object, *settings, *setting))
            break;

    if (!object.Child("lock_obj") || !object.Child("link_scene_id"))
        return;
    // A completed scene also lifts an exclusion that an earlier setting or object put on the same
    // link.
    if (IsAwaitedSceneCompleted())
        excluded.erase(LinkOf(object));
    else
        excluded.insert(LinkOf(object));
}

bool RandomBranch::ReadSetting(const Xml& object, const SettingDataList& settings, const SettingData& setting)
{
    const std::string value = setting.GetValue("value", "");
    if (setting.keyword == "action_on_scene_complete") {
        const Ref<PlayObj> built = Specimen<PlayObj>(object);
        if (built->hidden_object || IsLockedByScene(*built)) {
            excluded.insert(LinkOf(object));
            return false;
        }
    } else if (setting.keyword == "lock_with_status") {
        const Ref<PlayStatusBar> bar = GuiStatusBar::GetStatusBarByID(value);
        // The bar must exceed the amount: with an amount of 10, a value of 10 keeps the link out
        // and 11 lets it in. An unknown bar excludes nothing.
        if (bar && Numbers::Integer(setting.GetValue("amount", "")) >= bar->value)
            excluded.insert(LinkOf(object));
    } else if (setting.keyword == "show_or_hide_on_stat" || setting.keyword == "show_or_hide_on_stat_eq") {
        return ReadShowOrHide(object, settings);
    }
    // A value such as "scene_id:42" gives 42. Without a colon, the search result plus one wraps to
    // 0 and the whole text is read.
    if (setting.names.size() == 1 && value.find("scene_id") != std::string::npos)
        awaited_scene = Numbers::Integer(std::string_view(value).substr(value.find(':') + 1));
    return true;
}

bool RandomBranch::ReadShowOrHide(const Xml& object, const SettingDataList& settings)
{
    const Ref<Template25PlayButton> link = Specimen<Template25PlayButton>(object);
    if (!link->IsVisible()) {
        excluded.insert(LinkOf(object));
        return false;
    }
    if (link->type != "image" || IsLockedByScene(*link))
        return true;
    // An image leads to its `scene_link`, which need not be a child of the map, so it is collected
    // separately from the children.
    extra.push_back(TemplateData::DecodeSceneID(settings.GetValue("scene_link", "value", "")));
    return false;
}

bool RandomBranch::IsAwaitedSceneCompleted() const
{
    // 0 means that no setting has named a scene yet, so the lock counts as closed.
    const std::string key = SceneLockManager::LevelLockKey(SceneLockManager::CompletionKey(awaited_scene));
    return awaited_scene != 0 && !SavedData::Get(key).ToText().empty();
}

Ref<TemplateData> RandomBranch::Pick()
{
    const std::string key = "random_branch_scene_id_" + std::to_string(map.scene_id) + "_last_scene";
    const int last = SavedData::GetInt(key);

    std::vector<int> candidates;
    for (const Ref<TemplateData>& scene : app.templates)
        if (IsChild(*scene) && scene->scene_id != last && !excluded.contains(scene->scene_id))
            candidates.push_back(scene->scene_id);
    // Extra scenes skip the checks above, so one can repeat the last pick, and one linked twice is
    // twice as likely.
    candidates.insert(candidates.end(), extra.begin(), extra.end());

    const size_t index = XorRandom::Index(candidates.size());
    // If the last scene was the only child left, the list is empty and that scene is played again.
    const int pick = candidates.empty() ? last : candidates[index];
    SavedData::Set(key, pick);
    SavedData::SaveLater();

    const Ref<TemplateData> scene = app.GetTemplateById(pick);
    // The saved scene may no longer belong to this map, so without extra scenes only a child is
    // accepted.
    return scene && (IsChild(*scene) || !extra.empty()) ? scene : nullptr;
}

} // namespace Velm::Kivoro
