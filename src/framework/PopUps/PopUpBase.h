#pragma once

#include "core/UI/Button.h"

namespace Velm::Kivoro
{

/// A pop-up over everything, drawn about its middle. One at a time is the active one: it stands on the stage,
/// and the game window hands it every touch and frame before anything else.
///
///     pop_up->Activate(true);
class PopUpBase : public Runtime::Clip
{
public:
    enum // `state`; kinds of pop-ups have their own from 4 on
    {
        STAT_DISABLED,
        STAT_SHOWING,
        STAT_WAITING,
        STAT_HIDING
    };
    enum
    {
        ALIGN_LEFT,
        ALIGN_RIGHT,
        ALIGN_TOP,
        ALIGN_BOTTOM,
        ALIGN_CENTER
    };

    explicit PopUpBase(const Runtime::Symbol& art);

    // The game window's
    static void Init(const Runtime::Ref<Runtime::Container>& stage);
    /// The one before leaves the stage at once and keeps its state.
    static void SetActivePopUp(const Runtime::Ref<PopUpBase>& pop_up, bool autoshow = false);
    static bool CheckTouchActive(const Runtime::Ref<InputPoint>& touch);
    static void UpdateActive(double dt);
    static void CloseActive();
    static void RemoveActive(); // at once, when nobody is left to drive it
    static void Enable() { enabled = true; }
    static void Disable() { enabled = false; } // no touches and no frames
    static bool IsAnyActive();

    virtual void Activate(bool autoshow = false);
    virtual void Show();
    virtual void Hide();
    virtual void Remove();
    virtual void ForceRemove() { Remove(); }
    virtual void Close() { Hide(); }
    virtual bool CheckTouch(const Runtime::Ref<InputPoint>& touch);
    virtual bool isActive() const { return state != STAT_DISABLED; }
    virtual void Update(double dt);

    static inline Runtime::Weak<PopUpBase> active_popup; // also after it has hidden
    static inline bool enabled = true;

    const Runtime::Ref<Button> btn_close; // optional
    bool hide_on_misclick = true;         // a touch beside it hides it

protected:
    virtual void Align(int alignment);
    virtual void HandleDisabled(double) {}
    virtual void HandleShowing(double) { state = STAT_WAITING; }
    virtual void HandleWaiting(double) {}
    virtual void HandleHiding(double) { Leave(); }

    void Leave(); // hidden, off the stage and disabled
    void OnCloseClick(Button&) { Close(); }

    int state = STAT_DISABLED;

private:
    static inline Runtime::Weak<Runtime::Container> main_stage;
};

} // namespace Velm::Kivoro
