#pragma once

#include "data/AppData/AppData.h"

namespace Velm::Kivoro
{

/// Remembers which scenes the player has completed, for the scenes and objects that wait for one. It writes
/// only what the open branch asks about, and saves nothing by itself. Readers look under the keys below:
///
///     SavedData::Get(SceneLockManager::LevelLockKey(SceneLockManager::CompletionKey(scene_id)))
class SceneLockManager
{
public:
    static void Init(const Runtime::Ref<AppData>& app);              // finds out who waits for which scene
    static void CheckScene(const Runtime::Ref<TemplateData>& scene); // it has been completed

    /// The digits of the branch's id and of the scene's, or its original's, in 32 bits. 0 for no scene.
    static int CompletionKey(int scene_id);
    /// Holds "true" for a map's locked link, which writes "unlocked" once it has shown its opening.
    static std::string LevelLockKey(int completion_key);
    /// Holds a number that is the higher, the later the scene was last completed.
    static std::string StampKey(int completion_key);
    /// Holds "true" for an object that acts on the scene, until the object writes what it has done.
    static std::string ActionKey(int completion_key, const std::string& resource_number,
                                 const std::string& action, const OptionalText& object_id);

    /// False when that action is known already.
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
    static inline std::vector<int> unlock_scenes;         // that links of maps wait for
    static inline std::vector<int> completed_scenes;      // that redirects go by, once for each
    static inline std::vector<Action> show_unlock_scenes; // of all branches of this run
    static inline int completed_scene_count = 0;          // the last stamp

private:
    static void GetUnlockScenes(const AppData& app);
    static void ReadActions(const Runtime::Xml& object);
    static void ReadRedirects(const Runtime::Xml& scene);
    static void RecordAction(const Action& row);
};

} // namespace Velm::Kivoro
