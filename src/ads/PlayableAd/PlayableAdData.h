#pragma once

#include "data/AppData/TemplateData.h"

#include <map>

namespace Velm::Kivoro
{

/// One playable ad: a short chain of scenes, written like those of a branch.
class PlayableAdData : public Runtime::Object
{
public:
    static constexpr int BEFORE_START = -1;

    /// Reads a `playable_ad_data` element, or a document that holds one. Its scenes belong to the branch of
    /// the open game window.
    void InitWithXML(const Runtime::Xml& xml);

    void ResetSequence() { current_scene_id = BEFORE_START; }
    /// Moves on to the next scene and returns it. Returns null, and logs why, when there is none.
    Runtime::Ref<TemplateData> NextScene();
    /// Moves on to the end scene and returns it.
    Runtime::Ref<TemplateData> EndScene();
    bool IsEndScene(const Runtime::Ref<TemplateData>& scene) const { return scene && scene == end_scene; }

    // Whoever loads the ad sets these two.
    std::string game_ad_id;    // under which it is registered
    std::string referrer_link; // where the advertised game can be had on this device

    std::string game_ad; // the id in its document
    std::optional<std::string> title;
    std::map<int, Runtime::Ref<TemplateData>> templates_assoc; // by scene id
    Runtime::Ref<TemplateData> start_scene;
    Runtime::Ref<TemplateData> end_scene;
    bool initialized = false; // it has both
    int current_scene_id = BEFORE_START;
    int times_shown = 0;

private:
    void FindStartScene();
};

} // namespace Velm::Kivoro
