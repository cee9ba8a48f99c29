// The ad manager's choice among the networks that have an ad for a place.

#include "ads/Ads/AdServicesState.h"
#include "core/Debugging/ErrorLog.h"
#include "core/Storage/Data.h"
#include "telemetry/GoogleAnalytics.h"
#include "telemetry/ServiceIntegrations/CustomEventsTracker.h"

#include "runtime/base/Numbers.h"
#include "runtime/base/Random.h"
#include "runtime/loop/Clock.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

using Locations = std::vector<Ref<AdLocation>>;

/// The lowest rank draws first, with its fill rate as its chance. The winner goes to the front and each loser
/// to the back.
void DrawByFillRate(Locations& locations)
{
    const double lot = Random::Next();
    double passed = 0;
    for (auto entry = locations.end(); entry != locations.begin();) {
        --entry;
        const double fill_rate = (*entry)->GetActiveAd()->fill_rate;
        if (!(fill_rate > 0))
            continue;
        if (lot < passed + fill_rate) {
            std::rotate(locations.begin(), entry, entry + 1);
            return ErrorLog::Trace("Sorted by fill rate, rand: " + Numbers::ToText(lot),
                                   ErrorLog::BREADCRUMB);
        }
        std::rotate(entry, entry + 1, locations.end());
        passed += fill_rate;
    }
}

/// The earliest id of a priority list that names one of the networks puts it first, and is used up.
void PromoteByPriorityLists(Locations& locations)
{
    bool has_ids = true;
    for (size_t k = 0; has_ids; k++) {
        has_ids = false;
        for (Ref<AdLocation>& location : locations) {
            const auto list = ad_manager.ad_priorities.find(location->GetActiveType());
            if (list == ad_manager.ad_priorities.end() || list->second.size() <= k)
                continue;
            has_ids = true;
            std::vector<std::string>& ids = list->second;
            if (Numbers::WholeReal(ids[k]) == location->GetActiveAd()->ad_network_id) {
                ids.erase(ids.begin() + ptrdiff_t(k));
                return std::swap(location, locations.front());
            }
        }
    }
}

/// Reports once a run whether the first rewarded video that was asked for was there.
void ReportFirstVideo(AdLocation& top_choice)
{
    if (ad_manager.first_ad_called || top_choice.GetActiveType() != AdLocation::TYPE_VIDEO)
        return;
    ad_manager.first_ad_called = true;
    const Ref<AdService> service = top_choice.GetActiveService();
    std::string result = "not_available";
    if (service->has_ad)
        result = top_choice.IsLoaded() ? "available:loaded" : "available:not_loaded";
    const double seconds = (Clock::Milliseconds() - ad_manager.start_time) / 1000;

    ErrorLog::Trace("First Ad Show, " + result + ", " + service->title + ", " + Numbers::ToText(seconds));
    if (Data::app_analytics)
        Data::app_analytics->TrackEvent("First Ad Show", result, service->title, seconds);
    if (AdServices::TRACK_TO_INTERNAL)
        CustomEventsTracker::TrackEvent("First Ad Show", result, service->title, Numbers::ToText(seconds));
}

void LogCandidates(const Locations& candidates)
{
    if (candidates.empty())
        return;
    ErrorLog::Trace("Selected locations: " + std::to_string(candidates.size()), ErrorLog::WARNING);
    for (const Ref<AdLocation>& location : candidates)
        ErrorLog::Trace("\tLocation: " + location->keyword +
                            ", service: " + location->GetActiveService()->keyword +
                            ", ad id: " + AdData::OrNull(location->GetActiveAd()->ad_id),
                        ErrorLog::WARNING);
}

} // namespace

const Locations& AdServices::SelectLocations(const std::string& keyword)
{
    Locations matches;
    Locations& candidates = ad_manager.selected_locations;
    candidates.clear();
    for (const Ref<AdService>& service : ad_manager.ad_services) {
        const Ref<AdLocation> location = service->FindLocation(keyword);
        if (!location || service->state != AdService::STAT_ENABLED)
            continue;
        matches.push_back(location);
        if (!location->IsLoaded())
            continue;
        candidates.push_back(location);
        ErrorLog::Trace("Adding new location: " + service->keyword +
                            ", priority: " + Numbers::ToText(location->GetActiveAd()->priority),
                        ErrorLog::BREADCRUMB);
    }
    // With nothing to choose, the matches are arranged all the same: the report names who would have won.
    Locations& ranked = candidates.size() >= 2 ? candidates : matches;
    ArrangeLocationVector(ranked);
    if (!ranked.empty())
        ReportFirstVideo(*ranked.front());
    LogCandidates(candidates);
    return candidates;
}

void AdServices::ArrangeLocationVector(Locations& locations)
{
    if (locations.size() < 2)
        return;
    std::ranges::stable_sort(
        locations, {}, [](const Ref<AdLocation>& location) { return location->GetActiveAd()->priority; });
    DrawByFillRate(locations);
    PromoteByPriorityLists(locations);
}

} // namespace Velm::Kivoro
