/*
 * Reads one icon entry of a map and decides whether it can be used. The constructor looks up the
 * picture, and IsValid checks the branch, so that IconRow can drop entries that lead nowhere.
 */
#include "hub/MapTemplate/PlayIcon.h"

#include "core/Debugging/ErrorLog.h"
#include "hub/AppData/BranchManager.h"
#include "hub/Resources/ResourceList.h"

namespace Velm::Bumbleglen
{

PlayIcon::PlayIcon(const Runtime::Value& entry)
    : name(entry["name"].Text())
    , res_name(entry["res"].Text())
    , resource(ResourceList::GetResourceByName(res_name))
    , keyword(entry["keyword"].Text())
{
    // A missing resource is only logged. The picture then stays null, and IsValid doesn't reject
    // the icon for it.
    if (resource)
        picture = resource->GetPicture();
    else
        ErrorLog::Trace("===== Resource: " + name + " is NULL! =====", ErrorLog::INFORMATION);
}

bool PlayIcon::IsValid() const
{
    if (keyword.empty()) {
        ErrorLog::Trace("===== Branch keyword is NULL name: " + name + " resource name: " + res_name +
                            " =====",
                        ErrorLog::INFORMATION);
        return false;
    }
    // Slots later pass the keyword to BranchManager, so an icon with an unknown branch must not
    // get into the row.
    if (!BranchManager::HasBranch(keyword)) {
        ErrorLog::Trace("===== Branch with keyword: " + keyword + " is missing in branch data list =====",
                        ErrorLog::INFORMATION);
        return false;
    }
    return true;
}

} // namespace Velm::Bumbleglen
