/*
 * Updates the animating buttons, which register themselves through ActivateButton and leave the
 * list when idle or inactive.
 */
#include "core/UI/ButtonsController.h"

#include <algorithm>

namespace Velm
{

using namespace Runtime;

void ButtonsController::Init()
{
    active_buttons.clear();
    initialized = true;
}

void ButtonsController::ActivateButton(const Ref<Button>& button)
{
    if (!initialized)
        Init();
    // A second entry would advance the animation twice per frame.
    if (std::find(active_buttons.begin(), active_buttons.end(), button) == active_buttons.end())
        active_buttons.push_back(button);
}

void ButtonsController::Update(double dt)
{
    if (!initialized)
        Init();
    // Iterates over a copy, because the loop erases from the list and a button's update may add to
    // it.
    for (const Ref<Button>& button : std::vector(active_buttons)) {
        button->Update(dt);
        button->FrameEnded();
        if (button->anim_state == Button::STAT_ANIM_NONE || !button->active)
            std::erase(active_buttons, button);
    }
}

} // namespace Velm
