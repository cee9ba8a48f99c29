#pragma once

#include "promo/Category.h"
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
class CategoryData : public Promo::Category<AppData, BannerData>
{
public:
    enum // `state`, in addition to those of `Category`
    {
        STAT_ICONS_LOADED = 4,
        STAT_LOAD_ERROR
    };
    using Entries = std::map<int, Runtime::Ref<AppData>>; // by `data_id`

    explicit CategoryData(const Runtime::Xml& element = {});

    void Load(const std::string& address = ""); // without an address, from `url`
    /// Makes the document's entries, and lists those of all its categories.
    void Read(const Runtime::Xml& document);
    /// Appends the entries that a `category` element names. Returns the ids for which there is none.
    std::vector<int> AddApps(const Runtime::Xml& category, const Entries& entries);

    int order = 0;
    std::string type;
    Entries all_apps_assoc;
    Runtime::Ref<Kivoro::XMLLoader> xml_loader; // the running or the last one

    Runtime::Callback<> CallbackDataLoaded; // after every load, also a failed one
    /// While this is set, a failed load is followed by one of the copy in storage, or else by new tries at
    /// longer and longer intervals.
    Runtime::Callback<> CallbackDataError;

protected:
    ~CategoryData() override;

private:
    void XMLLoaded(DataLoader& loader);
    void FallBack();
    void TryAgain();
    void ReadSettings(const Runtime::Xml& settings);

    std::string server_url; // while `url` is that of the copy
    double pause = 2;       // seconds until the next try
};

} // namespace Velm::Quibbo::MoreApps
