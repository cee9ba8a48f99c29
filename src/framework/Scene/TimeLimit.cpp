/*
 * Counts a scene's time down and shows it on a bar that fills and on a clock that gets the seconds
 * left. The scene's elements must go through `InitObject` before `Start`, which enables the
 * countdown only if a bar or a clock exists by then. Only the clock reports the end.
 */
#include "framework/Scene/TimeLimit.h"

#include "data/ObjectTypes.h"
#include "framework/Scene/TemplatePlay.h"

#include "runtime/base/Numbers.h"

namespace Velm::Kivoro
{

using namespace Runtime;

bool TimeLimit::InitObject(TemplatePlay& scene, const Xml& xml)
{
    const std::string type = xml.Child("type").Text();
    if (type == ObjectTypes::TYPE_PROGRESS_BAR)
        progress_bar = scene.AddObject<PlayProgressBar>(xml);
    else if (type == ObjectTypes::TYPE_TIMER)
        timer_bar = scene.AddObject<PlayTimer>(xml);
    else
        return false;
    return true;
}

void TimeLimit::Start(double seconds)
{
    game_time = total_game_time = seconds;
    timer_enabled = seconds != 0 && (progress_bar || timer_bar);
}

bool TimeLimit::Update(double dt)
{
    if (!timer_enabled)
        return false;
    ShowOnBar();
    game_time -= dt;
    ShowOnClock();
    return timer_bar && timer_bar->time_ended;
}

void TimeLimit::ShowOnBar()
{
    // With 60 seconds in total and 45 left, the bar gets (60 - 45) / 60 * 100 = 25.
    if (progress_bar)
        progress_bar->updateProgress((total_game_time - game_time) / total_game_time * 100);
}

void TimeLimit::ShowOnClock()
{
    if (timer_bar)
        timer_bar->UpdateProgress(game_time, Numbers::ToInt(total_game_time));
}

void TimeLimit::StopHands()
{
    if (timer_bar)
        timer_bar->RunHands(false);
}

void TimeLimit::Reset()
{
    game_time = total_game_time;
    if (timer_bar)
        timer_bar->ResetTimer();
}

} // namespace Velm::Kivoro
