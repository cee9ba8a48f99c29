#pragma once

#include "framework/ObjectKinds/PlayProgressBar.h"
#include "framework/ObjectKinds/PlayTimer.h"

namespace Velm::Kivoro
{

class TemplatePlay;

/// The countdown of a timed scene, with the bar and the clock that show it. Without either it doesn't run.
///
///     else if (!time_limit.InitObject(*this, xml)) // in the scene's `InitObject`
///         TemplatePlay::InitObject(xml);
///     ...
///     if (time_limit.Update(dt)) // in every frame of play
///         LoseGame(show_popup_to_continue, RESTART_RULE_FIRST);
///
/// The scene also overrides `GameTime` to return `&time_limit.game_time`, and calls `Reset` in
/// `ContinueGame`. Otherwise a player who pays to continue gets no new time.
class TimeLimit
{
public:
    /// Builds a bar or a clock into the scene; false for every other object. The last of each kind counts.
    bool InitObject(TemplatePlay& scene, const Runtime::Xml& xml);
    void Start(double seconds); // 0 is no limit
    bool Update(double dt);     // true when the clock has rung; a bar alone just stays full
    void StopHands();
    void Reset(); // the whole time again

    double game_time = 0; // seconds left
    double total_game_time = 0;
    bool timer_enabled = false;
    Runtime::Ref<PlayProgressBar> progress_bar;
    Runtime::Ref<PlayTimer> timer_bar;
};

} // namespace Velm::Kivoro
