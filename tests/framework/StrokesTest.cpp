/*
 * Checks the two helpers for strokes by what they draw. A trail is fed with touch positions, one
 * per frame, and its thickness is measured from rendered pixels. A cut splits a picture along a
 * line and is judged by the boxes and pixels of its two sides.
 */
#include "framework/Strokes/StrokeCut.h"
#include "framework/Strokes/SwipeTrail.h"

#include <gtest/gtest.h>

using namespace Runtime;
using namespace Velm;
using namespace Velm::Kivoro;

namespace
{

/// Returns how thick the trail is at `x`, where it runs along y = 20.
double ThicknessAt(SwipeTrail& trail, int x)
{
    // Adds up the alpha of one column, so a half covered edge pixel counts as a half and the
    // result can be a fraction.
    const auto picture = Make<Picture>(600, 40);
    picture->Draw(trail);
    double covered = 0;
    for (int y = 0; y < picture->Height(); y++)
        covered += (picture->Pixel(x, y) >> 24) / 255.0;
    return covered;
}

TEST(StrokesSwipeTrail, TapersAndShrinksFromItsTailAfterTheFingerIsLifted)
{
    const auto trail = Make<SwipeTrail>();
    const auto touch = Make<InputPoint>();
    trail->CheckTouch(touch);
    // The finger moves 20 pixels per frame and is lifted at x = 480. By then the points before x =
    // 100 have been dropped, so nothing is left at 90.
    for (int frame = 0; frame < 25; frame++) {
        touch->SetPosition(frame * 20, 20);
        touch->SwitchState(frame < 24 ? InputPoint::STATE_ACTIVE : InputPoint::STATE_UP);
        trail->DrawTrail();
        EXPECT_EQ(trail->draw_effect, frame < 24);
    }
    EXPECT_EQ(ThicknessAt(*trail, 90), 0) << "older than 20 frames";
    EXPECT_NEAR(ThicknessAt(*trail, 190), 5, 1);
    EXPECT_NEAR(ThicknessAt(*trail, 470), 15, 1);

    // 18 of the 20 points go and the stretch from 460 to 480 remains. One frame later a single
    // point is left, which makes no line.
    for (int frame = 0; frame < 18; frame++)
        trail->DrawTrail();
    EXPECT_EQ(ThicknessAt(*trail, 450), 0);
    EXPECT_NEAR(ThicknessAt(*trail, 470), 1, 0.5);
    trail->DrawTrail();
    EXPECT_TRUE(trail->Bounds().IsEmpty());
}

TEST(StrokesCut, CropsEachSideToThePictureInsideItsMask)
{
    const auto picture = Make<Picture>(100, 60); // its upper half is transparent
    picture->Fill({0, 30, 100, 30}, 0xFF00FF00);
    const auto layer = Make<Container>();
    const auto object = Make<Bitmap>(picture);
    layer->Add(object);
    layer->SetPosition(10, 0);
    object->SetPosition(200, 300);

    StrokeCut cut(object, {240, 330}, {240, 360}); // downwards, so its left is the screen's right
    EXPECT_EQ(layer->Count(), 0);
    const Ref<Bitmap> left = cut.Render(StrokeCut::LEFT), right = cut.Render(StrokeCut::RIGHT);
    // The pieces use the coordinates of the layer, which is shifted by 10: the cut at 240 falls on
    // 230 and divides the width of 100 into 30 and 70.
    EXPECT_EQ(left->BoundsIn(nullptr), (Rect{230, 300, 70, 60}));
    EXPECT_EQ(right->BoundsIn(nullptr), (Rect{200, 300, 30, 60}));
    EXPECT_EQ(left->GetPicture()->Pixel(5, 45), 0xFF00FF00);
    EXPECT_EQ(left->GetPicture()->Pixel(5, 15) >> 24, 0u);

    // The line passes left of the picture, so its right side, the screen's left, holds nothing and
    // no bitmap comes back.
    StrokeCut beside(object, {190, 300}, {190, 360});
    EXPECT_FALSE(beside.Render(StrokeCut::RIGHT));
}

} // namespace
