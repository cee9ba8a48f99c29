/*
 * Works out from a saved time of last use how much of a wait is left, then lets `timer_obj` count
 * it down. `Init` turns to `STAT_LOCKED` only if there is a wait to show and the art has a timer,
 * so `Update` can use `timer_obj` without a null test. When the time is up, the exit animation
 * plays until the frame "completed".
 */
#include "framework/LockWithVideo/VideoAdClock.h"

#include "core/Storage/SavedData.h"

#include "runtime/base/Numbers.h"
#include "runtime/loop/Clock.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

const ClipClass<VideoAdClock> REGISTERED("Velm.Kivoro.VideoAdClock");

} // namespace

VideoAdClock::VideoAdClock(const Symbol& art)
    : Clip(art)
    , timer_obj(Child<VideoAdClockObj>("timer_obj"))
    , btn_skip(Child<Button>("btn_skip"))
{
    Stop();
    SetVisible(false);
}

void VideoAdClock::Init(const std::string& saved_key, double total_seconds)
{
    key = saved_key;
    total_time = total_seconds;
    if (!timer_obj)
        return;
    last_played = Numbers::Or(Numbers::LeadingInteger(SavedData::Get(key).ToText()), last_played);
    // An offer used 600 seconds ago with a total of 3600 leaves 3000. A remainder of 1 second or
    // less shows no clock.
    const double time_left = total_time - (Clock::UnixMilliseconds() / 1000 - last_played);
    if (time_left > 1) {
        state = STAT_LOCKED;
        GoToAndStop(1); // its exit animation may have played before
        timer_obj->Init(time_left, total_time);
        SetVisible(true);
    }
}

void VideoAdClock::SetClicked()
{
    SavedData::Set(key, Clock::UnixMilliseconds() / 1000);
    SetVisible(false);
}

void VideoAdClock::Update(double dt)
{
    if (state == STAT_LOCKED) {
        timer_obj->Update(dt);
        if (timer_obj->time_left <= 0) {
            state = STAT_UNLOCKING;
            GoToAndPlay("anim_completed");
        }
    } else if (state == STAT_UNLOCKING && FrameLabel() == "completed") {
        state = STAT_DISABLED;
        Stop();
        SetVisible(false);
    }
}

} // namespace Velm::Kivoro
