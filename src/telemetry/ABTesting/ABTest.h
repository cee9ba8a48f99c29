#pragma once

#include "telemetry/ABTesting/ABTestVariant.h"

#include <vector>

namespace Velm
{

/// A test of the remote configuration: some of the players get one of its variants.
class ABTest : public Runtime::Object
{
public:
    void InitWithXML(const Runtime::Xml& xml);

    int test_id = 0;
    double percentage = 0; // the chance of getting into it, 0 to 1
    std::vector<Runtime::Ref<ABTestVariant>> variants;
};

} // namespace Velm
