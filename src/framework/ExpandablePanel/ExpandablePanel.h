#pragma once

#include "core/Input/InputPoint.h"
#include "core/UI/Button.h"
#include "framework/ExpandablePanel/ExpandablePanelButton.h"

#include <string>

namespace Velm::Kivoro
{

/// A panel over the game. Collapsed, only its button shows at a side of the screen; a click on that opens the
/// panel, and its close button or a tap beside it closes it again.
///
/// Its art plays from frame 1 when it opens and has opened at the label "anim_static", where it holds itself.
/// A panel that was never opened stays disabled, also while its button shows.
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

    virtual void InitContent(); // once, after it was made
    void SetUpdateMode(UpdateMode mode) { update_mode = mode; }
    void SetTitle(const std::string& text);
    void SetIcon(const Runtime::Ref<Runtime::DisplayObject>& icon);
    void AlignLeft();

    virtual void Show(); // collapsed, with its button
    virtual void Hide();
    /// The button that asked for it loses its click callback.
    virtual void Collapse(const Runtime::Ref<Button>& button = nullptr);
    virtual void Expand(bool wait = true); // until the art has opened it
    virtual void Destroy();                // takes it off the screen

    virtual bool CheckTouch(const Runtime::Ref<InputPoint>& point); // true when the panel took it
    void Update(double dt);

    bool IsActive() const { return ui_state != UI_STAT_DISABLED; }
    bool IsExpanded() const { return ui_state == UI_STAT_EXPANDED; }
    bool IsCollapsed() const { return ui_state == UI_STAT_COLLAPSED; }

    /// Either may be called twice for one change: the first when the panel begins to open and when it has.
    Runtime::Callback<> expand_callback;
    Runtime::Callback<> collapse_callback;
    int ui_state = UI_STAT_DISABLED;

    // Each may be missing.
    const Runtime::Ref<Runtime::DisplayObject> content;
    const Runtime::Ref<Runtime::DisplayObject> bg_overlay; // dims the game
    const Runtime::Ref<Button> btn_close;
    const Runtime::Ref<ExpandablePanelButton> btn_expand;

protected:
    virtual void HandleExpanded(); // it has opened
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
