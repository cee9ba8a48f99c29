#pragma once

#include "runtime/base/Value.h"

#include <optional>
#include <string>

namespace Velm::Kivoro::SceneTesting
{

/// The records of a download: each is one run of one scene. An index that names no record reads as an
/// empty record, and a missing or broken field as 0 or as the empty text.
class PlayerRecords
{
public:
    explicit PlayerRecords(const Runtime::Value& document)
        : list(document["data"])
    {
    }

    int Count() const { return int(list.Items().size()); }
    bool Has(int index) const { return index >= 0 && index < Count(); }
    const Runtime::Value& At(int index) const { return list[index]; }

    int SceneId(int index) const;
    double Duration(int index) const; // seconds
    int Seed(int index) const;

    std::optional<int> Find(int scene_id, int from = 0) const; // the first record of that scene
    int Longest() const;                                       // the first of the longest
    double TotalDuration() const;

    struct Touches
    {
        std::string data; // the recorded data of the records, joined in order
        int records = 0;
    };
    /// Returns the touches of one scene's records, or of all records.
    Touches Join(std::optional<int> scene_id = {}) const;

private:
    double Number(int index, const char* key) const;

    const Runtime::Value list;
};

} // namespace Velm::Kivoro::SceneTesting
