#pragma once

#include "core/UI/Button.h"
#include "core/UI/ButtonProtected.h"
#include "promo/AppStoreSearch.h"
#include "promo/Panel/AppIcon.h"
#include "promo/Panel/AppScreenshot.h"

#include <array>

namespace Velm::Kivoro::MoreApps::Details
{

/// The panel's page of one app: its texts, its screenshots and videos, and the way to its store page. The
/// screenshots come from the store's search where that finds some, otherwise from the promo list.
class MoreAppsDetails : public Runtime::Clip
{
public:
    enum
    {
        STAT_DISABLED,
        STAT_SEARCHING,
        STAT_LOADING, // the thumbnails
        STAT_LOADED,
        STAT_CLOSE // the panel then calls `Hide`
    };
    static constexpr size_t THUMBNAILS = 6;

    explicit MoreAppsDetails(const Runtime::Symbol& art);

    void Show(const Runtime::Ref<AppData>& app); // pauses the game's sounds
    void Hide();                                 // resumes them, if it was shown
    void Resize();
    bool CheckTouch(const Runtime::Ref<InputPoint>& point);
    void Update(double dt);

    int state = STAT_DISABLED;
    /// Gets the app's bundle id before one of its links opens.
    Runtime::Callback<const std::string&> on_download;

    const Runtime::Ref<ButtonProtected> btn_download; // on phones and tablets; must be held in child mode
    const Runtime::Ref<AppScreenshot> img1;           // the large view
    std::array<Runtime::Ref<AppScreenshot>, THUMBNAILS> screenshots;

private:
    void ClearViews();
    void ShowStoreButtons();
    void LinkClicked(Button& button);
    void DownloadClicked();
    void DownloadApp(const std::string& url);

    void UpdateSearch();
    void LoadScreenshots(std::vector<std::string> addresses);
    void UpdateLoading(double dt);
    void UpdateViews(double dt);
    void ShowScreenshot(const Runtime::Ref<AppScreenshot>& thumbnail);

    const Runtime::Ref<Button> btn_close;
    const Runtime::Ref<Runtime::DisplayObject> gui_loading;
    const Runtime::Ref<AppIcon> icon;
    Runtime::Ref<AppData> app_data;
    Runtime::Ref<AppStoreSearch> app_store_search;
};

} // namespace Velm::Kivoro::MoreApps::Details
