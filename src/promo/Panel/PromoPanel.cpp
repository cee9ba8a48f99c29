/*
 * Joins the expand button, the list page and the details page into one panel and decides which of
 * them gets touches and updates. The two pages do not call the panel; after updating a page it
 * reads that page's state and then switches, closes or opens an app. A request to show the panel
 * before the promo list has loaded is remembered in the state and carried out by a later update.
 * The configuration switch is checked in each active update as well, so the panel can go away
 * while in use.
 */
#include "promo/Panel/PromoPanel.h"

#include "core/Configuration/Config.h"
#include "core/Debugging/ErrorLog.h"
#include "promo/Common.h"
#include "promo/Panel/MoreApps.h"
#include "telemetry/ABTesting/ABTesting.h"
#include "telemetry/ServiceIntegrations/FlurryAnalytics.h"
#include "telemetry/StatsTrackerV2.h"

namespace Velm::Kivoro::MoreApps
{

using namespace Runtime;
using Details::MoreAppsDetails;

namespace
{

const ClipClass<PromoPanel> REGISTERED("Velm.Kivoro.MoreApps.MoreApps");

// Variants of the A/B test: what expanding leads to in place of the list page
constexpr int OPENS_DETAILS = 2;
constexpr int OPENS_STORE = 3;

} // namespace

PromoPanel::PromoPanel(const Symbol& art)
    : ExpandablePanel(art)
    , list(RequiredChild<MoreAppsList>("content"))
    , details(RequiredChild<MoreAppsDetails>("details"))
{
    if (MoreApps::Exists())
        throw Error("MoreApps is a singleton... use Instance()");
    // Without a close button of its own, the panel shares the list's. Both then react to one
    // click, which `Collapse` and `UpdateList` allow for.
    if (!btn_close)
        btn_close = list->btn_close;
    update_mode = UPDATE_MODE_CALLS;
    WantExpandButton(false);
    // `Expand` adds the page again, and `Collapse` takes it off; the reference held here keeps it
    // alive in between.
    details->RemoveFromParent();
}

void PromoPanel::SetStage(const Ref<Container>& stage)
{
    if (!stage || assigned_stage == stage.Get())
        return;
    // `Show` adds the panel to a stage only while it has no parent, so it must leave the old stage
    // first. It stays hidden until the next `Show`.
    Hide();
    assigned_stage = stage;
}

// Coming and going

void PromoPanel::Show()
{
    if (!Config::more_apps_enabled)
        return Disable();
    if (AppsData::list.state != AppsData::STAT_LOADED) {
        state = STAT_LOADING;
    } else if (!IsOpen() || !Parent()) {
        Collapse(); // it may have been expanded while it was off the screen
        // A panel that is already waiting has an initialized list that nobody has opened, so it is
        // not set up again. From any other state the list starts afresh.
        if (std::exchange(state, STAT_WAITING) != STAT_WAITING)
            list->Init(*AppsData::list.categories);
        ExpandablePanel::Show();
        paused = false;
        SetupBtnExpand();
        if (const Ref<Container> stage = assigned_stage.Lock(); stage && !Parent())
            stage->Add(this);
        FlurryAnalytics::TrackEvent("MoreApps.Show");
    }
    on_impression();
}

void PromoPanel::SetupBtnExpand()
{
    if (const Ref<CategoryData> intro = AppsData::list.intro_category; intro && !promo_app_data) {
        // The current app has to go before the list is arranged and its first entry taken, or it
        // could end up on the button itself. If nothing is left, the choice is tried again at the
        // next `Show`.
        intro->RemoveCurrentApp();
        intro->RearrangeList();
        if (!intro->apps.empty())
            promo_app_data = intro->apps.front();
    }
    if (promo_app_data)
        SetIcon(promo_app_data->NewIcon());
}

void PromoPanel::Hide()
{
    state = STAT_IDLE;
    ExpandablePanel::Hide();
    RemoveFromParent();
    paused = false;
}

void PromoPanel::Disable()
{
    Hide();
    // `Hide` sets the state to idle, so this has to come after it.
    state = STAT_DISABLED;
    ui_state = UI_STAT_DISABLED;
}

bool PromoPanel::Pause()
{
    if (state == STAT_IDLE)
        return false;
    Hide();
    // Set after `Hide`, which clears the flag.
    return paused = true;
}

bool PromoPanel::Resume()
{
    if (!paused)
        return false;
    Show();
    return true;
}

void PromoPanel::WantExpandButton(bool wanted)
{
    // Remembered because `Collapse` applies a refusal again each time.
    show_expand = wanted;
    if (btn_expand)
        wanted ? btn_expand->Enable() : btn_expand->Disable();
}

void PromoPanel::Resize()
{
    ErrorLog::Trace("MoreApps.Resize", ErrorLog::INFORMATION);
    list->Resize();
    details->Resize();
    if (btn_expand)
        btn_expand->Resize();
}

// Opening and closing

void PromoPanel::Expand(bool wait)
{
    ExpandablePanel::Expand(wait);
    Promo::PlayClickSound();
    const bool opened = TryShowAppList();
    if (promo_app_data)
        StatsTrackerV2::TrackPromoButtonClick(promo_app_data->app_id, opened);
    if (!opened)
        return Disable();
    // Added after the list, so that it lies over it. It stays invisible until an app is shown.
    Add(details);
    // Opening the list may have disabled the panel, and the `on_open` callback may have hidden it;
    // the test is followed only if the list really is up.
    if (state == STAT_LIST && promo_app_data && Parent())
        FollowABTest();
}

void PromoPanel::FollowABTest()
{
    const Ref<ABTestVariant> variant = ABTesting::GetVariant(ABTesting::TEST_PANEL_AD);
    if (!variant || (variant->variant_id != OPENS_DETAILS && variant->variant_id != OPENS_STORE))
        return;
    // Comes before the click below, because showing the page resets the download button and sets
    // its lock. The list is already open beneath, so closing the details leads back to it.
    ShowAppDetails(promo_app_data);
    // In child mode only a grown-up's hold opens the store, whatever the remote configuration says.
    if (variant->variant_id == OPENS_STORE && !details->btn_download->locked)
        details->btn_download->SetClicked();
}

bool PromoPanel::TryShowAppList()
{
    const auto& categories = AppsData::list.categories;
    if (!categories || categories->empty()) {
        ErrorLog::Trace(categories ? "MoreApps.TryShowAppList: no categories"
                                   : "MoreApps.TryShowAppList: categories == null");
        return false;
    }
    ShowAppList();
    return true;
}

void PromoPanel::ShowAppList()
{
    if (!Config::more_apps_enabled)
        return Disable();
    if (state == STAT_LOADING)
        return;
    state = STAT_LIST;
    // Has an effect only on the way back from the details page; otherwise that page is hidden
    // already.
    details->Hide();
    list->Show();
    on_open();
}

void PromoPanel::ShowAppDetails(const Ref<AppData>& app)
{
    state = STAT_DETAILS;
    // Passed on at each opening, so that a callback set after the panel was created is used as
    // well.
    details->on_download = on_click;
    details->Show(app);
}

void PromoPanel::Collapse(const Ref<Button>& button)
{
    if (!show_expand)
        WantExpandButton(false);
    // Asked before the base class collapses the panel. `Show` also collapses a panel that is not
    // open, and its list needs no hiding.
    if (IsOpen())
        list->Hide(false);
    ExpandablePanel::Collapse(button);
    details->Hide();
    details->RemoveFromParent();
    if (button && state == STAT_LIST) {
        // The page hears of the same click a moment later, and then leaves with its animation.
        list->SetVisible(true);
        // The state stays at `STAT_LIST`, so the leaving page still gets updates but no longer
        // takes touches. `MoreAppsList::Show` allows them again.
        list->SetTouchable(false);
        button->SetVisible(true);
    }
}

// `ApplyUpdate` waits for this clip to reach the label `anim_static` and then treats the panel as
// expanded.
void PromoPanel::AnimateIn()
{
    list->GoToAndPlay("anim_in");
}

// Each frame

bool PromoPanel::CheckTouch(const Ref<InputPoint>& point)
{
    if (!Parent())
        return false;
    // Takes every touch during the animation, before the pages can react to it.
    if (ui_state == UI_STAT_EXPANDING)
        return true;
    if (IsExpanded() && state == STAT_LIST && list->CheckTouch(point))
        return true;
    if (IsExpanded() && state == STAT_DETAILS && details->CheckTouch(point))
        return true;
    return ExpandablePanel::CheckTouch(point);
}

void PromoPanel::ApplyUpdate(double dt)
{
    if (ui_state == UI_STAT_EXPANDING && list->CurrentLabel() == "anim_static") {
        expand_callback();
        HandleExpanded();
    }
    ExpandablePanel::ApplyUpdate(dt);
    if (state == STAT_DISABLED || paused)
        return;
    if (!Config::more_apps_enabled)
        return Disable();

    // Carries out a `Show` that came before the promo list had loaded.
    if (state == STAT_LOADING && AppsData::list.state == AppsData::STAT_LOADED) {
        state = STAT_IDLE;
        Show();
    } else if (state == STAT_LIST) {
        UpdateList(dt);
    } else if (state == STAT_DETAILS) {
        details->Update(dt);
        if (details->state == MoreAppsDetails::STAT_CLOSE)
            ShowAppList();
    }
}

void PromoPanel::UpdateList(double dt)
{
    list->Update(dt);
    // Reached in two ways: after a click on the close button, when the panel may have collapsed
    // already, or when the page found no category to show.
    if (list->state == MoreAppsList::STAT_CLOSE) {
        on_close();
        if (IsOpen()) // the page has closed by itself
            Collapse();
        // Must follow `Collapse`, which hides the list without an animation. It also moves the
        // list on from `STAT_CLOSE`, so that `on_close` is called once for each closing.
        list->Hide(true);
    } else if (list->state == MoreAppsList::STAT_SELECTED && IsOpen()) {
        list->Hide(false);
        ShowAppDetails(list->selected_app);
    }
}

} // namespace Velm::Kivoro::MoreApps
