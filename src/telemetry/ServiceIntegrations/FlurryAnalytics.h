#pragma once

#include "runtime/base/Value.h"

#include <string>

namespace Velm
{

/// Receives analytics events from many parts of the games and discards them.
class FlurryAnalytics
{
public:
    static void Init(const std::string& /*app_key*/, const std::string& /*ios_key*/ = "",
                     const std::string& /*android_key*/ = "")
    {
    }
    static void TrackEvent(const std::string& /*name*/) {}
    static void TrackEvent(const std::string& /*name*/, const Runtime::Value& /*properties*/) {}
};

} // namespace Velm
