/*
 * Turns events and page views into the query string of a GET-style address and starts one request
 * for each. TrackEvent and TrackPageview encode their own values, and Send puts the fields common
 * to both in front. The last address and the flag for a logged error are shared by all instances
 * in the process.
 */
#include "telemetry/GoogleAnalytics.h"

#include "core/Configuration/MakerSettings.h"
#include "core/Debugging/ErrorLog.h"
#include "core/Storage/SavedData.h"
#include "data/AppData/AppConfig.h"
#include "telemetry/QueryValue.h"

#include "runtime/base/Numbers.h"
#include "runtime/net/Request.h"

#include <cmath>

namespace Velm
{

using namespace Runtime;

namespace
{

std::string last_url;
bool error_logged = false; // once a run is enough

} // namespace

GoogleAnalytics::GoogleAnalytics(const std::string& property_id)
{
    Init(property_id);
}

void GoogleAnalytics::Init(const std::string& property_id)
{
    constexpr size_t LONGEST_VERSION = 3;
    if (property_id.empty())
        return;
    ga_id = property_id;
    // A version such as "1.2.3" is cut to "1.2"; an empty one keeps the value that app_version
    // had.
    if (const std::string version = Kivoro::AppConfig::AppVersion(); !version.empty())
        app_version = version.substr(0, LONGEST_VERSION);
}

void GoogleAnalytics::TrackEvent(const std::string& category, const std::string& action,
                                 const std::string& label, double value)
{
    std::string parameters = "ec=" + QueryValue(category);
    if (!action.empty())
        parameters += "&ea=" + QueryValue(action);
    if (!label.empty())
        parameters += "&el=" + QueryValue(label);
    // NaN marks a missing value, so that 0 can still be sent as a real one. It needs isnan because
    // NaN compares unequal even to itself.
    if (!std::isnan(value))
        parameters += "&ev=" + Numbers::ToText(value);
    Send("event", parameters);
}

void GoogleAnalytics::TrackPageview(const std::string& page_name)
{
    std::string name = page_name;
    // Takes out the first "&" only; QueryValue escapes those that follow.
    if (const size_t ampersand = name.find('&'); ampersand != std::string::npos)
        name.erase(ampersand, 1);
    Send("pageview", "dp=" + QueryValue(name));
}

void GoogleAnalytics::Send(const std::string& type, const std::string& parameters)
{
    if (ga_id.empty())
        return;
    // The parameters are appended as they stand, so callers must have encoded each value already.
    last_url = MakerSettings::analytics_url + "?v=1&tid=" + QueryValue(ga_id) +
               "&an=Quibbo&av=" + QueryValue(app_version) + "&t=" + type +
               "&cid=" + QueryValue(SavedData::player_id) + "&" + parameters;
    const auto request = Make<Request>(MakerSettings::Askable(last_url));
    request->on_error = {this, &GoogleAnalytics::OnError};
    request->Start();
}

void GoogleAnalytics::OnError(Request& request)
{
    // The exchange returns the old flag, so the first failure gets through and later ones stop
    // here.
    if (std::exchange(error_logged, true))
        return;
    if (request.GetFailure() == Request::Failure::SECURITY)
        ErrorLog::Report("GoogleAnalytics load error: " + request.ErrorText() + ", url: " + request.address);
    else
        ErrorLog::Trace("GoogleAnalytics IO Error: " + request.ErrorText() + ", last url: " + last_url);
}

} // namespace Velm
