#pragma once

#include "runtime/base/Ref.h"
#include "runtime/base/Value.h"

namespace Runtime
{
class Request;
}

namespace Velm
{

/// Asks the store's public search service for a game's tablet screenshots. The owner polls `completed`; a
/// request that fails, or an answer that cannot be read, counts as no match.
class AppStoreSearch : public Runtime::Object
{
public:
    AppStoreSearch();
    explicit AppStoreSearch(const std::string& title, const std::string& bundle_id = ""); // searches at once

    /// Sends the search through the maker's API, as a game that runs inside a web page must.
    void UseProxy(const std::string& base_url);
    /// A result with that bundle id wins over one that only has the title.
    void Search(const std::string& title, const std::string& bundle_id = "");

    std::string url; // "_title_" stands for the search term
    std::string title_postfix;
    std::string app_title; // after a match, the store's name of the game
    std::string bundle_id;
    Runtime::Value app_data;              // the matched result, or none
    std::vector<std::string> screenshots; // addresses as the store gives them
    bool completed = false;

private:
    void OnComplete(Runtime::Request& answer);
    void OnError(Runtime::Request&) { Finish({}); }
    void Finish(const Runtime::Value& answer);

    bool uses_proxy = false;
};

} // namespace Velm
