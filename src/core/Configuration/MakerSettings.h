#pragma once

#include <string>

namespace Velm
{

/// What the maker of a build fills in: servers, ids and codes, from "settings.xml" of the application folder.
/// All of them are empty at first, and the hub then plays offline.
class MakerSettings
{
public:
    /// Reads the file and writes the addresses into `Config` and `QuibboConfig`. Without a readable file
    /// everything is empty.
    static void Load();

    // An empty digest or code matches nothing.
    static inline std::string console_digest; // of the debug console's access code
    static inline std::string credit_code;    // typed to see who made the hub
    static inline std::string credit_text;    // what is shown then
    static inline std::string office_address; // of the network in which testers are shown crashes

    static inline std::string probe_url;         // a page that is always there
    static inline std::string website_url;       // the maker's own home page
    static inline std::string store_search_url;  // finds games in the store by their title
    static inline std::string custom_events_url; // of the tracker, for single ad events
    static inline std::string analytics_url;     // where web-analytics hits are collected
    static inline std::string cross_promo_ga_id; // web-analytics property of the maker's other games
    static inline std::string build_request_url; // where the builder orders a build of a game

    // The maker's page that players can like, and the keys for asking how many do
    static inline std::string like_count_url; // both before the page's id
    static inline std::string like_page_url;
    static inline std::string like_page_id;
    static inline std::string like_app_id;
    static inline std::string like_client_token;
    static inline std::string ios_store_url; // of a game's page, all but the game's id at the end
    static inline std::string amazon_store_url;

    // The PopJam ad network's pages, where the remote configuration names none
    static inline std::string popjam_panel_url;
    static inline std::string popjam_download_url;

    /// An address made fit to ask. One that was put together for a server that isn't set becomes empty, and a
    /// request to it then fails without touching the network; the log tells it once a run.
    static std::string Askable(const std::string& address);
};

} // namespace Velm
