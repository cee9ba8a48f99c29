#pragma once

#include "data/AppData/AppData.h"

#include <set>
#include <vector>

namespace Velm::Kivoro
{

/// Picks a scene for a random map: one that the player could open from the map, and if possible not the same
/// as last time.
class RandomBranch
{
public:
    /// Builds temporary copies of the map's objects to find out which links are locked or hidden.
    RandomBranch(const AppData& app, const TemplateData& map);

    /// Picks with the seeded random generator and saves the choice. Returns null if the map itself has to be
    /// played.
    Runtime::Ref<TemplateData> Pick();
    bool IsChild(const TemplateData& scene) const { return scene.prev_scene_id == map.scene_id; }

private:
    void ReadObject(const Runtime::Xml& object);
    /// These two return false if the object's remaining settings should be skipped.
    bool ReadSetting(const Runtime::Xml& object, const SettingDataList& settings, const SettingData& setting);
    bool ReadShowOrHide(const Runtime::Xml& object, const SettingDataList& settings);
    bool IsAwaitedSceneCompleted() const;

    const AppData& app;
    const TemplateData& map;
    std::set<int> excluded;
    std::vector<int> extra; // scenes that images link to
    int awaited_scene = 0;  // the scene last named in a setting; locks wait for it
};

} // namespace Velm::Kivoro
