#pragma once

#include "runtime/base/Ref.h"

#include <string>

namespace Velm::Kivoro
{

class GamePlay;
class WebViewPanel;

/// The services around the game: ads, the rate dialog, the privacy policy and the panel with the maker's
/// other games. In the hub only the privacy policy is ever shown.
class WindowServices : public Runtime::Object
{
public:
    explicit WindowServices(GamePlay& window);

    void Open();            // call when a branch opens
    void Update(double dt); // does nothing in the hub
    void UpdatePrivacy();
    void HandlePanel();

    /// Shows or hides the scene's banner, and opens the list of other games if it was requested.
    void SceneStarts();
    /// Shows the scene's panels.
    void SceneStarted();
    /// Removes the privacy panel and the web panel.
    void SceneCompleted();
    void BackKeyPressed();
    void HideWaiting();
    /// Called when the player stops waiting for an ad to load.
    void CloseWaiting();

    // The three `Show` methods return true if something was opened.
    bool ShowAdBetweenScenes();
    bool ShowRatePopUp(); // automatically, when it is due
    bool ShowRateManual();
    /// Returns true if the rate dialog has ended. Side effect: hides it in that case.
    bool RateDialogEnded();

    /// Lets a running playable ad choose the next scene. Returns true if it chose one.
    bool ProcessPlayableAds();
    void HideAdPanels();
    void ShowAdPanels();

    bool show_more_apps_on_start = false;
    Runtime::Ref<WebViewPanel> privacy_web_view; // null until a start scene needs it

protected:
    ~WindowServices() override;

private:
    bool ShowAd(const std::string& placement);
    void StopWaiting();
    bool LeavesMapForGame() const;
    bool AreAdsAllowed() const;
    void ShowPanelAd();
    void SetupPrivacyWebView();
    void DestroyPrivacyPanel();
    void PrivacyPanelExpanded();
    void PrivacyPanelCollapsed();

    GamePlay& window;
    double rate_timer = 0;       // seconds of play
    bool is_privacy_set = false; // the panel has its address and is shown
    bool privacy_policy_expanded = false;
    bool panel_shown_first_time = false;
};

} // namespace Velm::Kivoro
