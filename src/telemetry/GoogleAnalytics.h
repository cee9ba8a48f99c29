#pragma once

#include "runtime/base/Signal.h"

#include <limits>
#include <string>

namespace Runtime
{
class Request;
}

namespace Velm
{

/// Sends events to a web-analytics property, one request per hit, and ignores the responses. Without a
/// property id it sends nothing.
class GoogleAnalytics : public Runtime::Object
{
public:
    explicit GoogleAnalytics(const std::string& property_id = "");
    void Init(const std::string& property_id); // does nothing if the id is empty

    static constexpr double NO_VALUE = std::numeric_limits<double>::quiet_NaN();
    /// An empty action or label is left out.
    void TrackEvent(const std::string& category, const std::string& action = "",
                    const std::string& label = "", double value = NO_VALUE);
    void TrackPageview(const std::string& page_name);

    std::string ga_id;
    std::string app_version = "1.0";

private:
    void Send(const std::string& type, const std::string& parameters);
    void OnError(Runtime::Request& request);
};

} // namespace Velm
