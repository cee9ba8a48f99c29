#pragma once

#include "framework/SceneButtons/PlayButton.h"

namespace Velm::Kivoro
{

/// The button by which a scene pays for a video. It is deaf while there is none to show.
class WatchAdButtonPlay : public PlayButton
{
public:
    enum // `state`, beside those of every object
    {
        SHOW_AD = 100, // the scene is to show it
        SHOWING_AD,
        NONE // there was none
    };

    WatchAdButtonPlay();

    void Update(double dt) override;

protected:
    void TouchStateUp() override;
};

} // namespace Velm::Kivoro
