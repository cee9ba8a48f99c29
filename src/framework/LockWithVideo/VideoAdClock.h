#pragma once

#include "core/UI/Button.h"
#include "framework/LockWithVideo/ClockFace.h"

namespace Velm::Kivoro
{

/// Shows how long it is until an offer can be taken again, and disappears when that time is over.
class VideoAdClock : public Runtime::Clip
{
public:
    enum
    {
        STAT_DISABLED, // hidden
        STAT_LOCKED,
        STAT_UNLOCKING
    };

    explicit VideoAdClock(const Runtime::Symbol& art);

    /// `key` is where the time of the offer's last use is saved. After this call the clock counts frame time,
    /// not the device's time.
    void Init(const std::string& key, double total_seconds);
    /// Records that the offer is taken now, and hides the clock.
    void SetClicked();
    void Update(double dt);

    int state = STAT_DISABLED;
    double total_time = 0;
    double last_played = 0; // seconds since 1970
    std::string key;
    const Runtime::Ref<VideoAdClockObj> timer_obj;
    const Runtime::Ref<Button> btn_skip;
};

} // namespace Velm::Kivoro
