#pragma once

#include "runtime/base/Ref.h"

#include <string>

namespace Runtime
{
class Xml;
}

namespace Velm
{

/// One of the alternatives that an `ABTest` compares.
class ABTestVariant : public Runtime::Object
{
public:
    void InitWithXML(const Runtime::Xml& xml);
    void SetParams(int id, const std::string& text);

    int variant_id = 0;
    std::string params;
};

} // namespace Velm
