/*
 * Runs the list page: it fills the grid and the carousel from one category at a time, scrolls them
 * together and turns taps into states. A category whose document is not there yet is shown in two
 * steps, once to start the load and again when the data has arrived. A chosen app or a click on
 * the close button is merely recorded in the state, for the owner to act on after the update.
 * Initialization has to come before the first showing, since it supplies the categories.
 */
#include "promo/Panel/MoreAppsList.h"

#include "core/Debugging/ErrorLog.h"
#include "core/Storage/SavedData.h"
#include "data/AppData/AppData.h"
#include "framework/GuiCoins/GuiCoins.h"
#include "promo/Common.h"
#include "promo/Panel/Header.h"
#include "telemetry/ServiceIntegrations/FlurryAnalytics.h"

#include "runtime/base/Numbers.h"
#include "runtime/device/Device.h"

namespace Velm::Kivoro::MoreApps
{

using namespace Runtime;

namespace
{

const ClipClass<MoreAppsList> REGISTERED("Velm.Kivoro.MoreApps.MoreAppsList");

constexpr int ICON_SPACING_X = 200;
constexpr int ICON_SPACING_Y = 210;
constexpr double GRID_MARGIN = 38; // below the carousel
constexpr double SOCIAL_HEIGHT = 48;

// Does nothing while there is no coin counter.
void AllowGettingCoins(bool allowed)
{
    if (const Ref<GuiCoins> hud = GuiCoins::instance.Lock())
        hud->get_coins_enabled = allowed;
}

} // namespace

// The other parts are looked up inside `obj`, so it must stay declared before them.
// `banners_pos_y` keeps the carousel's place from the art, before any scrolling moves it;
// `ArrangeUI` adds the scroll offset to this fixed value each time, so offsets do not pile up.
MoreAppsList::MoreAppsList(const Symbol& art)
    : Clip(art)
    , obj(RequiredChild<Clip>("obj"))
    , btn_close(obj->RequiredChild<Button>("btn_close"))
    , category_list(obj->RequiredChild<CategoryList>("category_list"))
    , banners_row(obj->RequiredChild<BannersRow>("banners_row"))
    , btn_fb(obj->RequiredChild<ButtonProtected>("btn_fb"))
    , top_row(obj->RequiredChild("top_row"))
    , icons_cont(obj->RequiredChild<Container>("icons_cont"))
    , gui_empty(obj->RequiredChild("gui_empty"))
    , gui_loading(obj->RequiredChild("gui_loading"))
    , banners_pos_y(banners_row->Y())
{
    Stop();
    SetVisible(false);
}

void MoreAppsList::Init(const AppsData::Categories& categories)
{
    ErrorLog::Trace("MoreAppsList.Init", ErrorLog::INFORMATION);
    state = STAT_WAITING;
    // Makes the next `Show` build its content anew from the first category.
    current_category = nullptr;
    first_category = categories.empty() ? nullptr : categories.front();
    category_list->Init(categories);
    btn_fb->locked = Data::current_app && Data::current_app->child_mode;
    btn_fb->callback_click = {this, &MoreAppsList::ClickedFB};
    btn_fb->RequiredChild<TextField>("t_text")->SetText(AppsData::list.fb_text);
    btn_fb->RequiredChild<TextField>("t_text_btn")->SetText(AppsData::list.fb_btn_text);
    Resize();
}

void MoreAppsList::Resize()
{
    if (state == STAT_DISABLED)
        return;
    ArrangeHeader(*obj);
    category_list->Resize();
    ArrangeIcons();
}

void MoreAppsList::Show()
{
    // Empty after `Init` and after a click on the close button, so the page then starts again with
    // the first category. On the way back from the details page it is still set, and the tiles and
    // the scroll position are kept.
    if (!current_category) {
        if (first_category)
            category_list->SetDefault();
        else
            ErrorLog::Trace("MoreAppsList.Show no categories");
        ClearCategory();
        ShowCategory(first_category);
    } else if (state != STAT_LOADING) {
        state = STAT_ENABLED;
    }
    Resize();
    btn_close->Reset();
    touch = nullptr;
    scroll_inertion = 0;
    SetVisible(true);
    // Undoes `PromoPanel::Collapse`, which turns touches off while the page leaves.
    SetTouchable(true);
    AllowGettingCoins(false);
}

void MoreAppsList::Hide(bool animate)
{
    // The animation ends in `Update`, which hides the page at the label `out`; the page must
    // therefore go on getting updates until then.
    if (animate) {
        state = STAT_ANIM_OUT;
        GoToAndPlay("anim_out");
    }
    AllowGettingCoins(true);
}

// Adds tiles without removing old ones, so `ClearCategory` must have run since the last category
// was shown. If the document has yet to load, it stops after showing the loading sign, and
// `UpdateLoading` calls it again later.
void MoreAppsList::ShowCategory(const Ref<CategoryData>& category)
{
    gui_loading->SetVisible(true);
    current_category = category;
    if (!category) {
        state = STAT_CLOSE;
        return;
    }
    if (category->state == CategoryData::STAT_EMPTY)
        category->Load();
    // The state is read again after `Load`, so a category that is not left loading is shown in
    // this same call.
    state = category->state == CategoryData::STAT_LOADING_DATA ? STAT_LOADING : STAT_ENABLED;
    if (state == STAT_LOADING)
        return;

    category->RearrangeList();
    banners_row->Init(category);
    const Symbol tile = Symbol::Named("Velm.Kivoro.MoreApps.AppIcon");
    for (const Ref<AppData>& app : category->apps) {
        app->LoadIcon();
        const Ref<AppIcon> icon = icons.emplace_back(tile.New<AppIcon>());
        icon->Init(app);
        icon->ShowTitle();
        icons_cont->Add(icon);
    }
    gui_empty->SetVisible(icons.empty());
    gui_loading->SetVisible(false);
    btn_fb->SetVisible(false);
    touch = nullptr;
    scroll_pos = scroll_inertion = 0;
    // Needs the new carousel's height and the scroll offset of 0, so it follows both.
    ArrangeUI();
    ArrangeIcons();
    FlurryAnalytics::TrackEvent("more apps opened category");
}

void MoreAppsList::ClearCategory()
{
    icons.clear();
    icons_cont->RemoveAll();
    banners_row->Clear();
    gui_empty->SetVisible(false);
}

void MoreAppsList::ArrangeIcons()
{
    // At least one column, even on a screen narrower than a tile, as the row size is a divisor
    // below.
    const int row_size = std::max(Data::final_width / ICON_SPACING_X, 1);
    for (int i = 0; i < std::ssize(icons); i++) {
        const int column = i % row_size, row = i / row_size;
        // Centres a full row on x = 0. At a width of 1100 there are 5 columns, from (0 - 2.5 +
        // 0.5) * 200 = -400 to 400; icon 7 is in column 2 of row 1, at (0, 210). A last row that
        // is not full starts at the left.
        icons[i]->SetPosition((column - row_size / 2.0 + 0.5) * ICON_SPACING_X, row * ICON_SPACING_Y);
        icons[i]->Show();
    }
}

void MoreAppsList::ArrangeUI()
{
    const double below_banners = banners_pos_y + banners_row->banners_height;
    banners_row->SetY(banners_pos_y + scroll_pos);
    // Kept without the scroll offset, because `UpdateScrolling` works out its limit from it. With
    // the carousel at 100 and 200 high, the grid starts at 338, or at 386 with the social button;
    // a scroll of -50 then puts it at 288 or 336.
    icons_pos_y = below_banners + GRID_MARGIN;
    if (btn_fb->IsVisible()) {
        btn_fb->SetY(below_banners + scroll_pos);
        icons_pos_y += SOCIAL_HEIGHT;
    }
    icons_cont->SetY(icons_pos_y + scroll_pos);
}

bool MoreAppsList::CheckTouch(const Ref<InputPoint>& point)
{
    if (state == STAT_LOADING && !category_list->CheckTouch(point))
        btn_fb->CheckTouch(point);
    if (state != STAT_ENABLED)
        return state != STAT_DISABLED;
    // Tiles can scroll to beneath the top row, so a touch there must neither reach them nor start
    // a drag.
    if (category_list->CheckTouch(point) || top_row->HitsBox(point->Position()))
        return true;
    touch = point;
    scroll_inertion = 0;
    // The carousel keeps a touch for itself, so the page does not scroll with it. A tile shares
    // its touch with the page.
    if (banners_row->CheckTouch(point))
        touch = nullptr;
    else if (!btn_fb->CheckTouch(point))
        std::ranges::find_if(icons, [&](const Ref<AppIcon>& icon) { return icon->CheckTouch(point); });
    return true;
}

void MoreAppsList::Update(double dt)
{
    switch (state) {
    case STAT_LOADING:
        UpdateUI(dt);
        UpdateLoading();
        break;
    case STAT_ENABLED:
        UpdateUI(dt);
        // A tab or the close button may just have changed the state; the steps below are for a
        // page that is still enabled.
        if (state != STAT_ENABLED)
            break;
        UpdateBanners(dt);
        UpdateScrolling(dt);
        UpdateIcons();
        break;
    case STAT_SELECTED:
        // The panel has read the selection after the previous update. If it had already collapsed,
        // it ignored it, and the page simply carries on.
        state = STAT_ENABLED;
        break;
    case STAT_ANIM_OUT:
        if (CurrentLabel() != "out")
            break;
        Stop();
        SetVisible(false);
        state = STAT_DISABLED;
        break;
    }
}

void MoreAppsList::UpdateUI(double dt)
{
    category_list->Update();
    if (category_list->state == CategoryList::STAT_CLICKED) {
        ClearCategory();
        ShowCategory(category_list->clicked_category);
    }
    // Checked after the tabs, so that closing wins if both were clicked.
    if (btn_close->Clicked()) {
        state = STAT_CLOSE;
        current_category = nullptr;
    }
    btn_fb->Update(dt);
}

// A tab clicked in this same update may already have shown a loaded category, hence the second
// look at `state`: without it, the tiles would be added twice.
void MoreAppsList::UpdateLoading()
{
    if (!current_category) {
        ErrorLog::Report("MoreAppsList.Update current_category=null");
        state = STAT_CLOSE;
    } else if (state == STAT_LOADING && current_category->state == CategoryData::STAT_DATA_LOADED) {
        ShowCategory(current_category);
    }
}

void MoreAppsList::UpdateBanners(double dt)
{
    banners_row->Update(dt);
    if (banners_row->state != BannersRow::STAT_CLICKED)
        return;
    ErrorLog::Trace("MoreAppsList.Update clicked banner");
    ErrorLog::Trace("Banner: " + Numbers::ToText(banners_row->clicked_banner->id));
    Select(banners_row->clicked_banner->app_data.Lock());
}

void MoreAppsList::UpdateScrolling(double dt)
{
    scroll_pos += Promo::ScrollStep(touch, scroll_inertion, dt);
    const double lowest = Data::default_height - icons_cont->Height() - icons_pos_y;
    // The order of the two limits matters. With a height of 800 and a grid of 1000 that starts at
    // 338, the offset stays between -538 and 0. A grid of 200 gives a lowest value of 262, above
    // 0, and the outer minimum then pins the page at 0.
    scroll_pos = std::min(std::max(scroll_pos, lowest), 0.0);
    ArrangeUI();
}

void MoreAppsList::UpdateIcons()
{
    for (const Ref<AppIcon>& icon : icons) {
        if (icon->state == AppIcon::STAT_CLICKED)
            Select(icon->data);
        icon->Update();
    }
}

// Opens nothing itself: `PromoPanel::UpdateList` reads both fields after the update.
void MoreAppsList::Select(const Ref<AppData>& app)
{
    state = STAT_SELECTED;
    selected_app = app;
}

void MoreAppsList::ClickedFB(ButtonProtected&)
{
    ErrorLog::Trace("Clicked FB, url: " + AppsData::list.path_facebook);
    Device::OpenAddress(AppsData::list.path_facebook);
    SavedData::fb_clicked = true;
    SavedData::SetGlobal("fb_clicked", 1);
    // The next `ArrangeUI` moves the grid up into the space that this frees.
    btn_fb->SetVisible(false);
    FlurryAnalytics::TrackEvent("more apps clicked facebook like");
}

} // namespace Velm::Kivoro::MoreApps
