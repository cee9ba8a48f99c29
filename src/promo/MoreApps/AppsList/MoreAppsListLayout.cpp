/*
 * Works out where everything on the list page stands. ArrangeIcons sorts the tiles into downloaded
 * and other apps, gives them slots in one grid, and places the headers around them. Tiles have
 * positions inside icons_cont, while ArrangeUI adds scroll_pos to that container, the headers, the
 * button and the carousel, so scrolling moves these few parts and no single tile.
 * FinishArrangement, called on each update of the icons, waits until no tile moves before it has
 * the strips generated from the two sections.
 */
#include "core/Configuration/QuibboConfig.h"
#include "core/Debugging/ErrorLog.h"
#include "core/Storage/Data.h"
#include "core/Storage/SavedData.h"
#include "promo/Common.h"
#include "promo/MoreApps/AppsList/MoreAppsList.h"

#include <map>

namespace Velm::Quibbo::MoreApps::AppsList
{

using namespace Runtime;

namespace
{

using Tiles = MoreAppsList::Tiles;

constexpr double SPACING_Y = AppIcon::ICON_SIZE + MoreAppsList::ICON_SPACING_Y;
// This is 82 / 4 = 20.5 units, by which the weekly egg stands above its slot.
constexpr double EGG_LIFT = MoreAppsList::ICON_SPACING_Y / 4;
constexpr double EDGE_MARGIN = 12;
constexpr double GRID_MARGIN = 38; // between a section's header and its tiles
constexpr double SOCIAL_BUTTON_ROOM = 48;

/// Returns the tiles whose keys a saved list names, once each and in its order; all of them without a list.
Tiles InOrderOf(const Value& list, const Tiles& tiles, Value (*key_of)(const AppData&))
{
    if (!list.IsList())
        return tiles;
    std::map<std::string, Tiles> by_key;
    for (const Ref<AppIcon>& tile : tiles)
        by_key[key_of(*tile->data).ToText()].push_back(tile);
    Tiles ordered;
    // Extracting removes the key from the map, so a saved list of 7, 3, 7 yields the tiles of 7
    // once, then those of 3. Tiles that share a key stay together.
    for (const Value& item : list.Items())
        if (const auto found = by_key.extract(item.ToText()))
            ordered.insert(ordered.end(), found.mapped().begin(), found.mapped().end());
    return ordered;
}

} // namespace

/// Hands out the slots of the grid, row by row.
class MoreAppsList::Grid
{
public:
    // A visible width of 1024 with a spacing of 172 gives 5.95, cut to 5 columns. The lower limit
    // of 1 matters because NextSlot and EndSection divide by row_size.
    explicit Grid(double spacing_x)
        : spacing_x(spacing_x)
        , row_size(std::max(1, int((Data::default_width + 2 * Data::border_x) / spacing_x)))
    {
    }

    Point NextSlot()
    {
        const int column = slots % row_size, row = slots / row_size;
        slots++;
        // The columns are centred on x = 0. With 5 columns and a spacing of 100, column 0 lies at
        // (0 - 2) * 100 = -200 and column 4 at 200.
        return {(column - (row_size - 1) / 2.0) * spacing_x, row * SPACING_Y + offset};
    }

    /// Skips the rest of a row that has been begun. Returns the height of all rows so far.
    double EndSection()
    {
        // Rounds up to whole rows: 7 slots in rows of 5 give (7 + 4) / 5 = 2 rows, and slots
        // becomes 10, so the next section starts on a fresh row.
        const int rows = (slots + row_size - 1) / row_size;
        slots = rows * row_size;
        return rows * SPACING_Y;
    }

