#pragma once

#include "runtime/base/Geometry.h"

#include <string>
#include <string_view>
#include <vector>

namespace Velm::Kivoro::SceneTesting
{

/// One sample of a recorded touch.
struct TestPointData
{
    Runtime::Point Position() const { return {x, y}; }

    double x = 0;
    double y = 0;
    double time = 0; // seconds since the scene began
};

/// One recorded touch, read back from what a server has sent.
struct TouchRecord
{
    static constexpr int TAP_DISTANCE = 20; // a path of exactly this length is neither a tap nor a movement

    // Limits for broken or hostile answers; what lies beyond them is left out.
    static constexpr size_t MOST_RECORDS = 50'000;
    static constexpr size_t MOST_SAMPLES = 3'000; // of one touch: five minutes with a brush
    static constexpr double FARTHEST = 100'000;   // design units from the origin

    /// Reads "x;y;time;x;y;time". Samples that are not finite are dropped.
    explicit TouchRecord(std::string_view text);
    /// Reads every piece between two ";;", the empty one at the end included.
    static std::vector<TouchRecord> ReadAll(std::string_view data, size_t most = MOST_RECORDS);

    bool IsTap() const { return distance >= 0 && distance < TAP_DISTANCE; }
    bool IsMovement() const { return distance > TAP_DISTANCE; }

    std::vector<TestPointData> points;
    int distance = -1; // length of the path, along x and y together; -1 with fewer than two samples
};

/// One entry of a recorded player's saved data.
struct SavedDataParam
{
    std::string key;
    std::string value;

    friend bool operator==(const SavedDataParam&, const SavedDataParam&) = default;
};

/// A recorded player's saved data, read back from "key:value;key:value;|key:value;".
struct SavedDataSnapshot
{
    explicit SavedDataSnapshot(std::string_view text);

    /// Makes it the game's saved data, in stores that are never written to the device.
    /// `SavedData::EndScratch` brings the device's own back.
    void Apply(const std::string& bundle_id) const;

    std::vector<SavedDataParam> per_app;
    std::vector<SavedDataParam> global;
};

} // namespace Velm::Kivoro::SceneTesting
