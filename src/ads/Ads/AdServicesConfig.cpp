// How the ad manager gets its networks: from the remote configuration, or ahead of it.

#include "ads/Ads/AdServicesState.h"
#include "ads/Networks/ChartboostWrapper.h"
#include "ads/Networks/KivoroWrapper.h"
#include "ads/Networks/StubNetworks.h"
#include "core/Configuration/Config.h"
#include "core/Debugging/ErrorLog.h"
#include "framework/IAPShop/IAPList.h"
#include "telemetry/ConfigLoader.h"

#include "runtime/base/Numbers.h"
#include "runtime/base/Text.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

using ServicesById = std::map<int, Ref<AdService>>;

// Far beyond any real configuration. More would cost seconds to read and slow down every frame.
constexpr size_t MOST_NETWORKS = 100;
constexpr size_t MOST_LOCATIONS = 500;
constexpr size_t MOST_ADS = 5000; // counting each key as one
constexpr size_t MOST_KEYS = 32;  // of one ad

// Gives every network a plain function of one type, whose address the table below can hold
// although the classes differ.
template <class Service>
Ref<AdService> New()
{
    return Make<Service>();
}

// Nothing is created until ServiceFor calls an entry. A network id without an entry is skipped
// when the configuration is read, so a new network needs a line here.
const std::map<int, Ref<AdService> (*)()> NETWORKS = {
    {AdService::SERVICE_CHARTBOOST, New<ChartboostWrapper>},
    {AdService::SERVICE_SUPER_AWESOME, New<SuperAwesomeWrapper>},
    {AdService::SERVICE_KIDOZ, New<KidozWrapper>},
    {AdService::SERVICE_AD_MOB, New<AdMobWrapper>},
    {AdService::SERVICE_APP_LOVIN, New<AppLovinWrapper>},
    {AdService::SERVICE_IRON_SOURCE, New<IronSourceWrapper>},
    {AdService::SERVICE_FYBER, New<FyberWrapper>},
    {AdService::SERVICE_AD_COLONY, New<AdColonyWrapper>},
    {AdService::SERVICE_VUNGLE, New<VungleWrapper>},
    {AdService::SERVICE_KIVORO, New<KivoroWrapper>},
    {AdService::SERVICE_POPJAM, New<PopJamWrapper>},
    {AdService::SERVICE_DEBUG, New<DebugAdWrapper>},
};

// The flags are set only after a successful start. A network that failed ahead of the
// configuration is therefore created afresh by ServiceFor and gets a second chance to start.
bool WasStartedAhead(int id)
{
    return (id == AdService::SERVICE_CHARTBOOST && ad_manager.chartboost_initialised) ||
           (id == AdService::SERVICE_KIVORO && ad_manager.dravik_initialised);
}

/// Returns true if the service has started. `subject` begins the line in the log.
bool StartAhead(const std::string& subject, const std::function<Ref<AdService>()>& make)
{
    // Set before the attempt, so the status report shows a count, if only zero, even when the
    // start fails.
    ad_manager.has_service_list = true;
    try {
        const Ref<AdService> service = make();
        service->Init();
        // Set after Init, to override whatever state Init leaves. SelectLocations skips a disabled
        // service, and StartNetwork enables it once the configuration is read.
        service->state = AdService::STAT_DISABLED;
        // Comes last, so a service whose Init throws never enters the list.
        ad_manager.ad_services.push_back(service);
    } catch (const std::exception& error) {
        ErrorLog::Trace(subject + " not initialized, Error: " + error.what(), ErrorLog::INFORMATION);
        return false;
    }
    ErrorLog::Trace(subject + " successfully initialized", ErrorLog::INFORMATION);
    return true;
}

/// Returns false, and logs why, if the document asks for no ads.
bool WantsAds(const Xml& document)
{
    if (!document.Child("settings")) {
        ErrorLog::Trace(document ? "AdServices.ReadConfig data.settings is null"
                                 : "AdServices.ReadConfig data is null",
                        ErrorLog::INFORMATION);
        return false;
    }
    const Xml enabled = document.Child("settings").Child("ads_enabled");
    // A missing element leaves ads on. A present one must hold a number above zero: "1" keeps them
    // on, while "0" or "-1" switches them off here and for the checks in ShowAd and CanShowAd.
    if (enabled && !(Numbers::LeadingInteger(enabled.Text()) > 0)) {
        ErrorLog::Trace("AdServices.ReadConfig ads are switched off", ErrorLog::SCREEN);
        IAPList::ads_enabled = false;
        return false;
    }
    return true;
}

