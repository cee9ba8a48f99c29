#pragma once

#include "hub/AppData/BranchData.h"

#include <string>
#include <vector>

namespace Velm::Bumbleglen
{

/// The list of known branches. It starts as the copy saved on the device, and is updated from the maker's
/// server once per run. On the first run, and always if there is no such server, it is the shipped list.
///
/// Given an unknown keyword, the methods do nothing and return false or null.
class BranchManager
{
public:
    enum
    {
        STAT_DISABLED,
        STAT_LOADING, // reading the shipped list; stays in this state if it is broken
        STAT_LOADED,
        STAT_READY // the server has been asked
    };

    static void Init();
    static void Update(double dt);
    static void Reset(); // restores the state before `Init`

    static bool HasBranch(const std::string& keyword);
    static Runtime::Ref<BranchData> GetBranch(const std::string& keyword);
    static bool IsBranchLocal(const std::string& keyword);
    static bool IsDownloaded(const std::string& keyword); // also true for a shipped branch
    /// Returns the first keyword of the list that occurs in the text, or the text itself if none does.
    static std::string GetFixedKeyword(const std::string& text);

    static void OpenBranch(const std::string& keyword);
    static void PreloadBranch(const std::string& keyword);
    static void LoadBranch(const std::string& keyword);
    static void AppDownloaded(const std::string& keyword);
    static void AppLoaded(const std::string& keyword);
    static void FailedToOpen(); // cancels every pending open and preload

    static inline int state = STAT_DISABLED;
    static inline std::vector<Runtime::Ref<BranchData>> branches; // keywords are unique
    static inline Runtime::Value data;                            // the list that was read last
};

} // namespace Velm::Bumbleglen
