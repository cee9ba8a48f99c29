/*
 * Checks the geometry of display objects, their masks, their lifetime and the mark that tells
 * whether the stage has to be drawn anew. Most tests build a small tree of Box and Container,
 * change one thing and compare the results with values worked out by hand. Boxes have a plain
 * rectangle as content, which keeps these values simple. Released objects stay in memory until
 * DisplayObject::FreeReleased, so the tests of lifetime call it where a beat would end.
 */
#include "runtime/display/Box.h"
#include "runtime/display/Stage.h"

#include <cmath>
#include <gtest/gtest.h>

using namespace Runtime;

namespace
{

// The tolerance takes up the rounding of sines and cosines, which comes in when objects are turned
// by 45 degrees.
void ExpectNear(const Rect& actual, const Rect& expected)
{
    EXPECT_NEAR(actual.x, expected.x, 1e-9);
    EXPECT_NEAR(actual.y, expected.y, 1e-9);
    EXPECT_NEAR(actual.width, expected.width, 1e-9);
    EXPECT_NEAR(actual.height, expected.height, 1e-9);
}

} // namespace

TEST(DisplayObject, AnyMatrixComesBackAndCanBeBuiltOn)
{
    // The first two numbers are where the x axis goes, the next two where the y axis goes, and the
    // last two the position. A column of zeros has no direction of its own, yet the other column
    // must survive being taken apart.
    const Matrix cases[] = {
        {2, 0, 0, 3, 5, 6},     // upright
        {-1, 0, 0, 1, 5, 6},    // mirrored
        {0, 2, -3, 0, 5, 6},    // a quarter turn
        {1, 2, 3, 4, 5, 6},     // skewed and mirrored
        {1, 0, 0.5, 1, 5, 6},   // skewed alone
        {0, 0, 0.6, 0.8, 5, 6}, // singular: no width
        {0.6, 0.8, 0, 0, 5, 6}, // singular: no height
        {0, 0, 0, 0, 5, 6},
    };
    for (const Matrix& matrix : cases) {
        // Names the index of the case in a failure message.
        SCOPED_TRACE(testing::PrintToString(&matrix - cases));
        const auto object = Make<Box>(10, 10);
        object->SetMatrix(matrix);
        EXPECT_EQ(object->GetMatrix(), matrix);
        // Built anew from scale, rotation and skew.
        const double rotation = object->Rotation();
        // Turning away and back makes sure that the matrix is really computed again from its parts
        // instead of being the stored one.
        object->SetRotation(rotation + 1);
        object->SetRotation(rotation);
        const Matrix again = object->GetMatrix();
        EXPECT_NEAR(again.a, matrix.a, 1e-12);
        EXPECT_NEAR(again.b, matrix.b, 1e-12);
        EXPECT_NEAR(again.c, matrix.c, 1e-12);
        EXPECT_NEAR(again.d, matrix.d, 1e-12);
    }
}

TEST(DisplayObject, ReadsGiveBackWhatWasWritten)
{
    const auto object = Make<Box>(10, 10);
    object->SetPosition(0.1, -0.7);
    // A matrix alone cannot tell this from a scale of 0.3 and -1.1 with half a turn more, so the
    // values that were written have to be remembered.
    object->SetScale(-0.3, 1.1);
    object->SetRotation(270);
    // Alpha is not cut off at 1.
    object->SetAlpha(1.03);
    EXPECT_EQ(object->X(), 0.1);
    EXPECT_EQ(object->ScaleX(), -0.3);
    EXPECT_EQ(object->Rotation(), -90);
    EXPECT_EQ(object->Alpha(), 1.03);

    // Moving it by its matrix keeps how it is told, and what is no number is not taken over.
    object->SetMatrix(Matrix(object->GetMatrix()).Translate(1, 1));
    object->SetX(std::nan(""));
    object->SetScaleY(INFINITY);
    EXPECT_EQ(object->X(), 1.1);
    EXPECT_EQ(object->ScaleX(), -0.3);
    EXPECT_EQ(object->ScaleY(), 1.1);
    EXPECT_EQ(object->Rotation(), -90);
}

