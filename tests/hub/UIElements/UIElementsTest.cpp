/*
 * Tests two controls of the hub by calling Update and CheckTouch by hand. The character bar gets
 * its surroundings from WorldMap; the scroll bar reports to a Panel, which records what it hears.
 */
#include "hub/UIElements/MapSelection.h"
#include "hub/UIElements/ScrollBar.h"
#include "hub/WorldMap.h"

#include <gtest/gtest.h>

namespace Velm::Bumbleglen
{
namespace
{

using namespace Runtime;

TEST(UIElementsCharacterBar, FacesComeOneAfterTheOtherAndOnlyOthersAreChosen)
{
    const WorldMap world;
    const auto bar = Make<MapSelection>();
    bar->Init();
    bar->SetActiveCharacter(PlayCharacter::CHAR_KITTEN_RIMA);
    EXPECT_FALSE(bar->Child("ui_element_map_kitty"));
    bar->StartWithAnimation();
    // After 0.79 seconds the first face is fading in while the panda has not begun.
    bar->Update(0.79);
    EXPECT_GT(bar->Child("ui_element_map_kitty_active")->Alpha(), 0.3);
    EXPECT_EQ(bar->Child("ui_element_map_panda")->Alpha(), 0);
    bar->Update(5);
    EXPECT_EQ(bar->Child("ui_element_map_panda")->Alpha(), 1);

    EXPECT_FALSE(bar->CheckTouch({260, 200}));
    EXPECT_TRUE(SoundManager::effects.empty());
    // A touch on the active face plays its sound but chooses nothing. The panda is chosen and
    // moves to the end of the children.
    EXPECT_FALSE(bar->CheckTouch({60, 70}));
    EXPECT_EQ(world.Playings("Rima-click"), 1);
    EXPECT_EQ(bar->selected_character, "");
    EXPECT_TRUE(bar->CheckTouch({460, 70}));
    EXPECT_EQ(bar->selected_character, PlayCharacter::CHAR_PANDA_DABO);
    EXPECT_EQ(bar->Children().back()->name, "ui_element_map_panda");
}

struct Panel : Object
{
    void Scrolled(double share) { shares.push_back(share); }
    std::vector<double> shares;
};

TEST(UIElementsScrollBar, FollowsItsFingerWithinTheTrackToTheLastStep)
{
    const TestApplication test;
    const Art art;
    const auto panel = Make<Panel>();
    const auto bar = Symbol::Named("Velm.Bumbleglen.ScrollBar").New<ScrollBar>();
    bar->position_changed_callback = {panel, &Panel::Scrolled};
    bar->SetPosition(0.5);
    const auto finger = Make<InputPoint>(Point{0, 170});
    EXPECT_FALSE(bar->CheckTouch(finger));
    // From 0.5 the step of 200 stops at 1, and 30 back gives 0.9, so the overshoot is not stored.
    // That step also lifts the finger, so the last one is ignored.
    for (const double step : {0, 200, -30, -30}) {
        finger->dy = step;
        finger->deleted = step < 0;
        bar->Update(0);
    }
    EXPECT_EQ(panel->shares, (std::vector<double>{1, 0.9}));
}

} // namespace
} // namespace Velm::Bumbleglen
