#pragma once

#include "data/AppData/AppData.h"

namespace Velm::Kivoro
{

/// Records which scenes the player has completed, for the scenes and objects that wait for them. It writes to
/// `SavedData` only the records that the branch's settings refer to, and never calls `Save`. Readers use the
/// keys below:
///
///     SavedData::Get(SceneLockManager::LevelLockKey(SceneLockManager::CompletionKey(scene_id)))
class SceneLockManager
{
public:
    /// Scans the branch for everything that waits for a scene.
    static void Init(const Runtime::Ref<AppData>& app);
    /// Records that a scene has been completed.
    static void CheckScene(const Runtime::Ref<TemplateData>& scene);

    /// Returns the number that identifies a scene in the keys below: the digits of the branch's id followed
    /// by those of the scene's id (or of the scene it was copied from), wrapped to 32 bits. Returns 0 for
    /// scene 0.
    static int CompletionKey(int scene_id);
    /// The key for a locked link on a map. Its value is "true" once the scene is completed, and "unlocked"
    /// after the link has shown its opening.
    static std::string LevelLockKey(int completion_key);
    /// The key of a counter value that orders completions: the more recently the scene was completed, the
    /// higher.
    static std::string StampKey(int completion_key);
    /// The key for an object's action on a completed scene. Its value is "true" until the object has handled
    /// it; see `SceneActions`.
    static std::string ActionKey(int completion_key, const std::string& resource_number,
                                 const std::string& action, const OptionalText& object_id);

    /// Registers an action. Returns false if it was registered already.
    static bool PushSceneAndImageId(int completion_key, const std::string& resource_number,
                                    const std::string& action, const OptionalText& object_id);
    static void ResetShowUnlockSettingsArray() { show_unlock_scenes.clear(); }

    /// What an object does when a scene is completed.
    struct Action
    {
        int completion_key;
        std::string resource_number;
        std::string action;
        OptionalText object_id;

        bool operator==(const Action&) const = default;
    };

    static inline Runtime::Weak<AppData> app_data;
    static inline std::vector<int> unlock_scenes;         // scenes that links on maps wait for
    static inline std::vector<int> completed_scenes;      // scenes that redirects depend on, once per mention
    static inline std::vector<Action> show_unlock_scenes; // from all branches opened in this run
    static inline int completed_scene_count = 0;          // the last value written under a `StampKey`

private:
    static void GetUnlockScenes(const AppData& app);
    static void ReadActions(const Runtime::Xml& object);
    static void ReadRedirects(const Runtime::Xml& scene);
    static void RecordAction(const Action& row);
};

} // namespace Velm::Kivoro
