#pragma once

#include "telemetry/ABTesting/ABTest.h"

#include <vector>

namespace Velm
{

/// Assigns a new installation to one variant of one test. Code that has variants asks which one to use:
///
///     const Ref<ABTestVariant> variant = ABTesting::GetVariant(ABTesting::TEST_DAILY_BONUS);
///     if (variant && variant->variant_id == 2)
class ABTesting
{
public:
    enum
    {
        TEST_CONTINUE_POPUP = 1,
        TEST_RES_OPT = 2,
        TEST_PANEL_AD = 3,
        TEST_DAILY_BONUS = 4
    };

    /// Picks a test at random, only on the installation's first run. Throws if that test has no variants.
    static void InitWithXML(const Runtime::Xml& xml);
    /// Returns the variant picked for this test, or null if another test or no test was picked.
    static Runtime::Ref<ABTestVariant> GetVariant(int test_id);

    static inline std::vector<Runtime::Ref<ABTest>> ab_tests;
    static inline Runtime::Ref<ABTest> selected_test;
    static inline Runtime::Ref<ABTestVariant> active_variant;

private:
    static bool SelectTest();
    static void StartTest();
};

} // namespace Velm
