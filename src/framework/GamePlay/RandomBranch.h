#pragma once

#include "data/AppData/AppData.h"

#include <set>
#include <vector>

namespace Velm::Kivoro
{

/// The draw of a random map: one of the scenes that the player could open on it, and another than last time
/// where there is one.
class RandomBranch
{
public:
    /// Builds the map's objects to see what is locked or hidden.
    RandomBranch(const AppData& app, const TemplateData& map);

    /// Draws, and saves the pick. None when the map has to play itself.
    Runtime::Ref<TemplateData> Pick();
    bool IsChild(const TemplateData& scene) const { return scene.prev_scene_id == map.scene_id; }

private:
    void ReadObject(const Runtime::Xml& object);
    /// Each is false when the object's further settings don't count.
    bool ReadSetting(const Runtime::Xml& object, const SettingDataList& settings, const SettingData& setting);
    bool ReadShowOrHide(const Runtime::Xml& object, const SettingDataList& settings);
    bool IsAwaitedSceneCompleted() const;

    const AppData& app;
    const TemplateData& map;
    std::set<int> excluded;
    std::vector<int> extra; // that images link to
    int awaited_scene = 0;  // the last that a setting has named: locks wait for it
};

} // namespace Velm::Kivoro