// Throws before anything has been changed. Keys are counted by their separators: one ad with the
// key "a;b;c" and another without any separator add 3 and 1, so the total is 4 and the most for
// one ad is 3.
void CheckSize(const std::vector<Xml>& networks, const std::vector<Xml>& locations)
{
    size_t ads = 0, most_keys = 0;
    for (const Xml& location : locations)
        for (const Xml& ad : location.Children("ad")) {
            const size_t keys = 1 + size_t(std::ranges::count(ad.Attribute("key"), ';'));
            ads += keys;
            most_keys = std::max(most_keys, keys);
        }
    if (networks.size() > MOST_NETWORKS || locations.size() > MOST_LOCATIONS || ads > MOST_ADS ||
        most_keys > MOST_KEYS)
        throw Error("the configuration has too many ad networks, places, ads or keys");
}

void ReadSettings(const Xml& settings)
{
    // An element that is absent leaves its value alone. A delay never given thus stays NaN, which
    // holds no ad back.
    const auto read_delay = [&](const char* name, double& seconds) {
        if (const Xml delay = settings.Child(name))
            seconds = Numbers::LeadingReal(delay.Text());
    };
    read_delay("first_ad_delay", ad_manager.ad_timeout);
    read_delay("next_ad_delay", AdServices::ad_show_interval);
    read_delay("first_banner_delay", ad_manager.banner_timeout);
    read_delay("next_banner_delay", ad_manager.banner_interval);

    // When the element is present it replaces all earlier lists, even if it is empty. Two lists
    // for the same type don't add up; the later one wins.
    const Xml priorities = settings.Child("ad_priorities");
    if (priorities)
        ad_manager.ad_priorities.clear();
    // The text "3;7" becomes the entries "3" and "7". They stay text until PromoteByPriorityLists
    // compares them with network ids and removes the one it uses.
    for (const Xml& list : priorities.Children("ad_priority"))
        ad_manager.ad_priorities[list.Attribute("type")] = Text::Split(list.Text(), ";");
}

/// Returns null for an unknown network, and for one whose library the device lacks.
Ref<AdService> ServiceFor(int id)
{
    // Such a service is already running, so it is reused and only receives its data and places.
    // Find succeeds because the flag is set only after the service was added to the list.
    if (WasStartedAhead(id))
        return ad_manager.Find(id);
    // Only Error means that the network is unavailable here. Exceptions of other types pass
    // through and make the whole reading fail.
    try {
        return NETWORKS.contains(id) ? NETWORKS.at(id)() : nullptr;
    } catch (const Error&) {
        return nullptr;
    }
}

ServicesById ReadNetworks(const std::vector<Xml>& networks)
{
    ErrorLog::Trace("AdServices.ReadConfig ad network count: " + std::to_string(networks.size()),
                    ErrorLog::BREADCRUMB);
    ServicesById services;
    for (const Xml& network : networks) {
        if (Numbers::LeadingInteger(network.Child("settings").Child("enabled").Text()) == 0)
            continue;
        const int id = Numbers::Integer(network.Child("ad_network_id").Text());
        const Ref<AdService> service = ServiceFor(id);
        if (!service)
            continue;
        service->stage = ad_manager.stage;
        service->SetData(network);
        const bool has_library = id == AdService::SERVICE_CHARTBOOST || id == AdService::SERVICE_KIVORO;
        // A service started ahead is in the list already and must not be added twice, or it would
        // be updated twice a frame.
        if (!has_library || !ad_manager.Find(id)) // a library serves only one service
            ad_manager.ad_services.push_back(service);
        services[id] = service;
    }
    // Services started ahead count too, so this applies only when neither they nor the document
    // supplied one.
    if (ad_manager.ad_services.empty()) {
        ErrorLog::Trace("AdServices.ReadConfig there are no ad services", ErrorLog::INFORMATION);
        IAPList::ads_enabled = false;
    }
    return services;
}

