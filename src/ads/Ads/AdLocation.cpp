/*
 * Holds the ads that one service has for one keyword and chooses among them. CanPreload and
 * IsLoaded do more than answer: on success they store their choice in `active_ad`, which
 * GetActiveAd and GetActiveType then hand out. A caller therefore asks one of them first and reads
 * the active ad afterwards. The load state itself lives in each AdData.
 */
#include "ads/Ads/AdLocation.h"

#include "ads/Ads/AdData.h"
#include "ads/Ads/AdService.h"
#include "core/Storage/SavedData.h"
#include "framework/GuiCoins/GuiCoins.h"

#include "runtime/base/Random.h"

namespace Velm::Kivoro
{

using namespace Runtime;

const std::vector<std::string> AdLocation::ALL_KEYWORDS = {KEYWORD_START,
                                                           KEYWORD_BETWEEN_SCENES,
                                                           KEYWORD_BRANCH_END,
                                                           KEYWORD_BRANCH_START_END,
                                                           KEYWORD_SCENE_BANNER,
                                                           KEYWORD_MAIN_MAP_PANEL,
                                                           KEYWORD_MAP_PANEL,
                                                           KEYWORD_START_PANEL,
                                                           KEYWORD_CUSTOM_MORE_APPS,
                                                           KEYWORD_MOVIE_THEATER,
                                                           KEYWORD_REWARD_COINS,
                                                           KEYWORD_NOT_ENOUGH_COINS,
                                                           KEYWORD_DOUBLE_COINS,
                                                           KEYWORD_PURCHASE_BRANCH,
                                                           KEYWORD_PURCHASE_UNLOCK_ALL,
                                                           KEYWORD_PURCHASE_TIME_LIMIT,
                                                           KEYWORD_PURCHASE_LIVE,
                                                           KEYWORD_INCREASE_STATUS,
                                                           KEYWORD_TIMED_GIFT,
                                                           KEYWORD_WATCH_AD_BUTTON,
                                                           KEYWORD_DRESS_UP_ITEM,
                                                           KEYWORD_DECORATE_ITEM,
                                                           KEYWORD_DRAWING_COLOR,
                                                           KEYWORD_DRAWING_ITEM,
                                                           KEYWORD_DRAG_ITEM,
                                                           KEYWORD_TOOL_UNLOCK};

// Keeps only the ads of the given service. An ad with the key "a;b" becomes two entries, "a" and
// "b", so each key is loaded and used up separately.
AdLocation::AdLocation(const std::string& keyword, const std::string& id, const Xml& location, int service_id)
    : id(id)
    , keyword(keyword)
{
    for (const Xml& element : location.Children("ad")) {
        const auto ad = Make<AdData>(element);
        if (ad->ad_network_id != service_id)
            continue;
        if (ad->keys_array.size() == 1) {
            ads_data.push_back(ad);
            continue;
        }
        for (const std::string& key : ad->keys_array) {
            // Reading the element again, instead of sharing one object, gives each copy its own
            // load state and its own random `load_time`.
            const auto copy = Make<AdData>(element);
            copy->key = key;
            copy->keys_array = {key};
            ads_data.push_back(copy);
        }
    }
}

AdLocation::~AdLocation() = default;

// Falls back to the first ad and remembers it. The result is null if the location has no ads.
Ref<AdData> AdLocation::GetActiveAd()
{
    if (!active_ad && !ads_data.empty())
        active_ad = ads_data.front();
    return active_ad;
}

// Needs at least one ad, because the result of GetActiveAd is used unchecked.
std::string AdLocation::GetActiveType()
{
    return AdData::OrNull(GetActiveAd()->type);
}

Ref<AdService> AdLocation::GetActiveService() const
{
    return active_service.Lock();
}

// Takes the first ad in list order that has waited long enough. `load_time` isn't reset here, so
// asking again gives the same ad until something else resets it.
bool AdLocation::CanPreload()
{
    for (const Ref<AdData>& ad : ads_data)
        if (ad->load_time >= ad->load_timeout) {
            active_ad = ad;
            return true;
        }
    return false;
}

bool AdLocation::IsLoaded()
{
    // Scales a random fraction to an index: 0.7 with three ads gives 2.1, cut to 2.
    const auto any_index = [this] { return size_t(Random::Next() * double(ads_data.size())); };
    // Without preloading any ad will do, loaded or not. The list must not be empty, or `at`
    // throws.
    if (!needs_preload) {
        active_ad = ads_data.at(any_index());
        return true;
    }
    // Swapping two random entries varies which loaded ad is found first. Both picks may be the
    // same, which changes nothing. The new order stays and also affects CanPreload.
    if (ads_data.size() >= 2) {
        const size_t first = any_index();
        std::swap(ads_data[first], ads_data[any_index()]);
    }
    for (const Ref<AdData>& ad : ads_data)
        if (ad->IsLoaded()) {
            active_ad = ad;
            return true;
        }
    return false;
}

// Does nothing when no coin display exists or when the keyword isn't one that pays coins.
void AdLocation::TryGiveCoinReward(int coins) const
{
    const Ref<GuiCoins> gui_coins = GuiCoins::instance.Lock();
    if (!gui_coins || std::ranges::count(REWARDED_WITH_COINS, keyword) == 0)
        return;
    gui_coins->AddCoins(coins);
    SavedData::Save();
}

// With false, AdData::SetUsed returns early, so a loaded ad can be shown repeatedly.
void AdLocation::AdsCanBeReseted(bool resetable)
{
    for (const Ref<AdData>& ad : ads_data)
        ad->ads_resetable = resetable;
}

} // namespace Velm::Kivoro
