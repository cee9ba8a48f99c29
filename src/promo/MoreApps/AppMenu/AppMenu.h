#pragma once

#include "core/Input/InputPoint.h"

#include "runtime/display/Clip.h"

namespace Velm::Quibbo::MoreApps::AppMenu
{

/// Lets the player choose between the games and the videos. Its owner reads the choice from `state`.
class AppMenu : public Runtime::Clip
{
public:
    enum
    {
        STAT_DISABLED,
        STAT_ENABLED,
        STAT_MODE_VIDEOS,
        STAT_MODE_GAMES
    };

    using Clip::Clip;

    void Show();
    void Hide() { SetVisible(false); }
    void Resize();
    void ShowGamesList();
    void ShowVideosList();
    bool CheckTouch(const Runtime::Ref<InputPoint>& point); // in any state
    void Update(double /*dt*/) {}

    int state = STAT_DISABLED;
};

} // namespace Velm::Quibbo::MoreApps::AppMenu
