#pragma once

#include "ads/Ads/AdService.h"

namespace Velm::Kivoro
{

class Chartboost;
struct ChartboostEvents;

/// The Chartboost network, which has interstitials and rewarded videos. Its library loads each ad by its key.
class ChartboostWrapper : public AdService
{
public:
    /// Seconds for which an ad may outlive the report that its screen was destroyed.
    static constexpr double ACTIVITY_DESTROY_TIMEOUT = 1;

    ChartboostWrapper();

    void SetData(const Runtime::Xml& network) override;
    /// Does nothing without credentials, and throws on a device without the library.
    void Init() override;
    bool ShowAd() override;
    void Update(double dt) override;

protected:
    ~ChartboostWrapper() override;

private:
    bool LoadAd(AdData& ad) override;

    void OnEvent(ChartboostEvents& event);
    void MiscellaneousEvents(const std::string& name);
    void InterstitialEvents(const std::string& name, const std::string& key);
    void RewardedVideoEvents(const std::string& name, const std::string& key);
    void FindLocationShowing(const std::string& key, const std::string& log_line);
    void MatchCachedAd(const std::string& name, const std::string& key, const std::string& type);
    void Dismissed();

    Runtime::Ref<Chartboost> chartboost; // null until `Init` has credentials
    bool is_completed = false;           // the ad that is showing has earned its reward
    bool activity_destroyed = false;
    double activity_destroy_timer = 0;
};

} // namespace Velm::Kivoro
