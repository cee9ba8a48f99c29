/*
 * Links a scene to a resource that ResourceList shares between scenes, and counts its uses.
 */
#include "data/Resources/ResourceRelation.h"

#include "data/Resources/ResourceList.h"

#include "runtime/base/Numbers.h"
#include "runtime/data/Xml.h"

using namespace Runtime;

namespace Velm::Kivoro
{

ResourceRelation::ResourceRelation(const Xml& element)
{
    id = Numbers::Integer(element.Attribute("rel_id"));
    res = ResourceList::GetResourceFromXML(element);
    // This writes to the shared resource, so the relation read last decides.
    if (res)
        res->smart_object = Numbers::Integer(element.Attribute("smart_object"));
}

void ResourceRelation::Used()
{
    use_count++;
    changed = true;
}

} // namespace Velm::Kivoro
