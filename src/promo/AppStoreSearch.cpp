/*
 * Builds a search address from a title, fetches it and picks one result from the JSON answer.
 * Success, failure and an unreadable answer all end in Finish. UseProxy changes only the address
 * of later searches, so it has to come before Search.
 */
#include "promo/AppStoreSearch.h"

#include "core/Configuration/MakerSettings.h"
#include "promo/Common.h"

#include "runtime/base/Text.h"
#include "runtime/data/Json.h"
#include "runtime/net/Request.h"

namespace Velm
{

using namespace Runtime;

AppStoreSearch::AppStoreSearch()
    : url(MakerSettings::store_search_url + "?term=_title_&media=software")
{
}

AppStoreSearch::AppStoreSearch(const std::string& title, const std::string& bundle_id)
    : AppStoreSearch()
{
    Search(title, bundle_id);
}

void AppStoreSearch::UseProxy(const std::string& base_url)
{
    // The placeholder has to come through the escaping unchanged, since Search fills it in
    // afterwards.
    url = base_url + "get_url&url=" + Text::Escape(url);
    uses_proxy = true;
}

void AppStoreSearch::Search(const std::string& title, const std::string& wanted_id)
{
    app_title = title;
    bundle_id = wanted_id;
    // "Red Fox" becomes "Red+Fox". The postfix is appended as it is, so it must already be
    // encoded.
    std::string term = Text::Replace(Text::EncodeQuery(title), "%20", "+") + title_postfix;
    // The title "A&B" is "A%26B" by now and becomes "A%2526B", which the proxy turns back into
    // "A%26B".
    if (uses_proxy) // it decodes the address once, after which an "&" of the title must still be encoded
        term = Text::EncodeQuery(term);
    Promo::Fetch(Text::Replace(url, "_title_", term), {this, &AppStoreSearch::OnComplete},
                 {this, &AppStoreSearch::OnError});
}

void AppStoreSearch::OnComplete(Request& answer)
{
    Value json;
    try {
        json = Json::Read(answer.AnswerText());
    } catch (const Error&) {
        // An answer that is not JSON has no results.
    }
    Finish(json);
}

void AppStoreSearch::Finish(const Value& answer)
{
    Value match;
    for (const Value& result : answer["results"].Items()) {
        if (result["ipadScreenshotUrls"].Items().empty())
            continue;
        // A matching id ends the search, while a matching title lets it go on, because a later
        // result may have the id. Among several equal titles the last one wins.
        if (!bundle_id.empty() && result["bundleId"].Text() == bundle_id) {
            match = result;
            break;
        }
        if (result["trackName"].Text() == app_title)
            match = result;
    }
    app_data = match;
    screenshots.clear();
    for (const Value& address : app_data["ipadScreenshotUrls"].Items())
        screenshots.push_back(address.Text());
    if (match.IsNone())
        Log("AppStoreSearch App not found");
    else
        app_title = app_data["trackName"].Text();
    completed = true;
}

} // namespace Velm
