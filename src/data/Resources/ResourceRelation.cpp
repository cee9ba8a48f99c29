#include "data/Resources/ResourceRelation.h"

#include "data/Resources/ResourceList.h"

#include "runtime/base/Numbers.h"
#include "runtime/data/Xml.h"

using namespace Runtime;

namespace Velm::Kivoro
{

ResourceRelation::ResourceRelation(const Xml& element)
{
    const auto number = [&](const char* attribute) {
        return Numbers::ToInt(Numbers::LeadingInteger(element.Attribute(attribute)));
    };
    id = number("rel_id");
    res = ResourceList::GetResourceFromXML(element);
    if (res)
        res->smart_object = number("smart_object");
}

void ResourceRelation::Used()
{
    use_count++;
    changed = true;
}

} // namespace Velm::Kivoro
