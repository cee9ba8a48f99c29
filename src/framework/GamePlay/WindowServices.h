#pragma once

#include "runtime/base/Ref.h"

#include <string>

namespace Velm::Kivoro
{

class GamePlay;
class WebViewPanel;

/// What goes on around the play: ads, the rate dialog, the privacy policy and the panel with the maker's
/// other games. In the hub only the privacy policy ever shows.
class WindowServices : public Runtime::Object
{
public:
    explicit WindowServices(GamePlay& window);

    void Open();            // the branch
    void Update(double dt); // those of a game that runs on its own
    void UpdatePrivacy();
    void HandlePanel();

    void SceneStarts();    // its banner, and the other games if they were asked for
    void SceneStarted();   // its panels
    void SceneCompleted(); // they go
    void EndPreview();     // of recorded touches
    void BackKeyPressed();
    void HideWaiting();
    void CloseWaiting(); // the player doesn't wait for the ad

    // Each is true when something has opened.
    bool ShowAdBetweenScenes();
    bool ShowRatePopUp(); // unasked
    bool ShowRateManual();
    bool RateDialogEnded(); // it is put away then

    bool ProcessPlayableAds(); // true: the ad that is played has chosen the next scene
    void HideAdPanels();
    void ShowAdPanels();

    bool show_more_apps_on_start = false;
    Runtime::Ref<WebViewPanel> privacy_web_view; // from the first start scene on

protected:
    ~WindowServices() override;

private:
    bool ShowAd(const std::string& placement);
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
