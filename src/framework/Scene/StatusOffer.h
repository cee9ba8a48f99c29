#pragma once

#include "runtime/base/Ref.h"

#include <string>
#include <vector>

namespace Velm::Kivoro
{

class PlayObj;
class PlayStatusBar;
class TemplatePlay;

/// A scene's dealings with the status bars. It opens the "not enough" pop-up for an object that needs more of
/// a status, and takes what the player chose there into the scene.
class StatusOffer
{
public:
    explicit StatusOffer(TemplatePlay& scene);
    ~StatusOffer();

    void TakeBars();        // those of the game window
    void FillStatSetting(); // the values at which a failure restarts the scene
    bool RestartOnFail() const;

    void UpdateBars(double dt);
    void CheckObject(const Runtime::Ref<PlayObj>& object); // whether a bar has just refused it
    void ShowStatusNotEnoughPopup(const Runtime::Ref<PlayStatusBar>& bar,
                                  const Runtime::Ref<PlayObj>& object);
    void AddStatusAmount(); // pays what was won there
    void FollowLink();      // to the scene behind the pop-up's picture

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
