/*
 * Counts a scene's objects and buttons together against the limit, and logs the scenes that it
 * turns down.
 */
#include "data/AppData/SceneLimit.h"

#include "core/Debugging/ErrorLog.h"
#include "data/AppData/TemplateData.h"

namespace Velm::Kivoro
{

bool SceneLimit::IsExceeded(const TemplateData& scene)
{
    const auto count = [&](const char* list) { return scene.GetData().Child(list).Count("object"); };
    // Exactly 5000 still passes, while 4990 objects and 11 buttons make 5001 and exceed it.
    return count("objects") + count("buttons") > MOST_OBJECTS;
}

bool SceneLimit::Refuses(const TemplateData& scene)
{
    if (!IsExceeded(scene))
        return false;
    ErrorLog::Report("Scene " + std::to_string(scene.scene_id) + " is left out: it has more than " +
                     std::to_string(MOST_OBJECTS) + " objects");
    return true;
}

} // namespace Velm::Kivoro
