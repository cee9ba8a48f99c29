#pragma once

#include "data/Resources/Resource.h"

#include <string_view>
#include <unordered_map>
#include <vector>

namespace Velm::Kivoro
{

/// All resources of the open branch, by id. The list is filled while the scenes are read and emptied when the
/// branch closes. In between, a resource may be unloaded but stays in the list.
class ResourceList
{
public:
    static void Init(); // a second call does nothing

    /// Returns the resource that a `resource` element describes, and registers it if it is new. Returns null
    /// for an absent element.
    static Runtime::Ref<Resource> GetResourceFromXML(const Runtime::Xml& element);
    static Runtime::Ref<Resource> GetResourceFromJSON(const Runtime::Value& record);
    /// Registers a resource. One without an id gets the next local one.
    static void AddNew(const Runtime::Ref<Resource>& resource);
    static int NextLocalId(); // returns -3, -4 and so on

    /// Returns null for the ids 0 and -1. For an unknown id it returns a new placeholder, which is not
    /// registered. Side effect: resets the resource's age.
    static Runtime::Ref<Resource> GetResource(int id);
    /// Looks up a reference such as "res17". Returns null for text that is not a reference, including plain
    /// numbers.
    static Runtime::Ref<Resource> GetResource(std::string_view reference);

    /// Discards the pictures that scenes have drawn into loaded smart objects. Their files stay.
    static void ClearSmartObjects();
    /// Frees all resources and empties the list.
    static void Destroy();

    static inline std::vector<Runtime::Ref<Resource>> resources;
    static inline std::unordered_map<int, Runtime::Ref<Resource>> resources_assoc;
    /// Created in the builder and not saved yet.
    static inline std::vector<Runtime::Ref<Resource>> unsaved_resources;
    static inline int last_id = 0;
    static inline bool initialized = false;
};

} // namespace Velm::Kivoro
