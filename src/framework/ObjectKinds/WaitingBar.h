#pragma once

#include "runtime/display/Clip.h"

namespace Velm::Kivoro
{

/// A bar that fills while the player waits for something, such as a gift or a crop. When it is full, it plays
/// its timeline and hides. The subclass draws the filled part.
class WaitingBar : public Runtime::Clip
{
public:
    enum // `state`
    {
        STAT_STARTING,
        STAT_WAITING, // it shows the progress
        STAT_COMPLETED,
        STAT_ANIM_OUT
    };

    explicit WaitingBar(const Runtime::Symbol& art);

    void Reset();
    void SetProgress(double share); // 0 to 1; ignored unless the state is `STAT_WAITING`
    void Update();

    int state = STAT_STARTING;
    bool completed = false; // it has played its timeline and hidden

protected:
    virtual void Fill(double share) = 0; // 0 to 1
};

} // namespace Velm::Kivoro
