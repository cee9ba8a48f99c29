#pragma once

#include "core/Loading/DataLoader.h"
#include "promo/Panel/Records.h"

namespace Velm::Kivoro::MoreApps
{

/// One document of the promo list, and the category that it describes. It is loaded once a run; one that
/// cannot be fetched stays in `STAT_LOADING_DATA`.
class CategoryData : public Runtime::Object
{
public:
    enum
    {
        STAT_EMPTY,
        STAT_LOADING_DATA,
        STAT_DATA_LOADED,
        STAT_LOADING_ICONS
    };
    static constexpr int NO_LIMIT = -1;

    /// From a `category` element of the promo list; without one it is the promo list itself.
    explicit CategoryData(const Runtime::Xml& element = {});

    void Load();
    /// Reads a document. Its apps go into the table that all documents share, so a list may name apps that an
    /// earlier document described. The game that is running gets no record.
    void AssignData(const Runtime::Xml& document);
    void LoadIcons();
    void RemoveCurrentApp();
    /// Moves the apps that are installed on the device, and their banners, to the end.
    void RearrangeList();
    void Cleanup(); // drops the banners' pictures

    /// Cuts the postfixes of editions, such as ".free", off a bundle id.
    static std::string TrimBundleID(std::string id);

    int state = STAT_EMPTY;
    int id = 0;
    std::string title;
    std::string url; // the whole address
    int banners_limit = NO_LIMIT;
    std::vector<Runtime::Ref<AppData>> apps;
    std::vector<Runtime::Ref<BannerData>> banners;

    Runtime::Callback<const Runtime::Xml&> CallbackDataLoaded; // not for a document that cannot be read
    Runtime::Callback<> CallbackIconsLoaded;                   // not when there was no icon to load

private:
    void XMLLoaded(DataLoader& loader);
    static void ReadApps(const Runtime::Xml& apps_data);
    bool ReadAppList(const Runtime::Xml& lists);
    void CollectBanners();
    void IconLoaded(AppData&);

    int icons_left = 0;
};

} // namespace Velm::Kivoro::MoreApps
