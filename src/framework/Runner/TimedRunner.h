#pragma once

#include "framework/Runner/RoadSpawner.h"
#include "framework/Scene/Lives.h"
#include "framework/Scene/TemplatePlay.h"
#include "framework/Scene/TimeLimit.h"

namespace Velm::Kivoro
{

/// The base class of the runners that can show their time, and whose objects cross the screen by themselves:
/// the jump-or-fly runner and the collider runner. They are won when the time is up.
class TimedRunner : public TemplatePlay
{
public:
    /// Builds the kinds of road objects, the progress bar and the clock.
    void InitObject(const Runtime::Xml& xml) override;
    /// A continue gives one life back.
    void ContinueGame(bool go_on) override;
    double* GameTime() override { return &time_limit.game_time; }

    Lives lives;
    RoadSpawner spawner;
    TimeLimit time_limit; // the subclass counts its `game_time` down
    bool show_popup_to_continue = false;
    bool game_completed = false; // the last outcome

protected:
    TimedRunner(const Runtime::Symbol& art, RoadSpawner::LifeRule life_rule);

    /// Reads the time, the interval between objects (seconds), the run limits and the pop-up's switch.
    void ReadRunnerSettings(double default_interval);
    /// Logs that the scene has no player, and lets the branch go on.
    void EndWithoutPlayer();
    void ShowTime();
    /// Shows a new road object at its depth and links it to the scene's skeletons.
    void AddRoadObject(const Runtime::Ref<PlayObj>& object);
    /// Pays for a good object and lets the scene's objects cheer. It gives a life back if `add_live` is true
    /// or it looks like a life icon.
    void Collect(const PlayObj& object, bool add_live);
    void EndGame(bool completed);
};

} // namespace Velm::Kivoro
