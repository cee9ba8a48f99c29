/*
 * Loads the game list as an XML document, stores a copy of it and turns it into lists of apps and
 * banners. Load starts a request and XMLLoaded handles its end. If that failed and
 * CallbackDataError is set, FallBack loads the stored copy or has a timer call TryAgain. Meanwhile
 * url may point to the copy, and server_url keeps the address to return to. Read makes the entries
 * before it goes through the categories, which name them by id.
 */
#include "promo/MoreApps/CategoryData.h"

#include "core/Configuration/QuibboConfig.h"
#include "core/Debugging/ErrorLog.h"
#include "core/Storage/SavedData.h"
#include "core/UI/GlobalMessage.h"
#include "promo/Common.h"
#include "promo/ConnectionErrorMsg.h"
#include "promo/MoreApps/AppsData.h"
#include "promo/MoreApps/Storage.h"

#include "runtime/base/Numbers.h"
#include "runtime/loop/Timer.h"

namespace Velm::Quibbo::MoreApps
{

using namespace Runtime;

using Kivoro::XMLLoader;
using Numbers::Integer;

namespace
{

constexpr double LONGEST_PAUSE = 300; // seconds

void GameListCached(bool is_written)
{
    if (!is_written)
        ErrorLog::Trace("CategoryData. CacheGameList. File Stream: Can't write bytes");
}

void CacheGameList(const Xml& document)
{
    const std::string text = document.ToText();
    // The outcome arrives later in GameListCached. A failed write is just logged, since the list
    // in memory doesn't depend on it.
    Files::WriteLater(Storage::ListFile(), {text.begin(), text.end()}, &GameListCached);
}

} // namespace

CategoryData::CategoryData(const Xml& element)
    : order(Integer(element.Attribute("order")))
    , type(element.Attribute("type"))
{
    id = Integer(element.Attribute("category_id"));
    title = element.Attribute("title");
}

CategoryData::~CategoryData() = default;

void CategoryData::Load(const std::string& address)
{
    // MoreAppsList::ShowCategory tests this state right after calling Load.
    state = STAT_LOADING_DATA;
    // The address is remembered, so that TryAgain can repeat the request without one.
    if (!address.empty())
        url = address;
    ErrorLog::Trace("CategoryData.Load: " + url);
    xml_loader = Make<XMLLoader>();
    xml_loader->full_url = true;
    xml_loader->rand = false;
    xml_loader->CallbackLoaded = {this, &CategoryData::XMLLoaded};
    xml_loader->Load(url);
}

void CategoryData::XMLLoaded(DataLoader& loader)
{
    // AddApps appends, so a repeated load would otherwise list the apps twice.
    apps.clear();
    banners.clear();
    // Emptying the document sends a foreign page down the error path and keeps it out of the
    // stored copy.
    if (!loader.data_xml.Child("apps_data"))
        loader.data_xml = {}; // such as the login page of a Wi-Fi
    if (loader.data_xml) {
        state = STAT_DATA_LOADED;
        ConnectionErrorMsg::Close();
        CacheGameList(loader.data_xml);
        ErrorLog::Trace("GameList data loaded");
        Read(loader.data_xml);
    } else {
        state = STAT_LOAD_ERROR;
        GlobalMessage::Show("No internet connection");
        // Without the callback the load ends in STAT_LOAD_ERROR; FallBack puts the state back to
        // STAT_LOADING_DATA.
        if (CallbackDataError)
            FallBack();
    }
    // After FallBack the state may be STAT_LOADING_DATA, so a listener can't take this call as a
    // sign of success.
    CallbackDataLoaded();
}

void CategoryData::FallBack()
{
    ErrorLog::Trace("CategoryData. Load game list from storage");
    const std::string copy = Files::ToAddress(Storage::ListFile());
    // If url is already that of the copy, the copy itself has failed, and loading it again would
    // go round in circles.
    const bool has_copy = url != copy && Files::Exists(Storage::ListFile());
    QuibboConfig::internet_connection = !has_copy;
    if (has_copy) {
        // Load overwrites url, so the server's address has to be saved first.
        server_url = url;
        Load(copy);
    } else {
        if (url == copy) // it can't be read either
            url = server_url;
        state = STAT_LOADING_DATA;
        Timers::After(pause * 1000, {this, &CategoryData::TryAgain});
        // The pauses run 2, 4, 8 and so on up to 256, then stay at 300, since 512 is over the
        // limit.
        pause = std::min(2 * pause, LONGEST_PAUSE);
        ConnectionErrorMsg::Show();
    }
    CallbackDataError();
}

void CategoryData::TryAgain()
{
    if (CallbackDataError) // the list is still wanted
        Load();
}

void CategoryData::Read(const Xml& document)
{
    ReadSettings(document.Child("settings"));
    for (const Xml& element : document.Child("apps_data").Children("app_data")) {
        if (all_apps_assoc.size() == Promo::MOST_APPS)
            break;
        const auto app = Make<AppData>(element);
        // A repeated data_id replaces the earlier entry.
        all_apps_assoc[app->data_id] = app;
    }
    for (const Xml& category : document.Child("categories").Children("category"))
        for (const int missing : AddApps(category, all_apps_assoc))
            ErrorLog::Report("MoreApps.CategoryData app not found: " + Numbers::ToText(missing));
}

// A setting that the document lacks keeps its present value.
void CategoryData::ReadSettings(const Xml& settings)
{
    if (const Xml limit = settings.Child("banners_limit"))
        banners_limit = Integer(limit.Text());
    if (const Xml updated = settings.Child("updated")) {
        SavedData::SetGlobal("game_list_last_modified", Integer(updated.Text()));
        SavedData::Save();
    }
    if (const Xml no_retina = settings.Child("no_retina"))
        AppsData::list.no_retina_enabled = Integer(no_retina.Text()) == 1;
}

std::vector<int> CategoryData::AddApps(const Xml& category, const Entries& entries)
{
    std::vector<int> missing;
    for (const Xml& app : category.Child("apps").Children("app")) {
        // Read calls this for one category after another and apps keeps growing, so the limit
        // holds for all of them together.
        if (apps.size() == Promo::MOST_APPS)
            break;
        const int data_id = Integer(app.Attribute("data_id"));
        const auto found = entries.find(data_id);
        if (found == entries.end()) {
            missing.push_back(data_id);
            continue;
        }
        apps.push_back(found->second);
        // Apps without a banner are skipped, so positions in banners don't match those in apps.
        if (found->second->banner)
            banners.push_back(found->second->banner);
    }
    return missing;
}

} // namespace Velm::Quibbo::MoreApps
