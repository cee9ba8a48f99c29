/*
 * Passes ad requests to the Chartboost extension and turns its status reports into
 * ChartboostEvents. The shared object made by GetInstance subscribes to the extension in its
 * constructor; ExtStatus then parses each report and calls the listeners registered with On.
 */
#include "ads/Chartboost.h"

#include "runtime/data/Json.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

Ref<Chartboost> instance;

/// Returns the flat JSON object in a level: from its first "{", or else its start, to its first "}".
std::string CleanJSONString(const std::string& level)
{
    const size_t end = level.find('}');
    if (end == std::string::npos)
        return "";
    // A missing "{" gives npos, the largest size_t, so one comparison covers both a missing brace
    // and one after the "}". For example, ok{"a":1}x is cut to {"a":1}.
    const size_t brace = level.find('{');
    const size_t start = brace < end ? brace : 0;
    return level.substr(start, end + 1 - start);
}

} // namespace

Ref<Chartboost> Chartboost::GetInstance()
{
    if (!instance)
        instance = Make<Chartboost>();
    return instance;
}

void Chartboost::Reset()
{
    // Listeners go with the old object and have to be added again on the next one.
    instance = nullptr;
}

Chartboost::Chartboost()
    : ext_context(Extension::Open(EXTENSION_ID))
{
    if (!ext_context)
        throw Error("ChartboostWrapper ext_context was not created");
    ext_context->on_status.Add(this, &Chartboost::ExtStatus);
}

bool Chartboost::Init(const std::string& app_id, const std::string& app_signature,
                      bool restrict_data_collection)
{
    return ext_context->Call("ChartboostInit", {app_id, app_signature, restrict_data_collection}).Flag();
}

// The location names the ad's place, so showing a cached ad takes the same location.
bool Chartboost::CacheInterstitial(const std::string& location)
{
    return ext_context->Call("ChartboostCacheInterstitial", {location}).Flag();
}

bool Chartboost::CacheRewardedVideo(const std::string& location)
{
    return ext_context->Call("ChartboostCacheRewardedVideo", {location}).Flag();
}

bool Chartboost::ShowInterstitial(const std::string& location)
{
    return ext_context->Call("ChartboostShowInterstitial", {location}).Flag();
}

bool Chartboost::ShowRewardedVideo(const std::string& location)
{
    return ext_context->Call("ChartboostShowRewardedVideo", {location}).Flag();
}

void Chartboost::ExtStatus(const std::string& code, const std::string& level)
{
    ChartboostEvents event;
    // Parsing comes first, so even a report with a known code brings no event if its level cannot
    // be read.
    try {
        event.result = Json::Read(CleanJSONString(level));
    } catch (const Error&) {
        return;
    }
    // The first name found in the code wins, and a code with none of them ends without an event.
    for (const char* type : ChartboostEvents::ALL)
        if (code.find(type) != std::string::npos) {
            event.type = type;
            return On(type)(event);
        }
}

} // namespace Velm::Kivoro
