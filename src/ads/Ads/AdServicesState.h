#pragma once

#include "ads/Ads/AdService.h"
#include "ads/Ads/AdServices.h"

namespace Velm::Kivoro
{

/// What the ad manager keeps to itself. Its sources share it; the game never needs it. A countdown that is
/// not a number holds nothing back.
struct AdServicesState
{
    /// Returns the first service of that network, or null.
    Runtime::Ref<AdService> Find(int service_id) const;

    std::vector<Runtime::Ref<AdService>> ad_services;
    bool has_service_list = false; // a service was started or a configuration read, even one without networks
    size_t service_iterator = 0;   // the service that may ask for a load next
    Runtime::Ref<AdService> active_service; // whose ad is showing
    std::vector<Runtime::Ref<AdLocation>> selected_locations;
    std::map<std::string, std::vector<std::string>> ad_priorities; // network ids by the type of ad
    Runtime::Weak<Runtime::Container> stage;

    // Seconds
    double ad_timeout = AdServices::NEVER;            // until an ad between scenes may come
    double branch_end_ad_timeout = AdServices::NEVER; // until one at the end of a branch may
    double banner_timeout = AdServices::NEVER;
    double banner_interval = AdServices::NEVER;
    double ad_timeout_close = AdServices::NEVER; // for which the spinner has been waiting

    double start_time = AdServices::NEVER; // milliseconds
    bool show_new_ads = false;
    bool chartboost_initialised = false; // ahead of the configuration
    bool dravik_initialised = false;
    bool first_ad_called = false; // the first rewarded video of the run was reported
};

inline AdServicesState ad_manager;

} // namespace Velm::Kivoro
