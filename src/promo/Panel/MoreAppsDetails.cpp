/*
 * Runs the page of one app as a small state machine. Showing an app either starts a search in the
 * store or goes straight to loading pictures; the update of each frame then moves on from
 * searching to loading to loaded, and until then the thumbnails take no touches. The large view
 * borrows the loader or the video of the chosen thumbnail. Closing merely sets a state: the owner
 * has to notice it and hide the page, which drops the pictures and resumes the game's sounds.
 */
#include "promo/Panel/MoreAppsDetails.h"

#include "core/Configuration/Config.h"
#include "core/Debugging/ErrorLog.h"
#include "core/UI/TextObj.h"
#include "framework/GamePlay/GamePlay.h"
#include "promo/Common.h"
#include "promo/Panel/AppsData.h"
#include "promo/Panel/Header.h"
#include "telemetry/GoogleAnalytics.h"
#include "telemetry/ServiceIntegrations/FlurryAnalytics.h"
#include "telemetry/StatsTrackerV2.h"

#include "runtime/device/Device.h"

namespace Velm::Kivoro::MoreApps::Details
{

using namespace Runtime;

namespace
{

const ClipClass<MoreAppsDetails> REGISTERED("Velm.Kivoro.MoreApps.Details.MoreAppsDetails");

// The order here is the order of filling, so `vid` comes last and stays empty unless pictures and
// videos together make at least six. Each of the `THUMBNAILS` slots needs a name.
constexpr const char* THUMBNAIL_NAMES[] = {"img2", "img3", "img5", "img4", "img6", "vid"};

/// The buttons that stand in for the download button on a device without a store.
constexpr std::pair<const char*, std::string AppData::*> LINKS[] = {
    {"btn_play", &AppData::url_web},
    {"btn_appStore", &AppData::url_ios},
    {"btn_googlePlay", &AppData::url_android}};

/// Returns the field with an app's link for this device's store, or null on a device without one.
std::string AppData::*StoreLink()
{
    switch (Config::device) {
    case Config::DEVICE_AND:
        return &AppData::url_android;
    case Config::DEVICE_IOS:
        return &AppData::url_ios;
    case Config::DEVICE_AMAZON:
        return &AppData::url_amazon;
    default:
        return nullptr;
    }
}

} // namespace

MoreAppsDetails::MoreAppsDetails(const Symbol& art)
    : Clip(art)
    , btn_download(RequiredChild<ButtonProtected>("btn_download"))
    , img1(RequiredChild<AppScreenshot>("img1"))
    , btn_close(RequiredChild<Button>("btn_close"))
    , gui_loading(RequiredChild("gui_loading"))
    , icon(RequiredChild<AppIcon>("icon"))
{
    for (size_t i = 0; i < THUMBNAILS; i++)
        screenshots[i] = RequiredChild<AppScreenshot>(THUMBNAIL_NAMES[i]);
    for (const auto& [button, link] : LINKS)
        RequiredChild<Button>(button)->callback_click = {this, &MoreAppsDetails::LinkClicked};
    img1->SetHandCursor(false);
    icon->SetHandCursor(false);
    Stop();
    SetVisible(false);
}

void MoreAppsDetails::Show(const Ref<AppData>& app)
{
    app_data = app;
    icon->Init(app, false);
    RequiredChild<TextObj>("gui_title")->Show(app->title);
    RequiredChild<TextObj>("gui_description")->Show(app->description);
    gui_loading->SetVisible(true);
    btn_close->Reset();
    ClearViews();

    // Without a title there is nothing to search for, so such an app goes straight to its own
    // screenshots, as does one that does not ask for external images.
    if (app->pull_external_images && !app->title_ios.empty()) {
        state = STAT_SEARCHING;
        app_store_search = Make<AppStoreSearch>();
        if (Promo::RunsInWebPage())
            app_store_search->UseProxy(Config::base_url);
        app_store_search->Search(app->title_ios, app->bundle_id);
    } else {
        LoadScreenshots({});
    }
    if (Data::app_analytics)
        Data::app_analytics->TrackPageview("/More Apps Details");
    FlurryAnalytics::TrackEvent("more apps opened app");

    // Reads `app_data`, so it has to come after the assignment above. It also sets the child lock
    // that `PromoPanel::FollowABTest` checks right after this method.
    ShowStoreButtons();
    Resize();
    GoToAndPlay("anim_in");
    SetVisible(true);
    GamePlay::PauseSounds();
}

void MoreAppsDetails::Hide()
{
    // The panel calls this on pages that are already hidden too, for instance at each collapse.
    // The exchange lets such a call end here, so that sounds are not resumed without a pause
    // before.
    if (std::exchange(state, STAT_DISABLED) == STAT_DISABLED)
        return;
    SetVisible(false);
    ClearViews();
    GamePlay::ResumeSounds();
}

void MoreAppsDetails::Resize()
{
    ArrangeHeader(*this);
}

void MoreAppsDetails::ClearViews()
{
    // Gives up a search that is still running. `UpdateSearch` uses the pointer without a check, so
    // the state must leave `STAT_SEARCHING` along with it: `Hide` has done so by now, and `Show`
    // sets a new state next.
    app_store_search = nullptr;
    img1->Clear();
    img1->ForgetVideo();
    for (const Ref<AppScreenshot>& thumbnail : screenshots)
        thumbnail->Clear();
}

// The way to the store

void MoreAppsDetails::ShowStoreButtons()
{
    btn_download->Reset();
    btn_download->touch = nullptr;
    btn_download->locked = Data::current_app && Data::current_app->child_mode;
    // A device with a store shows this button and none of the links; one without a store shows the
    // links that the app has an address for.
    btn_download->SetVisible(StoreLink());
    for (const auto& [button, link] : LINKS)
        RequiredChild(button)->SetVisible(!StoreLink() && !((*app_data).*link).empty());
}

void MoreAppsDetails::LinkClicked(Button& clicked)
{
    for (const auto& [button, link] : LINKS)
        if (clicked.name == button)
            DownloadApp((*app_data).*link);
}

// The click is counted even if the app has no address for this store; then nothing opens and
// `on_download` is not called.
void MoreAppsDetails::DownloadClicked()
{
    StatsTrackerV2::TrackPromoAppDownload(app_data->app_id);
    const std::string link = StoreLink() ? (*app_data).*StoreLink() : "";
    ErrorLog::Trace("Clicked download: " + link);
    if (!link.empty())
        DownloadApp(link);
    FlurryAnalytics::TrackEvent("more apps clicked download");
}

void MoreAppsDetails::DownloadApp(const std::string& url)
{
    on_download(app_data->bundle_id);
    Device::OpenAddress(url);
}

// Each frame

bool MoreAppsDetails::CheckTouch(const Ref<InputPoint>& point)
{
    if (state == STAT_DISABLED)
        return false;
    // The first part that takes the touch ends the search, which is why `find_if` runs for its
    // side effect and its result is dropped. The page returns true even if nothing was hit, so
    // that the touch does not go on to the panel.
    if (!btn_download->CheckTouch(point) && state == STAT_LOADED && !img1->CheckTouch(point))
        std::ranges::find_if(screenshots,
                             [&](const auto& thumbnail) { return thumbnail->CheckTouch(point); });
    return true;
}

void MoreAppsDetails::Update(double dt)
{
    if (state == STAT_DISABLED)
        return;
    icon->Update();
    btn_download->Update(dt);
    if (btn_download->Clicked())
        DownloadClicked();

    // Comes before the loading states, so that the page can be left while a search or a download
    // is still under way.
    if (btn_close->Clicked())
        state = STAT_CLOSE;
    else if (state == STAT_SEARCHING)
        UpdateSearch();
    else if (state == STAT_LOADING)
        UpdateLoading(dt);
    else if (state == STAT_LOADED)
        UpdateViews(dt);
}

void MoreAppsDetails::UpdateSearch()
{
    if (!app_store_search->completed)
        return;
    std::vector<std::string> addresses = std::exchange(app_store_search, nullptr)->screenshots;
    // `LoadScreenshots` uses the count as an index into the thumbnails, so nine results must be
    // cut to six. The minimum keeps four results at four, where a plain resize would add two empty
    // addresses.
    addresses.resize(std::min(addresses.size(), THUMBNAILS));
    for (std::string& address : addresses)
        address = Promo::StoreScreenshot(address, AppsData::list.size_name, Config::base_url);
    LoadScreenshots(addresses);
}

/// Without addresses from the store it takes the app's own, and leaves a thumbnail free for a video. The
/// videos follow the screenshots, and show the first one as their picture.
void MoreAppsDetails::LoadScreenshots(std::vector<std::string> addresses)
{
    state = STAT_LOADING;
    const std::vector<Ref<VideoData>>& videos = app_data->videos;
    // With eight screenshots and two videos the limit is 6 - 1 = 5: five screenshots load, the
    // first video gets slot 5, and the second is dropped because 5 + 1 is not below 6. Six
    // addresses from the store leave no slot for a video.
    if (addresses.empty())
        for (const Ref<ScreenshotData>& screenshot : app_data->screenshots)
            if (addresses.size() < THUMBNAILS - (videos.empty() ? 0 : 1))
                addresses.push_back(screenshot->GetURL());
    // The videos need the first screenshot as their picture, so they are left out here too. The
    // state stays at loading, and `UpdateLoading` ends it once no thumbnail is busy.
    if (addresses.empty())
        return;

    const size_t count = addresses.size();
    for (size_t i = 0; i < count; i++)
        screenshots[i]->Load(addresses[i]);
    for (size_t i = 0; i < videos.size() && count + i < THUMBNAILS; i++) {
        screenshots[count + i]->SetLoader(screenshots[0]->loader);
        screenshots[count + i]->SetVideo(videos[i]);
    }
    ShowScreenshot(screenshots[0]);
}

void MoreAppsDetails::UpdateLoading(double dt)
{
    // Stops at the first thumbnail that is still loading, so the ones after it get no update until
    // it is done. Any other state, such as that of an unused slot, does not hold up the page.
    for (const Ref<AppScreenshot>& thumbnail : screenshots) {
        thumbnail->Update(dt);
        if (thumbnail->state == AppScreenshot::STAT_LOADING)
            return;
    }
    state = STAT_LOADED;
    gui_loading->SetVisible(false);
    GoToAndPlay("loaded");
}

void MoreAppsDetails::UpdateViews(double dt)
{
    for (const Ref<AppScreenshot>& thumbnail : screenshots) {
        // The click is read before the thumbnail's own update, which therefore cannot change the
        // state first.
        if (thumbnail->state == AppScreenshot::STAT_CLICKED)
            ShowScreenshot(thumbnail);
        thumbnail->Update(dt);
    }
    img1->Update(dt); // last, so that a newly chosen picture shows without an empty frame before it
}

void MoreAppsDetails::ShowScreenshot(const Ref<AppScreenshot>& thumbnail)
{
    if (thumbnail->video_data) {
        img1->LoadVideo(thumbnail->video_data);
    } else {
        img1->Clear();
        img1->SetLoader(thumbnail->loader);
    }
    // Goes through all of them, so that the earlier choice loses its mark.
    for (const Ref<AppScreenshot>& other : screenshots)
        other->SetSelected(other == thumbnail);
}

} // namespace Velm::Kivoro::MoreApps::Details
