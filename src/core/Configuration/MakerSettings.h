#pragma once

#include <string>

namespace Velm
{

/// The servers, ids and codes that the maker of a build enters in "settings.xml" in the application folder.
/// All are empty by default, and the hub then plays offline.
class MakerSettings
{
public:
    /// Reads the file and writes the addresses into `Config` and `QuibboConfig`. Without a readable file
    /// everything is empty.
    static void Load();

    // An empty digest or code matches nothing.
    static inline std::string console_digest; // digest of the debug console's access code
    static inline std::string credit_code;    // typing it shows `credit_text`
    static inline std::string credit_text;    // says who made the hub
    static inline std::string office_address; // testers in this network see the crash dialog

    static inline std::string probe_url;         // a reliable page, for testing the connection
    static inline std::string website_url;       // the maker's own home page
    static inline std::string store_search_url;  // finds games in the store by their title
    static inline std::string custom_events_url; // where single ad events are sent
    static inline std::string analytics_url;     // where web-analytics hits are collected
    static inline std::string cross_promo_ga_id; // web-analytics property of the maker's other games
    static inline std::string build_request_url; // where the builder orders a build of a game

    // The maker's page that players can like, and the keys for asking how many do
    static inline std::string like_count_url; // the page's id is appended to both URLs
    static inline std::string like_page_url;
    static inline std::string like_page_id;
    static inline std::string like_app_id;
    static inline std::string like_client_token;
    static inline std::string ios_store_url; // the game's id is appended to get its store page
    static inline std::string amazon_store_url;

    // The PopJam ad network's pages, used if the remote configuration names none
    static inline std::string popjam_panel_url;
    static inline std::string popjam_download_url;

    /// Returns the address to request, or "" if it was built for a server that isn't set. A request to ""
    /// fails without using the network; this is logged once per run.
    static std::string Askable(const std::string& address);
};

} // namespace Velm
