#pragma once

#include "core/Debugging/ErrorLog.h"

#include "runtime/base/Numbers.h"
#include "runtime/base/Signal.h"

#include <string>
#include <vector>

namespace Velm::Promo
{

/// What the categories of the two lists of games share: their apps and banners, and the loading of the icons.
/// Each list has a subclass, which reads its documents, and its own records of apps and banners.
template <class AppData, class BannerData>
class Category : public Runtime::Object
{
public:
    enum // `state`; subclasses number their own states from 4
    {
        STAT_EMPTY,
        STAT_LOADING_DATA,
        STAT_DATA_LOADED,
        STAT_LOADING_ICONS
    };
    static constexpr int NO_LIMIT = -1;

    void LoadIcons()
    {
        if (state != STAT_DATA_LOADED)
            return ErrorLog::Report("MoreApps.CategoryData.LoadIcons: app data not yet loaded, state: " +
                                    Runtime::Numbers::ToText(state));
        state = STAT_LOADING_ICONS;
        for (const Runtime::Ref<AppData>& app : apps) {
            app->CallbackLoaded = {this, &Category::IconLoaded};
            if (app->LoadIcon())
                icons_left++;
        }
    }
    void Cleanup() // drops the banners' pictures
    {
        for (const Runtime::Ref<BannerData>& banner : banners)
            banner->Cleanup();
    }

    int state = STAT_EMPTY;
    int id = 0;
    std::string title;
    std::string url;
    int banners_limit = NO_LIMIT;
    std::vector<Runtime::Ref<AppData>> apps;
    std::vector<Runtime::Ref<BannerData>> banners;

    Runtime::Callback<> CallbackIconsLoaded; // never called when no icon had to be loaded

private:
    void IconLoaded(AppData& app)
    {
        app.CallbackLoaded = nullptr; // the list page loads icons again, and those loads are not counted
        if (--icons_left == 0)
            CallbackIconsLoaded();
    }

    int icons_left = 0;
};

} // namespace Velm::Promo
