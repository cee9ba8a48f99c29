/*
 * Turns an ad event into a single POST that carries its data in the query string. An event is
 * logged and dropped unless an app is open, that app has a bundle id and all four texts are filled
 * in.
 */
#include "telemetry/ServiceIntegrations/CustomEventsTracker.h"

#include "core/Configuration/MakerSettings.h"
#include "core/Storage/Data.h"
#include "data/AppData/AppData.h"
#include "telemetry/QueryValue.h"
#include "telemetry/ServiceIntegrations/Hit.h"

namespace Velm
{

void CustomEventsTracker::TrackEvent(const std::string& category, const std::string& action,
                                     const std::string& label, const std::string& value)
{
    const auto refuse = [](const std::string& reason) {
        Runtime::Log(
            "Velm.ServiceIntegrations.CustomEventsTracker.TrackEvent(): Unable to form tracker url, " +
            reason);
    };
    // This test must stay first, because the next step reads the bundle id through the pointer.
    if (!Data::current_app)
        return refuse("current app is not defined.");
    const std::string& bundle_id = Data::current_app->bundle_id;
    if (bundle_id.empty())
        return refuse("current app has no budle id.");
    if (category.empty() || action.empty() || label.empty() || value.empty())
        return refuse("one or more parameters are empty.");
    // Each value is encoded separately, so that an "&" or "=" inside it cannot start another
    // parameter.
    SendHit(MakerSettings::custom_events_url + "?bundle_id=" + QueryValue(bundle_id) +
                "&event_category=" + QueryValue(category) + "&event_action=" + QueryValue(action) +
                "&event_label=" + QueryValue(label) + "&value=" + QueryValue(value),
            "POST");
}

} // namespace Velm
