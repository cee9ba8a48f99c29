#pragma once

#include "core/UI/ScrollPane.h"

namespace Velm::Kivoro
{

/// A horizontal scroll pane that settles on whole steps instead of gliding on.
class ScrollPaneStepped : public ScrollPane
{
public:
    static constexpr int STAT_STEP = 100; // on its way to `snap_pos`

    void Update(double dt) override;

    double step = 100;

private:
    void UpdateScrolling(double dt) override;
    void CalcStepPosition();
    void UpdateSnapping(double dt);

    double snap_pos = 0;
};

} // namespace Velm::Kivoro
