/*
 * Sets up the lane runner for a road along the y axis and turns the document's settings into its
 * times. The rules go to LaneRunner in the constructor, and ReadTimes() supplies the spawning
 * interval and the length of the game.
 */
#include "templates/Template29/Template29Play.h"

#include "framework/GamePlay/TemplatePlayInitializer.h"

#include "runtime/base/Numbers.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

const SceneKind<Template29Play> REGISTERED(29);

constexpr LaneRules COLUMNS = {
    .road = AXIS_Y,
    .flow = 1,
    .reversed_by_default = false,
    .entry = {.sizes = 1, .units = 40},
    .exit = {.sizes = 3},
    .exits_at_both_ends = false,
    .shot_exit = {.sizes = 1},
    .starts_in_lane = false,
    .is_dragged = true,
    .changes_lane_at_once = false,
    .is_correct_by_subtype = true,
    .shots_pay = true,
};

// Up to the highest level, "add_interval" is a level of difficulty. Above that it is in seconds.
constexpr double HIGHEST_LEVEL = 10;
constexpr double SECONDS_PER_LEVEL = 0.5;

} // namespace

Template29Play::Template29Play(const Symbol& art)
    : LaneRunner(art, COLUMNS)
{
}

void Template29Play::ReadTimes()
{
    const double value = Numbers::LeadingReal(settings->GetValue("add_interval", "value", "7"));
    // Level 7 gives (11 - 7) * 0.5 = 2 seconds and level 10 gives 0.5, so a higher level is
    // faster. A value of 12 means 12 seconds.
    spawner.road_obj_interval =
        value <= HIGHEST_LEVEL ? (HIGHEST_LEVEL + 1 - value) * SECONDS_PER_LEVEL : value;
    game_time = Numbers::WholeReal(settings->GetValue("game_time", "value", "60"));
}

void Template29Play::Deactivate()
{
    LaneRunner::Deactivate();
    // There may be no player, or no finger on it; then there is nothing to let go.
    if (player && player->touch) {
        player->touch->EndManually();
        player->driver.StopGliding();
    }
}

} // namespace Velm::Kivoro
