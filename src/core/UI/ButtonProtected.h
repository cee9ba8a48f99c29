#pragma once

#include "core/UI/ButtonBase.h"

namespace Velm
{

/// A button for adults. While it is locked, a tap only shows a prompt to hold it, and holding it for three
/// seconds clicks it. Its art has an idle, a hover and a pressed frame.
class ButtonProtected : public ButtonBase
{
public:
    static constexpr double LOCKED_TIME = 3; // seconds

    explicit ButtonProtected(const Runtime::Symbol& art);

    void SetClicked() override;
    void Reset() override;
    void MouseAction(Mouse event) override;
    void Update(double dt); // its owner calls it every frame

    Runtime::Callback<ButtonProtected&> callback_click;
    bool locked = false;
    bool animation = true; // whether it switches between its frames
    int frame_out = 1;
    int frame_over = 2;
    int frame_click = 3;
    double click_time = 0; // seconds held so far

protected:
    void Touched() override;

private:
    void ShowFrame(int frame);
};

} // namespace Velm
