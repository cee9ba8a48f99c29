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
    int branch_locked = 0; // what opened it
    int next_scene_id = 0; // its first scene
};

/// Counts how often the branches of a map are visited and tells the tracker when one is entered and left.
class BranchAnalytics
{
public:
    enum // how a branch was left
    {
        CLICKED_SCENE_LINK = -1, // back to a map that was open
        CLICKED_HOME = 0,
        COMPLETED_BRANCH = 1
    };
    enum // what opened it
    {
        BRANCH_NOT_LOCKED = 0,
        BRANCH_LOCKED_WITH_COINS = 2,
        BRANCH_LOCKED_WITH_VIDEO = 3,
        BRANCH_LOCKED_WITH_TIME = 4,
        BRANCH_LOCKED_OTHER = 5 // several of them
    };

    /// For a map's link button: what its `branch_data` names, and its title. Maps in the hub don't call it.
    static void EnterBranch(int branch_id, int link_scene_id, const std::string& title,
                            const std::unordered_map<int, Runtime::Ref<Kivoro::TemplateData>>& scenes);
    static void ExitBranch(int exit_type, const Runtime::Ref<Kivoro::TemplateData>& scene);
    static void Update(double dt);
    /// Begins again at 0 for all branches of the open game's maps.
    static void ResetStatistics();

    static inline std::vector<BranchAnalyticsData> data_stack;
    static inline double time = 0; // seconds since a branch was last entered
};

} // namespace Velm
