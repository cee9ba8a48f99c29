#pragma once

#include "core/UI/ButtonBase.h"

#include <optional>

namespace Velm
{

/// A button that springs when it is pressed. Its owner offers it new touches, and hears of a click at once by
/// the callback or, when the spring is at its height, by `Clicked`:
///
///     if (btn_next->Clicked())
///         Close();
class Button : public ButtonBase
{
public:
    enum
    {
        STAT_ANIM_NONE,
        STAT_OVER_IN,
        STAT_OVER,
        STAT_OVER_OUT,
        STAT_CLICK_IN,
        STAT_CLICK_OUT
    };

    explicit Button(const Runtime::Symbol& art);

    void SetClicked() override; // code may click it too
    void Activate();
    void Deactivate(); // paler, and deaf to the pointer; touches still click it
    void Reset() override;
    void MouseAction(Mouse event) override;
    /// The spring's step. A derived class that doesn't call it is never `Clicked`.
    virtual void Update(double dt);

    Runtime::Callback<Button&> callback_click;
    bool play_sound = true;
    int anim_state = STAT_ANIM_NONE;
    double anim_time = 0;                            // 0 to 1
    double scale_ratio = 0;                          // growth at 1
    std::optional<Runtime::Point> anim_anchor_point; // stands still; the button's middle unless it is set
    const Runtime::Ref<Runtime::Clip> frame_labels;  // optional art with the labels "active" and "inactive"

protected:
    void Touched() override { SetClicked(); }

    /// What springs. All children move into it at the first time, unless a derived class has set another.
    Runtime::Ref<Runtime::Container> cont;

private:
    friend class ButtonsController;

    void StartAnim(int state);
    void DisplayAnim();
    void EndAnim();
    void ShowLabel(const std::string& label);
};

} // namespace Velm
