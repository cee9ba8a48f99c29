#pragma once

#include "core/Input/InputPoint.h"

#include <string>
#include <vector>

namespace Velm::Kivoro::SceneTesting
{

/// One touch while it is recorded. Times are seconds since the scene began.
class SceneTestingTouch
{
public:
    /// `bg_x` is subtracted from the x of every sample, so that a touch on a scrolled map belongs to the map.
    SceneTestingTouch(const Runtime::Ref<InputPoint>& touch, double time, double bg_x);

    void Update(double time, double dt);
    /// Takes the last sample, unless the touch has ended already.
    void Finalize(double time);

    std::string params; // the samples so far, each as "x;y;time;"

private:
    void TakeSample(double time);

    Runtime::Ref<InputPoint> touch; // null once it has ended
    double bg_x;
    double touch_track_time; // the shortest time between two samples
    double touch_timer;      // what is left of it
    Runtime::Point last_touch;
};

/// Records where and when the player touches one scene, and sends the record to the maker's API when the
/// scene ends. It does nothing while touch tracking is off, and in debug mode.
class SceneTesting : public Runtime::Object
{
public:
    SceneTesting(std::string bundle_id, int scene_id, int template_number);

    void SetTouch(const Runtime::Ref<InputPoint>& touch, double bg_x);
    void Update(double dt);
    /// Sends the record, once. A failed upload is not repeated.
    void EndSession();

    /// A branch that the builder has not published has a placeholder for its id, and goes by its title.
    /// Returns any other id unchanged.
    static std::string PublishedId(const std::string& bundle_id, const std::string& app_title);

    static inline int template_id = 0; // of the scene whose recorder was made last

    int seed_value = 0;                     // of the seeded random generator in this scene
    std::string saved_data_tracking_string; // the saved data, in the first scene of a game window

private:
    const std::string bundle_id;
    const int scene_id;
    bool active = false;
    double scene_time = 0;
    std::string player_id;
    std::vector<SceneTestingTouch> touches; // in the order in which they began
};

} // namespace Velm::Kivoro::SceneTesting
