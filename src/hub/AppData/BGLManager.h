#pragma once

#include "runtime/data/Xml.h"
#include "runtime/device/Extension.h"

#include <string>

namespace Velm::Bumbleglen
{

/// How a download or a removal has ended.
struct BGLManagerEvents
{
    static constexpr const char* DOWNLOAD_COMPLETED = "DOWNLOAD_COMPLETED";
    static constexpr const char* DOWNLOAD_FAILED = "DOWNLOAD_FAILED";
    static constexpr const char* REMOVE_COMPLETED = "REMOVE_COMPLETED";
    static constexpr const char* REMOVE_FAILED = "REMOVE_FAILED";

    std::string type;
    std::string result; // contains the branch's keyword
};

/// The hub's side of the native library that downloads branches and keeps them on the device. Every call
/// returns at once.
class BGLManager : public Runtime::Object
{
public:
    static constexpr const char* EXTENSION_ID = "com.extensions.bglmanager";

    /// Returns the single instance, which lives while a caller holds it. Throws on a device without the
    /// library.
    static Runtime::Ref<BGLManager> GetInstance();
    BGLManager(); // throws if an instance exists already

    /// Returns whether a keyword is safe as a folder name. Keywords come from a server.
    static bool IsValidName(const std::string& keyword);
    /// Returns whether a branch's document has anything to play. One without scenes counts as broken.
    static bool HasScenes(const Runtime::Xml& document);

    /// Downloads a branch. A copy that is on the device already stays in its place until `InstallUpdate`.
    bool DownloadApp(const std::string& app_name, const std::string& app_url, const std::string& version);
    /// Replaces the copy on the device with a newer one that has been downloaded. Returns false if there is
    /// none. The branch must not be playing.
    bool InstallUpdate(const std::string& app_name);
    bool RemoveApp(const std::string& app_name);
    std::string GetAppsPath();                         // the parent of the branches' folders
    bool IsAppDownloaded(const std::string& app_name); // true only if it is complete
    /// Returns the version with which the copy on the device was downloaded, or "" if it is unknown.
    std::string GetAppVersion(const std::string& app_name);

    Runtime::Signal<const BGLManagerEvents&> on_event;
    const Runtime::Ref<Runtime::Extension> ext_context;

private:
    void OnStatus(const std::string& code, const std::string& level);

    static inline Runtime::Weak<BGLManager> instance;
};

} // namespace Velm::Bumbleglen
