#pragma once

#include "framework/LockWithVideo/ClockFace.h"

namespace Velm::Kivoro
{

/// The clock of a lock that waiting opens. It goes by the device's time, so also while the hub is closed.
class TimeLock : public Runtime::Clip
{
public:
    enum
    {
        STAT_DISABLED,
        STAT_LOCKED,
        STAT_UNLOCKING,
        STAT_UNLOCKED
    };

    explicit TimeLock(const Runtime::Symbol& art);

    /// The key holds when the wait began; without one a wait begins now.
    void Init(const std::string& key, int wait_seconds);
    void SetCallbacks(const Runtime::Callback<>& unlocking, const Runtime::Callback<>& unlocked);
    void Update(double dt);

    void SetNewLock();
    void ResetLock();           // the next `Init` begins a new wait
    void SetValue(double wait); // shows a whole one
    void Unlock();              // its owner plays the opening
    bool IsLocked() const { return state == STAT_LOCKED; }
    bool IsProcessing() const { return state == STAT_UNLOCKING || state == STAT_UNLOCKED; }

    int state = STAT_DISABLED;
    double wait_time = 0;
    double last_played = 0; // seconds since 1970
    std::string key;
    const Runtime::Ref<VideoAdClockObj> clock;
    Runtime::Callback<> unlocking_callback;
    Runtime::Callback<> unlocked_callback;

private:
    double TimeLeft() const;
};

} // namespace Velm::Kivoro
