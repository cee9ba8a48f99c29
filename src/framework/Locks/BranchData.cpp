/*
 * Converts the fields of a map link from XML and back. `Init` hands each number's current value to
 * `read` as the fallback, so an empty element leaves the defaults in place, and a later call
 * changes only the numbers and flags that it finds.
 */
#include "framework/Locks/BranchData.h"

#include "runtime/base/Numbers.h"

namespace Velm::Kivoro
{

using namespace Runtime;

BranchData::BranchData(const Xml& object)
{
    Init(object);
}

void BranchData::Init(const Xml& object)
{
    const auto read = [&](const char* name, int absent) {
        const Xml element = object.Child(name);
        return element ? Numbers::Integer(element.Text()) : absent;
    };
    branch_id = read("branch_id", branch_id);
    link_scene_id = read("link_scene_id", link_scene_id);
    // Flags are stored as numbers, and those above 0 mean true. The old flag serves as 0 or 1 if
    // the element is absent.
    coins_active = read("coins_active", coins_active) > 0;
    coins_price = read("coins_price", coins_price);
    facebook_active = read("facebook_active", facebook_active) > 0;
    transition = read("transition", transition);
    resource_id = object.Child("img_id").Text();
}

std::string BranchData::GetXML() const
{
    const auto element = [](const std::string& name, int value) {
        return "<" + name + ">" + Numbers::ToText(value) + "</" + name + ">";
    };
    return element("branch_id", branch_id) + element("link_scene_id", link_scene_id) +
           element("coins_active", coins_active) + element("coins_price", coins_price) +
           element("facebook_active", facebook_active) + element("transition", transition);
}

} // namespace Velm::Kivoro
