#pragma once

#include "telemetry/ABTesting/ABTest.h"

#include <vector>

namespace Velm
{

/// Puts a new installation into one variant of one test. Whoever does something in several ways asks:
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

    /// Draws the test, in the installation's first run alone. Throws when the drawn one has no variants.
    static void InitWithXML(const Runtime::Xml& xml);
    /// The variant that was drawn of that test; none when it was another or no test.
    static Runtime::Ref<ABTestVariant> GetVariant(int test_id);

    static inline std::vector<Runtime::Ref<ABTest>> ab_tests;
    static inline Runtime::Ref<ABTest> selected_test;
    static inline Runtime::Ref<ABTestVariant> active_variant;

private:
    static bool SelectTest();
    static void StartTest();
};

} // namespace Velm
