#pragma once

#include "hub/AppData/BGLManager.h"

#include <string>

namespace Velm::Bumbleglen
{

/// Finds, downloads and removes the files of branches, and reports the result to the shell. A local branch is
/// looked for in the application folder first, any other branch there last.
class DataManager
{
public:
    static void Init();
    static void Reset(); // restores the state before `Init`

    static void DownloadApp(const std::string& keyword, const std::string& url, const std::string& version);
    static bool InstallUpdate(const std::string& keyword); // see `BGLManager`
    static std::string GetAppVersion(const std::string& keyword);
    /// Returns true if the application folder holds the branch, and either the list calls it local or no
    /// other copy has been downloaded yet.
    static bool PlaysShippedApp(const std::string& keyword, bool is_local);
    static void RemoveApp(const std::string& keyword); // never removes shipped files
    /// Returns the folder that contains the branch's own folder.
    static std::string GetAppsPath(const std::string& keyword, bool is_local);
    static bool IsAppDownloaded(const std::string& keyword, bool is_local);

    static inline Runtime::Ref<BGLManager> manager;

private:
    static void OnEvent(const BGLManagerEvents& event);
};

} // namespace Velm::Bumbleglen
