/*
 * Reads fields from a list of downloaded records and answers questions about them: where a scene's
 * record is, which one is longest, how long all took, and what touch data they hold. Numeric
 * fields go through Number, which makes broken input harmless to the sums and comparisons. Nothing
 * is cached, so each call reads the list again.
 */
#include "telemetry/SceneTesting/PlayerRecords.h"

#include "runtime/base/Numbers.h"

#include <algorithm>
#include <cmath>

namespace Velm::Kivoro::SceneTesting
{

using namespace Runtime;

namespace
{

constexpr double LONGEST_DURATION = 1e6; // seconds; more is a broken record

} // namespace

double PlayerRecords::Number(int index, const char* key) const
{
    const Value& field = At(index)[key];
    // Accepts a number stored as text too. Infinity and NaN become 0 here, before Duration clamps,
    // since clamp would let a NaN through.
    const double number = field.IsText() ? Numbers::LeadingReal(field.Text()) : field.Real();
    return std::isfinite(number) ? number : 0;
}

int PlayerRecords::SceneId(int index) const
{
    return Numbers::ToInt(Number(index, "scene_id"));
}

double PlayerRecords::Duration(int index) const
{
    // A duration of -3 reads as 0 and one of 2,000,000 as 1,000,000.
    return std::clamp(Number(index, "scene_duration"), 0.0, LONGEST_DURATION);
}

int PlayerRecords::Seed(int index) const
{
    return Numbers::ToInt(Number(index, "rand_seed"));
}

std::optional<int> PlayerRecords::Find(int scene_id, int from) const
{
    // A negative start or one past the end finds nothing, because Has fails at once.
    for (int i = from; Has(i); i++)
        if (SceneId(i) == scene_id)
            return i;
    return {};
}

int PlayerRecords::Longest() const
{
    // The strict comparison keeps the earlier of two equal records. An empty list also gives 0, so
    // callers must check that the index exists.
    int longest = 0;
    for (int i = 1; i < Count(); i++)
        if (Duration(i) > Duration(longest))
            longest = i;
    return longest;
}

double PlayerRecords::TotalDuration() const
{
    double total = 0;
    for (int i = 0; i < Count(); i++)
        total += Duration(i);
    return total;
}

PlayerRecords::Touches PlayerRecords::Join(std::optional<int> scene_id) const
{
    Touches touches;
    for (int i = 0; i < Count(); i++) {
        if (scene_id && SceneId(i) != *scene_id)
            continue;
        // The texts are joined with no separator. A record without touch data adds no text but is
        // still counted.
        touches.data += At(i)["touch_data"].Text();
        touches.records++;
    }
    return touches;
}

} // namespace Velm::Kivoro::SceneTesting
