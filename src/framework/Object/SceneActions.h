#pragma once

#include "framework/Object/ObjectRules.h"

#include <map>
#include <set>

namespace Velm::Kivoro
{

/// Shows, hides, locks or unlocks an object by the scenes that have been completed. An action happens when as
/// many different scenes of its rows are completed as it has rows: one row of two scenes waits for either,
/// two rows wait for both.
///
/// For each scene and action of an object `SceneLockManager` saves a record. It goes from `COMPLETED` over
/// `SEEN` to the name of the action, once the object has counted it.
class SceneActions
{
public:
    static constexpr const char* COMPLETED = "true";
    static constexpr const char* SEEN = "unlocked";

    using Row = ObjectRules::SceneAction;
    SceneActions(PlayObj& object, const std::vector<Row>& rows);

    void Apply();

private:
    enum class Progress
    {
        OPEN,  // the scene is not completed
        FRESH, // completed, and not counted before
        KNOWN
    };

    std::vector<std::string> Records(const Row& row) const; // their keys
    static Progress Read(const Row& row, const std::string& record);
    bool Count(const Row& row, const std::string& record); // true when the action is due
    void ApplyHard(const Row& row);
    void ApplyPlain(const Row& row);
    void Forget(const Row& row) const;
    void Show(bool is_shown);

    PlayObj& object;
    const std::vector<Row>& rows;
    std::map<std::string, int> outstanding; // scenes, by action
    std::set<std::string> counted;          // records
    bool goes_both_ways = false;            // it has both hard actions
    bool hard_hidden = false;
    bool shown = false; // by a plain action
};

} // namespace Velm::Kivoro
