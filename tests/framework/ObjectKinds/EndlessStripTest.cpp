/*
 * Checks that rows of repeated tiles, across or down, keep the whole screen covered however far,
 * in whichever direction and at whatever tile size they move. The tests move a strip by steps and
 * measure its tiles on the screen after each one. The borders in Data widen the 1024 by 768 screen
 * on both sides and are set before a strip is built.
 */
#include "framework/ObjectKinds/PlayMovingImage.h"
#include "framework/ObjectKinds/ScrollStrip.h"
#include "framework/Scene/SceneRig.h"

#include <cmath>

using namespace Runtime;
using namespace Velm;
using namespace Velm::Kivoro;

namespace
{

using EndlessStrip = SceneRig;

/// Whether they reach from one edge of the screen to the other without a gap.
bool Covers(const std::vector<Ref<DisplayObject>>& tiles, bool horizontal)
{
    std::vector<std::pair<double, double>> spans;
    for (const Ref<DisplayObject>& tile : tiles) {
        const Rect box = tile->BoundsIn(nullptr);
        spans.emplace_back(horizontal ? box.Left() : box.Top(), horizontal ? box.Right() : box.Bottom());
    }
    // The single pass below needs the spans in order of their start. Without borders, 0 to 600 and
    // 590 to 1100 reach 1100 and cover the width; were the second to start at 610, the reach would
    // stay at 600 and the answer be false.
    std::sort(spans.begin(), spans.end());
    double reach = horizontal ? -Data::border_x : -Data::border_y;
    for (const auto& [from, to] : spans)
        if (from <= reach + 1e-6)
            reach = std::max(reach, to);
    return reach >= (horizontal ? 1024 + Data::border_x : 768 + Data::border_y);
}

} // namespace

TEST_F(EndlessStrip, ABackgroundCoversTheScreenAtEveryStep)
{
    const auto wide = Make<ScrollImage>();
    wide->InitWithBackground(Paint(5, 2304, 768, BLUE), window);
    // Tiles overlap by one unit, so the distance between them is 2304 - 1. The tall picture is
    // doubled to fill the width of 1024, which gives 2 * 768 - 1 = 1535.
    EXPECT_EQ(wide->img_size, 2303);
    EXPECT_EQ(wide->images.size(), 2u);

    const auto tall = Make<ScrollVertical>();
    tall->InitWithBackground(Paint(6, 512, 768, BLUE), window, 0);
    EXPECT_EQ(tall->img_size, 1535);
    // The last step is so large that taking off one tile length at a time would not change it, so
    // the strip has to wrap by a remainder.
    for (const double step : {7.0, 700.0, 9000.0, 1e300}) {
        for (int i = 0; i < 20; i++) {
            wide->Update(-step);
            tall->Update(step);
            ASSERT_TRUE(Covers(wide->images, true)) << step;
            ASSERT_TRUE(Covers(tall->images, false)) << step;
        }
    }
}

TEST_F(EndlessStrip, ARunnerMayStandOrTurnRoundWithoutAGap)
{
    Data::border_x = Data::border_y = 171;
    const auto across = Make<ScrollImage>();
    const auto down = Make<ScrollVertical>();
    across->InitWithBackground(Paint(5, 1024, 768, BLUE), window);
    down->InitWithBackground(ResourceList::GetResource(5), window, 0);
    double way = -171;
    for (const double step : {0.0, 5.0, 900.0, -1.0, 0.0, -2500.0, 3.0}) {
        across->Update(step);
        down->Update(step);
        EXPECT_TRUE(Covers(across->images, true)) << step;
        EXPECT_TRUE(Covers(down->images, false)) << step;
        way += step;
        // The tile may differ from the unwrapped way only by whole tile lengths, which leaves a
        // remainder of 0.
        EXPECT_EQ(std::remainder(across->images[0]->X() - way, across->img_size), 0) << step; // no jump
    }
}

TEST_F(EndlessStrip, AMovingImageDoesNotHoldTheEndOfItsSceneForEver)
{
    Start(Thing("moving_image", 1, 512, 300, Fade("appear_ani") + Fade("disappear_ani")))->Disappear();
    EXPECT_GT(FramesUntilState(TemplatePlay::STAT_COMPLETED), 0);
}

TEST_F(EndlessStrip, TinyAndMirroredTilesNeitherHangNorLeaveHoles)
{
    Data::border_x = 171;
    for (const char* scale : {"1", "-3", "0.04", "0"}) {
        const auto strip = Make<ScrollImage>();
        strip->z_index_0 = true;
        strip->InitWithXML(
            Xml::Read(Thing("foreground", 2, 9, 700, "", Tag("scale_x", scale) + Tag("scale_y", "2"))),
            window);
        // Each tile goes in at the very back, so the last one made is the first child.
        EXPECT_EQ(window->First(), strip->images.back());
        EXPECT_EQ(strip->images[0]->Y(), 680);
        for (int i = 0; i < 20; i++) {
            strip->Update(-17);
            // Tiles of no width cannot cover anything; for that scale the test asks only that the
            // strip does not hang.
            ASSERT_EQ(Covers(strip->images, true), scale != std::string("0")) << scale;
        }
    }
}

TEST_F(EndlessStrip, AMovingImageDriftsItsWayWithoutAHole)
{
    // The angles are not plain geometry: 360 goes left like 180, and 45 goes up like 270.
    const std::pair<const char*, Point> WAYS[] = {{"0", {1, 0}},  {"180", {-1, 0}}, {"360", {-1, 0}},
                                                  {"90", {0, 1}}, {"45", {0, -1}},  {"270", {0, -1}}};
    for (const int side : {300, 1400}) {
        Paint(side, side, 300, BLUE);
        for (const auto& [angle, way] : WAYS) {
            Data::border_x = side == 300 ? 171 : 0;
            Start(Thing("moving_image", side, 512, 300, Setting("angle", angle) + Setting("speed", "10")));
            const auto row = scene->objects[0].As<PlayMovingImage>();
            row->Update(0.01);
            const Point before = row->images[0]->Position();
            row->Update(0.01);
            EXPECT_EQ(row->images[0]->Position() - before, way) << angle;
            for (int i = 0; i < 100; i++) {
                // At the rate measured above this is 37 units a step and 3700 in all, so even the
                // tiles of 1400 wrap more than once.
                row->Update(0.37);
                ASSERT_TRUE(Covers(row->images, way.x != 0)) << side << " at " << angle;
            }
        }
    }
}
