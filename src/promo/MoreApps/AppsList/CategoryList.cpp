/*
 * Ties each category tab to its data, and records the category of the tab that gets selected.
 */
#include "promo/MoreApps/AppsList/CategoryList.h"

namespace Velm::Quibbo::MoreApps::AppsList
{

using namespace Runtime;

namespace
{
const ClipClass<BtnCategory> REGISTERED_TAB("Velm.Quibbo.MoreApps.AppsList.BtnCategory");
const ClipClass<MoreList> REGISTERED_MORE("Velm.Quibbo.MoreApps.AppsList.MoreList");
const ClipClass<BtnFB> REGISTERED_SOCIAL("Velm.Quibbo.MoreApps.AppsList.BtnFB");
const ClipClass<CategoryList> REGISTERED("Velm.Quibbo.MoreApps.AppsList.CategoryList");
} // namespace

void BtnCategory::Init(const Ref<CategoryData>& category)
{
    data = category;
    SetTitle(" ");
}

void CategoryList::TabSelected(const Ref<Promo::Tab>& tab)
{
    // Without a tab the clicked category is cleared. The cast relies on each tab of this row being
    // a `BtnCategory`.
    clicked_category = tab ? tab.As<BtnCategory>()->data : nullptr;
}

} // namespace Velm::Quibbo::MoreApps::AppsList
