#pragma once

#include "framework/ObjectKinds/PlayProgressBar.h"
#include "framework/ObjectKinds/PlayTimer.h"

namespace Velm::Kivoro
{

class TemplatePlay;

/// The countdown of a timed scene, with the progress bar and the clock that show it. It runs only if the
/// scene has at least one of the two.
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
    /// If the element is a progress bar or a clock, adds it to the scene and returns true. If there are
    /// several of a kind, the last one is used.
    bool InitObject(TemplatePlay& scene, const Runtime::Xml& xml);
    void Start(double seconds); // 0 means no limit
    /// Counts down by `dt` seconds. Returns true once the clock has run out. With only a progress bar it
    /// never returns true; the bar just stays full.
    bool Update(double dt);
    /// These show `game_time` on the bar or the clock, if there is one. They are for scenes that count it
    /// down themselves.
    void ShowOnBar();
    void ShowOnClock();
    void StopHands();
    /// Restores the full time.
    void Reset();

    double game_time = 0; // seconds left
    double total_game_time = 0;
    bool timer_enabled = false;
    Runtime::Ref<PlayProgressBar> progress_bar;
    Runtime::Ref<PlayTimer> timer_bar;
};

} // namespace Velm::Kivoro
