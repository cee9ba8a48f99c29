// What the ad manager writes for the debug console.

#include "ads/Ads/AdServicesState.h"
#include "core/Debugging/ErrorLog.h"

#include "runtime/base/Numbers.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

// Indexed by `AdServices::state`, so the order must follow that enum: state 2 prints as ENABLED.
// PrintStatus uses `at`, which throws for a state without a name here.
constexpr std::array STATE_NAMES = {"DISABLED", "LOADING_CONFIG", "ENABLED", "SHOWING_AD"};

void Print(const std::string& line)
{
    ErrorLog::Trace(line, ErrorLog::SCREEN);
}

void PrintService(size_t index, AdService& service)
{
    Print("\n       ==========Service[" + std::to_string(index) + "]: " + service.title +
          "==========       \n");
    Print(service.title + " showing in " + std::to_string(service.locations.size()) + " locations: ");
    for (size_t i = 0; i < service.locations.size(); i++) {
        AdLocation& location = *service.locations[i];
        const std::string type = location.GetActiveType(); // before `IsLoaded` chooses another ad
        Print("Location [" + std::to_string(i) + "]: " + location.keyword + ",\t type = " + type +
              ",loaded = " + Value(location.IsLoaded()).ToText() +
              ", show count = " + Numbers::ToText(service.ad_show_counts[location.keyword]));
    }
}

void PrintCollectedLines(AdService& service)
{
    const std::string opening = "\n =============== [ADS LOG] " + service.title;
    // Without collected lines, a single line says so and the closing line is left out.
    if (!service.MessageExists())
        return Print(opening + " has no message: ================= \n");
    Print(opening + " generated the following message: =================");
    service.PrintLogMessage();
    Print("=============== [ADS LOG] End of " + service.title + " message: ================= \n");
}

} // namespace

void AdServices::PrintStatus()
{
    Print(std::string("\n ===================== [ADS LOG] Current AdServices state is ") +
          STATE_NAMES.at(size_t(state)) + ", start report.. ===================== \n");
    // The countdowns aren't stopped at zero: one of 10 seconds reads -2 after 12 seconds, which
    // means that it has run out. One that isn't a number was never set.
    Print("ad_timeout_close = " + Numbers::ToText(ad_manager.ad_timeout_close));
    Print("ad_timeout = " + Numbers::ToText(ad_manager.ad_timeout));
    Print("ad_show_interval = " + Numbers::ToText(ad_show_interval));
    Print("banner_interval = " + Numbers::ToText(ad_manager.banner_interval));
    Print("banner_timeout = " + Numbers::ToText(ad_manager.banner_timeout));
    // Tells a manager that was never given networks from one whose list turned out empty.
    if (ad_manager.has_service_list)
        Print("Total number of ad services: " + std::to_string(ad_manager.ad_services.size()));
    else
        Print("ad_services null");
    for (size_t i = 0; i < ad_manager.ad_services.size(); i++)
        PrintService(i, *ad_manager.ad_services[i]);
    Print("\n ===================== [ADS LOG] End of AdServices report.. ===================== ");
}

void AdServices::EnableLogging()
{
    // Must precede the call, because UpdateServicesLogging passes this flag on to the services.
    ad_log_enabled = true;
    UpdateServicesLogging();
}

void AdServices::DisableLogging()
{
    ad_log_enabled = false;
    UpdateServicesLogging();
}

// Brings the services now in the list into line with `ad_log_enabled`. On enabling, it first
// prints what each has collected so far, so that the earlier lines aren't missing from the
// console; on disabling, it prints nothing.
void AdServices::UpdateServicesLogging()
{
    for (const Ref<AdService>& service : ad_manager.ad_services) {
        service->SetLogging(ad_log_enabled);
        if (ad_log_enabled)
            PrintCollectedLines(*service);
    }
    if (ad_log_enabled && ad_manager.has_service_list)
        Print("\n =============== [ADS LOG] AdServices will now continue to print logs in real-time.. "
              "================= \n");
}

} // namespace Velm::Kivoro
