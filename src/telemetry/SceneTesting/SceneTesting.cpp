/*
 * Turns the touches of a scene into text and uploads it when the scene ends. SetTouch starts a
 * recorder for a touch, Update lets each recorder take samples, and EndSession closes them, joins
 * their text and sends it as the body of one request. The samples of all recorders share the
 * session's clock, which runs only while the session is active.
 */
#include "telemetry/SceneTesting/SceneTesting.h"

#include "core/Configuration/Config.h"
#include "core/Loading/DataLoader.h"
#include "core/Storage/SavedData.h"
#include "telemetry/QueryValue.h"

#include "runtime/base/Numbers.h"

#include <cctype>
#include <cmath>

namespace Velm::Kivoro::SceneTesting
{

using namespace Runtime;

namespace
{

constexpr int BRUSH_TEMPLATE = 44;
constexpr double BRUSH_INTERVAL = 0.1; // seconds between samples
constexpr double INTERVAL = 0.25;
constexpr double LEAST_MOVE = 10; // along x and y together; a shorter move is not sampled

} // namespace

SceneTestingTouch::SceneTestingTouch(const Ref<InputPoint>& touch, double time, double bg_x)
    : touch(touch)
    , bg_x(bg_x)
    , touch_track_time(SceneTesting::template_id == BRUSH_TEMPLATE ? BRUSH_INTERVAL : INTERVAL)
{
    TakeSample(time);
}

void SceneTestingTouch::Update(double time, double dt)
{
    touch_timer -= dt;
    if (!touch)
        return;
    // An ended touch is sampled at once, whatever the timer and the distance. Otherwise both must
    // be passed: after a sample at (100, 50), a touch at (106, 54) has moved exactly 10 and is
    // left out, while (106, 55) is taken.
    if (touch->deleted)
        Finalize(time);
    else if (touch_timer <= 0 &&
             std::abs(touch->x - last_touch.x) + std::abs(touch->y - last_touch.y) > LEAST_MOVE)
        TakeSample(time);
}

void SceneTestingTouch::Finalize(double time)
{
    if (touch)
        TakeSample(time);
    touch = nullptr;
}

void SceneTestingTouch::TakeSample(double time)
{
    // With bg_x 100, a touch at (350, 80) after 1.5 seconds adds "250.0;80.0;1.50;".
    params += Numbers::ToFixed(touch->x - bg_x, 1) + ";" + Numbers::ToFixed(touch->y, 1) + ";" +
              Numbers::ToFixed(time, 2) + ";";
    last_touch = {std::trunc(touch->x), std::trunc(touch->y)};
    touch_timer = touch_track_time;
}

SceneTesting::SceneTesting(std::string bundle_id, int scene_id, int template_number)
    : bundle_id(std::move(bundle_id))
    , scene_id(scene_id)
{
    // Debug mode also leaves the static template_id as it was.
    if (Config::debug)
        return;
    active = Config::clicks_tracker_enabled;
    player_id = SavedData::player_id;
    template_id = template_number;
}

void SceneTesting::SetTouch(const Ref<InputPoint>& touch, double bg_x)
{
    if (active)
        touches.emplace_back(touch, scene_time, bg_x);
}

void SceneTesting::Update(double dt)
{
    if (!active)
        return;
    for (SceneTestingTouch& touch : touches)
        touch.Update(scene_time, dt);
    scene_time += dt;
}

void SceneTesting::EndSession()
{
    // Clearing the flag first makes a second call return here.
    if (!std::exchange(active, false))
        return;
    std::string data;
    for (SceneTestingTouch& touch : touches) {
        touch.Finalize(scene_time);
        // params ends in a semicolon already, so an empty field closes each touch.
        data += touch.params + ";";
    }
    touches.clear();

    std::string path = "insert/scene_testing?bundle_id=" + QueryValue(bundle_id);
    path += "&scene_id=" + Numbers::ToText(scene_id);
    path += "&user_id=" + QueryValue(player_id);
    path += "&scene_duration=" + Numbers::ToFixed(scene_time, 1);
    path += "&rand_seed=" + Numbers::ToText(seed_value);
    path += "&session_id=" + QueryValue(SavedData::session_id);
    path += "&saved_data=" + QueryValue(saved_data_tracking_string);
    Make<DataLoader>()->Load(path, Bytes(data.begin(), data.end()));
}

std::string SceneTesting::PublishedId(const std::string& bundle_id, const std::string& app_title)
{
    if (bundle_id != "*bundle_id_android*")
        return bundle_id;
    std::string id = app_title;
    // isspace needs a value in the range of unsigned char. "My Game" becomes "MyGame_builder".
    std::erase_if(id, [](unsigned char c) { return std::isspace(c); });
    return id + "_builder";
}

} // namespace Velm::Kivoro::SceneTesting
