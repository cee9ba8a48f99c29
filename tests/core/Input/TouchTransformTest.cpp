/*
 * Checks how an object on the stage is moved, scaled and turned by touches, how that is written to
 * XML and how edits are undone. `TouchTransform` holds the values, and `Update` works out the
 * gesture and carries them over to the object. The touches are made by hand and given to
 * `SetTouch`, without the touch input or its frames, so a test sets their places and states
 * itself.
 */
#include "core/Input/TouchTransform.h"

#include "builder/UndoManager/UndoManager.h"
#include "data/Resources/Resource.h"

#include "runtime/display/Box.h"
#include "runtime/display/Container.h"

#include <gtest/gtest.h>

using namespace Runtime;
using namespace Velm;

namespace
{

class TouchTransformTest : public testing::Test
{
protected:
    TouchTransformTest()
    {
        object->SetPosition(100, 200);
        room->Add(object);
        // Made after the object has been placed, because the transform starts with the object's
        // own position.
        transf = Make<TouchTransform>(object);
    }

    Ref<InputPoint> Touch(double x, double y)
    {
        const auto point = Make<InputPoint>(Point{x, y});
        transf->SetTouch(point);
        return point;
    }

    const Ref<Container> room = Make<Container>();
    const Ref<Box> object = Make<Box>(50, 50);
    Ref<TouchTransform> transf;
};

} // namespace

TEST_F(TouchTransformTest, ReadsAndWritesItsElements)
{
    constexpr const char* PLAIN =
        "<pos_x>100</pos_x><pos_y>200</pos_y><scale_x>1</scale_x><scale_y>1</scale_y>";
    EXPECT_EQ(transf->GetXML(), PLAIN);
    transf->InitWithXML(Xml::Read("<object><pos_x>5</pos_x></object>"));
    // A lone pos_x is ignored, so neither coordinate changes.
    EXPECT_EQ(transf->GetXML(), PLAIN) << "half a place is none";

    // Rotation, opacity and the lock are written only if they were set; the plain form above
    // leaves them out.
    const std::string full =
        "<pos_x>512</pos_x><pos_y>-12.25</pos_y><scale_x>0.5</scale_x><scale_y>2</scale_y>"
        "<rotation>30</rotation><opacity>0.29</opacity><locked>1</locked>";
    transf->InitWithXML(Xml::Read("<object>" + full + "</object>"));
    transf->Update(0);
    EXPECT_EQ(transf->GetXML(), full);
    EXPECT_EQ(transf->initial_pos, (Point{512, -12.25}));
    EXPECT_EQ(object->Position(), (Point{512, -12.25}));
    EXPECT_EQ(object->Rotation(), 30);
    EXPECT_EQ(object->Alpha(), 0.29);
    EXPECT_EQ(object->ScaleY(), 2);
}

TEST_F(TouchTransformTest, ScalesAndTurnsWithTwoFingers)
{
    // Different scales show that a pinch keeps their ratio. The distance between the fingers grows
    // from 100 to 200, so 1 and 2 become 2 and 4, and the second finger goes from beside the first
    // to below it, which is a turn by 90 degrees.
    transf->SetScale(1, 2);
    Touch(0, 0);
    const auto second = Touch(100, 0);
    second->SetPosition(0, 200);
    transf->Update(0);
    EXPECT_DOUBLE_EQ(object->ScaleX(), 2);
    EXPECT_DOUBLE_EQ(object->ScaleY(), 4);
    EXPECT_DOUBLE_EQ(object->Rotation(), 90);
    EXPECT_EQ(object->Position(), (Point{100, 200}));
    // Ten thousand times the first distance would give a scale of 10000, but it stops at 133.7.
    second->SetPosition(0, 1e6);
    transf->Update(0);
    EXPECT_DOUBLE_EQ(transf->scale_x, 133.7);

    // Only the second finger goes, yet the first touch is let go as well, so what is left of a
    // pinch doesn't turn into a drag.
    second->SwitchState(InputPoint::STATE_DELETE);
    transf->Update(0);
    EXPECT_FALSE(transf->touch1) << "the gesture needs both";
}

