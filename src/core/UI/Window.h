#pragma once

#include "core/Input/InputPoint.h"

#include "runtime/display/Clip.h"

#include <string>

namespace Velm
{

/// A full-screen window. The hub shows one at a time, offers it every new touch and updates it every frame.
///
/// Its art plays in from the label "anim_in" and out from "anim_out" to "out", where it is hidden.
class Window : public Runtime::Clip
{
public:
    enum // derived windows number their own from 101
    {
        STAT_DISABLED,
        STAT_ANIM_IN, // for derived windows: until `label_in`
        STAT_ENABLED,
        STAT_CLOSE_TIMEOUT,
        STAT_ANIM_OUT
    };

    explicit Window(const Runtime::Symbol& art); // hidden

    virtual void Show(); // at work at once, while it plays in
    virtual void Resized() {}
    virtual std::string GetStatusString() const;
    virtual void Finalize() {} // the first step of `Close`
    virtual void Close(double timeout = 0);
    virtual bool CheckTouch(const Runtime::Ref<InputPoint>& point); // true when the window took it
    virtual void Update(double dt);

    int state = STAT_DISABLED;
    int previous_state = STAT_DISABLED; // for derived windows that come back to it
    double close_timeout = 0;           // seconds left
    std::string anim_in = "anim_in";    // "" for none
    std::string anim_out = "anim_out";
    std::string label_in = "in";
};

} // namespace Velm
