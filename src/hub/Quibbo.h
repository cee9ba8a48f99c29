#pragma once

#include "core/UI/Window.h"
#include "hub/Document.h"

namespace Velm
{
class GoogleAnalytics;
} // namespace Velm

namespace Velm::Bumbleglen
{
class BranchData;
}

namespace Velm::Quibbo::MoreApps
{
class MoreApps;
}

namespace Velm::Quibbo
{

class ChildLock;
class GamePlayWindow;
class Intro;

/// The hub's document. It leads from the intro to the world map, and fades through black into a branch and
/// back. Other code calls it through the functions in EntryPoints.h.
class Quibbo : public Document
{
public:
    enum // `state`
    {
        STAT_DISABLED,
        STAT_INTRO,
        STAT_GAME_LIST, // the world map
        STAT_GAME_PLAY,
        STAT_RETURNING_TO_MAP // after the back key; the game runs until the screen is black
    };
    enum // `sub_state`; "in" covers the screen
    {
        STAT_NONE,
        STAT_FADE_IN_OPEN,
        STAT_FADE_OUT_OPEN,
        STAT_FADE_IN_CLOSE,
        STAT_FADE_OUT_CLOSE
    };
    static constexpr double LONGEST_SLEEP = 120; // the hub exits after this many seconds in the background

    explicit Quibbo(const Runtime::Symbol& art);

    int state = STAT_DISABLED;
    int sub_state = STAT_NONE;
    Runtime::Ref<Window> curr_window;
    Runtime::Ref<Bumbleglen::BranchData> branch_data; // the branch that is opening or open

    const Runtime::Ref<Runtime::Container> fade_cont;
    const Runtime::Ref<ChildLock> child_lock;
    const Runtime::Ref<Intro> intro;
    const Runtime::Ref<MoreApps::MoreApps> game_list;
    const Runtime::Ref<GamePlayWindow> game_play;

protected:
    ~Quibbo() override;

private:
    using Branch = Runtime::Ref<Bumbleglen::BranchData>;

    void BindHooks();

    // Steps of a frame
    void UpdateWindows(double dt) override;
    void UpdateManagers(double dt) override;
    void UpdateState(double dt) override;
    void FollowWindow(double dt);
    void UpdateFade();

    // Windows and branches
    void ShowWindow(int new_state);
    void OpenBranch(const Branch& branch);
    void OpenKeptBranch();
    void OpenNextBranch(const Branch& branch);
    void CloseBranch();
    void KeepBranch(const Branch& branch);
    bool StartKeptBranch();
    void ShowFadeIn() { StartFade(STAT_FADE_IN_OPEN, 0); }
    void ShowFadeOut();
    void StartFade(int fade_state, double alpha);
    void EndFade();

    // Application events
    void Sleep(double dt) override;
    void ActivateWindows() override;
    void DeactivateWindows() override;
    void ResizeWindows() override;
    std::string DescribeState() const override;
    void CloseApplication();

    bool wait_for_intro = true; // the world map has not started loading yet
    double sleep_time = 0;      // seconds in the background
    Runtime::Ref<GoogleAnalytics> google_analytics;
};

} // namespace Velm::Quibbo
