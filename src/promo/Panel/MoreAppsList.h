#pragma once

#include "core/UI/ButtonProtected.h"
#include "promo/Panel/AppIcon.h"
#include "promo/Panel/BannersRow.h"
#include "promo/Panel/CategoryList.h"

namespace Velm::Kivoro::MoreApps
{

/// The panel's list page: tabs, and below them the current category's carousel and grid of tiles, which
/// scroll together. The panel reads `state` after each update.
class MoreAppsList : public Runtime::Clip
{
public:
    enum
    {
        STAT_DISABLED,
        STAT_WAITING, // for `Show`
        STAT_LOADING, // the category's document
        STAT_ENABLED,
        STAT_SELECTED, // `selected_app` was tapped; for one update
        STAT_CLOSE,
        STAT_ANIM_OUT
    };

    explicit MoreAppsList(const Runtime::Symbol& art);

    void Init(const AppsData::Categories& categories);
    void Resize();
    /// Shows the category that it showed last, or else the first. Until `Hide`, a tap on the coin counter
    /// offers no coins.
    void Show();
    /// Without the animation the page stays as it is, beneath the details page.
    void Hide(bool animate);
    bool CheckTouch(const Runtime::Ref<InputPoint>& point);
    void Update(double dt);

    int state = STAT_DISABLED;
    Runtime::Ref<AppData> selected_app;
    std::vector<Runtime::Ref<AppIcon>> icons;

    const Runtime::Ref<Runtime::Clip> obj; // holds the parts below
    const Runtime::Ref<Button> btn_close;
    const Runtime::Ref<CategoryList> category_list;
    const Runtime::Ref<BannersRow> banners_row;
    const Runtime::Ref<ButtonProtected> btn_fb; // leads to the maker's social page

private:
    void ShowCategory(const Runtime::Ref<CategoryData>& category);
    void ClearCategory();
    void ArrangeIcons();
    void ArrangeUI();
    void UpdateUI(double dt);
    void UpdateLoading();
    void UpdateBanners(double dt);
    void UpdateScrolling(double dt);
    void UpdateIcons();
    void Select(const Runtime::Ref<AppData>& app);
    void ClickedFB(ButtonProtected&);

    const Runtime::Ref<Runtime::DisplayObject> top_row;
    const Runtime::Ref<Runtime::Container> icons_cont;
    const Runtime::Ref<Runtime::DisplayObject> gui_empty;
    const Runtime::Ref<Runtime::DisplayObject> gui_loading;
    const double banners_pos_y;

    Runtime::Ref<CategoryData> first_category;
    Runtime::Ref<CategoryData> current_category;
    Runtime::Ref<InputPoint> touch; // drags the page; a tile may hold it too
    double icons_pos_y = 0;         // the grid's top without scrolling
    double scroll_pos = 0;          // 0 or negative
    double scroll_inertion = 0;     // units a second
};

} // namespace Velm::Kivoro::MoreApps