TEST(DisplayObject, WidthAndHeight)
{
    // The content reaches from -20 to 80. Mirrored it is still 100 wide, as a width has no sign.
    const auto bar = Make<Box>(Rect{-20, 0, 100, 50});
    bar->SetScaleX(-1);
    EXPECT_EQ(bar->Width(), 100);
    bar->SetWidth(0);
    EXPECT_EQ(bar->Width(), 0);
    EXPECT_EQ(bar->Height(), 50); // the other axis stays as it is
    // The scale comes from the content, 25 / 100, and not from the present width, which is 0 here.
    // The sign from before the zero is kept.
    bar->SetWidth(25);
    EXPECT_EQ(bar->ScaleX(), -0.25);
    // Neither a negative width nor NaN changes anything.
    bar->SetWidth(-5);
    bar->SetWidth(std::nan(""));
    EXPECT_EQ(bar->ScaleX(), -0.25);

    bar->SetRotation(90);
    // A quarter turn swaps what is measured: the width is now the content's height, 50, and the
    // height is 100 * 0.25.
    EXPECT_EQ(bar->Width(), 50);
    EXPECT_EQ(bar->Height(), 25);
    // Width still reads 50 afterwards, so in a turned object reading it does not give back what
    // was set.
    bar->SetWidth(100); // along its own axis, whatever way it is turned
    EXPECT_EQ(bar->ScaleX(), -1);
    EXPECT_EQ(bar->ScaleY(), 1);

    const auto empty = Make<Container>();
    // With no content there is nothing to divide by, so the scale stays at 1.
    empty->SetWidth(100);
    EXPECT_EQ(empty->Width(), 0);
    EXPECT_EQ(empty->ScaleX(), 1);
}

TEST(DisplayObject, BoundsFollowEveryChangeBelow)
{
    const auto outer = Make<Container>(), inner = Make<Container>();
    const auto box = Make<Box>(Rect{-5, -5, 10, 10});
    outer->Add(inner);
    inner->Add(box);
    ExpectNear(outer->Bounds(), {-5, -5, 10, 10});
    box->SetX(100);
    ExpectNear(outer->Bounds(), {95, -5, 10, 10});
    // Applies to the box's offset as well as to its size: 2 * 95 = 190.
    inner->SetScale(2);
    ExpectNear(outer->Bounds(), {190, -10, 20, 20});
    box->SetVisible(false);
    box->SetAlpha(0);
    ExpectNear(outer->Bounds(), {190, -10, 20, 20}); // hidden ones count

    // A child that turns the other way round stands upright again.
    inner->SetScale(1);
    inner->SetRotation(45);
    box->SetPosition(0, 0);
    box->SetRotation(-45);
    // The box's corners have to go through the combined matrix. Taking the bounds in inner and
    // then the bounds of those would widen 10 to about 14.1 and then to 20.
    ExpectNear(outer->Bounds(), {-5, -5, 10, 10});

    inner->Remove(box);
    EXPECT_TRUE(outer->Bounds().IsEmpty());
    EXPECT_EQ(outer->Width(), 0);
}

TEST(DisplayObject, CoordinatesThroughBothChainsOfParents)
{
    const auto root = Make<Container>(), left = Make<Container>(), right = Make<Container>();
    const auto box = Make<Box>(10, 10);
    root->Add(left);
    root->Add(right);
    left->Add(box);
    left->SetPosition(100, 0);
    left->SetRotation(90);
    right->SetScale(2);
    box->SetPosition(10, 0);
    // In left the point is (10, 5), the quarter turn makes it (-5, 10), and the position adds 100
    // across.
    EXPECT_EQ(box->ToStage({0, 5}), (Point{95, 10}));
    EXPECT_EQ(box->FromStage({95, 10}), (Point{0, 5}));
    // In root the box covers 90 to 100 across and 10 to 20 down; right is scaled by 2, which
    // halves it all.
    ExpectNear(box->BoundsIn(right.Get()), {45, 5, 5, 5});
    ExpectNear(box->BoundsIn(box.Get()), {0, 0, 10, 10});

    // What lies above both may be scaled to nothing.
    root->SetScale(0);
    ExpectNear(box->BoundsIn(right.Get()), {45, 5, 5, 5});
    // From the stage there is no way back through that scale, so no point can hit.
    EXPECT_FALSE(box->HitsBox({0, 0}));
    EXPECT_FALSE(box->HitsShape({0, 0}));
}

TEST(DisplayObject, MasksLimitShapesButNotBoxes)
{
    const auto root = Make<Container>();
    const auto box = Make<Box>(100, 100), mask = Make<Box>(10, 10);
    root->Add(box);
    root->Add(mask);
    box->SetMask(mask);
    mask->SetPosition(50, 50);
    EXPECT_TRUE(root->HitsShape({55, 55}));
    EXPECT_FALSE(root->HitsShape({5, 5}));
    EXPECT_TRUE(root->HitsBox({5, 5}));
    box->SetX(-50); // the mask keeps its own place
    // The box now reaches from -50 to 50. The first point is in the box but outside the mask, the
    // second in the mask but outside the box, and the mask is no shape to be hit itself although
    // it is a child of root.
    EXPECT_FALSE(root->HitsShape({45, 55}));
    EXPECT_FALSE(root->HitsShape({55, 55}));

    // Two that mask each other show nothing, and nobody hangs.
    mask->SetMask(box);
    EXPECT_FALSE(box->HitsShape({45, 55}));
    box->SetMask(nullptr);
    EXPECT_TRUE(box->HitsShape({45, 55}));
}

