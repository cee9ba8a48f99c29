#pragma once

#include "core/Input/InputPoint.h"

#include <string>

namespace Velm::Kivoro::SceneTesting
{

/// The record of the touches in one scene. The hub keeps and sends none: it only knows what it would be of.
class SceneTesting : public Runtime::Object
{
public:
    SceneTesting(std::string bundle_id, int scene_id, int template_number, bool first_scene_opened)
        : bundle_id(std::move(bundle_id))
        , scene_id(scene_id)
        , template_number(template_number)
        , first_scene_opened(first_scene_opened)
    {
    }

    void SetTouch(const Runtime::Ref<InputPoint>&, double /*x_offset*/) {}
    void Update(double /*dt*/) {}
    void EndSession() {}

    const std::string bundle_id;
    const int scene_id;
    const int template_number;
    const bool first_scene_opened;
    int seed_value = 0; // of the scene's chance
    std::string saved_data_tracking_string;
};

} // namespace Velm::Kivoro::SceneTesting
