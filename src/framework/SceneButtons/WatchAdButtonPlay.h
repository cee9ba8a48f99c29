#pragma once

#include "framework/SceneButtons/PlayButton.h"

namespace Velm::Kivoro
{

/// A scene's button for a rewarded video. It ignores taps while no video is available.
class WatchAdButtonPlay : public PlayButton
{
public:
    enum // `state`, in addition to the states of `PlayObj`
    {
        SHOW_AD = 100, // asks the scene to show the video
        SHOWING_AD,
        NONE // the video could not be shown
    };

    WatchAdButtonPlay();

    void Update(double dt) override;

protected:
    void TouchStateUp() override;
};

} // namespace Velm::Kivoro
