#pragma once

#include "core/UI/Button.h"

namespace Velm::Quibbo::MoreApps::Details
{

/// Asks whether a download is to be given up. Its owner reads the buttons.
class CancelPopup : public Runtime::Clip
{
public:
    enum
    {
        STAT_DISABLED = 0,
        STAT_ENABLED = 2
    };

    explicit CancelPopup(const Runtime::Symbol& art);

    void Show();                    // does nothing while it is shown
    void Hide(bool animate = true); // does nothing while it is hidden
    bool IsEnabled() const { return state == STAT_ENABLED; }

    int state = STAT_DISABLED;
    const Runtime::Ref<Button> btn_yes;
    const Runtime::Ref<Button> btn_no;
};

} // namespace Velm::Quibbo::MoreApps::Details
