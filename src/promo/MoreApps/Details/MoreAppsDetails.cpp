/*
 * Runs the page of one game and the wrapper that slides it in and out. `Show` either searches the
 * store for pictures or goes straight to the app's own, and `Update` then carries `state` from
 * searching through loading to loaded, where closing, the cancel popup and the thumbnails are
 * handled. The download runs beside these states: `zip_loader` is set while one is in progress.
 * The page doesn't leave by itself, but sets `state` for its owner to act on.
 */
#include "promo/MoreApps/Details/MoreAppsDetails.h"

#include "core/Configuration/Config.h"
#include "core/Configuration/QuibboConfig.h"
#include "core/Debugging/ErrorLog.h"
#include "core/Input/Input.h"
#include "core/Storage/Data.h"
#include "core/Storage/SavedData.h"
#include "core/UI/TextObj.h"
#include "promo/Common.h"
#include "promo/MoreApps/Analytics.h"
#include "promo/MoreApps/AppsData.h"
#include "telemetry/AnalyticsData.h"

#include "runtime/base/Numbers.h"
#include "runtime/base/Text.h"

namespace Velm::Quibbo::MoreApps::Details
{

using namespace Runtime;

namespace
{

const ClipClass<MoreAppsDetails> REGISTERED("Velm.Quibbo.MoreApps.Details.MoreAppsDetails");
const ClipClass<DetailsObj> REGISTERED_HOLDER("Velm.Quibbo.MoreApps.Details.DetailsObj");

constexpr double CLOSE_X = 510;

std::string DownloadsAsText()
{
    std::vector<std::string> items;
    // The list mixes bundle ids of games with numeric app ids of videos, so each item is turned
    // into text before joining.
    for (const Value& item : SavedData::GetGlobal(QuibboConfig::downloaded_apps).Items())
        items.push_back(item.ToText());
    return Text::Join(items, ",");
}

} // namespace

// The order of `screenshots` is the order in which the slots are filled, and it isn't that of the
// names: the third picture goes to `img5` and the fourth to `img4`. `vid` is filled last.
MoreAppsDetails::MoreAppsDetails(const Symbol& art)
    : Clip(art)
    , img1(RequiredChild<AppScreenshot>("img1"))
    , screenshots{RequiredChild<AppScreenshot>("img2"), RequiredChild<AppScreenshot>("img3"),
                  RequiredChild<AppScreenshot>("img5"), RequiredChild<AppScreenshot>("img4"),
                  RequiredChild<AppScreenshot>("img6"), RequiredChild<AppScreenshot>("vid")}
    , btn_close(RequiredChild<Button>("btn_close"))
    , btn_play(RequiredChild<Button>("btn_play"))
    , gui_loading(RequiredChild("gui_loading"))
    , download_bar(RequiredChild<GameLoader::DownloadBar>("download_bar"))
    , icon(RequiredChild<AppIcon>("icon"))
    , cancel_popup(RequiredChild<CancelPopup>("cancel_popup"))
{
    btn_play->callback_click = {this, &MoreAppsDetails::ClickedPlay};
}

void MoreAppsDetails::Show(const Ref<AppData>& app)
{
    ErrorLog::Trace("MoreAppsDetail. Show");
    // The wider the border, the further left the button goes: a border of 40 puts it at 470.
    btn_close->SetX(CLOSE_X - Data::border_x);
    btn_close->Reset(); // a second tap while the page last slid out must not close it again
    app_data = app;
    icon->Init(app, false);
    icon->obj->download_icon->SetVisible(false);
    RequiredChild<TextObj>("gui_title")->Show(app->title);
    gui_loading->SetVisible(true);
    cancel_popup->Hide(false);
    ClearScreenshots();

    // The store is searched by the iOS title, so an app without one shows its own pictures even if
    // external ones are wanted.
    if (app->pull_external_images && !app->title_ios.empty()) {
        state = STAT_SEARCHING;
        app_store_search = Make<AppStoreSearch>();
        if (Promo::RunsInWebPage())
            app_store_search->UseProxy(QuibboConfig::base_url);
        app_store_search->Search(app->title_ios, app->bundle_id);
    } else {
        // The empty list makes `LoadScreenshots` fall back to the app's own pictures.
        LoadScreenshots({});
    }
    if (Data::more_apps_analytics)
        Data::more_apps_analytics->TrackPageview("/AppDetails");
    TrackPromoEvent("opened app", Numbers::ToText(app->app_id) + ", " + app->title);
    ShowButtons();
}

void MoreAppsDetails::Hide()
{
    ErrorLog::Trace("MoreAppsDetails.Hide");
    // `zip_loader` is left alone. If its download completes while the page is hidden, `InitGame`
    // still moves `state` on to `STAT_LOAD_APP`.
    state = STAT_DISABLED;
    ClearScreenshots();
}

void MoreAppsDetails::ShowButtons()
{
    btn_play->SetVisible(true);
    download_bar->Hide();
}

// Screenshots

void MoreAppsDetails::ClearScreenshots()
{
    ErrorLog::Trace("MoreAppsDetails.ClearScreenshots");
    for (const Ref<AppScreenshot>& slot : screenshots)
        slot->Clear();
    img1->Clear();
    img1->ForgetVideo();
}

/// Fills the slots with those pictures, or else with the app's own, and then with its videos.
void MoreAppsDetails::LoadScreenshots(std::vector<std::string> addresses)
{
    state = STAT_LOADING;
    if (addresses.empty())
        for (const Ref<ScreenshotData>& screenshot : app_data->screenshots)
            addresses.push_back(screenshot->GetURL());
    // Pictures come first and videos get what is left of the six slots. Four pictures and three
    // videos fill slots 0 to 3 and 4 to 5, and the third video is dropped; with six pictures no
    // video is shown.
    const size_t count = std::min(addresses.size(), screenshots.size());
    for (size_t i = 0; i < count; i++)
        screenshots[i]->Load(addresses[i]);

    ErrorLog::Trace("Video count: " + std::to_string(app_data->videos.size()));
    if (count == 0)
        return; // a video's thumbnail needs the first screenshot
    for (size_t i = 0; i < app_data->videos.size() && count + i < screenshots.size(); i++) {
        // A video has no picture of its own here, so its slot borrows the loader of the first
        // screenshot.
        screenshots[count + i]->SetLoader(screenshots[0]->loader);
        screenshots[count + i]->SetVideo(app_data->videos[i]);
    }
    ShowScreenshot(screenshots[0]);
}

// Puts a slot's content into the large view. A picture is passed on as the slot's own loader, not
// as an address to load again, so this also works while the picture is still on its way.
void MoreAppsDetails::ShowScreenshot(const Ref<AppScreenshot>& slot)
{
    ErrorLog::Trace("Show screenshot: " + slot->name);
    if (slot->video_data) {
        img1->LoadVideo(slot->video_data);
    } else {
        img1->Clear();
        img1->SetLoader(slot->loader);
    }
    for (const Ref<AppScreenshot>& other : screenshots)
        other->SetSelected(other == slot);
}

void MoreAppsDetails::UpdateSearch()
{
    if (!app_store_search->completed)
        return;
    // Releases the search once its addresses are copied. If it found none, `LoadScreenshots` uses
    // the app's own pictures.
    std::vector<std::string> addresses = std::exchange(app_store_search, nullptr)->screenshots;
    for (std::string& address : addresses)
        address = Promo::StoreScreenshot(address, AppsData::list.size_name, QuibboConfig::base_url);
    LoadScreenshots(std::move(addresses));
}

void MoreAppsDetails::UpdateLoading(double dt)
{
    // The page counts as loaded when no slot is in its loading state, so a slot that stayed empty
    // doesn't hold it up. Slots behind the first one still loading get no update in this frame.
    for (const Ref<AppScreenshot>& slot : screenshots) {
        slot->Update(dt);
        if (slot->state == AppScreenshot::STAT_LOADING)
            return;
    }
    state = STAT_LOADED;
    gui_loading->SetVisible(false);
}

// The download

void MoreAppsDetails::ClickedPlay(Button&)
{
    TrackHubEvent("GAMES | Click play", app_data->Describe());
    app_data->downloaded ? InitGame(*app_data) : DownloadApp(app_data);
}

void MoreAppsDetails::DownloadApp(const Ref<AppData>& app)
{
    StopDownload(); // one that was begun on an earlier page
    Data::current_app_bundle = app->bundle_id;
    // Must follow `StopDownload`, which shows the play button and hides the bar.
    btn_play->SetVisible(false);
    download_bar->Show();
    watch.Start(app->Describe());

    // The local reference keeps the loader alive during `Load`: a failure at once calls
    // `StopDownload`, which clears `zip_loader`.
    const auto loader = zip_loader = Make<ZipLoader>();
    loader->CallbackLoaded = {this, &MoreAppsDetails::DownloadCompleted};
    loader->CallbackError = {this, &MoreAppsDetails::StopDownload};
    loader->CallbackProgress = {download_bar, &GameLoader::DownloadBar::SetProgress};
    loader->Load(app, true); // last, since it may fail at once
}

void MoreAppsDetails::StopDownload()
{
    // The member is cleared before `Close` runs, so a call back into this method would find no
    // download to close.
    if (zip_loader)
        std::exchange(zip_loader, nullptr)->Close();
    ShowButtons();
}

// Works on the app that was downloaded, not on `app_data`, since another page may have been opened
// meanwhile. The app is marked and listed before `RefreshGameList`, so that the refreshed list can
// show it as downloaded.
void MoreAppsDetails::DownloadCompleted(AppData& app)
{
    cancel_popup->Hide();
    watch.Track("downloaded");
    download_bar->Hide();
    app.SetDownloaded(true);
    AnalyticsData::AddDownloadedGame();
    app.AddToDownloads();
    ErrorLog::Trace(Text::Join({"MoreAppsDetails.", QuibboConfig::downloaded_apps, DownloadsAsText()}, " "));
    zip_loader = nullptr;
    RefreshGameList();
    InitGame(app);
}

void MoreAppsDetails::InitGame(const AppData& app)
{
    ClearScreenshots();
    // Needed here too, because a game that is already on the device gets here without
    // `DownloadApp`.
    Data::current_app_bundle = app.bundle_id;
    Data::loaded = false;
    state = STAT_LOAD_APP;
}

void MoreAppsDetails::UpdateCancelPopup()
{
    if (!cancel_popup->IsEnabled())
        return;
    if (cancel_popup->btn_yes->Clicked()) {
        ErrorLog::Trace("MoreappsDetails. Cancel popup click");
        watch.Track("download canceled");
        // A failed download ends in `StopDownload`, which leaves the popup open. A yes after that
        // finds no loader, so it only hides the popup and the page stays.
        if (zip_loader) {
            StopDownload();
            state = STAT_CLOSE;
        }
        cancel_popup->Hide();
    } else if (cancel_popup->btn_no->Clicked()) {
        cancel_popup->Hide();
    }
}

// Each frame

bool MoreAppsDetails::CheckTouch(const Ref<InputPoint>& point)
{
    // The large view is offered the touch first, then the slots until one takes it. The result
    // doesn't depend on a hit: a touch is taken whenever the page or its popup is up, even while
    // pictures load.
    if (state == STAT_LOADED && !cancel_popup->IsEnabled() && !img1->CheckTouch(point))
        for (const Ref<AppScreenshot>& slot : screenshots)
            if (slot->CheckTouch(point))
                break;
    return state != STAT_DISABLED || cancel_popup->IsEnabled();
}

bool MoreAppsDetails::WantsToClose()
{
    return btn_close->Clicked() || Input::clicked_back;
}

void MoreAppsDetails::UpdateLoaded(double dt)
{
    if (WantsToClose()) {
        // During a download the page stays open until the popup is answered.
        if (zip_loader)
            cancel_popup->Show();
        else
            state = STAT_CLOSE;
    }
    UpdateCancelPopup();
    if (zip_loader)
        watch.Update(zip_loader->percents_completed, dt);
    img1->Update(dt);
    for (const Ref<AppScreenshot>& slot : screenshots) {
        if (slot->state == AppScreenshot::STAT_CLICKED)
            ShowScreenshot(slot);
        slot->Update(dt);
    }
}

void MoreAppsDetails::Update(double dt)
{
    icon->Update(dt);
    icon->obj->download_icon->SetVisible(false); // it comes with a picture that arrives late
    // Runs in every state, also when disabled, which is what lets a download outlive its page.
    if (zip_loader)
        zip_loader->Update(dt);
    // Before the pictures are in, closing asks nothing and leaves a running download alone.
    if (state == STAT_LOADED)
        UpdateLoaded(dt);
    else if ((state == STAT_SEARCHING || state == STAT_LOADING) && WantsToClose())
        state = STAT_CLOSE;
    else if (state == STAT_SEARCHING)
        UpdateSearch();
    else if (state == STAT_LOADING)
        UpdateLoading(dt);
}

DetailsObj::DetailsObj(const Symbol& art)
    : Clip(art)
    , obj(RequiredChild<MoreAppsDetails>("obj"))
{
    Stop();
    SetVisible(false);
}

void DetailsObj::Show(const Ref<AppData>& app)
{
    state = STAT_ENABLED;
    obj->Show(app);
    GoToAndPlay("anim_in");
    SetVisible(true);
}

void DetailsObj::Hide(bool animate)
{
    // A second call during the slide is ignored, even one without animation.
    if (state != STAT_ENABLED)
        return;
    state = STAT_ANIM_OUT;
    animate ? GoToAndPlay("anim_out") : Close();
}

// Clears the page only now, after the slide, so that its pictures stay in view while it moves out.
void DetailsObj::Close()
{
    state = STAT_DISABLED;
    obj->Hide();
    GoToAndStop("out");
    SetVisible(false);
}

void DetailsObj::Update(double dt)
{
    // Not tied to `state`, since the hidden page may still be downloading.
    obj->Update(dt);
    if (state == STAT_ANIM_OUT && CurrentLabel() == "out")
        Close();
}

} // namespace Velm::Quibbo::MoreApps::Details
