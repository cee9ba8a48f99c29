/*
 * Decides whether a branch's files come from the application folder or from the manager's
 * downloads, and forwards downloads, updates and removals to the manager. PlaysShippedApp makes
 * that choice for GetAppsPath and IsAppDownloaded. Results come back through OnEvent, which finds
 * the keyword in the event's text and tells the shell. Init has to run first, because it sets the
 * manager these calls use.
 */
#include "hub/AppData/DataManager.h"

#include "core/UI/GlobalMessage.h"
#include "hub/AppData/BranchManager.h"
#include "hub/EntryPoints.h"

namespace Velm::Bumbleglen
{

using namespace Runtime;

namespace
{

std::string ShippedPath()
{
    return Files::Join(Files::ApplicationFolder(), "branches");
}

bool IsShipped(const std::string& keyword)
{
    // The name is checked before it becomes part of a path.
    return BGLManager::IsValidName(keyword) && Files::IsFolder(Files::Join(ShippedPath(), keyword));
}

} // namespace

void DataManager::Init()
{
    manager = BGLManager::GetInstance();
    manager->on_event.Add(&OnEvent);
}

void DataManager::Reset()
{
    manager = nullptr;
}

void DataManager::DownloadApp(const std::string& keyword, const std::string& url, const std::string& version)
{
    manager->DownloadApp(keyword, url, version);
}

bool DataManager::InstallUpdate(const std::string& keyword)
{
    return manager->InstallUpdate(keyword);
}

std::string DataManager::GetAppVersion(const std::string& keyword)
{
    return manager->GetAppVersion(keyword);
}

void DataManager::RemoveApp(const std::string& keyword)
{
    manager->RemoveApp(keyword);
}

std::string DataManager::GetAppsPath(const std::string& keyword, bool is_local)
{
    return PlaysShippedApp(keyword, is_local) ? ShippedPath() : manager->GetAppsPath();
}

bool DataManager::PlaysShippedApp(const std::string& keyword, bool is_local)
{
    // If both copies exist, a local branch uses the shipped one and any other branch the
    // downloaded one.
    return IsShipped(keyword) && (is_local || !manager->IsAppDownloaded(keyword));
}

bool DataManager::IsAppDownloaded(const std::string& keyword, bool is_local)
{
    return PlaysShippedApp(keyword, is_local) || manager->IsAppDownloaded(keyword);
}

void DataManager::OnEvent(const BGLManagerEvents& event)
{
    // Try an exact match first, because one keyword may contain another.
    const std::string keyword =
        BranchManager::HasBranch(event.result) ? event.result : BranchManager::GetFixedKeyword(event.result);
    if (event.type == BGLManagerEvents::DOWNLOAD_COMPLETED) {
        Quibbo::AppDownloaded(keyword);
    } else if (event.type == BGLManagerEvents::DOWNLOAD_FAILED) {
        if (BranchManager::IsDownloaded(keyword))
            return; // only an update has failed, and the child can play the copy that is there
        // Reached only if there is neither a shipped nor a downloaded copy, so nothing playable is
        // lost. The shell is told last, after the removal was requested.
        RemoveApp(keyword);
        GlobalMessage::Show("Please check your internet connection and try again.");
        Quibbo::BranchOpenFailed(keyword);
    } else if (event.type == BGLManagerEvents::REMOVE_COMPLETED) {
        Quibbo::AppRemoved(keyword);
    }
}

} // namespace Velm::Bumbleglen
