#pragma once

#include "runtime/base/Ref.h"

#include <string>
#include <vector>

namespace Velm::Kivoro
{

class PlayObj;
class PlayStatusBar;
class TemplatePlay;

/// Connects a scene to the status bars. It opens the "not enough" pop-up when a bar is too low for an object,
/// and applies the player's choice to the scene.
class StatusOffer
{
public:
    explicit StatusOffer(TemplatePlay& scene);
    ~StatusOffer();

    /// Copies the game window's bars into the scene's `status_bars`.
    void TakeBars();
    /// Reads the bar values at which a failure restarts the scene.
    void FillStatSetting();
    bool RestartOnFail() const;

    void UpdateBars(double dt);
    /// Opens the pop-up if a status bar has just refused a tap on the object.
    void CheckObject(const Runtime::Ref<PlayObj>& object);
    void ShowStatusNotEnoughPopup(const Runtime::Ref<PlayStatusBar>& bar,
                                  const Runtime::Ref<PlayObj>& object);
    /// Posts the status that the player has gained in the pop-up as the scene's reward.
    void AddStatusAmount();
    /// If the player has tapped the pop-up's picture, ends the scene and follows the bar's link.
    void FollowLink();

private:
    struct StatSetting
    {
        Runtime::Ref<PlayStatusBar> bar;
        int value;
        std::string action;
    };

    TemplatePlay& scene;
    std::vector<StatSetting> stat_settings;
};

} // namespace Velm::Kivoro
