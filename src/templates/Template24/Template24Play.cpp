/*
 * Configures `LaneRunner` for lanes along the x axis, with a fixed set of rules passed to the
 * constructor. What remains here are the steps that the base class leaves open, such as reading
 * the times.
 */
#include "templates/Template24/Template24Play.h"

#include "framework/GamePlay/TemplatePlayInitializer.h"

#include "runtime/base/Numbers.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

const SceneKind<Template24Play> REGISTERED(24);

constexpr LaneRules ROWS = {
    .road = AXIS_X,
    .flow = -1,
    .reversed_by_default = true,
    .entry = {.with_border = true, .sizes = 0.5, .units = 10},
    .exit = {.with_border = true, .sizes = 1},
    .exits_at_both_ends = true,
    .shot_exit = {.with_border = true, .sizes = 1},
    .starts_in_lane = true,
    .is_dragged = false,
    .changes_lane_at_once = true,
    .is_correct_by_subtype = false,
    .shots_pay = false,
};

} // namespace

Template24Play::Template24Play(const Symbol& art)
    : LaneRunner(art, ROWS)
{
}

void Template24Play::ReadTimes()
{
    // A missing setting falls back to 60 for the game and 2 for the interval. Both are read as
    // real numbers, so 1.5 keeps its fraction.
    game_time = Numbers::LeadingReal(settings->GetValue("game_time", "value", "60"));
    spawner.road_obj_interval = Numbers::LeadingReal(settings->GetValue("add_interval", "value", "2"));
}

} // namespace Velm::Kivoro