// When the last Ref goes, a Weak is empty at once, but the memory stays until FreeReleased. A new
// Ref made before that rescues the object.
TEST(DisplayObject, FreedAtTheEndOfTheBeat)
{
    Weak<Box> weak;
    Box* raw;
    {
        const auto box = Make<Box>(1, 1);
        weak = box;
        raw = box.Get();
    }
    EXPECT_FALSE(weak);
    // The plain pointer may be used just because FreeReleased has not run since the block ended.
    EXPECT_EQ(raw->rect.width, 1); // a method could still run on
    Ref<Box> again = raw;
    DisplayObject::FreeReleased();
    EXPECT_EQ(again->rect.width, 1); // taken up again

    // Children go with their container, however deep, unless somebody holds them.
    Ref<Container> chain = Make<Container>();
    chain->Add(again);
    // Each container is held by the next one outside it, so letting go of the outermost releases
    // the whole chain. Destructors that called one another would need a stack this deep.
    for (int i = 0; i < 50000; i++) {
        const auto outer = Make<Container>();
        outer->Add(chain);
        chain = outer;
        if (i == 2)
            weak = again;
    }
    EXPECT_TRUE(again->Parent());
    chain = nullptr;
    DisplayObject::FreeReleased();
    // "again" still holds the box, so it outlives its containers and merely loses its parent.
    EXPECT_FALSE(again->Parent());
    again = nullptr;
    DisplayObject::FreeReleased();
}

// When a constructor throws, the language destroys the base parts that were finished and no Window
// remains. The parent must not keep an entry for it.
TEST(DisplayObject, AConstructorMayFailAfterItPutTheObjectSomewhere)
{
    struct Window : Container
    {
        explicit Window(const Ref<Container>& below)
        {
            Add(Make<Box>(5, 5));
            below->Add(this);
            throw Error("no art");
        }
    };
    const auto root = Make<Container>();
    EXPECT_THROW(Make<Window>(root), Error);
    EXPECT_EQ(root->Count(), 0);
    EXPECT_TRUE(root->Bounds().IsEmpty());
    DisplayObject::FreeReleased();
}

TEST(DisplayObject, OnlyWhatCanBeSeenMarksTheStage)
{
    const auto stage = Make<Stage>();
    const auto holder = Make<Container>(), away = Make<Container>();
    const auto box = Make<Box>(10, 10), mask = Make<Box>(10, 10);
    stage->Add(holder);
    holder->Add(box);
    // Taking the mark also clears it, so the first call drops what earlier lines left behind and
    // the last reports this change alone.
    const auto changed = [](auto change) {
        DisplayObject::TakeStageChanged();
        change();
        return DisplayObject::TakeStageChanged();
    };
    EXPECT_TRUE(changed([&] { box->SetX(5); }));
    // Writing the value that is already there is no change.
    EXPECT_FALSE(changed([&] { box->SetX(5); }));
    EXPECT_FALSE(changed([&] { away->SetX(5); }));
    EXPECT_TRUE(changed([&] { box->SetAlpha(0); }));
    // At alpha 0 the box cannot be seen, so moving it marks nothing; becoming visible or invisible
    // does.
    EXPECT_FALSE(changed([&] { box->SetX(6); }));
    EXPECT_TRUE(changed([&] { box->SetAlpha(1); }));
    EXPECT_TRUE(changed([&] { holder->SetVisible(false); }));
    EXPECT_FALSE(changed([&] { box->SetX(7); }));
    EXPECT_TRUE(changed([&] { holder->SetVisible(true); }));
    EXPECT_TRUE(changed([&] { box->SetMask(mask); })); // a mask shows by what it hides, wherever it is
    // Stands outside "changed" and only prepares the next line: a mask acts by its shape even when
    // it is transparent itself.
    mask->SetAlpha(0);
    EXPECT_TRUE(changed([&] { mask->SetX(8); }));
    EXPECT_TRUE(changed([&] { holder->Remove(box); }));
    // With the box gone from the stage, its mask no longer shows anywhere.
    EXPECT_FALSE(changed([&] { mask->SetX(9); }));
}
