#pragma once

#include "runtime/device/Extension.h"
#include "runtime/net/Request.h"

#include <map>
#include <string>

namespace Velm::Bumbleglen
{

/// The implementation of the native library: it downloads a branch's package, unpacks it and keeps it in the
/// storage folder.
///
/// A branch's folder is either complete or absent, because it is added and removed by a single rename. All
/// slow work is done on a background thread, in a work folder whose name no branch can have. An update waits
/// in a second such folder, also across restarts, since the old copy may be playing.
class BGLManagerLibrary : public Runtime::Extension
{
public:
    BGLManagerLibrary();

    Runtime::Value Call(const std::string& function, const std::vector<Runtime::Value>& arguments) override;

    static inline double longest_silence = 30; // seconds without data after which a download fails

private:
    /// Joins a running download.
    bool Download(const std::string& keyword, const std::string& address, const std::string& version);
    bool InstallUpdate(const std::string& keyword);
    bool Remove(const std::string& keyword); // cancels a running download
    bool IsDownloaded(const std::string& keyword) const;
    std::string VersionOf(const std::string& keyword) const;

    void OnPackage(Runtime::Request& request);
    void OnError(Runtime::Request& request);
    void Keep(const std::string& keyword, const std::string& unpacked);
    void Install(const std::string& keyword);
    void Fail(const std::string& keyword, const std::string& reason);
    void Discard(const std::string& folder, bool keep_drawings);
    std::string KeywordOf(const Runtime::Request& request) const; // returns "" if its branch was removed
    std::string FolderOf(const std::string& keyword) const;
    std::string UpdateOf(const std::string& keyword) const; // the folder in which its update waits
    std::string NewWorkFolder();

    const std::string apps_path;
    struct Running
    {
        Runtime::Ref<Runtime::Request> request;
        std::string version;
    };
    std::map<std::string, Running> downloads; // by keyword, until they are unpacked
    int work_folders = 0;
};

} // namespace Velm::Bumbleglen
