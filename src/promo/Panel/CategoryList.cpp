/*
 * Builds one tab for each category and keeps the category of the selected tab in
 * `clicked_category`, for the owner to read.
 */
#include "promo/Panel/CategoryList.h"

namespace Velm::Kivoro::MoreApps
{

using namespace Runtime;

namespace
{
const ClipClass<BtnCategory> REGISTERED_TAB("Velm.Kivoro.MoreApps.BtnCategory");
const ClipClass<MoreList> REGISTERED_MORE("Velm.Kivoro.MoreApps.MoreList");
const ClipClass<CategoryList> REGISTERED("Velm.Kivoro.MoreApps.CategoryList");
} // namespace

void BtnCategory::Init(const Ref<CategoryData>& category)
{
    // The tab stays without data, so selecting it gives a null category.
    if (!category)
        return;
    data = category;
    SetTitle(category->title.empty() ? "-" : category->title);
}

void CategoryList::Init(const AppsData::Categories& categories)
{
    std::vector<Ref<Promo::Tab>> tabs;
    for (const Ref<CategoryData>& category : categories) {
        const auto tab = Symbol::Named("Velm.Kivoro.MoreApps.BtnCategory").New<BtnCategory>();
        tab->Init(category);
        tabs.push_back(tab);
    }
    SetTabs(std::move(tabs));
}

void CategoryList::TabSelected(const Ref<Promo::Tab>& tab)
{
    // The cast holds because `Init` fills the row with `BtnCategory` tabs. A null tab clears the
    // choice.
    clicked_category = tab ? tab.As<BtnCategory>()->data : nullptr;
}

} // namespace Velm::Kivoro::MoreApps
