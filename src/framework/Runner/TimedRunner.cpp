/*
 * Gives timed runners their shared course: elements are sorted while the scene is built, the
 * settings start the clock, collected objects pay, and `EndGame` or `ContinueGame` settles how the
 * run goes on. The subclass calls the protected methods at the right moments. The lives are shared
 * with the spawner, which gets them in the constructor.
 */
#include "framework/Runner/TimedRunner.h"

#include "core/Debugging/ErrorLog.h"
#include "data/ObjectTypes.h"
#include "framework/Runner/Road.h"

#include <algorithm>

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{
constexpr double DEFAULT_SECONDS = 60;
constexpr double MAX_SECONDS = 1e6;
} // namespace

TimedRunner::TimedRunner(const Symbol& art, RoadSpawner::LifeRule life_rule)
    : TemplatePlay(art)
    , spawner(lives, life_rule)
{
}

void TimedRunner::InitObject(const Xml& xml)
{
    // The order decides: a gameplay object goes to the spawner alone, and the base class gets just
    // what the time limit has turned down.
    if (xml.Child("type").Text() == ObjectTypes::TYPE_GAMEPLAY_OBJECT)
        spawner.AddKind(xml);
    else if (!time_limit.InitObject(*this, xml))
        TemplatePlay::InitObject(xml);
}

void TimedRunner::ReadRunnerSettings(double default_interval)
{
    time_limit.Start(std::clamp(settings->GetReal("game_time", "value", DEFAULT_SECONDS), 0.0, MAX_SECONDS));
    spawner.road_obj_interval = settings->GetReal("add_interval", "value", default_interval);
    show_popup_to_continue = settings->GetInt("show_popup_to_continue", "value", 0) == 1;
    spawner.ReadRunLimits(*settings);
}

void TimedRunner::EndWithoutPlayer()
{
    ErrorLog::Trace("TimedRunner: the scene has no player");
    state = STAT_COMPLETED;
}

void TimedRunner::ShowTime()
{
    time_limit.ShowOnBar();
    time_limit.ShowOnClock();
}

void TimedRunner::AddRoadObject(const Ref<PlayObj>& object)
{
    AddNewChild(object);
    SetLinkedDragonBonesObjects({object});
}

void TimedRunner::Collect(const PlayObj& object, bool add_live)
{
    // `WinBack` does nothing while no life is missing, so a life icon collected with all lives in
    // place still pays its reward below.
    if (add_live || lives.IsLifeImage(Road::ImageId(object)))
        lives.WinBack();
    // The last two defaults are fillers, because `OrCoinValue` takes the status from the object
    // itself.
    PostSilentReward(Reward::OrCoinValue(object, {initial_coin_value, initial_exp_value, "0", 0}),
                     object.Position());
    AnimateAll(SettingDataList::CORRECT_ANI);
}

void TimedRunner::EndGame(bool completed)
{
    timeout = 0;
    game_completed = completed;
    if (completed)
        TimeOut();
    else
        LoseGame(show_popup_to_continue, RESTART_RULE_FIRST);
}

void TimedRunner::ContinueGame(bool go_on)
{
    TemplatePlay::ContinueGame(go_on);
    if (!go_on)
        return;
    lives.WinBack();
    if (const Ref<PlayTimer>& clock = time_limit.timer_bar; clock && clock->time_ended)
        clock->ResetTimer(); // it has rung, and the window has granted new time
}

} // namespace Velm::Kivoro
