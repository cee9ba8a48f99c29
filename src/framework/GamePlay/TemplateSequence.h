#pragma once

#include "data/AppData/AppData.h"

#include <string>
#include <vector>

namespace Velm::Kivoro
{

/// Decides which scene of a branch plays next. Most scenes name their successor, and maps link to several
/// chains of scenes. Maps that the player has left are kept on a stack, so that the player returns to them.
/// Every method that returns a scene returns null if there is nowhere to go.
class TemplateSequence : public Runtime::Object
{
public:
    /// Starts after `first`, or after the branch's start scene. `GetNext()` then returns the first scene to
    /// play.
    explicit TemplateSequence(const Runtime::Ref<AppData>& app_data,
                              const Runtime::Ref<TemplateData>& first = nullptr);

    /// Sets `prev_scene_id` in every scene. Call it once, before creating a sequence.
    static void SetPreviousSceneLinks(const AppData& app);

    /// Returns the scene that follows a completed one: `redirect` unless a link was followed, otherwise `id`,
    /// otherwise the next scene of the chain. Scenes that must not be shown now are skipped, and a random map
    /// is replaced by one of its scenes. The redirect `LINK_MORE_APPS_ID` returns an empty scene with that
    /// id.
    Runtime::Ref<TemplateData> GetNext(int id = 0, int redirect = 0, bool go_to_link = false);
    /// Returns the scene to go to when the player exits: the scene through which the chain was entered if
    /// `conditions` names it, otherwise `override_id`, otherwise the last map. A player who has earned a
    /// level goes to the rewards scene first.
    Runtime::Ref<TemplateData> Exit(bool completed, int override_id = 0,
                                    const std::vector<std::string>& conditions = {});
    /// These two take one step for the navigation arrows. They return the current scene if there is no other
    /// in that direction.
    Runtime::Ref<TemplateData> GoForward();
    Runtime::Ref<TemplateData> GoBackward();

    bool WillReachLevel() const;
    static bool CanShowDailyBonus();
    static bool CanShowDoubleCoins();

    bool branch_completed = false;                     // the scene that was left is the last of a chain
    std::vector<Runtime::Ref<TemplateData>> map_stack; // maps and start scenes, most recent last
    /// The random map that picked the current scene. The game window clears it.
    Runtime::Ref<TemplateData> random_branch_template;
    int override_branches_home_button = 0; // the home button's target for that map's scenes

private:
    void NoteLeaving(int redirect, bool go_to_link);
    Runtime::Ref<TemplateData> TakeTarget(int id, int redirect, bool go_to_link);
    bool Enter(const Runtime::Ref<TemplateData>& scene); // false if the scene is to be skipped
    void SetRandomBranch();
    void ForgetRandomBranch();
    /// Pops `map` and everything above it. Returns false if it is not on the stack.
    bool CutMapStack(const TemplateData& map);
    Runtime::Ref<TemplateData> PopMap();
    Runtime::Ref<TemplateData> Navigate(void (TemplateSequence::*step)());
    void StepForward();
    void StepBackward();
    Runtime::Ref<TemplateData> Scene(int id) const { return id ? app_data->GetTemplateById(id) : nullptr; }

    const Runtime::Ref<AppData> app_data;
    Runtime::Ref<TemplateData> template_current;
    Runtime::Ref<TemplateData> template_next; // the first scene, until `GetNext` returns it
    int opened_branch_from_this_scene_id = 0; // the scene through which this chain was entered
};

} // namespace Velm::Kivoro
