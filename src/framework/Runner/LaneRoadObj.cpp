/*
 * Carries one road object from its entry to its removal. Init reads the settings, Enter then
 * places the object in a lane outside the screen, and UpdatePos moves it each time it is called.
 * FadeOut changes the local state, after which UpdatePos goes on moving the object but skips the
 * exit test and the flash.
 */
#include "framework/Runner/LaneRoadObj.h"

#include "data/ObjectSubType.h"

namespace Velm::Kivoro
{

using namespace Runtime;

LaneRoadObj::LaneRoadObj(const LaneRules& rules, int dir)
    : lane_rules(rules)
    , dir(dir)
{
}

void LaneRoadObj::Init(const Xml& xml)
{
    PlayObj::Init(xml);
    res_id = Road::ImageId(*this);
    correct = lane_rules.is_correct_by_subtype ? subtype == ObjectSubType::TYPE_CORRECT_OBJECT
                                               : Road::IsCorrect(xml);
    if (!correct)
        health = Road::ReadHealth(*this);
    sound =
        AddSound("sound", correct ? SettingData::DEFAULT_SND_CORRECT : SettingData::DEFAULT_SND_HIT, false);
    speed = Road::ReadRate(*this, "speed", 0) * dir;
}

void LaneRoadObj::Enter(int lane)
{
    const Axis road = lane_rules.road;
    const double margin = lane_rules.entry.For(road.Of(Road::RestingSize(*this)), road);
    // With flow 1 and dir -1 the product is negative, so the object starts beyond the high end and
    // travels down the axis.
    const double start = lane_rules.flow * dir > 0 ? -margin : road.Length() + margin;
    const Point place = road.At(start, Road::GetLinePos(lane, road.Other()));
    line_num = lane;
    transf->SetPos(place.x, place.y);
}

void LaneRoadObj::UpdatePos(double dt, double dx)
{
    double& place = lane_rules.road.Of(*transf);
    // The scroll dx already carries the sign of dir, and so does speed since Init. Applying dir
    // again here would cancel it.
    const double step = lane_rules.flow * dx + speed * dt;
    place += step;
    if (localState != STAT_ACTIVE)
        return;
    // Only the edge ahead counts, because a small or growing object starts beyond the other one's margin.
    const double ahead = lane_rules.exits_at_both_ends ? step : lane_rules.flow * dir;
    if (lane_rules.exit.IsPassed(*this, lane_rules.road, place, ahead))
        state = STAT_DELETED;
    if (health > 1)
        blink.Step(*this);
}

void LaneRoadObj::FadeOut()
{
    if (sound)
        sound->Play();
    PlayClickEffect();
    used = true;
    localState = STAT_FADE_OUT;
}

} // namespace Velm::Kivoro
