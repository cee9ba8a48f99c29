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

/// The hub's document: leads from the intro to the world map
/// and through black into a branch and back. Others reach it by the functions of EntryPoints.h.
class Quibbo : public Document
{
public:
    enum // `state`
    {
        STAT_DISABLED,
        STAT_INTRO,
        STAT_GAME_LIST, // the world map
        STAT_GAME_PLAY,
        STAT_RETURNING_TO_MAP // by the back key; the game plays on until all is black
    };
    enum // `sub_state`; "in" is towards black
    {
        STAT_NONE,
        STAT_FADE_IN_OPEN,
        STAT_FADE_OUT_OPEN,
        STAT_FADE_IN_CLOSE,
        STAT_FADE_OUT_CLOSE
    };
    static constexpr double LONGEST_SLEEP = 120; // seconds in the background; then the hub ends

    explicit Quibbo(const Runtime::Symbol& art);

    int state = STAT_DISABLED;
    int sub_state = STAT_NONE;
    Runtime::Ref<Window> curr_window;
    Runtime::Ref<Bumbleglen::BranchData> branch_data; // being opened, or open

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

    // The frame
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

    // The application
    void Sleep(double dt) override;
    void ActivateWindows() override;
    void DeactivateWindows() override;
    void ResizeWindows() override;
    std::string DescribeState() const override;
    void CloseApplication();

    bool wait_for_intro = true; // the world map is not yet loading
    double sleep_time = 0;      // seconds in the background
    Runtime::Ref<GoogleAnalytics> google_analytics;
};

} // namespace Velm::Quibbo
