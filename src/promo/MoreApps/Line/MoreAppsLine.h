#pragma once

#include "core/UI/Button.h"
#include "promo/MoreApps/AppIcon.h"

namespace Velm::Quibbo::MoreApps::Line
{

/// One row of small tiles from the game list, and a button that asks for the whole list. Its origin is the
/// middle of the screen's bottom edge. After a tap it waits for its owner's `Hide` or `Show`.
class MoreAppsLine : public Runtime::Clip
{
public:
    enum
    {
        STAT_DISABLED,
        STAT_ANIM_IN,
        STAT_ENABLED,
        STAT_CLICKED, // see `clicked_app`
        STAT_OPEN_LIST,
        STAT_ANIM_OUT
    };
    static constexpr double ICON_POS_Y = -133;

    explicit MoreAppsLine(const Runtime::Symbol& art); // hidden

    void Show(); // the first call builds the row for good
    void Hide();
    bool CheckTouch(const Runtime::Ref<InputPoint>& point);
    void Update(double dt);

    int state = STAT_DISABLED;
    Runtime::Ref<AppData> clicked_app;

private:
    void Build();
    void UpdateEnabled(double dt);

    const Runtime::Ref<Runtime::Container> cont;
    std::vector<Runtime::Ref<AppIcon>> icons;
    Runtime::Ref<Button> btn_open; // null until the row is built
};

} // namespace Velm::Quibbo::MoreApps::Line
