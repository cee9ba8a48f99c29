/*
 * Keeps the open branch's resources in a list for walking through them and in a map for finding
 * them by id. Descriptions from XML or JSON update a registered resource or create one, which then
 * goes through AddNew. Resources without an id get negative ones, counted down from the start
 * value that Init sets. Destroy empties everything and lets the next Init start over.
 */
#include "data/Resources/ResourceList.h"

#include "core/Debugging/ErrorLog.h"
#include "data/Resources/PictureBudget.h"
#include "data/Resources/ResourceUtils.h"

#include "runtime/base/Numbers.h"
#include "runtime/base/Value.h"
#include "runtime/data/Xml.h"

#include <algorithm>

using namespace Runtime;

namespace Velm::Kivoro
{

namespace
{

Ref<Resource> FindRegistered(int id)
{
    const auto found = ResourceList::resources_assoc.find(id);
    return found == ResourceList::resources_assoc.end() ? nullptr : found->second;
}

/// Initialises the resource with this id from the description, creating and registering it if it is new.
template <class Description>
Ref<Resource> Read(const std::string& id, const Description& description,
                   void (Resource::*init)(const Description&))
{
    // A known resource is initialised again in place, so objects that already hold it see the new
    // data.
    Ref<Resource> resource = FindRegistered(Numbers::Integer(id));
    const bool is_new = !resource;
    if (is_new)
        resource = Make<Resource>();
    (resource.Get()->*init)(description);
    // Registration follows initialisation because AddNew files the resource under the id it has by
    // then, and looks at `saved`.
    if (is_new)
        ResourceList::AddNew(resource);
    return resource;
}

} // namespace

void ResourceList::Init()
{
    if (initialized)
        return;
    // NextLocalId decrements first, so the first local id is -3. This keeps clear of 0 and -1,
    // which GetResource treats as no resource.
    last_id = -2;
    initialized = true;
}

Ref<Resource> ResourceList::GetResourceFromXML(const Xml& element)
{
    Init();
    if (element.IsAbsent()) {
        ErrorLog::Trace("ResourceList.GetResourceFromXML data is null");
        return nullptr;
    }
    return Read(element.Attribute("id"), element, &Resource::InitWithXML);
}

Ref<Resource> ResourceList::GetResourceFromJSON(const Value& record)
{
    return Read(record["id"].ToText(), record, &Resource::InitWithJSON);
}

void ResourceList::AddNew(const Ref<Resource>& resource)
{
    resources.push_back(resource);
    // The id must be settled before the map entry is made, or resources without one would all
    // share the key 0.
    if (resource->id == 0)
        resource->id = NextLocalId();
    resources_assoc[resource->id] = resource;
    if (!resource->saved && resource->id < 0 &&
        std::find(unsaved_resources.begin(), unsaved_resources.end(), resource) == unsaved_resources.end())
        unsaved_resources.push_back(resource);
}

int ResourceList::NextLocalId()
{
    return --last_id;
}

Ref<Resource> ResourceList::GetResource(int id)
{
    if (id == 0 || id == -1)
        return nullptr;
    // Looking a resource up counts as using it, which puts off its unloading.
    if (Ref<Resource> found = FindRegistered(id)) {
        found->ResetAge();
        return found;
    }
    ErrorLog::Trace("ResourceList.GetResource: Resource not found, id: " + Numbers::ToText(id));
    // The placeholder stays out of the list, so a description read later can still register the
    // real resource under this id. The id is set before InitEmpty so that the red picture can show
    // it.
    auto unknown = Make<Resource>();
    unknown->id = id;
    unknown->InitEmpty();
    return unknown;
}

Ref<Resource> ResourceList::GetResource(std::string_view reference)
{
    return GetResource(ResourceUtils::ParseID(reference));
}

void ResourceList::ClearSmartObjects()
{
    for (const Ref<Resource>& resource : resources)
        if (resource->bitmap_data)
            resource->new_bitmap_data = nullptr;
}

void ResourceList::Destroy()
{
    // Each resource frees its data explicitly, since clearing the lists drops only their own
    // references and others may still hold the resource.
    for (const Ref<Resource>& resource : resources)
        resource->Destroy();
    resources.clear();
    resources_assoc.clear();
    unsaved_resources.clear();
    PictureBudget::Reset();
    ResourceUtils::ForgetPlaceholders();
    last_id = 0;
    initialized = false;
}

} // namespace Velm::Kivoro
