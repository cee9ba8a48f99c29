#pragma once

#include "data/AppData/TemplateData.h"

#include <string>
#include <unordered_map>
#include <vector>

namespace Velm
{

/// A branch of a map that the player has entered.
struct BranchAnalyticsData
{
    int branch_id = 0;
    std::string branch_title;
    int branch_locked = 0; // how it was unlocked
    int next_scene_id = 0; // its first scene
};

/// Counts visits to the branches of a map, and reports to the tracker when one is entered or left.
class BranchAnalytics
{
public:
    enum // how a branch was left
    {
        CLICKED_SCENE_LINK = -1, // back to a map that was open
        CLICKED_HOME = 0,
        COMPLETED_BRANCH = 1
    };
    enum // how a branch was unlocked
    {
        BRANCH_NOT_LOCKED = 0,
        BRANCH_LOCKED_WITH_COINS = 2,
        BRANCH_LOCKED_WITH_VIDEO = 3,
        BRANCH_LOCKED_WITH_TIME = 4,
        BRANCH_LOCKED_OTHER = 5 // several kinds of lock
    };

    /// Takes the ids from the `branch_data` of a map's link button, and its title. Maps in the hub don't call
    /// it.
    static void EnterBranch(int branch_id, int link_scene_id, const std::string& title,
                            const std::unordered_map<int, Runtime::Ref<Kivoro::TemplateData>>& scenes);
    static void ExitBranch(int exit_type, const Runtime::Ref<Kivoro::TemplateData>& scene);
    static void Update(double dt);
    /// Resets the counts of all branches on the open game's maps to 0.
    static void ResetStatistics();

    static inline std::vector<BranchAnalyticsData> data_stack;
    static inline double time = 0; // seconds since a branch was last entered
};

} // namespace Velm
