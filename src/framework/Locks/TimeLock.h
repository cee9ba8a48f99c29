#pragma once

#include "framework/LockWithVideo/ClockFace.h"

namespace Velm::Kivoro
{

/// The clock of a lock that is opened by waiting. It uses the device's time, so it also runs while the hub is
/// closed.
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

    /// `key` is where the start of the wait is saved. If nothing is saved there, a wait starts now.
    void Init(const std::string& key, int wait_seconds);
    void SetCallbacks(const Runtime::Callback<>& unlocking, const Runtime::Callback<>& unlocked);
    void Update(double dt);

    void SetNewLock();
    /// Makes the next `Init` start a new wait.
    void ResetLock();
    /// Shows a full wait of `wait` seconds.
    void SetValue(double wait);
    /// Calls the unlocking callback; the owner plays the opening.
    void Unlock();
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