TEST_F(TouchTransformTest, AFingerThatComesRightAfterTheLastOneIsNoPinch)
{
    transf->active_movement = true;
    const auto first = Touch(100, 200);
    transf->Update(0);
    // The first finger is lifted but not yet dropped when the next one arrives. The new one must
    // take over the drag, moving the object by 40, and not form a pair that would scale it.
    first->SwitchState(InputPoint::STATE_UP);
    const auto next = Touch(100, 200);
    next->SetPosition(140, 200);
    transf->Update(0);
    EXPECT_EQ(object->Position(), (Point{140, 200}));
    EXPECT_EQ(object->ScaleX(), 1);
}

TEST_F(TouchTransformTest, KeepsItsSizeWhileTwoFingersAreInOnePlace)
{
    // The distance is 0, and a ratio to it would have no value. The first distance above zero, 10,
    // becomes the measure without changing the size; at 20 the scale is 2.
    Touch(50, 50);
    const auto second = Touch(50, 50);
    transf->Update(0);
    EXPECT_EQ(transf->scale_x, 1);
    second->SetPosition(60, 50);
    transf->Update(0);
    EXPECT_EQ(transf->scale_x, 1);
    second->SetPosition(70, 50);
    transf->Update(0);
    EXPECT_DOUBLE_EQ(transf->scale_x, 2);
}

TEST_F(TouchTransformTest, FollowsAFingerWhereItMayMove)
{
    // The finger moves in pixels of the screen and the object in units of its parent, so 20 pixels
    // become 10 in a room at twice the size.
    room->SetScale(2);
    const auto finger = Touch(210, 410);
    finger->SetPosition(230, 410);
    transf->Update(0);
    EXPECT_EQ(transf->pos_x, 100);
    // Without this flag a single finger moves nothing. The way it has already gone counts once the
    // flag is set.
    transf->active_movement = true;
    transf->Update(0);
    EXPECT_DOUBLE_EQ(object->X(), 110); // 20 pixels of the screen
}

TEST_F(TouchTransformTest, TakesBackItsEdits)
{
    const auto manager = Make<Builder::UndoManager>();
    manager->Init();
    transf->IncreasePos(10, 5);
    // `IncreasePos` has recorded its own step, and this adds a second one from 80 to 50 percent.
    // Adding doesn't carry it out; undoing writes the old value, 0.8.
    Builder::UndoManager::AddAction({transf, TouchTransform::UNDO_ACTION_CHANGE_OPACITY, {80.0, 50.0}});
    Builder::UndoManager::Undo();
    EXPECT_DOUBLE_EQ(object->Alpha(), 0.8);
    Builder::UndoManager::Undo();
    EXPECT_EQ(object->Position(), (Point{100, 200}));
    Builder::UndoManager::Redo();
    EXPECT_EQ(object->Position(), (Point{110, 205}));
    // The pointer is static and would outlast the manager of this test.
    Builder::UndoManager::active_manager = nullptr;
}

TEST_F(TouchTransformTest, TakesBackAChangeOfImage)
{
    struct Pictured : Container, ImageHolder
    {
        void SetImage(const Ref<Kivoro::Resource>& value) override { image = value; }
        Ref<Kivoro::Resource> image;
    };
    const auto pictured = Make<Pictured>();
    const auto cat = Make<Kivoro::Resource>();
    transf = Make<TouchTransform>(pictured);
    // The first value is the one before the change and the second the one after it. Here the
    // object had no image, so undoing has to be able to set an empty reference.
    const Builder::UndoAction change = {
        transf, TouchTransform::UNDO_ACTION_CHANGE_IMAGE, {Ref<Object>(), Ref<Object>(cat)}};
    transf->Redo(change);
    EXPECT_EQ(pictured->image, cat);
    transf->Undo(change);
    EXPECT_FALSE(pictured->image);
}
