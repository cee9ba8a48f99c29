#pragma once

#include "core/Loading/DataLoader.h"
#include "promo/Category.h"
#include "promo/Panel/Records.h"

namespace Velm::Kivoro::MoreApps
{

/// One document of the promo list, and the category that it describes. It is loaded once a run; one that
/// cannot be fetched stays in `STAT_LOADING_DATA`.
class CategoryData : public Promo::Category<AppData, BannerData>
{
public:
    /// From a `category` element of the promo list; without one it is the promo list itself.
    explicit CategoryData(const Runtime::Xml& element = {});

    void Load();
    /// Reads a document. Its apps go into the table that all documents share, so a list may name apps that an
    /// earlier document described. The game that is running gets no record.
    void AssignData(const Runtime::Xml& document);
    void RemoveCurrentApp();
    /// Moves the apps that are installed on the device, and their banners, to the end.
    void RearrangeList();

    /// Cuts the postfixes of editions, such as ".free", off a bundle id.
    static std::string TrimBundleID(std::string id);

    Runtime::Callback<const Runtime::Xml&> CallbackDataLoaded; // not for a document that cannot be read

private:
    void XMLLoaded(DataLoader& loader);
    static void ReadApps(const Runtime::Xml& apps_data);
    bool ReadAppList(const Runtime::Xml& lists);
    void CollectBanners();
};

} // namespace Velm::Kivoro::MoreApps
