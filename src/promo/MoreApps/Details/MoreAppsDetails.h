#pragma once

#include "promo/AppStoreSearch.h"
#include "promo/Downloads/DownloadBar.h"
#include "promo/Downloads/DownloadWatch.h"
#include "promo/Downloads/ZipLoader.h"
#include "promo/MoreApps/AppIcon.h"
#include "promo/MoreApps/Details/AppScreenshot.h"
#include "promo/MoreApps/Details/CancelPopup.h"

#include <array>

namespace Velm::Quibbo::MoreApps::Details
{

/// The page of one game, with its screenshots and videos, and a play button that downloads the game first if
/// need be. Its owner acts on `STAT_CLOSE` and `STAT_LOAD_APP`.
class MoreAppsDetails : public Runtime::Clip
{
public:
    enum
    {
        STAT_DISABLED = 0,
        STAT_SEARCHING = 1, // the store, for screenshots
        STAT_LOADING = 2,   // the thumbnails
        STAT_LOADED = 3,
        STAT_CLOSE = 4,
        STAT_LOAD_APP = 6,    // the game of `Data::current_app_bundle` is to be started
        STAT_LOADING_APP = 7, // these two are for the owner
        STAT_PLAY_APP = 8
    };

    explicit MoreAppsDetails(const Runtime::Symbol& art);

    void Show(const Runtime::Ref<AppData>& app);
    void Hide(); // a download goes on, as long as the page is updated
    void PlayVideo(bool resume) { img1->ResumeVideo(resume); }
    void DownloadApp(const Runtime::Ref<AppData>& app);
    bool CheckTouch(const Runtime::Ref<InputPoint>& point);
    void Update(double dt);

    int state = STAT_DISABLED;
    Runtime::Ref<AppData> app_data;
    Runtime::Callback<> RefreshGameList; // a download has completed

    const Runtime::Ref<AppScreenshot> img1; // the large view
    const std::array<Runtime::Ref<AppScreenshot>, 6> screenshots;

private:
    void ShowButtons();
    void ClearScreenshots();
    void LoadScreenshots(std::vector<std::string> addresses);
    void ShowScreenshot(const Runtime::Ref<AppScreenshot>& slot);
    void UpdateSearch();
    void UpdateLoading(double dt);
    void UpdateLoaded(double dt);
    void UpdateCancelPopup();
    bool WantsToClose();

    void ClickedPlay(Button&);
    void StopDownload();
    void DownloadCompleted(AppData& app);
    void InitGame(const AppData& app);

    const Runtime::Ref<Button> btn_close;
    const Runtime::Ref<Button> btn_play;
    const Runtime::Ref<Runtime::DisplayObject> gui_loading;
    const Runtime::Ref<GameLoader::DownloadBar> download_bar;
    const Runtime::Ref<AppIcon> icon;
    const Runtime::Ref<CancelPopup> cancel_popup;
    Runtime::Ref<AppStoreSearch> app_store_search; // while searching
    Runtime::Ref<ZipLoader> zip_loader;            // while downloading
    DownloadWatch watch{"GAMES | Game", "MoreAppsDetail"};
};

/// Slides the details page in and out.
class DetailsObj : public Runtime::Clip
{
public:
    enum
    {
        STAT_DISABLED = 0,
        STAT_ENABLED = 2,
        STAT_ANIM_OUT = 3
    };

    explicit DetailsObj(const Runtime::Symbol& art); // hidden

    void Show(const Runtime::Ref<AppData>& app);
    void Hide(bool animate = true);
    bool CheckTouch(const Runtime::Ref<InputPoint>& point) { return obj->CheckTouch(point); }
    void Update(double dt);

    int state = STAT_DISABLED;
    const Runtime::Ref<MoreAppsDetails> obj;

private:
    void Close();
};

} // namespace Velm::Quibbo::MoreApps::Details
