#pragma once

#include "data/Resources/Resource.h"

#include <string_view>
#include <unordered_map>
#include <vector>

namespace Velm::Kivoro
{

/// All resources of the open branch by their ids. Its scenes fill it while they are read, and it is emptied
/// when the branch closes. In between a resource may be unloaded, but never leaves the list.
class ResourceList
{
public:
    static void Init(); // nothing when it has been done

    /// The resource of a `resource` element, registered if it wasn't yet; none for an absent element.
    static Runtime::Ref<Resource> GetResourceFromXML(const Runtime::Xml& element);
    static Runtime::Ref<Resource> GetResourceFromJSON(const Runtime::Value& record);
    /// Registers a resource. One without an id gets the next local one.
    static void AddNew(const Runtime::Ref<Resource>& resource);
    static int NextLocalId(); // -3, -4 ...

    /// None for the ids 0 and -1; for an unknown one a placeholder that is not registered.
    static Runtime::Ref<Resource> GetResource(int id);
    /// By a reference as scenes have it: "res17". Anything else names no resource, plain numbers included.
    static Runtime::Ref<Resource> GetResource(std::string_view reference);

    static void ClearSmartObjects(); // drops what scenes have drawn
    static void Destroy();           // frees everything

    static inline std::vector<Runtime::Ref<Resource>> resources;
    static inline std::unordered_map<int, Runtime::Ref<Resource>> resources_assoc;
    static inline std::vector<Runtime::Ref<Resource>> unsaved_resources; // only in the builder so far
    static inline int last_id = 0;
    static inline bool initialized = false;
};

} // namespace Velm::Kivoro
