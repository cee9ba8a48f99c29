#pragma once

#include "core/UI/ButtonBase.h"

#include <optional>

namespace Velm
{

/// A button that plays a spring animation when it is pressed. Its owner offers it new touches. A click is
/// reported at once through the callback, and by `Clicked` when the animation reaches its peak:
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

    void SetClicked() override; // can also be called to simulate a click
    void Activate();
    void Deactivate(); // dims the button and ignores the pointer; touches still click it
    void Reset() override;
    void MouseAction(Mouse event) override;
    /// Advances the spring animation. If a subclass doesn't call it, `Clicked` never returns true.
    virtual void Update(double dt);

    Runtime::Callback<Button&> callback_click;
    bool play_sound = true;
    int anim_state = STAT_ANIM_NONE;
    double anim_time = 0;                            // 0 to 1
    double scale_ratio = 0;                          // the extra scale when `anim_time` is 1
    std::optional<Runtime::Point> anim_anchor_point; // the point to scale about; the centre by default
    const Runtime::Ref<Runtime::Clip> frame_labels;  // optional art with the labels "active" and "inactive"

protected:
    void Touched() override { SetClicked(); }

    /// The container that is animated. All children move into it on first use, unless a subclass has set
    /// another.
    Runtime::Ref<Runtime::Container> cont;

private:
    friend class ButtonsController;

    void StartAnim(int state);
    void DisplayAnim();
    void EndAnim();
    void ShowLabel(const std::string& label);
};

} // namespace Velm
