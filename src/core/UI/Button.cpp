/*
 * Animates a button as a spring and reports its clicks. A hover or a click enters StartAnim, which
 * registers the button with ButtonsController; the controller then calls Update, which moves
 * `anim_time` between 0 and 1 while DisplayAnim turns it into a scale of `cont`. A click calls the
 * callback at once, but sets `clicked` only at the peak. EndAnim restores the resting scale and
 * the idle state, which lets the controller drop the button.
 */
#include "core/UI/Button.h"

#include "core/UI/ButtonsController.h"

#include <cmath>

namespace Velm
{

using namespace Runtime;

namespace
{

const ClipClass<Button> REGISTERED("Velm.Button");

constexpr double INACTIVE_ALPHA = 0.5;
constexpr double OVER_SPEED = 14; // animations per second
constexpr double CLICK_SPEED = 10;

/// How much a button grows: a fraction of its size, but at most `most` pixels in width and height together.
struct Growth
{
    double share;
    double most;
};
constexpr Growth OVER_GROWTH = {0.07, 7};
constexpr Growth CLICK_GROWTH = {0.14, 14};

} // namespace

Button::Button(const Symbol& art)
    : ButtonBase(art)
    , frame_labels(Child<Clip>("frame_labels"))
{
}

void Button::ShowLabel(const std::string& label)
{
    if (frame_labels && frame_labels->HasLabel(label))
        frame_labels->GoToAndStop(label);
}

void Button::Activate()
{
    if (active)
        return;
    active = true;
    SetAlpha(1);
    ShowLabel("active");
}

void Button::Deactivate()
{
    if (!active)
        return;
    active = false;
    SetAlpha(INACTIVE_ALPHA);
    ShowLabel("inactive");
}

void Button::Reset()
{
    ButtonBase::Reset();
    EndAnim();
}

void Button::MouseAction(Mouse event)
{
    if (event == Mouse::OVER)
        StartAnim(STAT_OVER_IN);
    ButtonBase::MouseAction(event);
}

void Button::SetClicked()
{
    if (!AcceptClick())
        return;
    if (play_sound)
        PlaySound(sound_click);
    StartAnim(STAT_CLICK_IN);
    callback_click(*this);
}

// The spring

void Button::StartAnim(int new_state)
{
    // Measured once, before the first animation changes any scale, and then kept.
    if (!anim_anchor_point)
        anim_anchor_point = Bounds().Centre();
    if (!cont) {
        cont = Make<Container>();
        // A child added to `cont` leaves the button, so index 0 is the next child until none
        // remain. `cont` itself is added after the loop, or it would be among them.
        while (Count() > 0)
            cont->Add(At(0));
        Add(cont);
    }
    ButtonsController::ActivateButton(this);
    anim_state = new_state;
    const bool is_click = new_state == STAT_CLICK_IN;
    // A click grows twice as much as a hover, so half the time keeps the size reached: 1 * 0.07
    // equals 0.5 * 0.14.
    anim_time = is_click ? anim_time / 2 : 0;
    const Growth growth = is_click ? CLICK_GROWTH : OVER_GROWTH;
    const double size = Width() + Height();
    // For a button of 200 by 100 the hover share would add 300 * 0.07 = 21 pixels, so the ratio
    // becomes 7 / 300. At 60 by 20 it adds 5.6 and the share stays.
    scale_ratio = size * growth.share > growth.most ? growth.most / size : growth.share;
}

void Button::DisplayAnim()
{
    const double scale = 1 + anim_time * scale_ratio;
    double squash = 0;
    // The sine is 0 at both ends of `anim_time`, so the squash can change sign at the peak without
    // a jump.
    if (active && anim_state == STAT_CLICK_IN)
        squash = scale_ratio * std::sin(PI * anim_time);
    else if (active && anim_state == STAT_CLICK_OUT)
        squash = -scale_ratio * std::sin(PI * anim_time) / 2;
    cont->SetScale(scale * (1 + squash), scale * (1 - squash));
    // Keeps the anchor in place: at x = 50 and scale 1.1 the container moves by -5, and 50 * 1.1 -
    // 5 is 50 again.
    cont->SetPosition(anim_anchor_point->x * (1 - cont->ScaleX()),
                      anim_anchor_point->y * (1 - cont->ScaleY()));
}

void Button::EndAnim()
{
    anim_state = STAT_ANIM_NONE;
    anim_time = 0;
    if (!cont)
        return;
    cont->SetScale(1);
    cont->SetPosition(0, 0);
}

void Button::Update(double dt)
{
    switch (anim_state) {
    case STAT_OVER_IN:
        if (!over) {
            anim_state = STAT_OVER_OUT;
            return;
        }
        anim_time = std::min(1.0, anim_time + OVER_SPEED * dt);
        // The exact comparison works because the line above clamps the time to 1.
        if (anim_time == 1)
            anim_state = STAT_OVER;
        break;
    // The full hover size is held here, and the button stays registered so that the end of the
    // hover is noticed.
    case STAT_OVER:
        if (!over)
            anim_state = STAT_OVER_OUT;
        return;
    case STAT_CLICK_IN:
        anim_time = std::min(1.0, anim_time + CLICK_SPEED * dt);
        if (anim_time == 1) {
            anim_state = STAT_CLICK_OUT;
            clicked = true;
        }
        break;
    case STAT_OVER_OUT:
    case STAT_CLICK_OUT:
        anim_time -= (anim_state == STAT_OVER_OUT ? OVER_SPEED : CLICK_SPEED) * dt;
        if (anim_time <= 0) {
            EndAnim();
            return;
        }
        break;
    default:
        return;
    }
    DisplayAnim();
}

} // namespace Velm
