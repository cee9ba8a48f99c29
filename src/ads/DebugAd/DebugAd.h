#pragma once

#include "core/UI/Button.h"

#include "runtime/display/TextField.h"

namespace Velm::Kivoro
{

/// A test ad that fills the screen, names its type and place, and can be made to fail.
class DebugAd : public Runtime::Clip
{
public:
    explicit DebugAd(const Runtime::Symbol& art); // hidden

    void Init(); // hidden at the origin, with nothing failing
    bool Load() const { return !fail_on_load; }
    bool Show(const std::string& type = "none", const std::string& location = "none");
    void Hide() { SetVisible(false); }

    static inline Runtime::Weak<DebugAd> instance; // the newest
    static bool IsInstanceVisible();

    Runtime::Callback<bool> end_callback; // told when the player closes it; true if it counts as completed
    bool fail_on_show = false;
    bool fail_on_load = false;
    bool fail_on_complete = false;

    // Each may be missing
    const Runtime::Ref<Button> btn_close;
    const Runtime::Ref<Runtime::TextField> txt_type;
    const Runtime::Ref<Runtime::TextField> txt_location;

private:
    void OnClose(Button&);
};

} // namespace Velm::Kivoro
