#pragma once

#include "core/UI/ButtonProtected.h"
#include "promo/MoreApps/AppsData.h"
#include "promo/TabRow.h"

namespace Velm::Quibbo::MoreApps::AppsList
{

/// The tab of one category. Its label is blank.
class BtnCategory : public Promo::Tab
{
public:
    using Tab::Tab;

    void Init(const Runtime::Ref<CategoryData>& category);

    Runtime::Ref<CategoryData> data;
};

class MoreList : public Promo::DropDown
{
public:
    using DropDown::DropDown;
};

/// The button that leads to the maker's social page.
class BtnFB : public ButtonProtected
{
public:
    using ButtonProtected::ButtonProtected;
};

/// The game list's row of tabs. It stays empty unless it is given `BtnCategory` tabs with `SetTabs`, since
/// the picker chooses between games and videos.
class CategoryList : public Promo::TabRow
{
public:
    using TabRow::TabRow;

    void Init(const AppsData::Categories&) { SetTabs({}); }

    Runtime::Ref<CategoryData> clicked_category; // of the highlighted tab

private:
    void TabSelected(const Runtime::Ref<Promo::Tab>& tab) override;
};

} // namespace Velm::Quibbo::MoreApps::AppsList
