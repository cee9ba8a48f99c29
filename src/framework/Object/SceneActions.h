#pragma once

#include "framework/Object/ObjectRules.h"

#include <map>
#include <set>

namespace Velm::Kivoro
{

/// Shows, hides, locks or unlocks an object according to which scenes have been completed. Each row names an
/// action and some scenes. An action happens when the number of different completed scenes in its rows
/// reaches the number of its rows. So one row with two scenes waits for either, and two rows wait for both.
///
/// `SceneLockManager` saves a record for each scene and action of an object. Its value goes from `COMPLETED`
/// to `SEEN`, and then to the name of the action once the object has counted it.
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

    std::vector<std::string> Records(const Row& row) const; // returns the keys of the row's records
    static Progress Read(const Row& row, const std::string& record);
    bool Count(const Row& row, const std::string& record); // true when the action is due
    void ApplyHard(const Row& row);
    void ApplyPlain(const Row& row);
    void Forget(const Row& row) const;
    void Show(bool is_shown);

    PlayObj& object;
    const std::vector<Row>& rows;
    std::map<std::string, int> outstanding; // for each action, how many scenes are still needed
    std::set<std::string> counted;          // the records counted so far
    bool goes_both_ways = false;            // the object has both "hard_show" and "hard_hide"
    bool hard_hidden = false;
    bool shown = false; // a plain "show" action has shown it
};

} // namespace Velm::Kivoro
