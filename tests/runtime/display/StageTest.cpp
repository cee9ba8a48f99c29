/*
 * Sends pointer input to a small stage and compares which objects hear what, in which order. The
 * fixture builds a button of two boxes with a third box beside it and hooks an Ear to the stage,
 * the button and its left part. The ears write into one shared string, so the order between
 * objects shows too, and Heard hands that string over and empties it for the next step. The right
 * part and the box beside have no ear, so events that start there first show at a parent.
 */
#include "runtime/display/Stage.h"

#include "runtime/display/Box.h"
#include "runtime/display/TextField.h"

#include <gtest/gtest.h>

using namespace Runtime;

namespace
{

/// Writes down which of the objects that it watches hears what.
struct Ear : Object
{
    // Keeps a plain pointer to the object and a reference to the string, so both have to outlive
    // the listening. Names are read when something is heard, which lets the fixture set them after
    // hooking up the ears.
    Ear(const Ref<DisplayObject>& object, std::string& heard)
        : object(object.Get())
        , heard(heard)
    {
        auto& pointer = object->Pointer();
        pointer.over.Add(this, &Ear::Over);
        pointer.out.Add(this, &Ear::Out);
        pointer.press.Add(this, &Ear::Press);
        pointer.release.Add(this, &Ear::Release);
        pointer.click.Add(this, &Ear::Click);
        pointer.wheel.Add(this, &Ear::Wheel);
    }
    void Note(const std::string& what) { heard += object->name + what + " "; }
    void Over(PointerEvent&) { Note("+"); }
    void Out(PointerEvent&) { Note("-"); }
    // Writes its note first, so the press is recorded even when the listener then removes an
    // object or stops the event.
    void Press(PointerEvent& event)
    {
        Note(":press");
        if (leaves)
            leaves->RemoveFromParent();
        if (stops)
            event.Stop();
    }
    void Release(PointerEvent&) { Note(":release"); }
    void Click(PointerEvent&) { Note(":click"); }
    void Wheel(PointerEvent& event) { Note(":" + std::to_string(event.wheel)); }

    DisplayObject* object;
    std::string& heard;
    Ref<DisplayObject> leaves;
    bool stops = false;
};

/// A stage with a button of two parts, 0 to 40 and 40 to 80 across, and a box beside it.
struct StageTest : testing::Test
{
    // Runs after the members below are initialised, so the ears already exist when the tree is put
    // together.
    StageTest()
    {
        right->SetX(40);
        beside->SetX(100);
        stage->name = "stage";
        button->name = "button";
        left->name = "left";
        right->name = "right";
        stage->Add(button);
        stage->Add(beside);
        button->Add(left);
        button->Add(right);
    }
    Ref<Ear> Hear(const Ref<DisplayObject>& object) { return Make<Ear>(object, heard); }
    std::string Heard() { return std::exchange(heard, ""); }

    // The order of these members matters, as they are initialised from top to bottom: the ears
    // come last because they bind to the string and to the objects above them.
    std::string heard;
    Ref<Stage> stage = Make<Stage>();
    Ref<Container> button = Make<Container>();
    Ref<Box> left = Make<Box>(40, 40), right = Make<Box>(40, 40), beside = Make<Box>(40, 40);
    Ref<Ear> stage_ear = Hear(stage), button_ear = Hear(button), left_ear = Hear(left);
};

} // namespace

// A click goes to the nearest object that was under both press and release, and up from there.
TEST_F(StageTest, GoesUpTheParentsAndClicksWhatMetPressAndRelease)
{
    stage->PointerPress({10, 10});
    EXPECT_EQ(Heard(), "left+ button+ left:press button:press stage:press ");
    stage->PointerRelease({50, 10}); // the other part of the button
    // The pointer goes from left to right within the button, so left is left but the button is
    // not. The button is the first parent that both share and gets the click.
    EXPECT_EQ(Heard(), "left- button:release stage:release button:click stage:click ");
    stage->PointerPress({110, 10});
    stage->PointerRelease({10, 10});
    // Pressed on the box beside and released on left: they share just the stage, so the button
    // hears a release without a click.
    EXPECT_EQ(Heard(),
              "button- stage:press left+ button+ left:release button:release stage:release stage:click ");
    stage->PointerWheel({10, 10}, -2);
    EXPECT_EQ(Heard(), "left:-2 button:-2 stage:-2 ");
    stage->PointerLeave();
    EXPECT_EQ(Heard(), "left- button- ");
    // Nothing lies there, so the stage itself takes the press.
    stage->PointerPress({500, 500});
    EXPECT_EQ(Heard(), "stage:press ");
}

