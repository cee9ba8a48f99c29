/*
 * Drives an application beat by beat and checks what its handlers hear, in which order, and
 * whether anything was drawn. A Witness hooks itself to the application's signals and adds a word
 * per call to one string; Heard hands that string out and leaves it empty, so an expectation
 * covers just what came since the last look. Touches, keys, timers and background answers are
 * queued first and reach their handlers inside Beat. The last test compares the final pictures of
 * two complete runs.
 */
#include "runtime/TestApplication.h"
#include "runtime/base/Random.h"
#include "runtime/display/Bitmap.h"
#include "runtime/display/Box.h"
#include "runtime/display/Clip.h"
#include "runtime/display/TextField.h"
#include "runtime/files/Store.h"
#include "runtime/input/Input.h"
#include "runtime/loop/Background.h"
#include "runtime/loop/Clock.h"
#include "runtime/loop/Timer.h"
#include "runtime/screen/Screen.h"

#include <gtest/gtest.h>

using namespace Runtime;

namespace
{

/// Notes what reaches it, a word each.
struct Witness : Object
{
    explicit Witness(Application& application)
    {
        application.on_frame.Add(this, &Witness::Frame);
        application.on_activate.Add(this, &Witness::Activate);
        application.on_deactivate.Add(this, &Witness::Deactivate);
        application.on_exit.Add(this, &Witness::Exit);
    }
    void Watch(DisplayObject& object)
    {
        object.Pointer().over.Add(this, &Witness::Over);
        object.Pointer().press.Add(this, &Witness::Press);
        object.Pointer().click.Add(this, &Witness::Click);
        object.Pointer().out.Add(this, &Witness::Out);
    }

    void Frame(double seconds)
    {
        last_seconds = seconds;
        heard += "frame ";
    }
    void Activate() { heard += "activate "; }
    void Deactivate() { heard += "deactivate "; }
    void Exit() { heard += "exit "; }
    void Arrive() { heard += "timeline "; }
    void Ring() { heard += "timer "; }
    void Touch(TouchEvent&) { heard += "touch "; }
    void Over(PointerEvent&) { heard += "over "; }
    void Press(PointerEvent&) { heard += "press "; }
    void Click(PointerEvent&) { heard += "click "; }
    void Out(PointerEvent&) { heard += "out "; }
    void Refuse(KeyEvent& event) { event.PreventDefault(); }
    void Fail(double) { throw Error("no good"); }

    std::string Heard() { return std::exchange(heard, ""); }

    std::string heard;
    double last_seconds = 0;
};

/// Hangs up pictures as they come, wherever chance will have them.
struct Gallery : Object
{
    explicit Gallery(const Ref<Stage>& stage)
        : stage(stage)
    {
    }
    // Draws two random numbers per picture, so a picture's place depends on how many came before
    // it. Another order of arrival would give another final image.
    void Hang(const Ref<Picture>& picture)
    {
        const Ref<Bitmap> bitmap = Make<Bitmap>(picture);
        bitmap->SetPosition(Random::Next() * 1000, Random::Next() * 700);
        stage->Add(bitmap);
    }
    Ref<Stage> stage;
};

/// Small pictures are decoded long before the large ones that were asked for first.
Bytes RunWithManyAnswers()
{
    TestApplication test(512, 384);
    const Ref<Gallery> gallery = Make<Gallery>(test.stage);
    // The sides run 800, 400, 200, 100, 50, 25 and stop at 12: six pictures. The largest colour
    // offset, 800 * 12345 = 9876000, stays below 0x1000000 and leaves the alpha byte at FF.
    for (int side = 800; side > 20; side /= 2)
        Picture::DecodeLater(Make<Picture>(side, side, 0xFF000000 + unsigned(side) * 12345)->EncodePng(),
                             {gallery, &Gallery::Hang});
    test.Beat();
    EXPECT_EQ(test.stage->Count(), 6);
    EXPECT_EQ(test.stage->First()->Width(), 800);
    return test.application->GetScreen().Capture()->EncodePng();
}

// The application is declared first because the witness's initialiser needs it.
struct ApplicationTest : testing::Test
{
    TestApplication test;
    Ref<Witness> witness = Make<Witness>(*test.application);
};

} // namespace

