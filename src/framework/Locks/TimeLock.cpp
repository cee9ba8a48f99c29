/*
 * Measures a wait from a saved start time. `Init` loads that time, or begins a wait, and decides
 * whether the lock is closed; `Update` then compares it with the current time. When the wait is
 * over, the unlocking callback runs, and the unlocked callback follows once this clip has reached
 * its last frame.
 */
#include "framework/Locks/TimeLock.h"

#include "core/Storage/SavedData.h"

#include "runtime/base/Numbers.h"
#include "runtime/loop/Clock.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

const ClipClass<TimeLock> REGISTERED("Velm.Kivoro.TimeLock");

constexpr double LAST_SECOND = 1; // the last second is not waited for

double Now()
{
    return Clock::UnixMilliseconds() / 1000;
}

} // namespace

TimeLock::TimeLock(const Symbol& art)
    : Clip(art)
    , clock(Child<VideoAdClockObj>("clock"))
{
    Stop();
}

void TimeLock::Init(const std::string& saved_key, int wait_seconds)
{
    key = saved_key;
    wait_time = wait_seconds;
    if (!clock)
        return;
    last_played = Numbers::LeadingReal(SavedData::Get(key).ToText());
    // Written as a negation so that NaN passes too; the "-1" saved by `ResetLock` also ends up
    // here.
    if (!(last_played > 0))
        SetNewLock();
    // If 1799 of 1800 seconds have passed, one is left and the lock starts disabled, without any
    // callback.
    state = TimeLeft() > LAST_SECOND ? STAT_LOCKED : STAT_DISABLED;
    if (state == STAT_LOCKED)
        clock->Init(TimeLeft(), wait_time);
}

void TimeLock::SetCallbacks(const Callback<>& unlocking, const Callback<>& unlocked)
{
    unlocking_callback = unlocking;
    unlocked_callback = unlocked;
}

double TimeLock::TimeLeft() const
{
    return wait_time - (Now() - last_played);
}

void TimeLock::Update(double dt)
{
    if (!clock)
        return;
    clock->Update(dt);
    if (state == STAT_LOCKED) {
        clock->UpdateClock(TimeLeft());
        if (clock->time_left <= LAST_SECOND)
            Unlock();
    } else if (state == STAT_UNLOCKING && IsOnLastFrame()) {
        // The state changes first, so the next update can't call back a second time.
        state = STAT_UNLOCKED;
        unlocked_callback();
    }
}

void TimeLock::SetNewLock()
{
    last_played = Now();
    SavedData::Set(key, last_played);
    SavedData::Save();
}

void TimeLock::ResetLock()
{
    SavedData::Set(key, "-1");
    SavedData::Save();
}

void TimeLock::SetValue(double wait)
{
    clock->Init(wait, wait);
}

void TimeLock::Unlock()
{
    state = STAT_UNLOCKING;
    unlocking_callback();
}

} // namespace Velm::Kivoro
