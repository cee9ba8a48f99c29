#pragma once

namespace Velm::Kivoro
{

class Lives;

/// Times the objects of a scene in which they keep coming, and the life pickups among them.
class SpawnTimer
{
public:
    /// Advances both timers by `dt` seconds. Returns true if an object is due.
    bool CountDown(double dt);
    /// Sets the time of the next object, counted from when this one was due. Uses the seeded random
    /// generator.
    void DrawNextTime();
    /// Returns true if this object is to be a life pickup; the caller then resets `last_live_time`. Uses the
    /// seeded random generator, but only if a life is missing and the last pickup was long enough ago.
    bool DrawLife(const Lives& lives) const;

    double road_obj_interval = 2; // mean seconds between two objects
    double road_obj_time = 0;     // seconds until the next one
    double last_live_time = 0;    // seconds since the last life pickup
};

} // namespace Velm::Kivoro
