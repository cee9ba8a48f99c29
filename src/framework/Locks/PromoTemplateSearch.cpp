/*
 * Follows the `next_scene_id` links from a scene until it meets a promo scene and wraps that one's
 * data. The walk ends with null at an id below 1, an id missing from the map or a scene already
 * visited.
 */
#include "framework/Locks/PromoTemplateSearch.h"

#include <unordered_set>

namespace Velm::Kivoro
{

using namespace Runtime;

Ref<PromoTemplateData> PromoTemplateSearch::Search(int scene_id,
                                                   const std::unordered_map<int, Ref<TemplateData>>& scenes)
{
    std::unordered_set<int> seen; // a chain may lead back to its beginning
    while (scene_id > 0 && seen.insert(scene_id).second) {
        const auto scene = scenes.find(scene_id);
        if (scene == scenes.end())
            break;
        if (scene->second->IsPromo())
            return Make<PromoTemplateData>(scene->second);
        scene_id = scene->second->next_scene_id;
    }
    return nullptr;
}

} // namespace Velm::Kivoro
