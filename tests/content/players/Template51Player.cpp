#include "content/Child.h"
#include "templates/Template51/Template51Play.h"

#include <gtest/gtest.h>

using namespace Velm::Kivoro;

namespace
{

void Collect(Child& child, Template51Play& scene)
{
    child.ExpectCoins();
    child.Until([&] { return scene.local_state == Template51Play::LocalState::STAT_COLLECT_REWARDS; });
    child.Look("cards");
    child.Tap(scene.rewards_in_stage.at(0)->Position());
    EXPECT_EQ(scene.state, TemplatePlay::STAT_TIMEOUT);
}

const Player<Template51Play> REGISTERED(51, Collect);

} // namespace