    // Applies to slots handed out after it is changed. It grows to make room for a header and is
    // negative while the my-games header is hidden.
    double offset = 0; // of the section

private:
    const double spacing_x;
    const int row_size;
    int slots = 0;
};

void MoreAppsList::Resize()
{
    if (state == STAT_DISABLED)
        return;
    RequiredChild("back_btn")->SetVisible(false);
    // The visible width is default_width + 2 * border_x, so the left screen edge lies at
    // -border_x.
    for (const char* part : {"back_btn", "logo1"})
        RequiredChild(part)->SetX(EDGE_MARGIN - Data::border_x);
    my_games_row->SetX(-Data::border_x);
    new_games_row->SetX(-Data::border_x);
    category_list->Resize();
    ArrangeIcons();
}

void MoreAppsList::ArrangeIcons(bool animate)
{
    if (icons.empty())
        return;
    // The order of these steps counts: ArrangeUI needs the banner height from here and the section
    // height that PlaceTiles stores, and PlaceTiles needs the sorted sections.
    SetBannersSize();
    strips.Drop();
    SortIntoSections();
    PlaceTiles(animate);
    ArrangeUI();
    wait_for_rearrange = true;
}

void MoreAppsList::SortIntoSections()
{
    Tiles downloaded, others;
    for (const Ref<AppIcon>& tile : icons) {
        tile->RemoveFromParent(); // until it gets a slot
        if (!tile->data->IsPlayable())
            known_apps.HideIcon(*tile);
        if (tile->data->downloaded) // from the strip, before its day
            tile->disabled = false;
        // Tiles that sit in an egg belong to neither section; PlaceTiles gives them slots
        // separately.
        if (!tile->disabled && std::ranges::find(hatched_eggs, tile) == hatched_eggs.end())
            (tile->data->downloaded ? downloaded : others).push_back(tile);
    }
    const Value& downloads = SavedData::GetGlobal(QuibboConfig::downloaded_apps);
    // A mismatch is logged and no more: InOrderOf passes over a listed download without a tile,
    // and a downloaded tile that isn't listed gets no slot.
    if (downloads.IsList() && downloads.Items().size() != downloaded.size())
        ErrorLog::Trace("ATENTION. Bad icons number: " + std::to_string(downloads.Items().size()) + " " +
                            std::to_string(downloaded.size()),
                        ErrorLog::INFORMATION);
    // Each key function must yield what its list holds, since both are compared as text.
    my_games_icons = InOrderOf(downloads, downloaded, [](const AppData& app) { return app.DownloadItem(); });
    new_games_icons =
        InOrderOf(known_apps.all_apps, others, [](const AppData& app) { return Value(app.app_id); });
}

void MoreAppsList::PlaceTiles(bool animate)
{
    Grid grid((id == CAT_VIDEOS_ID ? AppIcon::VIDEO_WIDTH : AppIcon::ICON_SIZE) + ICON_SPACING_X);
    const auto place = [&](const Tiles& tiles, bool is_shown_anew) {
        for (const Ref<AppIcon>& tile : tiles) {
            if (is_shown_anew || tile->state == AppIcon::STAT_MOVING) // or it would end in its old slot
                tile->Show();
            animate ? tile->Move(grid.NextSlot()) : tile->SetPosition(grid.NextSlot());
            icons_cont->Add(tile);
        }
    };
    const bool has_own_games = !my_games_icons.empty();
    my_games_row->SetVisible(has_own_games || eggs_added);
    // icons_pos_y includes the height of the my-games header even when it is hidden, so the grid
    // moves up by that much here.
    if (!my_games_row->IsVisible())
        grid.offset = -my_games_row->Height();
    if (weekly_egg)
        weekly_egg->SetPosition(grid.NextSlot() - Point{weekly_egg->Width() / 2, EGG_LIFT});
    // New apps in eggs join the player's own games if there are any; otherwise they come first in
    // the new-games section below.
    if (has_own_games)
        place(hatched_eggs, false);
    place(my_games_icons, true);
    ErrorLog::Trace("MoreAppsList::ArrangeIcons() My games done", ErrorLog::INFORMATION);

    new_games_row->SetVisible(true);
    // Closes the first section before any tile of the second asks for a slot, or the two would
    // share a row.
    new_games_banner_y = grid.EndSection();
    grid.offset += new_games_row->Height();
    if (!has_own_games)
        place(hatched_eggs, false);
    place(new_games_icons, true);
}

/// Once no tile moves, delete mode ends if it has nothing left to show, and the strips are made.
void MoreAppsList::FinishArrangement()
{
    const auto is_any_in = [this](int tile_state) {
        return std::ranges::any_of(icons,
                                   [&](const Ref<AppIcon>& tile) { return tile->state == tile_state; });
    };
    if (state == STAT_DELETE_OUT && !is_any_in(AppIcon::STAT_DELETE_ANIM_OUT))
        EndDeleteMode();
    if (!wait_for_rearrange || is_any_in(AppIcon::STAT_MOVING))
        return;
    if (state == STAT_DELETE_MODE && my_games_icons.empty())
        EndDeleteMode();
    // During delete mode the flag stays set, so the strips are made once STAT_ENABLED is back.
    if (state != STAT_ENABLED)
        return;
    wait_for_rearrange = false;
    Tiles standing = my_games_icons;
    standing.insert(standing.end(), new_games_icons.begin(), new_games_icons.end());
    strips.Generate(std::move(standing));
}

void MoreAppsList::ArrangeUI()
{
    const double banners_end = banners_pos_y + banners_row->banners_height;
    const double header = my_games_row->Height();
    const bool has_button = btn_fb->IsVisible();
    banners_row->SetY(banners_pos_y + scroll_pos);
    btn_fb->SetY(banners_end + scroll_pos);
    my_games_row->SetY(banners_end + scroll_pos + (has_button ? btn_fb->Height() : 0));
    // With banners_end at 300, a header of 40, no button, no scrolling and rows of 182, the second
    // header stands at 300 + 60 + 182 = 542, and the grid starts at 300 + 38 + 40 = 378.
    const double first_header = !my_games_row->IsVisible() ? 0 : has_button ? header : 1.5 * header;
    new_games_row->SetY(my_games_row->Y() + first_header + new_games_banner_y);
    icons_pos_y = banners_end + GRID_MARGIN + header + (has_button ? SOCIAL_BUTTON_ROOM : 0);
    icons_cont->SetY(icons_pos_y + scroll_pos);
}

void MoreAppsList::Scroll(double dt)
{
    scroll_pos += Promo::ScrollStep(touch, scroll_inertion, dt);
    // The grid's lower edge counts, not its height, since its first rows may be empty.
    const double lowest = Data::default_height - icons_cont->Bounds().Bottom() - EDGE_MARGIN - icons_pos_y;
    // With a screen height of 768, a grid edge at 900 and icons_pos_y at 300, lowest is 768 - 900
    // - 12 - 300 = -444, so scroll_pos stays between -444 and 0. A grid edge at 200 gives 256, and
    // a page that fits stays at 0.
    scroll_pos = std::min(0.0, std::max(scroll_pos, lowest));
    // This also closes the gap after the social button has been hidden, since no other step
    // arranges the page for that.
    ArrangeUI();
}

} // namespace Velm::Quibbo::MoreApps::AppsList
