/*
 * Adds up a tool's idle time and, past the limit, plays its click animation, waits briefly, plays
 * it again and starts over.
 */
#include "framework/ObjectKinds/ToolReminder.h"

#include "framework/Object/PlayObj.h"

namespace Velm::Kivoro
{

namespace
{
constexpr double IDLE_SECONDS = 4;
constexpr double REPEAT_SECONDS = 0.35;
} // namespace

void ToolReminder::Update(PlayObj& tool, double dt)
{
    if ((idle_timer += dt) <= IDLE_SECONDS)
        return;
    if (!std::exchange(first_played, true)) {
        tool.PlayClickAnim();
    } else if ((notification_timer += dt) > REPEAT_SECONDS) {
        // The reset clears both timers and `first_played`, so a full wait follows.
        tool.PlayClickAnim();
        *this = {};
    }
}

} // namespace Velm::Kivoro
