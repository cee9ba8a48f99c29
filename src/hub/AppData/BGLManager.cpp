/*
 * Forwards requests about branches to a native extension by function name and turns its status
 * messages into events. The constructor opens the extension and registers the object in the weak
 * `instance`, so `GetInstance` returns the same object until its last holder lets go. Direct
 * results are returned by the calls, while the end of a download or a removal comes through
 * `OnStatus` to `on_event`.
 */
#include "hub/AppData/BGLManager.h"

namespace Velm::Bumbleglen
{

using namespace Runtime;

Ref<BGLManager> BGLManager::GetInstance()
{
    return instance ? instance.Lock() : Make<BGLManager>();
}

BGLManager::BGLManager()
    : ext_context(instance ? nullptr : Extension::Open(EXTENSION_ID))
{
    // This check comes first, because `ext_context` is also null when an instance exists, and the
    // other message would then be misleading.
    if (instance)
        throw Error("BGLManager access instance by calling getInstance()");
    if (!ext_context)
        throw Error("BGLManager ext_context was not created");
    ext_context->on_status.Add(this, &BGLManager::OnStatus);
    instance = this;
}

bool BGLManager::IsValidName(const std::string& keyword)
{
    // The first character may not be a dot, which rules out `..` as well as the library's own
    // `.work` and `.updates`.
    const auto is_refused = [](unsigned char c) { return c < ' ' || c == 0x7F || std::strchr("/\\:", c); };
    return !keyword.empty() && keyword[0] != '.' && std::none_of(keyword.begin(), keyword.end(), is_refused);
}

bool BGLManager::HasScenes(const Xml& document)
{
    const Xml app = document.Child("app_data");
    return bool((app ? app : document).Child("template_data"));
}

bool BGLManager::DownloadApp(const std::string& app_name, const std::string& app_url,
                             const std::string& version)
{
    return ext_context->Call("DownloadApp", {app_name, app_url, version}).Flag();
}

bool BGLManager::InstallUpdate(const std::string& app_name)
{
    return ext_context->Call("InstallUpdate", {app_name}).Flag();
}

bool BGLManager::RemoveApp(const std::string& app_name)
{
    return ext_context->Call("RemoveApp", {app_name}).Flag();
}

std::string BGLManager::GetAppsPath()
{
    return ext_context->Call("GetAppsPath").Text();
}

bool BGLManager::IsAppDownloaded(const std::string& app_name)
{
    return ext_context->Call("IsAppDownloaded", {app_name}).Flag();
}

std::string BGLManager::GetAppVersion(const std::string& app_name)
{
    return ext_context->Call("GetAppVersion", {app_name}).Text();
}

void BGLManager::OnStatus(const std::string& code, const std::string& level)
{
    using Events = BGLManagerEvents;
    // The type may stand anywhere in the code; a status that contains none of the four is dropped.
    for (const char* type : {Events::DOWNLOAD_COMPLETED, Events::DOWNLOAD_FAILED, Events::REMOVE_COMPLETED,
                             Events::REMOVE_FAILED})
        if (code.find(type) != std::string::npos)
            on_event({type, level});
}

} // namespace Velm::Bumbleglen
