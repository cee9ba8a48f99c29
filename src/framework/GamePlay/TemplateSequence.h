#pragma once

#include "data/AppData/AppData.h"

#include <string>
#include <vector>

namespace Velm::Kivoro
{

/// Decides which scene of a branch plays next. Most scenes name the one after them, and maps fan out into
/// chains of scenes; the maps that were left lie on a stack, so that the player comes back to them. Every
/// answer is none when there is nowhere to go.
class TemplateSequence : public Runtime::Object
{
public:
    /// Begins after that scene, or after the branch's start scene. `GetNext()` then gives the first to play.
    explicit TemplateSequence(const Runtime::Ref<AppData>& app_data,
                              const Runtime::Ref<TemplateData>& first = nullptr);

    /// Tells each scene which one leads to it. Once, before a sequence is made.
    static void SetPreviousSceneLinks(const AppData& app);

    /// The scene after a completed one: the redirect unless a link was followed, else the one that it asks
    /// for, else the next of its chain. Scenes that must not show now are passed over, and a random map
    /// gives one of its children. The redirect `LINK_MORE_APPS_ID` gives an empty scene of that id.
    Runtime::Ref<TemplateData> GetNext(int id = 0, int redirect = 0, bool go_to_link = false);
    /// Where a scene that exits leads: to the scene with which its chain was entered if the conditions name
    /// that, else to the override, else to the last map. A player who has earned a level sees the rewards.
    Runtime::Ref<TemplateData> Exit(bool completed, int override_id = 0,
                                    const std::vector<std::string>& conditions = {});
    /// One step for the navigation arrows; the same scene where there is no other.
    Runtime::Ref<TemplateData> GoForward();
    Runtime::Ref<TemplateData> GoBackward();

    bool WillReachLevel() const;
    static bool CanShowDailyBonus();
    static bool CanShowDoubleCoins();

    bool branch_completed = false;                     // the scene that was left is the last of a chain
    std::vector<Runtime::Ref<TemplateData>> map_stack; // maps and start scenes, the latest last
    Runtime::Ref<TemplateData> random_branch_template; // the random map that chose; the window clears it
    int override_branches_home_button = 0;             // where that map sends its scenes' home buttons

private:
    void NoteLeaving(int redirect, bool go_to_link);
    Runtime::Ref<TemplateData> TakeTarget(int id, int redirect, bool go_to_link);
    bool Enter(const Runtime::Ref<TemplateData>& scene); // false: it is passed over
    void SetRandomBranch();
    void ForgetRandomBranch();
    bool CutMapStack(const TemplateData& map); // from that map upwards; false when it isn't there
    void RewriteMapStack(const Runtime::Ref<TemplateData>& scene);
    Runtime::Ref<TemplateData> PopMap();
    Runtime::Ref<TemplateData> Navigate(void (TemplateSequence::*step)());
    void StepForward();
    void StepBackward();
    Runtime::Ref<TemplateData> Scene(int id) const { return id ? app_data->GetTemplateById(id) : nullptr; }

    const Runtime::Ref<AppData> app_data;
    Runtime::Ref<TemplateData> template_current;
    Runtime::Ref<TemplateData> template_next; // the first scene, until it is asked for
    int opened_branch_from_this_scene_id = 0; // the scene with which this chain was entered
};

} // namespace Velm::Kivoro
