#pragma once

#include "promo/Panel/AppsData.h"
#include "promo/TabRow.h"

namespace Velm::Kivoro::MoreApps
{

/// The tab of one category.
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

/// The row of tabs in the list page's header, one for each category.
class CategoryList : public Promo::TabRow
{
public:
    using TabRow::TabRow;

    void Init(const AppsData::Categories& categories);

    Runtime::Ref<CategoryData> clicked_category; // of the highlighted tab

private:
    void TabSelected(const Runtime::Ref<Promo::Tab>& tab) override;
};

} // namespace Velm::Kivoro::MoreApps
