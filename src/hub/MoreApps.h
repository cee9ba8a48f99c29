#pragma once

#include "core/UI/Window.h"

namespace Velm::Bumbleglen
{
class PlayMainMapTemplate;
class PlayMapSlideLoader;
class PlayMapTemplate;
} // namespace Velm::Bumbleglen

namespace Velm::Quibbo
{
class GiveFeedback;
class VersionUpdateMsg;
} // namespace Velm::Quibbo

namespace Velm::Quibbo::MoreApps
{

/// The window of the world map. The child picks a character on the main map and slides down to its branch
/// map; from there a fade through black leads to the other characters' maps. There is no way back up.
class MoreApps : public Window
{
public:
    using MainMap = Bumbleglen::PlayMainMapTemplate;
    using SlideLoader = Bumbleglen::PlayMapSlideLoader;
    using BranchMap = Bumbleglen::PlayMapTemplate;

    enum // these replace the states of `Window`
    {
        STAT_NONE,
        STAT_MAP_MAIN,
        STAT_MAP_LOADER,
        STAT_MAP_BRANCHES,
        STAT_MAP_CHANGE_IN, // the map fades to black
        STAT_MAP_CHANGE_OUT
    };

    explicit MoreApps(const Runtime::Symbol& art);

    void Show() override; // the first call creates the main map
    void ShowMainMap();
    void StartMainMap(); // call it when the intro has ended
    bool CheckTouch(const Runtime::Ref<InputPoint>& point) override;
    void Update(double dt) override;

    /// Returns true if the store has a newer version of the hub.
    bool CheckVersionNumber();
    // The world map has no pop-ups and no layout of its own.
    void ShowPopups() {}
    void ShowUpdateMsg(int /*type*/ = 0) {}
    void Resize() {}

    const Runtime::Ref<Runtime::Container> cont;
    const Runtime::Ref<Runtime::Container> fade_cont;
    Runtime::Ref<MainMap> map_main; // each is null while it isn't needed
    Runtime::Ref<SlideLoader> map_loader;
    Runtime::Ref<BranchMap> map_branches;

protected:
    ~MoreApps() override;

private:
    void StartMapLoader();
    void PrepareMap(const std::string& character);
    void UpdateSlide();
    void StartMapSlide();
    void UpdateChange();
    void ChangeMap(std::string name);

    const Runtime::Ref<VersionUpdateMsg> update_msg;
    const Runtime::Ref<GiveFeedback> feedback_dialog;
};

} // namespace Velm::Quibbo::MoreApps
