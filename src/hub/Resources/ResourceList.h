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

    /// Adds a resource for each entry and loads them all at once. The pictures named in `packed` stay
    /// undecoded.
    static void InitResources(const Runtime::Value& entries, const Names& packed = {});
    static void Update(double dt);
    static void Destroy();

    static bool IsResourcesLoaded();  // true if all are loaded
    static bool IsLoading();          // true if any is loading
    static double GetCompletionNum(); // the fraction that is loaded; NaN if the list is empty

    static Runtime::Ref<Resource> GetResourceByName(const std::string& name); // the first match, or null
    /// Returns null if there is no picture with this name.
    static Runtime::Ref<MapPicture> GetPicture(const std::string& name);
    static Runtime::Ref<Runtime::Sound> GetSound(const std::string& name);

    /// Packs the named pictures and unpacks all others.
    static void KeepPacked(const Names& names);

    static inline std::vector<Runtime::Ref<Resource>> resource_list;
    static inline bool resources_loaded = false;
};

} // namespace Velm::Bumbleglen
