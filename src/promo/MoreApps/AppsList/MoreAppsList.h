#pragma once

#include "promo/CheckInternet.h"
#include "promo/MoreApps/AppsList/BannersRow.h"
#include "promo/MoreApps/AppsList/CategoryList.h"
#include "promo/MoreApps/AppsList/IconStrips.h"
#include "promo/MoreApps/AppsList/KnownApps.h"

namespace Velm::Quibbo::MoreApps::AppsList
{

/// The page of the maker's games or videos: a carousel, the player's own downloads with the weekly egg, and
/// the other apps. Its owner reads `state` after each update. MoreAppsListLayout.cpp has its geometry.
class MoreAppsList : public Runtime::Clip
{
public:
    enum
    {
        STAT_DISABLED = 0,
        STAT_WAITING = 1,
        STAT_LOADING = 2,
        STAT_ENABLED = 3,
        STAT_SELECTED = 4, // for one update; see `selected_app`
        STAT_CLOSE = 5,    // there is no such category
        STAT_DELETE_MODE = 8,
        STAT_DELETE_OUT = 9,
        STAT_EGG_POPUP = 10,
        STAT_ERROR = 12 // the category has no app to show
    };
    static constexpr int CAT_GAMES_ID = 1;
    static constexpr int CAT_VIDEOS_ID = 2;
    static constexpr double ICON_SPACING_X = 72; // between tiles
    static constexpr double ICON_SPACING_Y = 82;
    using Tiles = KnownApps::Tiles;

    explicit MoreAppsList(const Runtime::Symbol& art);

    /// Builds the page for the category at that index. Any but the videos is laid out like the games.
    void Init(const AppsData::Categories& categories, int id = 0);
    void Show();    // also checks the connection
    void Refresh(); // arranges the tiles again, as after a download
    void CheckToAddEgg() { AddEgg(); }
    void Resize();
    bool CheckTouch(const Runtime::Ref<InputPoint>& point);
    void Update(double dt);

    void ShowIconsDelete(bool show = true); // enters or leaves delete mode
    /// Returns the app after the one that was tapped or returned last, in a circle; null without tiles.
    Runtime::Ref<AppData> GetNextApp();
    void ClickedFB(ButtonProtected&); // for an owner that shows the social button

    int state = STAT_DISABLED;
    Runtime::Ref<AppData> selected_app;

    Tiles icons;                               // one for each playable app, in the category's order
    Tiles hatched_eggs;                        // those that sit in an egg
    Tiles my_games_icons, new_games_icons;     // the others that have a slot, in its order
    Runtime::Ref<EggIcon::EggIcon> weekly_egg; // may be null
    double scroll_pos = 0;                     // 0 or less
    const Runtime::Ref<BannersRow> banners_row;
    const Runtime::Ref<Runtime::Container> icons_cont;
    IconStrips strips;

private:
    class Grid;

    void ShowCategory(const Runtime::Ref<CategoryData>& category);
    void ClearCategory();
    void MakeTiles();
    void SetBannersSize();
    void AddEgg();
    void MonitorInternet();
    void UpdateEnabled(double dt);
    void UpdateUI(double dt);
    void UpdateIcons(double dt);
    void UpdateEggs(double dt);
    bool UpdateTile(size_t index, double dt);
    void Select(size_t index);
    void EndDeleteMode();

    void ArrangeIcons(bool animate = false);
    void SortIntoSections();
    void PlaceTiles(bool animate);
    void FinishArrangement();
    void ArrangeUI();
    void Scroll(double dt);

    const Runtime::Ref<CategoryList> category_list;
    const Runtime::Ref<BtnFB> btn_fb;
    const Runtime::Ref<Runtime::DisplayObject> gui_loading;
    const Runtime::Ref<Runtime::DisplayObject> my_games_row;
    const Runtime::Ref<Runtime::DisplayObject> new_games_row;
    const Runtime::Ref<EggIcon::EggPopup> egg_popup;

    int id = 0;
    Runtime::Ref<CategoryData> current_category;
    KnownApps known_apps;
    size_t current_app_index = 0;
    Runtime::Ref<CheckInternet> check_connection;
    bool eggs_added = false; // the page has had a weekly egg

    const double banners_pos_y; // before scrolling, like the next two
    double icons_pos_y = 0;
    double new_games_banner_y = 0;   // the height of the my-games rows
    bool wait_for_rearrange = false; // the strips are made once no tile moves
    Runtime::Ref<InputPoint> touch;
    double scroll_inertion = 0; // units a second
};

/// Slides the page in and out.
class AppsList : public Runtime::Clip
{
public:
    enum
    {
        STAT_DISABLED = 0,
        STAT_ENABLED = 2,
        STAT_ANIM_OUT = 3
    };

    explicit AppsList(const Runtime::Symbol& art);

    void Show(bool animate);
    void Hide(bool animate = true); // without animation the state stays `STAT_ENABLED`
    void Resize() { obj->Resize(); }
    bool CheckTouch(const Runtime::Ref<InputPoint>& point) { return obj->CheckTouch(point); }
    void Update(double dt);

    int state = STAT_DISABLED;
    const Runtime::Ref<MoreAppsList> obj;
};

} // namespace Velm::Quibbo::MoreApps::AppsList
