#pragma once

#include "runtime/display/Clip.h"
#include "runtime/display/TextField.h"

namespace Velm::Kivoro::TemplateBase::TimedGift
{

/// How far a gift's wait has come, and the time that is left. When it is full it plays its timeline and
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
    void SetProgress(double share); // only while it waits
    void SetTime(double hours);     // "05:30"; no more than "99:59"
    void ShowBackground(bool value) { bg_object->SetVisible(value); }
    void Update(double dt);

    int state = STAT_STARTING;
    bool completed = false; // it has gone
    double progress = 0;

    const Runtime::Ref<DisplayObject> progress_bar;
    const Runtime::Ref<Runtime::TextField> time_field;
    const Runtime::Ref<DisplayObject> bg_object;

private:
    void Fill(double share);

    const Runtime::Ref<Runtime::Shape> bar_mask;
};

} // namespace Velm::Kivoro::TemplateBase::TimedGift
