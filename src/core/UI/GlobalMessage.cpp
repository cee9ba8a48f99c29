/*
 * Shows a short message through a cycle of animating in, waiting and animating out. Show passes
 * the text to the latest instance, and Update moves the state on when the timeline reaches the
 * labels "in" and "out" or the time runs out.
 */
#include "core/UI/GlobalMessage.h"

#include "core/Debugging/ErrorLog.h"

namespace Velm
{

using namespace Runtime;

namespace
{
const ClipClass<GlobalMessage> REGISTERED("Velm.GlobalMessage");
}

GlobalMessage::GlobalMessage(const Symbol& art)
    : Clip(art)
    , obj(RequiredChild<TextObj>("obj"))
{
    msg_obj = this;
    Stop();
    SetVisible(false);
}

void GlobalMessage::Show(const std::string& message)
{
    ErrorLog::Trace("GlobalMessage.Show: " + message, ErrorLog::INFORMATION);
    // With no instance alive, the message is only logged.
    if (const Ref<GlobalMessage> toast = msg_obj.Lock()) {
        toast->obj->t_text->SetText(message);
        toast->ShowLocal();
    }
}

void GlobalMessage::ShowLocal()
{
    // A toast that is already appearing or showing keeps its animation; just its text and timeout
    // are renewed. The timeout doesn't run until the toast is fully in.
    if (state == STAT_DISABLED || state == STAT_ANIM_OUT) {
        state = STAT_ANIM_IN;
        GoToAndPlay("anim_in");
        SetVisible(true);
    }
    timeout = DEFAULT_TIMEOUT;
}

void GlobalMessage::Update(double dt)
{
    switch (state) {
    case STAT_ANIM_IN:
        if (CurrentLabel() == "in") {
            state = STAT_ENABLED;
            Stop();
        }
        break;
    case STAT_ENABLED:
        timeout -= dt;
        if (timeout < 0) {
            state = STAT_ANIM_OUT;
            GoToAndPlay("anim_out");
        }
        break;
    case STAT_ANIM_OUT:
        if (CurrentLabel() == "out") {
            state = STAT_DISABLED;
            Stop();
            SetVisible(false);
        }
        break;
    }
}

} // namespace Velm
