#include "core/Configuration/MakerSettings.h"

#include "core/Configuration/Config.h"
#include "core/Configuration/QuibboConfig.h"
#include "core/Debugging/ErrorLog.h"
#include "core/Loading/ApplicationFile.h"

namespace Velm
{

using Runtime::Xml;

namespace
{

/// An address whose server is a setting, while its scheme and path are fixed.
struct Address
{
    const char* server;
    const char* scheme;
    const char* path;
    std::string* address;
};

const Address ADDRESSES[] = {
    {"api", "https", "/v3/", &Config::base_url},
    {"api", "https", "/v3/", &QuibboConfig::base_url},
    {"api", "http", "/v3/get/server/times", &QuibboConfig::server_time_url},
    {"builder", "http", "/scene_thumbs/", &Config::SCENE_THUMBS_URL},
    {"configuration", "https", "/", &Config::config_url},
    {"configuration_backup_1", "https", "/", &Config::backup1_config_url},
    {"configuration_backup_2", "https", "/", &Config::backup2_config_url},
    {"branch_list", "https", "/config.android.json", &QuibboConfig::url_branch_list},
    {"website", "http", "/files/v3/resources_v3/", &Config::resources_path},
    {"website", "http", "/files/v3/resources_v3/", &QuibboConfig::resources_path},
    {"website", "http", "/files/v3/resource_thumbs_v3/", &Config::resource_thumbs_path},
    {"website", "https", "/privacy_policy/embeded", &Config::privacy_policy_link},
    {"website", "https", "/terms/embedded/", &Config::terms_of_use_link},
    {"website", "http", "/files/v3/compile_requests.php", &MakerSettings::build_request_url},
    {"website", "https", "/", &MakerSettings::website_url},
    {"store_search", "https", "/search", &MakerSettings::store_search_url},
    {"cross_promotion", "https", "/promo.xml", &Config::MORE_APPS_URL},
    {"tracker", "https", "/tracker.php", &Config::tracker_url},
    {"tracker", "https", "/ad_tracker.php", &Config::ad_tracker_url},
    {"tracker", "https", "/ad_tracker_custom.php", &MakerSettings::custom_events_url},
    {"batched_tracker", "https", "/v8/tracker_*num*.php", &Config::stats_tracker_path},
    {"analytics", "https", "/collect", &MakerSettings::analytics_url},
    {"social_graph", "https", "/v2.4/", &MakerSettings::like_count_url},
    {"social_site", "https", "/", &MakerSettings::like_page_url},
    {"ios_store", "itms-apps",
     "/WebObjects/MZStore.woa/wa/viewContentsUserReviews"
     "?pageNumber=0&sortOrdering=1&type=Purple+Software&mt=8&id=",
     &MakerSettings::ios_store_url},
    {"amazon_store", "https", "/gp/mas/dl/android?p=", &MakerSettings::amazon_store_url},
};

/// True for "https://..." and "file://...", but not for a path with such an address in its query.
bool HasScheme(const std::string& address)
{
    const size_t end = address.find_first_of(":/?#");
    return end != std::string::npos && end > 0 && address.compare(end, 3, "://") == 0;
}

} // namespace

void MakerSettings::Load()
{
    const Xml xml = ReadApplicationFile("settings.xml");
    const Xml servers = xml.Child("servers");
    for (const Address& address : ADDRESSES) {
        const std::string server = servers.Child(address.server).Text();
        if (server.empty())
            address.address->clear();
        else
            *address.address =
                (HasScheme(server) ? "" : address.scheme + std::string("://")) + server + address.path;
    }
    probe_url = xml.Child("probe").Text();
    office_address = xml.Child("office").Text();
    QuibboConfig::google_analytics_id = xml.Child("hub_property").Text();
    cross_promo_ga_id = xml.Child("cross_promotion_property").Text();
    const Xml flurry = xml.Child("flurry");
    QuibboConfig::flurry_id_android = flurry.Child("android").Text();
    QuibboConfig::flurry_id_ios = flurry.Child("ios").Text();
    QuibboConfig::flurry_id_amazon = flurry.Child("amazon").Text();
    QuibboConfig::flurry_key = flurry.Child("key").Text();
    const std::string support = xml.Child("support").Text();
    QuibboConfig::contact_us_address = support.empty() ? "" : "Contact Us: " + support;
    like_page_id = xml.Child("like").Child("page").Text();
    like_app_id = xml.Child("like").Child("app").Text();
    like_client_token = xml.Child("like").Child("client_token").Text();
    popjam_panel_url = xml.Child("popjam").Child("panel").Text();
    popjam_download_url = xml.Child("popjam").Child("download").Text();
    console_digest = xml.Child("console_digest").Text();
    credit_code = xml.Child("credit_code").Text();
    credit_text = xml.Child("credit_text").Text();
}

std::string MakerSettings::Askable(const std::string& address)
{
    if (HasScheme(address))
        return address;
    static bool is_told = false;
    if (!std::exchange(is_told, true))
        ErrorLog::Trace("No server is set for " +
                        (address.empty() ? "a request" : address.substr(0, address.find('?'))) +
                        "; the hub plays offline");
    return "";
}

} // namespace Velm
