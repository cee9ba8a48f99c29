/*
 * Tests the banner carousel with a simulated finger, and the fitting of pictures. Row fills a
 * Carousel and records taps. Build creates it and routes touches to it, Run moves finger and row
 * on together, and Drag does a whole touch that way.
 */
#include "promo/Carousel.h"

#include "core/Hand.h"
#include "core/Storage/Data.h"
#include "promo/Common.h"

#include "runtime/display/Bitmap.h"

#include <cmath>
#include <gtest/gtest.h>

using namespace Velm;
using namespace Runtime;
using Promo::Carousel;

namespace
{

struct Row : Carousel
{
    explicit Row(int count)
        : Carousel(Symbol())
    {
        SetPosition(512, 100);
        // The second run is added if NeedsSecondRun asks for it after the first, so two banners
        // become four children.
        for (int run = 0; run == 0 || (run == 1 && NeedsSecondRun()); run++)
            for (int i = 0; i < count; i++)
                AddBanner(Make<Bitmap>(Make<Picture>(640, 360)));
        Start();
    }
    void BannerTapped(size_t index) override { tapped.push_back(index); }
    void Update(double dt) { Move(dt); }

    /// The index of the banner that stands in the centre, or -1.
    int Centred() const
    {
        // X is the left edge of a banner 640 wide, so -320 puts its middle on the row's origin.
        for (int i = 0; i < Count(); i++)
            if (std::fabs(At(i)->X() + 320) < 0.5)
                return i;
        return -1;
    }

    std::vector<size_t> tapped;
};

struct CarouselTest : testing::Test, Hand
{
    void Build(int count)
    {
        Data::SetSize(1024, 768);
        row = Make<Row>(count);
        offer = [this](const Ref<InputPoint>& point) { taken = row->CheckTouch(point); };
    }
    void Run(int frames)
    {
        for (int i = 0; i < frames; i++) {
            Frame();
            row->Update(1.0 / 60);
        }
    }
    void Drag(Point from, double step, int frames)
    {
        Press(from);
        Run(2);
        for (int i = 0; i < frames; i++) {
            Move({from.x += step, from.y});
            Run(1);
        }
        Lift(from);
        Run(6);
    }

    Ref<Row> row;
    bool taken = false;
};

} // namespace

TEST_F(CarouselTest, MovesOnByItselfAndSettlesAfterAFling)
{
    Build(2);
    EXPECT_EQ(row->Count(), 4) << "two banners cannot fill the screen while they turn";
    Run(295);
    EXPECT_EQ(row->Centred(), 0);
    Run(240);
    EXPECT_EQ(row->Centred(), 1);

    // Ten steps of 20 turn the ring by one banner, left from 1 to 2 and then back. 900 to the
    // right ends at 2, three back in a ring of four.
    for (const auto& [step, centred] : {std::pair(-20, 2), {20, 1}, {90, 2}}) {
        Drag({512, 300}, step, 10);
        EXPECT_TRUE(taken);
        Run(280);
        EXPECT_EQ(row->state, Carousel::STAT_ENABLED);
        EXPECT_EQ(row->Centred(), centred) << step;
    }
    EXPECT_TRUE(row->tapped.empty());
}

TEST_F(CarouselTest, OnlyAShortTouchBelowTheMarginIsATap)
{
    Build(3);
    // The row starts at y 100, so 115 lies in its margin. Of the others, 9 units of movement still
    // make a tap and 10 do not. The point is 388 right of the centre, beyond the first banner's
    // 320, so index 1 is hit.
    Drag({900, 115}, 0, 0);
    Drag({900, 300}, 3, 3);
    Drag({900, 300}, 5, 2);
    EXPECT_EQ(row->tapped, std::vector<size_t>{1});
}

TEST_F(CarouselTest, ASingleBannerStandsStillAndLeavesTheTouchToThePage)
{
    Build(1);
    Drag({512, 300}, 20, 10);
    EXPECT_FALSE(taken);
    Run(400);
    EXPECT_EQ(row->Centred(), 0);
    Drag({512, 300}, 0, 0);
    EXPECT_EQ(row->tapped, std::vector<size_t>{0});
}

TEST(FitPicture, FitsByTheTighterSideWhateverTheScaleWas)
{
    const auto wide = Make<Bitmap>(Make<Picture>(960, 540)), tall = Make<Bitmap>(Make<Picture>(300, 400));
    wide->SetScale(3);
    // The wide picture needs 0.5 for its width, giving 540 * 0.5 = 270; the tall one needs 0.9 for
    // its height, giving 300 * 0.9 = 270.
    Promo::FitPicture(*wide, 480, 360);
    Promo::FitPicture(*tall, 480, 360);
    EXPECT_EQ(wide->Height(), 270);
    EXPECT_DOUBLE_EQ(tall->Width(), 270);
}
