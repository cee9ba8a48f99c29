#pragma once

#include "core/UI/Button.h"

namespace Velm::Kivoro
{

/// A pop-up that is shown over everything, with its origin at its centre. Only one is active at a time. The
/// active pop-up is a child of the stage, and the game window passes it touches and updates before the scene.
///
///     pop_up->Activate(true);
class PopUpBase : public Runtime::Clip
{
public:
    enum // `state`; subclasses number their own states from 4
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

    // Called by the game window
    static void Init(const Runtime::Ref<Runtime::Container>& stage);
    /// Makes `pop_up` the active one. The previous one is removed from the stage at once, and keeps its
    /// state.
    static void SetActivePopUp(const Runtime::Ref<PopUpBase>& pop_up, bool autoshow = false);
    static bool CheckTouchActive(const Runtime::Ref<InputPoint>& touch);
    static void UpdateActive(double dt);
    static void CloseActive();
    /// Removes the active pop-up at once, without its closing animation.
    static void RemoveActive();
    static void Enable() { enabled = true; }
    static void Disable() { enabled = false; } // stops touches and updates
    static bool IsAnyActive();

    void Activate(bool autoshow = false);
    virtual void Show();
    virtual void Hide();
    void Remove();
    void ForceRemove() { Remove(); }
    virtual void Close() { Hide(); }
    virtual bool CheckTouch(const Runtime::Ref<InputPoint>& touch);
    bool isActive() const { return state != STAT_DISABLED; }
    virtual void Update(double dt);

    static inline Runtime::Weak<PopUpBase> active_popup; // stays set after the pop-up has hidden
    static inline bool enabled = true;

    const Runtime::Ref<Button> btn_close; // may be null
    bool hide_on_misclick = true;         // a touch outside the pop-up hides it

protected:
    void Align(int alignment);
    virtual void HandleDisabled(double) {}
    virtual void HandleShowing(double) { state = STAT_WAITING; }
    virtual void HandleWaiting(double) {}
    virtual void HandleHiding(double) { Leave(); }

    /// Hides the pop-up, removes it from the stage and disables it.
    void Leave();
    void OnCloseClick(Button&) { Close(); }

    int state = STAT_DISABLED;

private:
    static inline Runtime::Weak<Runtime::Container> main_stage;
};

} // namespace Velm::Kivoro
