#pragma once

#include "framework/ExpandablePanel/ExpandablePanel.h"
#include "promo/Panel/MoreAppsDetails.h"
#include "promo/Panel/MoreAppsList.h"

namespace Velm::Kivoro::MoreApps
{

/// The one panel behind `MoreApps`. Collapsed, it is a button with the icon of the first promoted app;
/// expanded, it is the list page, with the details page over it.
class PromoPanel : public ExpandablePanel
{
public:
    enum
    {
        STAT_IDLE,    // hidden
        STAT_LOADING, // shows itself once the promo list has loaded
        STAT_WAITING, // collapsed, and not yet opened
        STAT_LIST,    // also after it has collapsed again
        STAT_DETAILS,
        STAT_DISABLED // until the next `Show`
    };

    explicit PromoPanel(const Runtime::Symbol& art); // throws while there is another

    void SetStage(const Runtime::Ref<Runtime::Container>& stage);
    void Show() override; // leaves an open panel open
    void Hide() override;
    bool Pause();
    bool Resume();
    void WantExpandButton(bool wanted);
    void Resize();
    bool IsOpen() const { return ui_state == UI_STAT_EXPANDING || IsExpanded(); }

    void Expand(bool wait = true) override;
    void Collapse(const Runtime::Ref<Button>& button = nullptr) override;
    bool CheckTouch(const Runtime::Ref<InputPoint>& point) override;

    int state = STAT_IDLE;
    Runtime::Ref<AppData> promo_app_data; // on the expand button; chosen once
    const Runtime::Ref<MoreAppsList> list;
    const Runtime::Ref<Details::MoreAppsDetails> details;

    // For an ad service
    Runtime::Callback<> on_impression;
    Runtime::Callback<> on_open;
    Runtime::Callback<> on_close;
    Runtime::Callback<const std::string&> on_click; // with the bundle id of an app whose link opens

private:
    void AnimateIn() override;
    void ApplyUpdate(double dt) override;
    void UpdateList(double dt);

    void Disable();
    void SetupBtnExpand();
    bool TryShowAppList();
    void ShowAppList();
    void ShowAppDetails(const Runtime::Ref<AppData>& app);
    void FollowABTest();

    Runtime::Weak<Runtime::Container> assigned_stage;
    bool show_expand = false;
    bool paused = false;
};

} // namespace Velm::Kivoro::MoreApps
