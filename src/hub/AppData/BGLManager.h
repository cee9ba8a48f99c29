#pragma once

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
    std::string result; // holds the branch's keyword
};

/// The hub's side of the native library that downloads branches and keeps them on the device. Every call
/// returns at once.
class BGLManager : public Runtime::Object
{
public:
    static constexpr const char* EXTENSION_ID = "com.extensions.bglmanager";

    /// The one there is, for as long as somebody holds it. Throws on a device without the library.
    static Runtime::Ref<BGLManager> GetInstance();
    BGLManager(); // throws when there is one already

    /// Keywords come from a server and become the names of folders: false for one that can't be.
    static bool IsValidName(const std::string& keyword);

    bool DownloadApp(const std::string& app_name, const std::string& app_url);
    bool RemoveApp(const std::string& app_name);
    std::string GetAppsPath();                         // the folder in which each branch has its own
    bool IsAppDownloaded(const std::string& app_name); // all of it

    Runtime::Signal<const BGLManagerEvents&> on_event;
    const Runtime::Ref<Runtime::Extension> ext_context;

private:
    void OnStatus(const std::string& code, const std::string& level);

    static inline Runtime::Weak<BGLManager> instance;
};

} // namespace Velm::Bumbleglen