/// Without priorities of their own, networks rank in the order of their first ad in a place.
void ReadLocations(const std::vector<Xml>& locations, const ServicesById& services)
{
    ErrorLog::Trace("AdServices.ReadConfig locations count: " + std::to_string(locations.size()),
                    ErrorLog::BREADCRUMB);
    for (const Xml& element : locations) {
        const std::string keyword = element.Attribute("keyword"), id = element.Attribute("location_id");
        const std::vector<Xml> ads = element.Children("ad");
        for (size_t position = 0; position < ads.size(); position++) {
            // Networks that are switched off, unknown or unavailable didn't get into the map, so
            // their ads are dropped.
            const auto service = services.find(Numbers::Integer(ads[position].Attribute("ad_network_id")));
            if (service == services.end())
                continue;
            const Ref<AdLocation> location = service->second->AddLocation(keyword, id, element);
            // The position counts dropped ads as well. If the first of three ads belongs to an
            // unknown network, the others get 1 and 2; the gap does no harm, since only the order
            // matters when ArrangeLocationVector sorts from low to high. A priority already set is
            // kept.
            if (location && location->GetActiveAd()->priority == AdData::NO_PRIORITY)
                location->GetActiveAd()->priority = int(position);
        }
    }
}

/// A network that can't start, as on a device without its library, stays disabled. The others go on.
void StartNetwork(AdService& service)
{
    // Init has already run for these and must not run again; only the state set by StartAhead has
    // to change.
    if (WasStartedAhead(service.service_id)) {
        service.state = AdService::STAT_ENABLED;
        return;
    }
    try {
        service.Init();
    } catch (const std::exception& error) {
        service.state = AdService::STAT_DISABLED;
        ErrorLog::Trace("AdServices.ReadConfig network " + Numbers::ToText(service.service_id) +
                            " not initialized, Error: " + error.what(),
                        ErrorLog::INFORMATION);
    }
}

// The order matters. The size check precedes every change, networks must exist before places can
// be attached to them by id, and Init comes last, when each service has its data and places.
void ReadAds(const Xml& document)
{
    const std::vector<Xml> networks = document.Child("ad_networks").Children("ad_network");
    const std::vector<Xml> locations = document.Child("ads").Children("location");
    CheckSize(networks, locations);
    ReadSettings(document.Child("settings"));
    ReadLocations(locations, ReadNetworks(networks));
    for (const Ref<AdService>& service : ad_manager.ad_services)
        StartNetwork(*service);
}

} // namespace

Ref<AdService> AdServicesState::Find(int service_id) const
{
    for (const Ref<AdService>& service : ad_services)
        if (service->service_id == service_id)
            return service;
    return nullptr;
}

void AdServices::InitChartBoost(const std::string& app_id, const std::string& app_signature)
{
    // With `|=`, a later attempt that fails doesn't wipe out an earlier success. The id and
    // signature are set inside the callback because StartAhead calls Init right after it.
    ad_manager.chartboost_initialised |= StartAhead("AdServices.initChartBoost Chartboost", [&] {
        Ref<AdService> service = Make<ChartboostWrapper>();
        service->cb_id = app_id;
        service->cb_sig = app_signature;
        return service;
    });
}

void AdServices::InitDravik()
{
    // This flag belongs to SERVICE_KIVORO in WasStartedAhead.
    ad_manager.dravik_initialised |= StartAhead("AdServices.initDravik Dravik", New<KivoroWrapper>);
}

void AdServices::ReadConfig(const Xml& document)
{
    ErrorLog::Trace("AdServices.ReadConfig reading settings", ErrorLog::BREADCRUMB);
    // The wait starts in full, so the first ad at the end of a branch is held back for one
    // interval too.
    ad_manager.branch_end_ad_timeout = Config::branch_end_video_ad_interval;
    ad_manager.has_service_list = true;
    // Leaves STAT_LOADING_CONFIG before anything can fail. Otherwise Update would read the same
    // document again on the next frame after an exception or a document without ads.
    state = STAT_DISABLED;
    if (!WantsAds(document))
        return;

    // New services are appended, so cutting the list back to this length on failure removes
    // exactly those and keeps the ones started ahead. These may have been given places by then,
    // which are removed as well.
    const size_t services_before = ad_manager.ad_services.size();
    try {
        ReadAds(document);
    } catch (const std::exception&) {
        ad_manager.ad_services.resize(services_before);
        for (const Ref<AdService>& service : ad_manager.ad_services)
            service->RemoveLocations();
        ErrorLog::Trace("Config XML: " + ConfigLoader::WithoutKeys(document).ToText());
        // The caller still gets the exception, and `state` remains STAT_DISABLED.
        throw;
    }
    state = STAT_ENABLED;
    ErrorLog::Trace("AdServices.ReadConfig initialized, state: " + Numbers::ToText(state),
                    ErrorLog::BREADCRUMB);
}

Ref<AdService> AdServices::AddDebugNetwork()
{
    return nullptr;
}

} // namespace Velm::Kivoro
