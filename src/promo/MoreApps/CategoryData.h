#pragma once

#include "promo/MoreApps/Records.h"

#include <map>

namespace Velm
{
class DataLoader;
}

namespace Velm::Kivoro
{
class XMLLoader;
}

namespace Velm::Quibbo::MoreApps
{

/// A category of the game list. The one that is made without an element loads the whole document.
class CategoryData : public Runtime::Object
{
public:
    enum
    {
        STAT_EMPTY,
        STAT_LOADING_DATA,
        STAT_DATA_LOADED,
        STAT_LOADING_ICONS,
        STAT_ICONS_LOADED,
        STAT_LOAD_ERROR
    };
    static constexpr int NO_LIMIT = -1;
    using Entries = std::map<int, Runtime::Ref<AppData>>; // by `data_id`

    explicit CategoryData(const Runtime::Xml& element = {});

    void Load(const std::string& address = ""); // without an address, from `url`
    /// Makes the document's entries, and lists those of all its categories.
    void Read(const Runtime::Xml& document);
    /// Appends the entries that a `category` element names. Returns the ids for which there is none.
    std::vector<int> AddApps(const Runtime::Xml& category, const Entries& entries);
    void LoadIcons();
    void Cleanup(); // drops the banners' pictures

    int state = STAT_EMPTY;
    int id = 0;
    int order = 0;
    std::string title;
    std::string type;
    std::string url;
    int banners_limit = NO_LIMIT;
    Entries all_apps_assoc;
    std::vector<Runtime::Ref<AppData>> apps;
    std::vector<Runtime::Ref<BannerData>> banners;
    Runtime::Ref<Kivoro::XMLLoader> xml_loader; // the running or the last one
    int icons_left = 0;

    Runtime::Callback<> CallbackDataLoaded; // after every load, also a failed one
    /// While this is set, a failed load is followed by one of the copy in storage, or else by new tries at
    /// longer and longer intervals.
    Runtime::Callback<> CallbackDataError;
    Runtime::Callback<> CallbackIconsLoaded; // never called when no icon had to be loaded

protected:
    ~CategoryData() override;

private:
    void XMLLoaded(DataLoader& loader);
    void FallBack();
    void TryAgain();
    void ReadSettings(const Runtime::Xml& settings);
    void IconLoaded(AppData&);

    std::string server_url; // while `url` is that of the copy
    double pause = 2;       // seconds until the next try
};

} // namespace Velm::Quibbo::MoreApps
