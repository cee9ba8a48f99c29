/*
 * Runs the page of app tiles as a state machine that Update advances each frame, together with the
 * wrapper that slides this page in and out. ShowCategory turns a loaded category into tiles, or
 * parks the page in STAT_LOADING until Update sees that the data has arrived. CheckTouch hands a
 * touch on, and what came of it is read later from the states of the tiles, eggs, banners and
 * category list. Changes to the tiles drop the strips, which come back once wait_for_rearrange is
 * set and the tiles stand still.
 */
#include "promo/MoreApps/AppsList/MoreAppsList.h"

#include "core/Configuration/QuibboConfig.h"
#include "core/Debugging/ErrorLog.h"
#include "core/Storage/Data.h"
#include "core/Storage/SavedData.h"
#include "core/UI/GlobalMessage.h"
#include "data/AppData/AppData.h"
#include "promo/Common.h"
#include "promo/MoreApps/Analytics.h"

#include "runtime/device/Device.h"

#include <cmath>

namespace Velm::Quibbo::MoreApps::AppsList
{

using namespace Runtime;

namespace
{

const ClipClass<MoreAppsList> REGISTERED("Velm.Quibbo.MoreApps.AppsList.MoreAppsList");
const ClipClass<AppsList> REGISTERED_HOLDER("Velm.Quibbo.MoreApps.AppsList.AppsList");

// Below this speed the list counts as standing still, and Update may draw strips that aren't shown
// yet.
constexpr double SLOW_SCROLLING = 10; // units a second
constexpr const char* GAME_EVENT = "GAMES | Click on game";

std::string EventLabel(const AppData& app)
{
    return app.Describe() + ", free";
}

} // namespace

// The members are initialised in the order of their declaration, so icons_cont must stay declared
// before strips, and banners_row before banners_pos_y. The latter keeps the carousel's position
// from before any scrolling, and ArrangeUI derives the other positions from it.
MoreAppsList::MoreAppsList(const Symbol& art)
    : Clip(art)
    , banners_row(RequiredChild<BannersRow>("banners_row"))
    , icons_cont(RequiredChild<Container>("icons_cont"))
    , strips(icons_cont)
    , category_list(RequiredChild<CategoryList>("category_list"))
    , btn_fb(RequiredChild<BtnFB>("btn_fb"))
    , gui_loading(RequiredChild("gui_loading"))
    , my_games_row(RequiredChild("my_games_row"))
    , new_games_row(RequiredChild("new_games_row"))
    , egg_popup(RequiredChild<EggIcon::EggPopup>("egg_popup"))
    , banners_pos_y(banners_row->Y())
{
    Stop();
}

void MoreAppsList::Init(const AppsData::Categories& categories, int category_id)
{
    ErrorLog::Trace("MoreAppsList.Init", ErrorLog::INFORMATION);
    // Resize returns early in STAT_DISABLED, so the state has to change before the call below.
    state = STAT_WAITING;
    id = category_id;
    known_apps.Init();
    ClearCategory();
    egg_popup->Hide();
    category_list->Init(categories);
    btn_fb->locked = false;
    btn_fb->SetVisible(false);
    btn_fb->RequiredChild<TextField>("t_text")->SetText(AppsData::list.fb_text);
    // ClearCategory has emptied icons, so this places the fixed parts alone; ShowCategory arranges
    // the tiles.
    Resize();
    if (categories.empty())
        ErrorLog::Trace("MoreAppsList.Show no categories", ErrorLog::INFORMATION);
    // An index outside the list, such as 2 with two categories, becomes null, which ShowCategory
    // answers with STAT_CLOSE.
    ShowCategory(id >= 0 && id < std::ssize(categories) ? categories[size_t(id)] : nullptr);
}

void MoreAppsList::Show()
{
    scroll_inertion = 0;
    // A check that hasn't been evaluated yet is kept, so showing the page twice doesn't start a
    // second one.
    if (!check_connection) {
        check_connection = Make<CheckInternet>();
        check_connection->Check();
    }
    SetVisible(true);
    AddEgg();
}

void MoreAppsList::Refresh()
{
    AddEgg();
    ArrangeIcons();
}

// Leaves eggs_added as it is, so once the page has had a weekly egg, the my-games header also
// shows in later categories without downloads.
void MoreAppsList::ClearCategory()
{
    strips.Drop();
    icons_cont->RemoveAll();
    banners_row->Clear();
    banners_row->Collapse();
    banners_row->banners.clear();
    icons = hatched_eggs = my_games_icons = new_games_icons = {};
    weekly_egg = nullptr;
    my_games_row->SetVisible(false);
    new_games_row->SetVisible(false);
}

void MoreAppsList::ShowCategory(const Ref<CategoryData>& category)
{
    // The early returns below leave this visible; it is hidden once there are tiles.
    gui_loading->SetVisible(true);
    current_category = category;
    if (!category) {
        state = STAT_CLOSE;
        return;
    }
    // Load sets STAT_LOADING_DATA, so while the document is on its way the next test ends this
    // call. Update calls the method again when the data is there.
    if (category->state == CategoryData::STAT_EMPTY)
        category->Load();
    if (category->state == CategoryData::STAT_LOADING_DATA) {
        state = STAT_LOADING;
        return;
    }
    MakeTiles();
    if (icons.empty()) {
        GlobalMessage::Show(Promo::TEXT_WENT_WRONG);
        state = STAT_ERROR;
        return;
    }
    // These tiles get no ordinary slot until they hatch. They must be known before AddEgg, which
    // adds nothing while there are any. In debug mode the list stays empty.
    if (!Data::quibbo_debug_mode)
        hatched_eggs = known_apps.CheckNewApps(icons);
    state = STAT_ENABLED;
    RequiredChild("gui_empty")->SetVisible(false);
    gui_loading->SetVisible(false);
    touch = nullptr;
    scroll_pos = 0;
    AddEgg();
    if (!weekly_egg) // adding one has arranged them
        ArrangeIcons();
    TrackPromoEvent("opened category", category->title);
    TrackFlurryEvent("more apps opened category", {{"category", category->title}});
}

// Apps that aren't playable are left out of icons, so an index into icons is not one into the
// category's apps, and icons can stay empty although the category has apps.
void MoreAppsList::MakeTiles()
{
    const Symbol art = Symbol::Named("Velm.Quibbo.MoreApps.AppIcon");
    for (const Ref<AppData>& app : current_category->apps) {
        if (!app->icon)
            app->LoadIcon();
        const auto tile = art.New<AppIcon>();
        tile->Init(app);
        tile->obj->t_title->SetVisible(true);
        if (app->IsPlayable())
            icons.push_back(tile);
    }
}

// ArrangeUI puts the rest of the page below banners_height, so this has to run before it.
void MoreAppsList::SetBannersSize()
{
    QuibboConfig::internet_connection ? banners_row->Init(current_category) : banners_row->Collapse();
}

void MoreAppsList::AddEgg()
{
    // There is one weekly egg at a time, and none while new apps still sit in theirs. After the
    // last of those has hatched, a later Show, Refresh or CheckToAddEgg brings it.
    if (weekly_egg || !hatched_eggs.empty() || icons.empty())
        return;
    weekly_egg = Symbol::Named("EggIconList").New<EggIcon::EggIcon>();
    weekly_egg->Init(true);
    icons_cont->Add(weekly_egg);
    // Set before arranging, because PlaceTiles then shows the my-games header even without
    // downloads.
    eggs_added = true;
    ArrangeIcons();
}

Ref<AppData> MoreAppsList::GetNextApp()
{
    if (icons.empty())
        return nullptr;
    // With 5 tiles, index 4 is followed by (4 + 1) % 5 = 0. An index left over from a longer
    // category also comes back into range: 7 gives 8 % 5 = 3.
    current_app_index = (current_app_index + 1) % icons.size();
    return icons[current_app_index]->data;
}

void MoreAppsList::ClickedFB(ButtonProtected&)
{
    ErrorLog::Trace("Clicked FB, url: " + AppsData::list.path_facebook);
    Device::OpenAddress(AppsData::list.path_facebook);
    SavedData::fb_clicked = true;
    SavedData::SetGlobal("fb_clicked", 1);
    btn_fb->SetVisible(false);
    const std::string title = Data::current_app ? Data::current_app->title : "";
    TrackFlurryEvent("more apps clicked facebook like", {{"app", title}});
    TrackPromoEvent("clicked facebook like", title);
}

// Delete mode

void MoreAppsList::ShowIconsDelete(bool show)
{
    // The strips would go on showing the tiles without their badges.
    strips.Drop();
    for (const Ref<AppIcon>& tile : icons)
        tile->ShowDelete(show);
    // STAT_DELETE_OUT lasts until no tile is in STAT_DELETE_ANIM_OUT; FinishArrangement then calls
    // EndDeleteMode.
    state = show ? STAT_DELETE_MODE : STAT_DELETE_OUT;
}

void MoreAppsList::EndDeleteMode()
{
    state = STAT_ENABLED;
    for (const Ref<AppIcon>& tile : icons)
        tile->EndDeleteMode();
    // ShowIconsDelete dropped the strips; this makes FinishArrangement generate them again.
    wait_for_rearrange = true;
}

// Each frame

bool MoreAppsList::CheckTouch(const Ref<InputPoint>& point)
{
    if (egg_popup->CheckTouch(point))
        return true;
    // A page that is loading or has failed still answers true, though it does nothing with the
    // touch. In STAT_DISABLED the answer is false.
    if (state != STAT_ENABLED && state != STAT_DELETE_MODE && state != STAT_DELETE_OUT)
        return state != STAT_DISABLED;
    if (category_list->CheckTouch(point) || RequiredChild("top_row")->HitsBox(point->Position()))
        return true;
    // A new touch stops a list that is still gliding.
    scroll_inertion = 0;
    if (banners_row->CheckTouch(point))
        return true;
    touch = point; // it scrolls the page even if it also presses something
    // A tile without a parent has no slot on the page, so it must not take a touch.
    const auto takes = [&](const Ref<AppIcon>& tile) { return tile->Parent() && tile->CheckTouch(point); };
    // The order decides who gets the touch: the button, then the first tile that takes it, then
    // the weekly egg.
    if (!btn_fb->CheckTouch(point) && std::ranges::none_of(icons, takes) && weekly_egg)
        weekly_egg->CheckTouch(point);
    return true;
}

void MoreAppsList::Update(double dt)
{
    // STAT_WAITING, STAT_CLOSE and STAT_ERROR have no case, so not even the category list is
    // updated in them.
    switch (state) {
    case STAT_LOADING:
        UpdateUI(dt);
        if (current_category && current_category->state == CategoryData::STAT_DATA_LOADED)
            ShowCategory(current_category);
        break;
    case STAT_ENABLED:
        UpdateEnabled(dt);
        break;
    case STAT_SELECTED:
        state = STAT_ENABLED;
        break;
    case STAT_DELETE_MODE:
    case STAT_DELETE_OUT:
        UpdateUI(dt);
        banners_row->Update(dt);
        UpdateIcons(dt);
        break;
    case STAT_EGG_POPUP:
        if (egg_popup->state == EggIcon::EggPopup::STAT_DISABLED)
            state = STAT_ENABLED;
        break;
    }
    // This comes after scrolling, or a strip would come into view a frame late. Drawing the strips waits
    // while the list moves, where a slow frame would show.
    if (strips.IsShown() || (!touch && std::fabs(scroll_inertion) < SLOW_SCROLLING))
        strips.Update();
}

void MoreAppsList::UpdateEnabled(double dt)
{
    UpdateUI(dt);
    MonitorInternet();
    // The sum is the carousel's lower edge. With Y at -250 and a height of 200 it is -50, which is
    // above a border of 0, so the update is saved.
    if (banners_row->Y() + banners_row->banners_height >= Data::min_y_border)
        banners_row->Update(dt);
    if (banners_row->state == BannersRow::STAT_CLICKED) {
        state = STAT_SELECTED;
        selected_app = banners_row->clicked_banner->app_data.Lock();
        TrackHubEvent(GAME_EVENT, "From banners row", EventLabel(*selected_app));
    }
    UpdateIcons(dt);
}

void MoreAppsList::MonitorInternet()
{
    // The result is taken over once. Clearing the pointer afterwards lets the next Show start a
    // new check, and the banner row follows the new value at the next ArrangeIcons.
    if (!check_connection || check_connection->state == CheckInternet::STAT_LOADING)
        return;
    QuibboConfig::internet_connection = check_connection->state == CheckInternet::STAT_CONNECTED;
    check_connection = nullptr;
}

void MoreAppsList::UpdateUI(double dt)
{
    category_list->Update();
    if (category_list->state == CategoryList::STAT_CLICKED) {
        // MakeTiles appends to icons, so the old tiles have to go first. ShowCategory may then
        // leave the page loading without tiles while the caller finishes its frame, so the later
        // steps must cope with empty icons.
        ClearCategory();
        ShowCategory(category_list->clicked_category);
    }
    btn_fb->Update(dt);
}

void MoreAppsList::UpdateIcons(double dt)
{
    Scroll(dt);
    FinishArrangement();
    UpdateEggs(dt);
    for (size_t index = 0; index < icons.size(); index++)
        if (!UpdateTile(index, dt))
            break;
}

void MoreAppsList::UpdateEggs(double dt)
{
    if (weekly_egg && weekly_egg->state == EggIcon::EggIcon::STAT_CLICKED) {
        if (state != STAT_ENABLED) // the pop-up leads back to `STAT_ENABLED`, where no badge may be left
            EndDeleteMode();
        TrackHubEvent("GAMES | Egg", "Egg Clicked");
        egg_popup->Show();
        state = STAT_EGG_POPUP;
    }
    if (weekly_egg)
        weekly_egg->Update(dt);

    // The loop runs over a copy, since the erase below would invalidate iterators into
    // hatched_eggs.
    for (const Ref<AppIcon>& tile : Tiles(hatched_eggs)) {
        if (tile->state != AppIcon::STAT_HATCHED)
            continue;
        known_apps.AddHatched(*tile->data);
        tile->Show();
        // This must precede ArrangeIcons, because SortIntoSections keeps a tile that is still in
        // hatched_eggs out of both sections.
        std::erase(hatched_eggs, tile);
        ArrangeIcons(true);
    }
}

/// Returns false when the tile has changed the others, whose updates then wait for the next frame.
bool MoreAppsList::UpdateTile(size_t index, double dt)
{
    AppIcon& tile = *icons[index];
    // One tile that has gone into delete mode takes the whole page with it.
    if (state == STAT_ENABLED && tile.state == AppIcon::STAT_DELETE_MODE) {
        ShowIconsDelete(true);
        return false;
    }
    if (state == STAT_DELETE_MODE && tile.state == AppIcon::STAT_DELETED) {
        tile.Delete();
        ArrangeIcons(true);
        return false;
    }
    // In delete mode a tap starts leaving the mode, and no app is selected in this update.
    if (state == STAT_DELETE_MODE && tile.state == AppIcon::STAT_CLICKED) {
        ShowIconsDelete(false);
        return false;
    }
    if (tile.state == AppIcon::STAT_CLICKED)
        Select(index);

    const bool had_picture = tile.HasPicture();
    tile.Update(dt);
    if (tile.HasPicture() != had_picture) { // the strips would keep showing its placeholder
        strips.Drop();
        wait_for_rearrange = true;
    }
    return true;
}

void MoreAppsList::Select(size_t index)
{
    // EndDeleteMode sets STAT_ENABLED, so after the next line it would wipe out the selection.
    if (state == STAT_DELETE_OUT)
        EndDeleteMode();
    state = STAT_SELECTED;
    selected_app = icons[index]->data;
    current_app_index = index;
    if (id == CAT_GAMES_ID)
        TrackHubEvent(GAME_EVENT, "From apps list", EventLabel(*selected_app));
    else if (id == CAT_VIDEOS_ID)
        TrackHubEvent("EDUCATIONAL VIDEOS | Click on video", EventLabel(*selected_app));
}

AppsList::AppsList(const Symbol& art)
    : Clip(art)
    , obj(RequiredChild<MoreAppsList>("obj"))
{
    Stop();
}

void AppsList::Show(bool animate)
{
    state = STAT_ENABLED;
    obj->Show();
    animate ? GoToAndPlay("anim_in") : GoToAndStop("in");
    SetVisible(true);
}

void AppsList::Hide(bool animate)
{
    // A second call during the slide finds STAT_ANIM_OUT and doesn't restart it.
    if (state != STAT_ENABLED)
        return;
    if (animate) {
        state = STAT_ANIM_OUT;
        GoToAndPlay("anim_out");
    } else {
        GoToAndStop("out");
        SetVisible(false);
    }
}

void AppsList::Update(double dt)
{
    obj->Update(dt);
    // The clip is hidden when the animation reaches its "out" label; hiding it in Hide would cut
    // the slide off.
    if (state != STAT_ANIM_OUT || FrameLabel() != "out")
        return;
    Stop();
    SetVisible(false);
    state = STAT_DISABLED;
}

} // namespace Velm::Quibbo::MoreApps::AppsList
