#pragma once

#include "framework/ObjectKinds/ScrollStrip.h"
#include "framework/Runner/LaneRunner.h"

namespace Velm::Kivoro
{

/// The lane runner on three rows. A touch anywhere on the screen steers the player.
class Template24Play : public LaneRunner
{
public:
    explicit Template24Play(const Runtime::Symbol& art);

    const Runtime::Ref<ScrollImage> backgrounds = Runtime::Make<ScrollImage>();

private:
    void ReadTimes() override;
    void LayBackground() override { backgrounds->InitWithBackground(bg_res, bg_cont); }
    void MoveBackground(double distance) override { backgrounds->Update(distance); }
};

} // namespace Velm::Kivoro
