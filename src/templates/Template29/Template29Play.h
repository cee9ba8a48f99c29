#pragma once

#include "framework/ObjectKinds/ScrollStrip.h"
#include "framework/Runner/LaneRunner.h"

namespace Velm::Kivoro
{

/// The lane runner on three columns. With free steering, the child drags the player.
class Template29Play : public LaneRunner
{
public:
    explicit Template29Play(const Runtime::Symbol& art);

    void InitHint(const Runtime::Ref<Hint>& hand) override { hand->SetFlags(Hint::FLAG_REFRESH_ONCE); }
    /// Also ends the player's touch, so that a finger that is held through a pause steers no further.
    void Deactivate() override;

    const Runtime::Ref<ScrollVertical> bg = Runtime::Make<ScrollVertical>();

private:
    void ReadTimes() override;
    void LayBackground() override { bg->InitWithBackground(bg_res, bg_cont, bg_img->X()); }
    void MoveBackground(double distance) override { bg->Update(distance); }
};

} // namespace Velm::Kivoro
