/*
 * Moves a window through its states: showing it enables it at once, closing it starts the exit
 * animation or a countdown to it, and the per-frame update ends by hiding the clip.
 */
#include "core/UI/Window.h"

namespace Velm
{

using namespace Runtime;

Window::Window(const Symbol& art)
    : Clip(art)
{
    Stop();
    SetVisible(false);
}

void Window::Show()
{
    state = STAT_ENABLED;
    if (!anim_in.empty())
        GoToAndPlay(anim_in);
    SetVisible(true);
}

std::string Window::GetStatusString() const
{
    return "Active window: " + name + ", state: " + std::to_string(state);
}

void Window::Close(double timeout)
{
    Finalize();
    if (timeout > 0) {
        state = STAT_CLOSE_TIMEOUT;
        close_timeout = timeout;
        return;
    }
    state = STAT_ANIM_OUT;
    if (!anim_out.empty())
        GoToAndPlay(anim_out);
}

bool Window::CheckTouch(const Ref<InputPoint>&)
{
    return false;
}

void Window::Update(double dt)
{
    switch (state) {
    case STAT_ANIM_IN:
        if (CurrentLabel() == label_in) {
            state = STAT_ENABLED;
            Stop();
        }
        break;
    case STAT_CLOSE_TIMEOUT:
        close_timeout -= dt;
        // Without a timeout, Close goes on to the exit animation. Finalize therefore runs twice in
        // a delayed close.
        if (close_timeout <= 0)
            Close();
        break;
    case STAT_ANIM_OUT:
        // With no exit animation there is no label to wait for.
        if (CurrentLabel() == "out" || anim_out.empty()) {
            state = STAT_DISABLED;
            Stop();
            SetVisible(false);
        }
        break;
    }
}

} // namespace Velm
