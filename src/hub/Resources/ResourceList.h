#pragma once

#include "hub/Resources/Resource.h"

#include <set>
#include <string>
#include <vector>

namespace Velm::Bumbleglen
{

/// All resources of the world map, by name. Branches have a store of their own.
class ResourceList
{
public:
    using Names = std::set<std::string>;

    /// Adds a resource for each entry and loads them all at once; the pictures of some stay packed.
    static void InitResources(const Runtime::Value& entries, const Names& packed = {});
    static void Update(double dt);
    static void Destroy();

    static bool IsResourcesLoaded();  // every one of them
    static bool IsLoading();          // any of them
    static double GetCompletionNum(); // the share that is loaded; not a number while there are none

    static Runtime::Ref<Resource> GetResourceByName(const std::string& name); // the first, or none
    /// None for a name that has no picture.
    static Runtime::Ref<MapPicture> GetPicture(const std::string& name);
    static Runtime::Ref<Runtime::Sound> GetSound(const std::string& name);

    /// Packs the pictures of these and unpacks all others.
    static void KeepPacked(const Names& names);

    static inline std::vector<Runtime::Ref<Resource>> resource_list;
    static inline bool resources_loaded = false;
};

} // namespace Velm::Bumbleglen
