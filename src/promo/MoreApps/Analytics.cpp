/*
 * Passes the events of this module on to three separate trackers; nothing is kept here between
 * calls.
 */
#include "promo/MoreApps/Analytics.h"

#include "core/Configuration/QuibboConfig.h"
#include "core/Storage/Data.h"
#include "telemetry/ServiceIntegrations/FlurryAnalytics.h"

namespace Velm::Quibbo::MoreApps
{

using namespace Runtime;

void TrackHubEvent(const std::string& category, const std::string& action, const std::string& label,
                   double value)
{
    // A tracker is made for each event, with the id the configuration holds at that moment.
    Make<GoogleAnalytics>(QuibboConfig::google_analytics_id)->TrackEvent(category, action, label, value);
}

void TrackPromoEvent(const std::string& action, const std::string& label)
{
    // Without this tracker the event is dropped.
    if (Data::more_apps_analytics)
        Data::more_apps_analytics->TrackEvent("More Apps", action, label);
}

void TrackFlurryEvent(const std::string& name, const std::map<std::string, std::string>& properties)
{
    // The properties are copied into the map type that the tracker takes.
    Value map = Value::NewMap();
    for (const auto& [key, value] : properties)
        map.Entries().Set(key, value);
    FlurryAnalytics::TrackEvent(name, map);
}

} // namespace Velm::Quibbo::MoreApps
