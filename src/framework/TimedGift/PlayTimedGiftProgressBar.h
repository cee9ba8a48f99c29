#pragma once

#include "framework/ObjectKinds/WaitingBar.h"

#include "runtime/display/TextField.h"

namespace Velm::Kivoro::TemplateBase::TimedGift
{

/// Shows the progress of a gift's wait and the remaining time.
class PlayTimedGiftProgressBar : public WaitingBar
{
public:
    explicit PlayTimedGiftProgressBar(const Runtime::Symbol& art);

    void SetTime(double hours); // shown as "05:30", up to "99:59"
    void ShowBackground(bool value) { bg_object->SetVisible(value); }

    double progress = 0;

    const Runtime::Ref<DisplayObject> progress_bar;
    const Runtime::Ref<Runtime::TextField> time_field;
    const Runtime::Ref<DisplayObject> bg_object;

private:
    void Fill(double share) override;

    const Runtime::Ref<Runtime::Shape> bar_mask;
};

} // namespace Velm::Kivoro::TemplateBase::TimedGift
