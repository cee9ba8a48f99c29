/*
 * Turns an `ad` element into typed values and tracks whether that ad is loaded. Reported keys
 * queue up without duplicates through SetLoaded and AddLoadedKey. SetUsed takes them off the
 * front, and the ad stops being loaded when the queue is empty.
 */
#include "ads/Ads/AdData.h"

#include "runtime/base/Numbers.h"
#include "runtime/base/Random.h"
#include "runtime/base/Text.h"
#include "runtime/base/Value.h"

#include <algorithm>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

constexpr double PERCENT = 100;

// Keeps a missing attribute apart from an empty one; Equals treats the two as different.
AdData::OptionalText TextOf(const Xml& ad, const char* attribute)
{
    return ad.HasAttribute(attribute) ? std::optional(ad.Attribute(attribute)) : std::nullopt;
}

} // namespace

// Rates come as percentages, so "25" becomes 0.25. `keys_array` is split from `key`, which must
// therefore stay declared before it. `load_time` starts between 0 and 4 seconds against a timeout
// of 2, so about half of the ads may load at once.
AdData::AdData(const Xml& ad)
    : campaign_id(TextOf(ad, "campaign_id"))
    , ad_id(TextOf(ad, "ad_id"))
    , ad_network_id(Numbers::Integer(ad.Attribute("ad_network_id")))
    , fill_rate(Numbers::LeadingReal(ad.Attribute("fill_rate")) / PERCENT)
    , actual_fill_rate(Numbers::LeadingReal(ad.Attribute("actual_fill_rate", "0")) / PERCENT)
    , priority(ad.HasAttribute("priority") ? Numbers::Integer(ad.Attribute("priority")) : NO_PRIORITY)
    , enabled(Numbers::Integer(ad.Attribute("enabled")) > 0)
    , key(ad.Attribute("key"))
    , keys_array(Text::Split(key, ";"))
    , type(TextOf(ad, "type"))
    , load_time(Random::Next() * 2 * DEFAULT_LOAD_TIMEOUT) // so that a network's ads don't all ask at once
{
}

bool AdData::HasKey(const std::string& wanted) const
{
    return std::ranges::count(keys_array, wanted) > 0;
}

void AdData::SetLoaded(const OptionalText& loaded_key)
{
    is_loaded = true;
    AddLoadedKey(loaded_key);
}

void AdData::AddLoadedKey(const OptionalText& loaded_key)
{
    if (std::ranges::count(loaded_keys, loaded_key) == 0)
        loaded_keys.push_back(loaded_key);
}

// With keys A and B reported, the first call leaves B and the ad stays loaded; the second unloads
// it.
void AdData::SetUsed()
{
    if (!ads_resetable)
        return;
    if (!loaded_keys.empty())
        loaded_keys.erase(loaded_keys.begin());
    if (loaded_keys.empty())
        is_loaded = false;
}

// Compares only what identifies the ad; rates, `enabled` and the loading state don't count.
bool AdData::Equals(const AdData& other) const
{
    return campaign_id == other.campaign_id && ad_id == other.ad_id && ad_network_id == other.ad_network_id &&
           priority == other.priority && key == other.key && type == other.type;
}

std::string AdData::GetDebugValues() const
{
    return "campaign_id " + OrNull(campaign_id) + " ad_id " + OrNull(ad_id) + " ad_network_id " +
           Numbers::ToText(ad_network_id) + " fill_rate " + Numbers::ToText(fill_rate) +
           " actual_fill_rate " + Numbers::ToText(actual_fill_rate) + " priority " +
           Numbers::ToText(priority) + " enabled " + Value(enabled).ToText() + " key " + key + " type " +
           OrNull(type);
}

} // namespace Velm::Kivoro
