/*
 * Chooses the next road object from the kinds that the document has supplied. CountDown advances
 * the timers and reports when a pick is due. Pick then draws the life pickup or one of the
 * ordinary kinds, and ExtendRun may still refuse it to keep runs of good or bad objects short.
 */
#include "framework/Runner/RoadSpawner.h"

#include "core/Math/XorRandom.h"
#include "framework/Runner/Road.h"
#include "framework/Scene/Lives.h"

#include <algorithm>

namespace Velm::Kivoro
{

using namespace Runtime;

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
    // Copied before the erase, which invalidates the iterator.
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
    // The timers advance even without kinds. Pick relies on this test, since it needs at least one
    // ordinary kind to draw from.
    return SpawnTimer::CountDown(dt) && !kinds.empty();
}

Xml RoadSpawner::Pick()
{
    DrawNextTime();
    const bool draws_for_life = life_kind.pattern || life_rule == LIFE_ANYWHERE;
    // DrawLife stands before the pattern test, so that the draw takes place even if there is no
    // pickup to give.
    const bool is_life = draws_for_life && DrawLife(lives) && life_kind.pattern;
    const Xml& xml = is_life ? life_kind.xml : kinds[XorRandom::WrappedIndex(kinds.size())].xml;
    const bool comes = ExtendRun(Road::IsCorrect(xml));
    if (is_life && (comes || life_rule == LIFE_AFTER_ICONS))
        last_live_time = 0;
    if (comes)
        return xml;
    road_obj_time = 0;
    return {};
}

// With a limit of 2, two good objects pass and a third is refused until a bad pick sets their run
// back to 0. Without a limit nothing is counted.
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
