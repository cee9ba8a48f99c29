/*
 * Fills a test from its configuration element and builds one variant object for each
 * ab_test_variant child.
 */
#include "telemetry/ABTesting/ABTest.h"

#include "runtime/base/Numbers.h"
#include "runtime/data/Xml.h"

namespace Velm
{

using namespace Runtime;

void ABTest::InitWithXML(const Xml& xml)
{
    const Xml id = xml.Child("test_id");
    const Xml chance = xml.Child("percentage");
    // Without both children the test stays at percentage 0 with no variants, so SelectTest never
    // enters it.
    if (!id || !chance)
        return;
    test_id = Numbers::ToInt(Numbers::WholeReal(id.Text()));
    percentage = Numbers::WholeReal(chance.Text());
    for (const Xml& element : xml.Children("ab_test_variant")) {
        variants.push_back(Make<ABTestVariant>());
        variants.back()->InitWithXML(element);
    }
}

} // namespace Velm
