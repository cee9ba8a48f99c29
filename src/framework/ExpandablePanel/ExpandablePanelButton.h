#pragma once

#include "runtime/display/Clip.h"
#include "runtime/display/TextField.h"

#include <optional>
#include <string>

namespace Velm::Kivoro
{

/// The button at a side of the screen that opens an `ExpandablePanel`. It enters by playing from "anim_start"
/// to "anim_start_end", and then loops from "anim_idle" to "anim_idle_end".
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

    explicit ExpandablePanelButton(const Runtime::Symbol& art); // starts hidden

    void Show();
    void Hide();
    void Enable();
    void Disable();
    /// Repositions the button so that it keeps its distance from its side of the screen.
    void Resize();
    void SetTitle(const std::string& text);
    /// Scales the icon to fit the icon box. Null removes the current icon.
    void SetIcon(const Runtime::Ref<Runtime::DisplayObject>& icon);
    bool IsActive() const { return state != STAT_HIDDEN && state != STAT_DISABLED; }
    void Update(double dt);

    Runtime::Callback<> callback_click;
    int state = STAT_HIDDEN;
    bool align_left = false;           // false: aligned to the right side
    std::optional<double> start_pos_x; // its original x in the panel

    // Each of these may be null.
    const Runtime::Ref<Runtime::Clip> obj;
    const Runtime::Ref<Runtime::TextField> title_text;
    const Runtime::Ref<Runtime::DisplayObject> icon_obj; // the icon box
    Runtime::Ref<Runtime::DisplayObject> icon_image;     // the current icon

private:
    void ClickHandler(Runtime::PointerEvent& event);
};

} // namespace Velm::Kivoro
