#pragma once

#include "core/UI/Button.h"
#include "promo/Panel/AppsData.h"

#include "runtime/display/TextField.h"

namespace Velm::Kivoro::MoreApps
{

/// The tab of one category, as wide as its title. Its origin is its top-left corner.
class BtnCategory : public Button
{
public:
    explicit BtnCategory(const Runtime::Symbol& art);

    void Init(const Runtime::Ref<CategoryData>& category); // deaf to the pointer until its first `Reset`
    void Stretch(double width); // draws it so wide; a title that does not fit shrinks
    void SetActive(bool selected);
    void MouseAction(Mouse event) override;
    void Reset() override;

    Runtime::Ref<CategoryData> data;
    double btn_width = 0;
    bool cat_selected = false;

private:
    void SetState();

    const Runtime::Ref<Runtime::TextField> t_text;
    const Runtime::Ref<Runtime::DisplayObject> click_obj;
    const Runtime::Ref<Runtime::Clip> bg_left;
    const Runtime::Ref<Runtime::Clip> bg_center;
    const Runtime::Ref<Runtime::Clip> bg_right;
};

/// The drop-down list of the tabs that don't fit into the row.
class MoreList : public Runtime::Clip
{
public:
    enum
    {
        STAT_DISABLED = 0,
        STAT_ENABLED = 2,
        STAT_ANIM_OUT = 3
    };

    explicit MoreList(const Runtime::Symbol& art);

    void SetLength(double length); // stretches the background
    void Show();
    void Hide();  // with its animation
    void Close(); // at once
    /// Takes a touch on the open list. A touch anywhere else hides the list and is not taken.
    bool CheckTouch(const Runtime::Ref<InputPoint>& point);
    void Update();

    int state = STAT_DISABLED;
    const Runtime::Ref<Runtime::Container> obj; // holds the tabs
};

/// The row of tabs in the list page's header.
class CategoryList : public Runtime::Clip
{
public:
    enum
    {
        STAT_DISABLED,
        STAT_ENABLED,
        STAT_CLICKED // for one update
    };

    explicit CategoryList(const Runtime::Symbol& art);

    void Init(const AppsData::Categories& categories);
    /// Shares the tabs between the row and the drop-down list, and centres the row.
    void Resize();
    void SetDefault(); // highlights the first tab
    bool CheckTouch(const Runtime::Ref<InputPoint>& point) { return more_list->CheckTouch(point); }
    void Update();

    int state = STAT_DISABLED;
    Runtime::Ref<CategoryData> clicked_category; // of the highlighted tab
    std::vector<Runtime::Ref<BtnCategory>> buttons;
    const Runtime::Ref<Button> btn_more;
    const Runtime::Ref<MoreList> more_list;

private:
    double TotalWidth() const;
    void SetButton(const Runtime::Ref<BtnCategory>& button);

    const Runtime::Ref<Runtime::Container> cont;
    const double more_width; // measured before the button can spring
};

} // namespace Velm::Kivoro::MoreApps
