/*
 * Builds ad configurations for tests out of text. `Ad` results are joined into a `Place`, and
 * places and networks into a `Configuration`, which parses the whole. `Ad`, `Place` and
 * `Configuration` insert their arguments as they are, so these must already be valid markup.
 */
#pragma once

#include "data/Markup.h"

#include "runtime/data/Xml.h"

/// The ad part of a remote configuration.
namespace AdMarkup
{

inline constexpr int CHARTBOOST = 1, IN_HOUSE = 17;
inline constexpr const char* SECRET = "very-secret";

// `settings` come before the two keys that each network gets.
inline std::string Network(int id, const std::string& title = "", const std::string& settings = "")
{
    using Markup::Tag;
    return Tag("ad_network", Tag("ad_network_id", id) + Tag("title", title) +
                                 Tag("settings", settings + Tag("key1", "app") + Tag("key2", SECRET)));
}

// `attributes` is raw text such as "priority='2' fill_rate='30'".
inline std::string Ad(int network, const std::string& type, const std::string& attributes = "")
{
    return "<ad ad_network_id='" + std::to_string(network) + "' type='" + type + "' " + attributes + "/>";
}

inline std::string Place(const std::string& keyword, const std::string& ads)
{
    return "<location keyword='" + keyword + "'>" + ads + "</location>";
}

inline Runtime::Xml Configuration(const std::string& networks, const std::string& places,
                                  const std::string& settings = "")
{
    return Runtime::Xml::Read("<data><info/><settings>" + settings + "</settings><ad_networks>" + networks +
                              "</ad_networks><ads>" + places + "</ads></data>");
}

} // namespace AdMarkup
