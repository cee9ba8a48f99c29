#pragma once

#include "telemetry/ABTesting/ABTestVariant.h"

#include <vector>

namespace Velm
{

/// An A/B test from the remote configuration. Some of the players get one of its variants.
class ABTest : public Runtime::Object
{
public:
    void InitWithXML(const Runtime::Xml& xml);

    int test_id = 0;
    double percentage = 0; // the probability of being in the test, 0 to 1
    std::vector<Runtime::Ref<ABTestVariant>> variants;
};

} // namespace Velm
