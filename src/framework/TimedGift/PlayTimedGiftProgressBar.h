#pragma once

#include "runtime/display/Clip.h"
#include "runtime/display/TextField.h"

namespace Velm::Kivoro::TemplateBase::TimedGift
{

/// Shows the progress of a gift's wait and the remaining time. When it is full, it plays its timeline and
/// hides.
class PlayTimedGiftProgressBar : public Runtime::Clip
{
public:
    enum
    {
        STAT_STARTING,
        STAT_WAITING,
        STAT_COMPLETED,
        STAT_ANIM_OUT
    };

    explicit PlayTimedGiftProgressBar(const Runtime::Symbol& art);

    void Reset();
    void SetProgress(double share); // 0 to 1; ignored unless the state is `STAT_WAITING`
    void SetTime(double hours);     // shown as "05:30", up to "99:59"
    void ShowBackground(bool value) { bg_object->SetVisible(value); }
    void Update(double dt);

    int state = STAT_STARTING;
    bool completed = false; // it has played its timeline and hidden
    double progress = 0;

    const Runtime::Ref<DisplayObject> progress_bar;
    const Runtime::Ref<Runtime::TextField> time_field;
    const Runtime::Ref<DisplayObject> bg_object;

private:
    void Fill(double share);

    const Runtime::Ref<Runtime::Shape> bar_mask;
};

} // namespace Velm::Kivoro::TemplateBase::TimedGift
