/*
 * On a first run in an enabled country, draws one test, then one of its variants, and writes the
 * result to SavedData. InitWithXML drives the order: parse the tests, SelectTest, then StartTest,
 * which needs the two references that SelectTest sets. GetVariant reads SavedData alone, so it
 * still answers on later runs, when the static lists stay empty.
 */
#include "telemetry/ABTesting/ABTesting.h"

#include "core/Configuration/Config.h"
#include "core/Debugging/ErrorLog.h"
#include "core/Storage/SavedData.h"
#include "telemetry/StatsTrackerV2.h"

#include "runtime/base/Numbers.h"
#include "runtime/base/Random.h"
#include "runtime/data/Xml.h"

namespace Velm
{

using namespace Runtime;

namespace
{

template <class T>
const Ref<T>& DrawFrom(const std::vector<Ref<T>>& list)
{
    // A draw of 0.6 from three entries gives 1.8, which is cut to index 1. The list must not be
    // empty.
    return list[size_t(Random::Next() * double(list.size()))];
}

/// Checks only the country's first occurrence in the list, and only the text that follows it.
bool IsIn(const std::string& countries, const std::string& country)
{
    const size_t place = countries.find(country);
    if (place == std::string::npos)
        return false;
    const size_t end = place + country.size();
    return end == countries.size() || countries[end] == ';';
}

} // namespace

void ABTesting::InitWithXML(const Xml& xml)
{
    // Requiring an ab_test child here also keeps the list that SelectTest draws from non-empty.
    if (!SavedData::first_run || !xml.Child("ab_test") ||
        !IsIn(xml.Child("enabled_countries").Text(), Config::country))
        return;
    for (const Xml& element : xml.Children("ab_test")) {
        ab_tests.push_back(Make<ABTest>());
        ab_tests.back()->InitWithXML(element);
    }
    if (!SelectTest())
        return ErrorLog::Trace("AB Test not selected", ErrorLog::SCREEN);
    ErrorLog::Trace("Selected test_id " + Numbers::ToText(selected_test->test_id) + " active variant id " +
                        Numbers::ToText(active_variant->variant_id),
                    ErrorLog::SCREEN);
    // Overrides the configured value. The ab_tests key is applied after the stats_tracker keys, so
    // they don't undo this.
    Config::stats_tracker_enabled = true;
    StartTest();
}

bool ABTesting::SelectTest()
{
    const Ref<ABTest> drawn = DrawFrom(ab_tests);
    // With a percentage of 0.25, draws below 0.25 enter the test. The negated form also turns NaN
    // into "not selected".
    if (!(Random::Next() < drawn->percentage))
        return false;
    // Thrown before anything is assigned, so no half-made selection remains or is saved.
    if (drawn->variants.empty())
        throw Error("the test " + Numbers::ToText(drawn->test_id) + " has no variants");
    selected_test = drawn;
    active_variant = DrawFrom(drawn->variants);
    return true;
}

void ABTesting::StartTest()
{
    const int test_id = selected_test->test_id;
    const int variant_id = active_variant->variant_id;
    SavedData::Set("selected_test_id", test_id);
    SavedData::Set("active_variant_id", variant_id);
    SavedData::Set("active_variant_params", active_variant->params);
    StatsTrackerV2::TrackStartTest(test_id, variant_id, active_variant->params);
    ErrorLog::Trace("selected_test.test_id " + Numbers::ToText(test_id) + " active_variant.variant_id " +
                        Numbers::ToText(variant_id) + " active_variant.params " + active_variant->params,
                    ErrorLog::SCREEN);
}

Ref<ABTestVariant> ABTesting::GetVariant(int test_id)
{
    if (!Value::EqualAsText(SavedData::Get("selected_test_id"), test_id))
        return nullptr;
    // Builds a new object from the saved values, because active_variant is set only during the run
    // that made the draw.
    auto variant = Make<ABTestVariant>();
    variant->SetParams(SavedData::GetInt("active_variant_id"),
                       SavedData::Get("active_variant_params").ToText());
    return variant;
}

} // namespace Velm
