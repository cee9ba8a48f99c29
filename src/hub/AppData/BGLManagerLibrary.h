#pragma once

#include "runtime/device/Extension.h"
#include "runtime/net/Request.h"

#include <map>
#include <string>

namespace Velm::Bumbleglen
{

/// The native library's own side: fetches a branch's package, unpacks it and keeps it in the storage folder.
///
/// A branch's folder is there whole or not at all: it comes and goes by one renaming, and all slow work is
/// done beside it, on a background thread, under a name that no branch can have.
class BGLManagerLibrary : public Runtime::Extension
{
public:
    BGLManagerLibrary();

    Runtime::Value Call(const std::string& function, const std::vector<Runtime::Value>& arguments) override;

    static inline double longest_silence = 30; // seconds; a server that says nothing for so long has failed

private:
    bool Download(const std::string& keyword, const std::string& address); // joins one that is under way
    bool Remove(const std::string& keyword);                               // ends one that is under way
    bool IsDownloaded(const std::string& keyword) const;

    void OnPackage(Runtime::Request& request);
    void OnError(Runtime::Request& request);
    void Install(const std::string& keyword, const std::string& unpacked);
    void Fail(const std::string& keyword, const std::string& reason);
    void Discard(const std::string& folder, bool keep_drawings);
    std::string KeywordOf(const Runtime::Request& request) const; // "" once its branch was removed
    std::string FolderOf(const std::string& keyword) const;
    std::string NewWorkFolder();

    const std::string apps_path;
    std::map<std::string, Runtime::Ref<Runtime::Request>> downloads; // by keyword, until they are in place
    int work_folders = 0;
};

} // namespace Velm::Bumbleglen