TEST_F(ApplicationTest, TimelinesThenAnswersThenTouchesThenTheFrame)
{
    const std::string art = "<clips><clip name='Two'><frame/><frame/></clip></clips>";
    // The clip is not put on the stage, yet one beat must take it to frame 2, where the action
    // hangs.
    const Ref<Clip> clip = ClipLibrary::ReadOwn(Bytes(art.begin(), art.end()))->Find("Two").New();
    clip->AddFrameAction(2, {witness, &Witness::Arrive});
    Input::on_touch_begin.Add(witness.Get(), &Witness::Touch);
    Input::TouchBegin(1, {10, 10});
    Timers::After(10, {witness, &Witness::Ring});
    // Touch, timer and answer are started in the reverse of the order in which the beat has to
    // deliver them.
    Background::Later([&] { witness->heard += "answer "; });
    EXPECT_EQ(witness->Heard(), "");
    test.Beat();
    EXPECT_EQ(witness->Heard(), "timeline answer timer touch frame ");
}

TEST_F(ApplicationTest, ALateBeatIsOneBeatAndErrorsEndTheirStepAlone)
{
    SetErrorHook([](const Error&) {});
    const Ref<Witness> failing = Make<Witness>(*test.application);
    // Moves the witness behind the failing handler: if an error ended the whole signal, the
    // witness would hear no frame.
    test.application->on_frame.Remove(witness.Get(), &Witness::Frame);
    test.application->on_frame.Add(failing.Get(), &Witness::Fail);
    test.application->on_frame.Add(witness.Get(), &Witness::Frame);
    // Seconds passed and seconds told: 0.25 goes through unchanged, 7 is cut to 1 and 0 is raised
    // to 0.001, with one frame each time.
    for (const auto& [passed, told] : {std::pair(0.25, 0.25), {7, 1}, {0, 0.001}}) {
        test.application->Beat(passed);
        EXPECT_EQ(witness->Heard(), "frame ");
        EXPECT_EQ(witness->last_seconds, told);
    }
    SetErrorHook(nullptr);
}

TEST_F(ApplicationTest, DrawsOnlyWhatHasChanged)
{
    test.Beat();
    EXPECT_GT(test.application->LastCost().draw, 0);
    test.Beat();
    EXPECT_EQ(test.application->LastCost().draw, 0);
    test.stage->Add(Make<Box>(10, 10));
    // A beat told not to draw must not forget the change: the next ordinary beat draws the box.
    test.application->Beat(1.0 / 60, false);
    EXPECT_EQ(test.application->LastCost().draw, 0);
    test.Beat();
    EXPECT_GT(test.application->LastCost().draw, 0);
}

TEST_F(ApplicationTest, TheBackgroundGetsAnswersAndFramesButNoTouchesAndSaves)
{
    Input::on_touch_end.Add(witness.Get(), &Witness::Touch);
    Input::TouchBegin(1, {10, 10});
    test.Beat();
    witness->Heard();

    Store::Open("global")->Set("coins", 7);
    test.application->SetForeground(false);
    test.application->SetForeground(false);
    EXPECT_EQ(witness->Heard(), "deactivate ");
    // The store is opened anew after this, so the 7 has to come from what was saved on leaving the
    // foreground.
    Store::Reset();
    EXPECT_EQ(Store::Open("global")->Get("coins").Whole(), 7);

    // Timers go on in the background: 900 ms fall due within the single beat of one second. The
    // new box stays undrawn until the return.
    Timers::After(900, {witness, &Witness::Ring});
    test.stage->Add(Make<Box>(10, 10));
    test.application->Beat(1);
    EXPECT_EQ(witness->Heard(), "timer frame ");
    EXPECT_EQ(test.application->LastCost().draw, 0);

    test.application->SetForeground(true);
    test.Beat();
    EXPECT_EQ(witness->Heard(), "activate touch frame "); // the finger was lifted meanwhile
    EXPECT_GT(test.application->LastCost().draw, 0);
}

