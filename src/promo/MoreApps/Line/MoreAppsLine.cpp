/*
 * Builds one centred row of game tiles that ends in a button for the whole list, and reports taps
 * through `state` and `clicked_app`. The first `Show` creates the row and later ones reuse it.
 * `Update` moves `state` on when the timeline reaches the end of a slide. Touches and tile updates
 * count only while the row is enabled.
 */
#include "promo/MoreApps/Line/MoreAppsLine.h"

#include "core/Storage/Data.h"
#include "promo/MoreApps/AppsData.h"
#include "promo/MoreApps/AppsList/MoreAppsList.h"

#include "runtime/base/Numbers.h"

namespace Velm::Quibbo::MoreApps::Line
{

using namespace Runtime;

namespace
{

const ClipClass<MoreAppsLine> REGISTERED("Velm.Quibbo.MoreApps.Line.MoreAppsLine");

constexpr double PITCH = AppsList::MoreAppsList::ICON_SPACING_X;
constexpr double SCALE = 0.5; // of the button, and of the tiles, which would overlap at their own size

} // namespace

MoreAppsLine::MoreAppsLine(const Symbol& art)
    : Clip(art)
    , cont(RequiredChild<Container>("cont"))
{
    Stop();
    SetVisible(false);
}

void MoreAppsLine::Build()
{
    // If the screen is 1000 wide with borders of 100 and the pitch is 200, there are 6 places:
    // five tiles and the button. The minimum of 2 leaves room for one tile.
    const int places = std::max(2, int((Data::default_width + 2 * Data::border_x) / PITCH));
    const auto place = [&](const Ref<DisplayObject>& item) {
        item->SetScale(SCALE);
        // `icons.size()` is the index of the next place, so an item is placed before it is added
        // to `icons`. With 6 places they run from -2.5 to 2.5 pitches around the middle.
        item->SetPosition((double(icons.size()) - places / 2.0 + 0.5) * PITCH, ICON_POS_Y);
        cont->Add(item);
    };
    const AppsData::List& list = AppsData::list;
    Log("MoreAppsLine.Show current app: " + Numbers::ToText(list.current_app_id));
    for (const Ref<AppData>& app : list.intro_category->apps) {
        if (std::ssize(icons) == places - 1)
            break;
        if (app->app_id == list.current_app_id) {
            Log("MoreAppsLine skipping app: " + Numbers::ToText(app->app_id));
            continue;
        }
        if (!app->IsPlayable())
            continue;
        const auto icon = Symbol::Named("Velm.Quibbo.MoreApps.AppIcon").New<AppIcon>();
        place(icon);
        // Comes after `place`, which sets the plain scale, and narrows a video tile to the width
        // of the others.
        if (app->IsVideo())
            icon->SetScale(SCALE * AppIcon::ICON_SIZE / AppIcon::VIDEO_WIDTH);
        icon->Init(app);
        icons.push_back(icon);
    }
    btn_open = Symbol::Named("Velm.Kivoro.MoreApps.Line.BtnOpen").New<Button>();
    // Takes the place after the last tile, even if there were too few apps to fill the row.
    place(btn_open);
}

void MoreAppsLine::Show()
{
    state = STAT_ANIM_IN;
    clicked_app = nullptr;
    // The button is made last in `Build`, so it also tells whether the row exists.
    if (!btn_open)
        Build();
    btn_open->Reset();
    for (const Ref<AppIcon>& icon : icons)
        icon->Show();
    GoToAndPlay("anim_in");
    SetVisible(true);
}

void MoreAppsLine::Hide()
{
    state = STAT_ANIM_OUT;
    GoToAndPlay("anim_out");
}

bool MoreAppsLine::CheckTouch(const Ref<InputPoint>& point)
{
    return state == STAT_ENABLED &&
           (btn_open->CheckTouch(point) ||
            std::ranges::any_of(icons, [&](const Ref<AppIcon>& icon) { return icon->CheckTouch(point); }));
}

void MoreAppsLine::UpdateEnabled(double dt)
{
    // The button goes before the tiles if both were clicked in one frame.
    if (btn_open->Clicked()) {
        state = STAT_OPEN_LIST;
        return;
    }
    for (const Ref<AppIcon>& icon : icons) {
        icon->Update(dt);
        if (icon->state == AppIcon::STAT_CLICKED) {
            state = STAT_CLICKED;
            clicked_app = icon->data;
        }
    }
}

void MoreAppsLine::Update(double dt)
{
    if (state == STAT_ENABLED) {
        UpdateEnabled(dt);
    } else if (state == STAT_ANIM_IN && CurrentLabel() == "in") {
        state = STAT_ENABLED;
        Stop();
    } else if (state == STAT_ANIM_OUT && CurrentLabel() == "out") {
        state = STAT_DISABLED;
        Stop();
        SetVisible(false);
    }
}

} // namespace Velm::Quibbo::MoreApps::Line
