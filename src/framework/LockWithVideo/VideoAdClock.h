#pragma once

#include "core/UI/Button.h"
#include "framework/LockWithVideo/ClockFace.h"

namespace Velm::Kivoro
{

/// Shows how long it is until an offer can be taken again, and leaves when the time has come.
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

    /// The key holds when the offer was last taken. From here on the clock goes by the frames.
    void Init(const std::string& key, double total_seconds);
    void SetClicked(); // the offer is taken now
    void Update(double dt);

    int state = STAT_DISABLED;
    double total_time = 0;
    double last_played = 0; // seconds since 1970
    std::string key;
    const Runtime::Ref<VideoAdClockObj> timer_obj;
    const Runtime::Ref<Button> btn_skip;
};

} // namespace Velm::Kivoro