TEST_F(ApplicationTest, TheLastFingerThatCameDownIsThePointerToo)
{
    const Ref<Box> button = Make<Box>(100, 100);
    test.stage->Add(button);
    witness->Watch(*button);
    test.application->on_frame.Remove(witness.Get(), &Witness::Frame);

    Input::TouchBegin(1, {50, 50});
    Input::TouchBegin(2, {60, 60});
    test.Beat();
    // The second finger takes the pointer over, so the button hears "out" and then "over press"
    // again, although both fingers lie on it. There is no click, as the pointer was not lifted.
    EXPECT_EQ(witness->Heard(), "over press out over press ");
    Input::TouchMove(1, {40, 40}); // the first one rests now
    Input::TouchEnd(1, {40, 40});
    test.Beat();
    EXPECT_EQ(witness->Heard(), "");
    Input::TouchEnd(2, {60, 60});
    test.Beat();
    EXPECT_EQ(witness->Heard(), "click out ");

    // A finger that lay on the button when the program left the foreground has not clicked it.
    Input::TouchBegin(1, {50, 50});
    test.Beat();
    test.application->SetForeground(false);
    test.application->SetForeground(true);
    test.Beat();
    EXPECT_EQ(witness->Heard(), "over press deactivate activate out ");
}

TEST_F(ApplicationTest, KeysTypeIntoTheFieldThatHasTheFocus)
{
    const Ref<TextField> field = Make<TextField>();
    field->SetInput(true);
    test.stage->Add(field);
    test.stage->SetFocus(field);
    Input::KeyPress(Key::A, 'a');
    Input::KeyPress(0, 0x17D); // Ž
    Input::KeyPress(Key::A, 'b');
    // Backspace takes the b away, ENTER adds nothing to this field, and LEFT doesn't move the
    // place of typing: "ok" still lands behind the Ž.
    Input::KeyPress(Key::BACKSPACE, Key::BACKSPACE);
    Input::KeyPress(Key::ENTER, Key::ENTER);
    Input::KeyPress(Key::LEFT, 0);
    Input::TypeText("ok");
    test.Beat();
    EXPECT_EQ(field->Text(), "aŽok");

    // Typing is the default action of a key press, so a handler that prevents it leaves the text
    // as it was.
    Input::on_key_press.Add(witness.Get(), &Witness::Refuse);
    Input::KeyPress(Key::A, 'a');
    test.Beat();
    EXPECT_EQ(field->Text(), "aŽok");
}

TEST_F(ApplicationTest, TheBackKeyEndsTheProgramUnlessSomebodyTakesIt)
{
    Input::on_key_press.Add(witness.Get(), &Witness::Refuse);
    Input::KeyPress(Key::BACK, 0);
    test.Beat();
    EXPECT_FALSE(test.application->IsExiting());

    Input::on_key_press.RemoveAll();
    witness->Heard();
    Store::Open("global")->Set("coins", 8);
    Input::KeyPress(Key::BACK, 0);
    test.Beat();
    EXPECT_TRUE(test.application->IsExiting());
    // The program is ending already, so this second call must not bring another "exit ". The beat
    // in which the key was pressed still went on to its frame.
    test.application->Exit();
    EXPECT_EQ(witness->Heard(), "exit frame ");
    Store::Reset();
    EXPECT_EQ(Store::Open("global")->Get("coins").Whole(), 8);
}

TEST(Simulation, TwoRunsAreTheSame)
{
    // Compares PNG bytes, so one picture hung elsewhere is enough to fail. Both runs must get the
    // same random numbers and receive their answers in the same order.
    EXPECT_EQ(RunWithManyAnswers(), RunWithManyAnswers());
}
