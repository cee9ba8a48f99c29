#include "framework/Runner/RoadSpawner.h"

#include "core/Math/XorRandom.h"
#include "framework/Runner/Road.h"
#include "framework/Scene/Lives.h"

#include <algorithm>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

// A gap between two objects, in intervals
constexpr double SHORTEST_GAP = 0.7;
constexpr double GAP_SPREAD = 0.6;

constexpr double INTERVALS_BETWEEN_LIVES = 7;
constexpr double LIFE_CHANCE = 0.17;

} // namespace

RoadSpawner::RoadSpawner(const Lives& lives, LifeRule life_rule)
    : lives(lives)
    , life_rule(life_rule)
{
}

void RoadSpawner::AddKind(const Xml& xml)
{
    const Kind kind = {xml, Road::MakePattern(xml)};
    if (life_rule == LIFE_AFTER_ICONS && ShowsLife(kind))
        life_kind = kind;
    else
        kinds.push_back(kind);
}

void RoadSpawner::TakeOutLifeKind()
{
    const auto found = std::ranges::find_if(kinds, [&](const Kind& kind) { return ShowsLife(kind); });
    if (found == kinds.end())
        return;
    life_kind = *found;
    kinds.erase(found);
}

bool RoadSpawner::ShowsLife(const Kind& kind) const
{
    return lives.IsLifeImage(Road::ImageId(*kind.pattern));
}

void RoadSpawner::ReadRunLimits(const SettingDataList& settings)
{
    correct_run.limit = settings.GetInt("max_correct_objects", "value", 0);
    wrong_run.limit = settings.GetInt("max_wrong_objects", "value", 0);
}

bool RoadSpawner::CountDown(double dt)
{
    road_obj_time -= dt;
    last_live_time += dt;
    return road_obj_time <= 0 && !kinds.empty();
}

Xml RoadSpawner::Pick()
{
    road_obj_time += road_obj_interval * (SHORTEST_GAP + GAP_SPREAD * XorRandom::Random());
    const bool is_life = DrawLife();
    const Xml& xml = is_life ? life_kind.xml : kinds[XorRandom::WrappedIndex(kinds.size())].xml;
    const bool comes = ExtendRun(Road::IsCorrect(xml));
    if (is_life && (comes || life_rule == LIFE_AFTER_ICONS))
        last_live_time = 0;
    if (comes)
        return xml;
    road_obj_time = 0;
    return {};
}

bool RoadSpawner::DrawLife() const
{
    const bool is_due = lives.IsOneMissing() && last_live_time >= INTERVALS_BETWEEN_LIVES * road_obj_interval;
    const bool draws = is_due && (life_kind.pattern || life_rule == LIFE_ANYWHERE);
    return draws && XorRandom::Random() < LIFE_CHANCE && life_kind.pattern;
}

bool RoadSpawner::ExtendRun(bool correct)
{
    (correct ? wrong_run : correct_run).length = 0;
    Run& run = correct ? correct_run : wrong_run;
    if (run.limit == 0)
        return true;
    if (run.length >= run.limit)
        return false;
    run.length++;
    return true;
}

} // namespace Velm::Kivoro
