/*
 * Draws random gaps around the mean interval and lets chance decide which due objects become
 * lives.
 */
#include "framework/Runner/SpawnTimer.h"

#include "core/Math/XorRandom.h"
#include "framework/Scene/Lives.h"

namespace Velm::Kivoro
{

namespace
{

// A gap between two objects, in intervals
constexpr double SHORTEST_GAP = 0.7;
constexpr double GAP_SPREAD = 0.6;

constexpr double INTERVALS_BETWEEN_LIVES = 7;
constexpr double LIFE_CHANCE = 0.17;

} // namespace

bool SpawnTimer::CountDown(double dt)
{
    road_obj_time -= dt;
    last_live_time += dt;
    return road_obj_time <= 0;
}

void SpawnTimer::DrawNextTime()
{
    // Adding to the overdue time, not replacing it, keeps the rhythm: with -0.1 left, an interval
    // of 2 and a draw of 0.5, the next object comes in 1.9 seconds.
    road_obj_time += road_obj_interval * (SHORTEST_GAP + GAP_SPREAD * XorRandom::Random());
}

bool SpawnTimer::DrawLife(const Lives& lives) const
{
    return lives.IsOneMissing() && last_live_time >= INTERVALS_BETWEEN_LIVES * road_obj_interval &&
           XorRandom::Random() < LIFE_CHANCE;
}

} // namespace Velm::Kivoro
