#pragma once

#include "core/Input/InputPoint.h"
#include "promo/Panel/Records.h"

#include "runtime/display/Clip.h"
#include "runtime/display/TextField.h"

namespace Velm::Kivoro::MoreApps
{

/// A tile with an app's icon, in the list page's grid and on the details page. It can be tapped while it
/// still shows its placeholder.
class AppIcon : public Runtime::Clip
{
public:
    enum
    {
        STAT_WAITING, // for `Init`
        STAT_LOADING,
        STAT_READY,
        STAT_OVER,   // pressed
        STAT_CLICKED // for one update
    };
    static constexpr double ICON_SIZE = 128;

    explicit AppIcon(const Runtime::Symbol& art);

    /// An active tile reports a view of its icon, where the app has several to compare.
    void Init(const Runtime::Ref<AppData>& app, bool active = true);
    void ShowTitle() { t_title->SetVisible(true); }
    void Show(); // ends a press
    bool CheckTouch(const Runtime::Ref<InputPoint>& point);
    void Update();

    int state = STAT_WAITING;
    Runtime::Ref<AppData> data;

private:
    void ShowIconOnceLoaded();
    void EndTouch();

    const Runtime::Ref<Runtime::Clip> obj;
    const Runtime::Ref<Runtime::TextField> t_title;
    const Runtime::Ref<Runtime::DisplayObject> default_icon; // its origin is the icon's middle
    const uint32_t text_color_default;
    Runtime::Ref<Runtime::Bitmap> icon;
    Runtime::Ref<InputPoint> touch;
};

} // namespace Velm::Kivoro::MoreApps
