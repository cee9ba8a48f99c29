#pragma once

#include "framework/Object/PlayObj.h"
#include "framework/Runner/SpawnTimer.h"

namespace Velm::Kivoro
{

/// Decides when a runner scene gets its next object, and of which kind.
///
///     if (spawner.CountDown(dt) && state == STAT_ENABLED)
///         if (const Xml xml = spawner.Pick())
///             ... // build the object
class RoadSpawner : private SpawnTimer
{
public:
    /// The life pickup is the kind that shows the image of the life icons.
    enum LifeRule
    {
        /// It is the last such kind that follows an icon in the document.
        LIFE_AFTER_ICONS,
        /// It is the first such kind. Its chance is drawn even if the scene has none, and a run limit that
        /// holds it back doesn't make it wait all over again.
        LIFE_ANYWHERE
    };

    RoadSpawner(const Lives& lives, LifeRule life_rule);

    // Building
    /// Adds the kind that a "gameplay_obj" element describes.
    void AddKind(const Runtime::Xml& xml);
    /// With `LIFE_ANYWHERE`, call this when all objects of the scene have been read.
    void TakeOutLifeKind();
    /// Reads how many good objects, and how many bad ones, may come in a row.
    void ReadRunLimits(const SettingDataList& settings);

    // Playing
    /// Advances the timers by `dt` seconds. Returns true if an object is due and there is a kind to pick.
    bool CountDown(double dt);
    /// Sets the time of the next object and returns the element of this one. The element is absent if a run
    /// limit holds the pick back; another pick is then due in the next frame. Uses the seeded random
    /// generator.
    Runtime::Xml Pick();

    using SpawnTimer::road_obj_interval, SpawnTimer::road_obj_time, SpawnTimer::last_live_time;

private:
    struct Kind
    {
        Runtime::Xml xml;
        Runtime::Ref<PlayObj> pattern; // keeps its resources loaded
    };
    struct Run
    {
        int limit = 0; // 0 means none
        int length = 0;
    };

    bool ShowsLife(const Kind& kind) const;
    /// Counts an object towards its run. Returns false if that run is full.
    bool ExtendRun(bool correct);

    const Lives& lives;
    const LifeRule life_rule;
    std::vector<Kind> kinds;
    Kind life_kind; // its pattern is null if there is none
    Run correct_run;
    Run wrong_run;
};

} // namespace Velm::Kivoro
