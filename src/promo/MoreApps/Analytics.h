#pragma once

#include "telemetry/GoogleAnalytics.h"

#include <map>

namespace Velm::Quibbo::MoreApps
{

/// Sends an event to the hub's own web-analytics property.
void TrackHubEvent(const std::string& category, const std::string& action, const std::string& label = "",
                   double value = GoogleAnalytics::NO_VALUE);
/// Sends a "More Apps" event to the cross-promotion property.
void TrackPromoEvent(const std::string& action, const std::string& label);
void TrackFlurryEvent(const std::string& name, const std::map<std::string, std::string>& properties);

} // namespace Velm::Quibbo::MoreApps
