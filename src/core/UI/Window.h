#pragma once

#include "core/Input/InputPoint.h"

#include "runtime/display/Clip.h"

#include <string>

namespace Velm
{

/// A full-screen window. The hub shows one at a time, offers it every new touch and updates it every frame.
///
/// Its art animates in from the label "anim_in", and out from "anim_out" to "out", where it is hidden.
class Window : public Runtime::Clip
{
public:
    enum // subclasses number their own states from 101
    {
        STAT_DISABLED,
        STAT_ANIM_IN, // for subclasses: lasts until `label_in`
        STAT_ENABLED,
        STAT_CLOSE_TIMEOUT,
        STAT_ANIM_OUT
    };

    explicit Window(const Runtime::Symbol& art); // starts hidden

    virtual void Show(); // the window is enabled at once, while it animates in
    virtual void Resized() {}
    virtual std::string GetStatusString() const;
    virtual void Finalize() {} // the first step of `Close`
    virtual void Close(double timeout = 0);
    /// Returns true if the window took the touch.
    virtual bool CheckTouch(const Runtime::Ref<InputPoint>& point);
    virtual void Update(double dt);

    int state = STAT_DISABLED;
    int previous_state = STAT_DISABLED; // for subclasses that return to it
    double close_timeout = 0;           // seconds left
    std::string anim_in = "anim_in";    // "" for none
    std::string anim_out = "anim_out";
    std::string label_in = "in";
};

} // namespace Velm
