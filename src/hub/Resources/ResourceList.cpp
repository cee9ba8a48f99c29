/*
 * Keeps the resources in one static list, starts their loading and answers questions about their
 * progress. InitResources fills the list, and Update, called regularly, renews pictures that have
 * become too coarse and starts resources that are still waiting. Progress is counted afresh from
 * the states of the resources on each request.
 */
#include "hub/Resources/ResourceList.h"

#include "runtime/base/Numbers.h"

#include <algorithm>

namespace Velm::Bumbleglen
{

using namespace Runtime;

namespace
{

size_t CountIn(int state)
{
    const auto& all = ResourceList::resource_list;
    return std::count_if(all.begin(), all.end(), [&](const auto& each) { return each->state == state; });
}

} // namespace

void ResourceList::InitResources(const Value& entries, const Names& packed)
{
    for (const Value& entry : entries.Items())
        resource_list.push_back(Make<Resource>(entry));
    // This comes before loading, so that the resources already know they are packed when their
    // files have been checked. It covers the whole list, including resources from earlier calls.
    KeepPacked(packed);
    for (const Ref<Resource>& resource : resource_list)
        if (resource->state == Resource::STAT_NONE)
            resource->Load();
}

void ResourceList::Update(double)
{
    // Costs little when repeated, since it returns at once for a resource that is packed, being
    // decoded or sharp enough.
    for (const Ref<Resource>& resource : resource_list)
        resource->Unpack(); // the window may have grown
    if (resources_loaded || IsLoading())
        return;
    for (const Ref<Resource>& resource : resource_list)
        if (resource->state == Resource::STAT_NONE)
            return resource->Load();
}

void ResourceList::Destroy()
{
    resource_list.clear();
    resources_loaded = false;
}

bool ResourceList::IsResourcesLoaded()
{
    // A failed resource doesn't count as loaded, but an empty list passes.
    if (CountIn(Resource::STAT_LOADED) < resource_list.size())
        return false;
    // Ends the search for waiting resources in Update, until Destroy resets it.
    resources_loaded = true;
    return true;
}

bool ResourceList::IsLoading()
{
    return CountIn(Resource::STAT_LOADING) > 0;
}

double ResourceList::GetCompletionNum()
{
    if (resource_list.empty())
        return Numbers::NONE;
    // Three loaded out of four give 0.75; without the conversion the integer division would give 0
    // until the last one.
    return double(CountIn(Resource::STAT_LOADED)) / double(resource_list.size());
}

Ref<Resource> ResourceList::GetResourceByName(const std::string& name)
{
    for (const Ref<Resource>& resource : resource_list)
        if (resource->name == name)
            return resource;
    return nullptr;
}

Ref<MapPicture> ResourceList::GetPicture(const std::string& name)
{
    const Ref<Resource> resource = GetResourceByName(name);
    return resource ? resource->GetPicture() : nullptr;
}

Ref<Sound> ResourceList::GetSound(const std::string& name)
{
    const Ref<Resource> resource = GetResourceByName(name);
    return resource ? resource->GetSound() : nullptr;
}

void ResourceList::KeepPacked(const Names& names)
{
    for (const Ref<Resource>& resource : resource_list)
        resource->SetPacked(names.count(resource->name) > 0);
}

} // namespace Velm::Bumbleglen
