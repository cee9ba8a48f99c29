#pragma once

#include "core/Input/InputPoint.h"
#include "core/UI/Button.h"
#include "framework/ExpandablePanel/ExpandablePanelButton.h"

#include <string>

namespace Velm::Kivoro
{

/// A panel over the game. While it is collapsed, only its button shows at a side of the screen. A click on
/// that button opens the panel; its close button or a tap outside closes it.
///
/// Opening plays the clip from frame 1 to the label "anim_static", where the timeline stops. Until it is
/// first opened the panel stays in `UI_STAT_DISABLED`, even while its button shows.
class ExpandablePanel : public Runtime::Clip
{
public:
    enum
    {
        UI_STAT_DISABLED,
        UI_STAT_COLLAPSED,
        UI_STAT_EXPANDING,
        UI_STAT_EXPANDED
    };
    enum UpdateMode
    {
        UPDATE_MODE_ENTER_FRAME, // updates itself while it is shown
        UPDATE_MODE_CALLS        // its owner calls `Update`
    };

    explicit ExpandablePanel(const Runtime::Symbol& art);

    virtual void InitContent(); // call once after construction
    void SetUpdateMode(UpdateMode mode) { update_mode = mode; }
    void SetTitle(const std::string& text);
    void SetIcon(const Runtime::Ref<Runtime::DisplayObject>& icon);
    void AlignLeft();

    virtual void Show(); // shows the panel collapsed, with its button
    virtual void Hide();
    /// Closes the panel. If `button` is given, its click callback is cleared.
    virtual void Collapse(const Runtime::Ref<Button>& button = nullptr);
    /// Opens the panel. With `wait` it counts as expanded only when the opening animation has ended.
    virtual void Expand(bool wait = true);
    virtual void Destroy(); // removes it from its parent

    virtual bool CheckTouch(const Runtime::Ref<InputPoint>& point); // true if the panel consumed the touch
    void Update(double dt);

    bool IsActive() const { return ui_state != UI_STAT_DISABLED; }
    bool IsExpanded() const { return ui_state == UI_STAT_EXPANDED; }
    bool IsCollapsed() const { return ui_state == UI_STAT_COLLAPSED; }

    /// Either callback may be called twice for one change. `expand_callback` is called when the panel starts
    /// to open and again when it is open.
    Runtime::Callback<> expand_callback;
    Runtime::Callback<> collapse_callback;
    int ui_state = UI_STAT_DISABLED;

    // Each of these may be null.
    const Runtime::Ref<Runtime::DisplayObject> content;
    const Runtime::Ref<Runtime::DisplayObject> bg_overlay; // dims the game
    Runtime::Ref<Button> btn_close;                        // a subclass may use a button of its content
    const Runtime::Ref<ExpandablePanelButton> btn_expand;

protected:
    virtual void HandleExpanded(); // called when the panel is fully open
    virtual void AnimateIn();
    virtual void ApplyUpdate(double dt);
    void OverlayClickHandler();

    UpdateMode update_mode = UPDATE_MODE_ENTER_FRAME;

private:
    void ExpandClicked() { Expand(); }
    void CloseClicked(Button& button) { Collapse(&button); }
    void UpdateEnterFrame(double dt);
    void ShowParts(bool shown);
    void ShowExpandButton();
};

} // namespace Velm::Kivoro
