#pragma once

#include "core/Input/InputPoint.h"

#include "runtime/display/Clip.h"

namespace Velm::Bumbleglen
{

/// A knob on a vertical track, for panels that scroll. Its position is a fraction of the track, 0 at the top.
class ScrollBar : public Runtime::Clip
{
public:
    explicit ScrollBar(const Runtime::Symbol& art);

    /// Tracks a touch that begins on the knob. Always returns false, so that the panel gets the touch too.
    bool CheckTouch(const Runtime::Ref<InputPoint>& point);
    void Update(double dt);

    using Clip::SetPosition;
    void SetPosition(double share); // doesn't clamp, and doesn't call the callback
    double ScrollPercentY() const { return slider->Y() / track_end; }

    Runtime::Callback<double> position_changed_callback; // the finger has moved the knob

private:
    const Runtime::Ref<Runtime::DisplayObject> slider;
    const double track_end;
    Runtime::Ref<InputPoint> touch;
};

} // namespace Velm::Bumbleglen
