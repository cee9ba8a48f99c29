#pragma once

#include "core/Input/InputPoint.h"

#include "runtime/display/Container.h"

#include <string>

namespace Velm::Kivoro::SceneTesting
{

/// Where recorded touches are shown over a scene. The hub fetches none, so it stays empty and asks for
/// nothing.
class TestPreview : public Runtime::Container
{
public:
    void Init(const std::string& /*bundle_id*/, int /*scene_id*/, const std::string& /*app_title*/) {}
    bool CheckTouch(const Runtime::Ref<InputPoint>&) { return false; }
    void Update(double /*dt*/) {}
    void EndPreview() {}

    double bg_width = 0;
    bool player_preview = false; // one player's touches play the game again

    // Of that player
    int first_tracked_scene_id = 0;
    int next_scene_id = 0; // 0 after the last one
    bool user_data_end = false;
    double scene_duration = 0; // seconds
    double scene_time = 0;

    // What the tester asks of the scene
    bool next_user_clicked = false;
    bool show_longest_scene = false;
    bool restart_level = false;
};

} // namespace Velm::Kivoro::SceneTesting
