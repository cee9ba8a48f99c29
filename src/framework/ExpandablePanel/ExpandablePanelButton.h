#pragma once

#include "runtime/display/Clip.h"
#include "runtime/display/TextField.h"

#include <optional>
#include <string>

namespace Velm::Kivoro
{

/// The button at a side of the screen that opens an `ExpandablePanel`. It comes in from "anim_start" to
/// "anim_start_end" and then plays from "anim_idle" to "anim_idle_end" over and over.
class ExpandablePanelButton : public Runtime::Clip
{
public:
    enum
    {
        STAT_DISABLED, // stays hidden until `Enable`
        STAT_HIDDEN,
        STAT_ANIM_IN,
        STAT_IDLE
    };

    explicit ExpandablePanelButton(const Runtime::Symbol& art); // hidden

    void Show();
    void Hide();
    void Enable();
    void Disable();
    void Resize(); // keeps its distance from its side of the screen
    void SetTitle(const std::string& text);
    /// Fitted into the icon's box; none empties it.
    void SetIcon(const Runtime::Ref<Runtime::DisplayObject>& icon);
    bool IsActive() const { return state != STAT_HIDDEN && state != STAT_DISABLED; }
    void Update(double dt);

    Runtime::Callback<> callback_click;
    int state = STAT_HIDDEN;
    bool align_left = false;           // else it keeps to the right side
    std::optional<double> start_pos_x; // where its panel had put it

    // Each may be missing.
    const Runtime::Ref<Runtime::Clip> obj;
    const Runtime::Ref<Runtime::TextField> title_text;
    const Runtime::Ref<Runtime::DisplayObject> icon_obj; // the box
    Runtime::Ref<Runtime::DisplayObject> icon_image;     // set last

private:
    void ClickHandler(Runtime::PointerEvent& event);
};

} // namespace Velm::Kivoro
