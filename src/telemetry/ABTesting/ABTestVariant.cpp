/*
 * Takes a variant's id and parameter text either from XML or as plain values.
 */
#include "telemetry/ABTesting/ABTestVariant.h"

#include "runtime/base/Numbers.h"
#include "runtime/data/Xml.h"

namespace Velm
{

using namespace Runtime;

void ABTestVariant::InitWithXML(const Xml& xml)
{
    const Xml id = xml.Child("variant_id");
    const Xml text = xml.Child("params");
    // An incomplete element changes nothing: the id stays 0 and the params stay empty.
    if (id && text)
        SetParams(Numbers::ToInt(Numbers::WholeReal(id.Text())), text.Text());
}

void ABTestVariant::SetParams(int id, const std::string& text)
{
    variant_id = id;
    params = text;
}

} // namespace Velm
