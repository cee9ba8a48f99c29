#pragma once

#include <string>

namespace Velm
{

/// Tells the maker's ad tracker of an ad event of the open branch.
class CustomEventsTracker
{
public:
    static void TrackEvent(const std::string& category, const std::string& action, const std::string& label,
                           const std::string& value);
};

} // namespace Velm
