#pragma once

#include "ads/Ads/AdService.h"

/// The networks that have no library in this program. They read their credentials and get their places, but
/// stay disabled: they never load or show anything.
namespace Velm::Kivoro
{

class DebugAd;

/// A network that doesn't even note its start in the event log.
class StubNetwork : public AdService
{
public:
    using AdService::AdService;
    void Init() override {}
};

class KidozWrapper : public StubNetwork
{
public:
    KidozWrapper();
    void SetData(const Runtime::Xml& network) override;
    void SetVisibility(bool) {}
    /// Returns true while its panel covers the game, which it never does here.
    static bool IsExpanded() { return is_panel_expanded; }

    std::string publisher_id, security_token;
    bool panel_created = false;
    static inline bool is_panel_expanded = false;
};

class AdColonyWrapper : public StubNetwork
{
public:
    AdColonyWrapper();
    void SetData(const Runtime::Xml& network) override;

    std::string app_key, interstitial_zone_id, rewarded_video_zone_id;
};

class FyberWrapper : public StubNetwork
{
public:
    static constexpr double REQUEST_AD_DELAY = 10; // seconds from its start to the first request

    FyberWrapper();
    void SetData(const Runtime::Xml& network) override;
    void Update(double dt) override;

    std::string app_id, security_token;
    double request_ad_timer = 0;
    bool allow_ad_requests = false;
    bool initialized = false;
};

class SuperAwesomeWrapper : public AdService
{
public:
    SuperAwesomeWrapper();
    void Init() override;
    bool ShowAd() override;
};

class AdMobWrapper : public AdService
{
public:
    enum
    {
        STAT_LOADING_INTERSTITIAL = 100,
        STAT_LOADING_VIDEO,
        STAT_LOADING_BANNER
    };

    AdMobWrapper();
    void SetData(const Runtime::Xml& network) override;
    void Init() override;
    bool ShowAd() override;

    std::string app_id;
    bool showing_banner = false;

private:
    void AddedLocation(AdLocation& location) override;
};

class IronSourceWrapper : public StubNetwork
{
public:
    IronSourceWrapper();
    void SetData(const Runtime::Xml& network) override;

    std::string app_key;
};

class AppLovinWrapper : public AdService
{
public:
    AppLovinWrapper();
    void SetData(const Runtime::Xml& network) override;
    void Init() override;
    void Update(double dt) override;

    std::string sdk_key, report_key;
    double timeout = 0; // seconds for which it has been showing
};

class VungleWrapper : public StubNetwork
{
public:
    VungleWrapper();
    void SetData(const Runtime::Xml& network) override;

    std::string app_key, interstitial_placement_id, rewarded_video_placement_id;
};

class DebugAdWrapper : public StubNetwork
{
public:
    DebugAdWrapper();
    void AdCompleted(bool success = true) override; // pays nothing

    static inline Runtime::Weak<DebugAd> debug_ad;
};

class PopJamWrapper : public AdService
{
public:
    static constexpr const char* PHRASE_GOOGLE_PLAY = "google"; // in a link that leaves its panel
    static constexpr const char* PHRASE_IOS_APP_STORE = "apple";

    PopJamWrapper();
    /// A page that neither this element nor an earlier one has named comes from the maker's settings.
    void SetData(const Runtime::Xml& network) override;

    // The hooks of its panel's web view
    void SetupWebView() {}
    void PanelExpandCallback() {}
    void PanelCollapseCallback() {}
    void NavigatedOutCallback(const std::string& /*phrase*/, const std::string& /*location*/) {}

    static inline std::string panel_url;
    static inline std::string download_url;
    static inline bool panel_expanded = false;
    static inline double time_expanded = 0;
    static inline int last_gameplay_state = 0;
};

} // namespace Velm::Kivoro
