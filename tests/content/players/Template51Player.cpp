/*
 * Takes the first reward once the scene is collecting, or taps the next button if there are no
 * rewards.
 */
#include "content/Child.h"
#include "framework/GuiCoins/GuiCoins.h"
#include "templates/Template51/Template51Play.h"

#include <gtest/gtest.h>

using namespace Velm::Kivoro;

namespace
{

void Collect(Child& child, Template51Play& scene)
{
    child.Until([&] { return scene.local_state == Template51Play::LocalState::STAT_COLLECT_REWARDS; });
    child.Look("cards");
    if (scene.rewards_in_stage.empty()) // the experience was not enough for a level
        return child.Tap(scene.btn_next_custom);
    child.Tap(scene.rewards_in_stage.at(0)->Position());
    // Checked straight after the tap, with no wait, while the coin animation must still be
    // running.
    EXPECT_EQ(scene.state, TemplatePlay::STAT_TIMEOUT);
    EXPECT_FALSE(scene.gui_coins->CoinsAnimationFinished()) << "no coin flies";
}

const Player<Template51Play> REGISTERED(51, Collect);

} // namespace
