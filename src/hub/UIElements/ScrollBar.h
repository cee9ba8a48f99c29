#pragma once

#include "core/Input/InputPoint.h"

#include "runtime/display/Clip.h"

namespace Velm::Bumbleglen
{

/// A knob on an upright track, for panels that scroll. Its position is a share of the track, 0 at the top.
class ScrollBar : public Runtime::Clip
{
public:
    explicit ScrollBar(const Runtime::Symbol& art);

    /// Follows a touch that begins on the knob, and leaves it to the panel too: always false.
    bool CheckTouch(const Runtime::Ref<InputPoint>& point);
    void Update(double dt);

    using Clip::SetPosition;
    void SetPosition(double share); // also beyond the track, and without a report
    double ScrollPercentY() const { return slider->Y() / track_end; }

    Runtime::Callback<double> position_changed_callback; // the finger has moved the knob

private:
    const Runtime::Ref<Runtime::DisplayObject> slider;
    const double track_end;
    Runtime::Ref<InputPoint> touch;
};

} // namespace Velm::Bumbleglen
