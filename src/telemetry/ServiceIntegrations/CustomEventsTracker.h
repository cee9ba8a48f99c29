#pragma once

#include <string>

namespace Velm
{

/// Sends an ad event of the open branch to the maker's ad tracker.
class CustomEventsTracker
{
public:
    static void TrackEvent(const std::string& category, const std::string& action, const std::string& label,
                           const std::string& value);
};

} // namespace Velm
