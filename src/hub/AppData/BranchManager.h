#pragma once

#include "hub/AppData/BranchData.h"

#include <string>
#include <vector>

namespace Velm::Bumbleglen
{

/// The branches that the hub knows. The list begins as the device has kept it, or at the first start as it
/// was shipped, and is brought up to date once a run from the maker's server.
///
/// A keyword that no branch has gives false or none, and does nothing.
class BranchManager
{
public:
    enum
    {
        STAT_DISABLED,
        STAT_LOADING, // the shipped list; for good when that is broken
        STAT_LOADED,
        STAT_READY // the server has been asked
    };

    static void Init();
    static void Update(double dt);
    static void Reset(); // as before `Init`

    static bool HasBranch(const std::string& keyword);
    static Runtime::Ref<BranchData> GetBranch(const std::string& keyword);
    static bool IsBranchLocal(const std::string& keyword);
    static bool IsDownloaded(const std::string& keyword); // or shipped
    /// The first keyword of the list that occurs in the text; the text itself when none does.
    static std::string GetFixedKeyword(const std::string& text);

    static void OpenBranch(const std::string& keyword);
    static void PreloadBranch(const std::string& keyword);
    static void LoadBranch(const std::string& keyword);
    static void AppDownloaded(const std::string& keyword);
    static void AppLoaded(const std::string& keyword);
    static void FailedToOpen(); // ends every opening and preload that waits

    static inline int state = STAT_DISABLED;
    static inline std::vector<Runtime::Ref<BranchData>> branches; // no keyword comes twice
    static inline Runtime::Value data;                            // the list that was read last
};

} // namespace Velm::Bumbleglen
