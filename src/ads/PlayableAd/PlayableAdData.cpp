/*
 * Builds a chain of scenes from XML and walks along it by scene id. InitWithXML fills the map,
 * looks for both ends and sets initialized only if it has found them. NextScene and EndScene
 * depend on those ends, and the position they move is a single id, so an ad can be replayed after
 * ResetSequence.
 */
#include "ads/PlayableAd/PlayableAdData.h"

#include "core/Debugging/ErrorLog.h"
#include "framework/GamePlay/GamePlay.h"

#include <set>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

Ref<TemplateData> NoNextScene(const std::string& reason)
{
    ErrorLog::Trace("PlayableAdData.nextScene: " + reason, ErrorLog::SCREEN);
    return nullptr;
}

} // namespace

void PlayableAdData::InitWithXML(const Xml& xml)
{
    if (!xml)
        return ErrorLog::Report("PlayableAdData.InitWithXML: no xml");
    const Xml ad = xml.Child("playable_ad_data") ? xml.Child("playable_ad_data") : xml;
    game_ad = ad.Child("id").Text();
    if (const Xml element = ad.Child("title"))
        title = element.Text();
    if (!ad.Child("template_data"))
        return ErrorLog::Trace("PlayableAdData.InitWithXML: template_data does not exist.");

    // The game window must be open here, since its branch is given to every scene.
    const Ref<AppData> branch = GamePlay::instance.Lock()->app_data;
    for (const Xml& element : ad.Children("template_data")) {
        const auto scene = Make<TemplateData>(element);
        scene->app_data = branch;
        templates_assoc[scene->scene_id] = scene;
        // A next id of 0 or less marks the end of the chain; if several scenes have one, the last
        // in the document wins.
        if (scene->next_scene_id <= 0)
            end_scene = scene;
    }
    FindStartScene();
    initialized = start_scene && end_scene;
    ResetSequence();
}

// The start is the scene that no other names as its next. In a chain 1, 2, 3 the followers are 2,
// 3 and the end mark, which leaves 1. In a closed loop no scene is left and start_scene stays
// null.
void PlayableAdData::FindStartScene()
{
    std::set<int> followers;
    for (const auto& [id, scene] : templates_assoc)
        followers.insert(scene->next_scene_id);
    for (const auto& [id, scene] : templates_assoc)
        if (!followers.contains(id)) {
            start_scene = scene;
            return;
        }
}

// Needs both ends to be set. A failed step leaves the position as it was.
Ref<TemplateData> PlayableAdData::NextScene()
{
    if (current_scene_id == BEFORE_START) {
        current_scene_id = start_scene->scene_id;
        return start_scene;
    }
    if (current_scene_id == end_scene->scene_id)
        return NoNextScene("sequence finished.");
    if (!templates_assoc.contains(current_scene_id))
        return NoNextScene("current scene id <" + std::to_string(current_scene_id) +
                           "> is not in scene list.");
    const int next_id = templates_assoc[current_scene_id]->next_scene_id;
    if (!templates_assoc.contains(next_id))
        return NoNextScene("next scene id <" + std::to_string(next_id) + "> is not in scene list.");
    current_scene_id = next_id;
    return templates_assoc[next_id];
}

Ref<TemplateData> PlayableAdData::EndScene()
{
    current_scene_id = end_scene->scene_id;
    return end_scene;
}

} // namespace Velm::Kivoro
