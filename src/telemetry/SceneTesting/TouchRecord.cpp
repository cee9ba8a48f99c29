/*
 * Parses the text form of recorded touches and of a player's saved data. `Pieces` cuts a text at
 * its separators, and both parsers are built on it: one turns triples of numbers into samples and
 * a path length, the other fills two lists of entries. `Apply` then writes those entries into the
 * game's saved data.
 */
#include "telemetry/SceneTesting/TouchRecord.h"

#include "core/Storage/SavedData.h"

#include "runtime/base/Numbers.h"

#include <cmath>
#include <optional>

namespace Velm::Kivoro::SceneTesting
{

using namespace Runtime;

namespace
{

constexpr size_t MOST_SAVED_ENTRIES = 10'000;

/// Hands out the pieces of a text between its separators, without copying them.
class Pieces
{
public:
    Pieces(std::string_view text, std::string_view separator)
        : rest(text)
        , separator(separator)
    {
    }

    /// Returns nothing after the last piece.
    std::optional<std::string_view> Next()
    {
        // The flag tells an empty last piece from the end: "a;" gives "a", then "", then nothing.
        // An empty text gives one empty piece.
        if (is_done)
            return {};
        const size_t end = rest.find(separator);
        const std::string_view piece = rest.substr(0, end);
        is_done = end == std::string_view::npos;
        if (!is_done)
            rest.remove_prefix(end + separator.size());
        return piece;
    }

private:
    std::string_view rest;
    std::string_view separator;
    bool is_done = false;
};

std::vector<SavedDataParam> ReadEntries(std::string_view text)
{
    std::vector<SavedDataParam> entries;
    Pieces parts(text, ";");
    // Only the first colon splits, so "name:a:b" gives the value "a:b". Pieces without a colon,
    // such as the empty one after a final ";", are skipped.
    for (auto part = parts.Next(); part && entries.size() < MOST_SAVED_ENTRIES; part = parts.Next())
        if (const size_t colon = part->find(':'); colon != std::string_view::npos)
            entries.push_back({std::string(part->substr(0, colon)), std::string(part->substr(colon + 1))});
    return entries;
}

} // namespace

TouchRecord::TouchRecord(std::string_view text)
{
    Pieces fields(text, ";");
    while (points.size() < MOST_SAMPLES) {
        // The three are read from left to right, and `Next` keeps returning nothing once the text
        // has ended. Testing `time` is therefore enough, and an incomplete triple is dropped:
        // "1;2;0.5;3" gives one sample.
        const auto x = fields.Next(), y = fields.Next(), time = fields.Next();
        if (!time)
            break;
        const TestPointData sample = {Numbers::LeadingReal(*x), Numbers::LeadingReal(*y),
                                      Numbers::LeadingReal(*time)};
        // A comparison with NaN is false, so this drops NaN coordinates along with infinite ones.
        // The time has no limit and needs its own test.
        if (std::abs(sample.x) <= FARTHEST && std::abs(sample.y) <= FARTHEST && std::isfinite(sample.time))
            points.push_back(sample);
    }
    if (points.size() < 2)
        return;
    distance = 0;
    for (size_t i = 1; i < points.size(); i++) {
        const Point step = points[i].Position() - points[i - 1].Position();
        // From (0,0) by (3,4) to (3,10) the path is 7 + 6 = 13, a tap. With both coordinates
        // within 100,000, a step adds at most 400,000, so 2,999 steps reach 1,199,600,000 and
        // still fit an int.
        distance = Numbers::ToInt(distance + (std::abs(step.x) + std::abs(step.y)));
    }
}

std::vector<TouchRecord> TouchRecord::ReadAll(std::string_view data, size_t most)
{
    std::vector<TouchRecord> records;
    Pieces pieces(data, ";;");
    for (auto piece = pieces.Next(); piece && records.size() < most; piece = pieces.Next())
        records.emplace_back(*piece);
    return records;
}

SavedDataSnapshot::SavedDataSnapshot(std::string_view text)
{
    // "a:1;|b:2;" gives one entry to each store. Without a "|" the second store stays empty, and
    // text after a second "|" is ignored.
    Pieces stores(text, "|");
    per_app = ReadEntries(stores.Next().value_or(""));
    global = ReadEntries(stores.Next().value_or(""));
}

void SavedDataSnapshot::Apply(const std::string& bundle_id) const
{
    // This must come before the entries are set, or they would go into the device's own stores.
    SavedData::BeginScratch(bundle_id);
    for (const auto& [key, value] : per_app)
        SavedData::Set(key, value);
    for (const auto& [key, value] : global)
        SavedData::SetGlobal(key, value);
    // These fields hold copies of stored values, so they are read again once the entries are in
    // place.
    SavedData::coins = SavedData::GetInt("coins");
    SavedData::experience = SavedData::GetInt("experience");
    SavedData::last_experience = SavedData::GetInt("last_experience");
    SavedData::level = SavedData::GetInt("level");
}

} // namespace Velm::Kivoro::SceneTesting