TEST_F(StageTest, ListenersMayTakeObjectsAwayAndStopTheEvent)
{
    left_ear->leaves = button;
    stage->PointerPress({10, 10});
    // The path upwards is settled before the listeners run: button and stage still hear the press
    // after the button has been removed.
    EXPECT_EQ(Heard(), "left+ button+ left:press button:press stage:press ");
    stage->PointerRelease({10, 10});
    // The removed objects are told that the pointer is gone, but hear no release. The click falls
    // to the stage, the one object still in both paths.
    EXPECT_EQ(Heard(), "left- button- stage:release stage:click ");

    stage->Add(button);
    left_ear->leaves = nullptr;
    left_ear->stops = true;
    stage->PointerPress({10, 10});
    // Stop ends the way up, so neither button nor stage hears the press.
    EXPECT_EQ(Heard(), "left+ button+ left:press ");
}

TEST_F(StageTest, WhoTakesThePointer)
{
    EXPECT_EQ(stage->TopmostAt({10, 10}), left);
    // The gap between the button, which ends at 80, and the box at 100; an empty place gives no
    // object.
    EXPECT_FALSE(stage->TopmostAt({90, 10}));
    left->SetAlpha(0);
    EXPECT_EQ(stage->TopmostAt({10, 10}), left); // an invisible touch area
    button->SetChildrenTouchable(false);
    // The parts no longer take the pointer themselves but still give the button its shape, even
    // when a part is not touchable, as the next lines show.
    EXPECT_EQ(stage->TopmostAt({10, 10}), button);
    left->SetTouchable(false);
    EXPECT_EQ(stage->TopmostAt({10, 10}), button);
    button->SetChildrenTouchable(true);
    // Once children count for themselves again, an untouchable one takes nothing and the button
    // does not step in for it.
    EXPECT_FALSE(stage->TopmostAt({10, 10}));
    left->SetTouchable(true);
    left->SetVisible(false);
    EXPECT_FALSE(stage->TopmostAt({10, 10}));

    // A hit area counts also where nothing is shown, and nothing counts outside it.
    button->SetHitArea(left);
    // left is still hidden here, yet serves as the area. At 50 the visible right part lies outside
    // it and is not found.
    EXPECT_EQ(stage->TopmostAt({10, 10}), button);
    EXPECT_FALSE(stage->TopmostAt({50, 10}));
    button->SetHitArea(nullptr);
    EXPECT_EQ(stage->TopmostAt({50, 10}), right);

    const auto mask = Make<Box>(5, 5);
    mask->SetX(45);
    button->Add(mask);
    button->SetMask(mask);
    // The mask covers 45 to 50 across and lies above the right part, but it is not found itself.
    EXPECT_EQ(stage->TopmostAt({47, 2}), right);
    EXPECT_FALSE(stage->TopmostAt({60, 2}));
}

TEST_F(StageTest, HandCursorOfTheObjectOrOneAboveIt)
{
    button->SetHandCursor(true);
    stage->PointerMove({10, 10});
    EXPECT_TRUE(stage->ShowsHand());
    button->RemoveFromParent();
    // The hand goes as soon as the object under the pointer has left the stage, without waiting
    // for the pointer to move.
    EXPECT_FALSE(stage->ShowsHand());
    stage->PointerMove({110, 10});
    EXPECT_FALSE(stage->ShowsHand());
}

TEST_F(StageTest, FocusFollowsTheTouch)
{
    const auto field = Make<TextField>(), label = Make<TextField>();
    for (const auto& text : {field, label}) {
        text->SetBox(50, 50);
        text->SetY(200);
        stage->Add(text);
    }
    label->SetX(100);
    field->SetInput(true);
    stage->PointerPress({10, 210});
    EXPECT_EQ(stage->Focus(), field);
    stage->PointerPress({110, 210});
    // A field that is not for input takes no focus, but touching it still takes the focus from the
    // other.
    EXPECT_FALSE(stage->Focus());
    stage->SetFocus(field);
    EXPECT_EQ(stage->Focus(), field);
    field->RemoveFromParent(); // nobody can type into what is not there
    EXPECT_FALSE(stage->Focus());
}
