/*
 * Tries the hand that shows an idle player what to do. After a countdown the hint asks the
 * template for its steps, picks an object for each, and plays one clip per gesture before it
 * counts down again. Game answers with the steps a test has set and counts how often it is asked.
 * The tests step through frames and follow the hint by the name of its active clip.
 */
#include "framework/PopUps/PopUpBase.h"
#include "framework/Scene/SceneRig.h"

using namespace Runtime;
using namespace Velm;
using namespace Velm::Kivoro;

namespace
{

// Takes only objects with its own picture, and may be pointed at while hidden, as an outline not
// yet filled would be.
struct Home : PlayObj
{
    bool IsTargetOf(const Ref<PlayObj>& object) override { return object->img_res == img_res; }
    bool IsHintedWhileHidden() const override { return true; }
};

// Its hint area lies off its own position, which shows whether the hint uses the area or the
// object.
struct Stain : PlayObj
{
    Rect GetHintArea() override { return {X() + 30, Y() - 40, 100, 100}; }
};

struct Game : TemplatePlay
{
    using TemplatePlay::TemplatePlay;
    void InitObject(const Xml& xml) override
    {
        if (xml.Child("type").Text() == "target")
            AddObject<Home>(xml);
        else if (xml.Child("type").Text() == "layer")
            AddObject<Stain>(xml);
        else
            AddObject<PlayObj>(xml);
    }
    void RefreshHintActions(const Ref<Hint>& asking) override
    {
        asked++;
        for (const ActionData& step : steps)
            asking->Add(step);
    }

    // One click on a card of subtype 2 unless the test sets other steps; the cards made by Card
    // match it.
    std::vector<ActionData> steps = {ActionData(ActionData::TYPE_CLICK, "card", 2)};
    int asked = 0;
};

struct IdleHint : SceneRig
{
    static std::string Card(double x, double y) { return Thing("card", 1, x, y, "", Tag("subtype", "2")); }
    static std::string Target(int picture, double x)
    {
        return Thing("target", picture, x, 600, "", Tag("subtype", "25"));
    }
    void Play(const std::string& objects) { hint = (game = Start<Game>(objects))->hint; }
    // An empty name waits until no hand is shown. The result is the number of frames, or -1 when
    // the clip doesn't come.
    int FramesUntilShown(const std::string& clip)
    {
        return FramesUntil(
            [&] { return (hint->activeAnimation ? hint->activeAnimation->SymbolName() : "") == clip; });
    }

    Ref<Game> game;
    Ref<Hint> hint;
};

} // namespace

TEST_F(IdleHint, CountsDownOnlyWhileSomethingIsLeftToDo)
{
    Play(Card(100, 100) + Card(300, 100));
    const auto finish = [&](int card) {
        scene->objects[card]->used = true;
        scene->objects[card]->SetVisible(false);
    };
    // 2.5 seconds pass before a card is finished. That starts the count again, so 3 more seconds
    // are not enough, and the next half second is.
    for (int i = 0; i < 5; i++)
        hint->Update(0.5);
    finish(0); // and it begins again
    for (int i = 0; i < 6; i++)
        hint->Update(0.5);
    EXPECT_FALSE(hint->IsRequestingNewActions());
    hint->Update(0.5);
    EXPECT_TRUE(hint->IsRequestingNewActions());

    Play(Card(100, 100));
    finish(0);
    // With its one card done there is nothing to point at, so the template isn't even asked.
    EXPECT_EQ(FramesUntilShown("clickHint"), -1);
    EXPECT_EQ(game->asked, 0);

    Config::hints_enabled = false;
    Play(Card(100, 100));
    // Enable doesn't overrule the setting that switches hints off.
    hint->Enable();
    EXPECT_EQ(FramesUntilShown("clickHint"), -1);
}

TEST_F(IdleHint, CarriesACardToItsOwnPlace)
{
    Play(Card(100, 100) + Target(2, 200) + Target(1, 700) + Target(2, 900));
    // The matching target is hidden and still has to be chosen over the two visible ones with
    // another picture.
    scene->objects[2]->SetVisible(false);
    hint->OverrideObjList(scene->objects);
    hint->SetFlags(Hint::FLAG_REFRESH_ONCE);
    game->steps = {ActionData(ActionData::TYPE_TAP, "card", 2),
                   ActionData(ActionData::TYPE_DRAG, "target", 25), ActionData(ActionData::TYPE_RELEASE)};
    for (int round = 0; round < 2; round++) {
        EXPECT_NEAR(FramesUntilShown("tapHint"), 181, 1);
        EXPECT_EQ(hint->activeAnimation->Position(), (Point{100, 100}));
        ASSERT_GT(FramesUntilShown("dragHint"), 0);
        Frame(16);
        // Halfway between the card at 100 and the target at 700.
        EXPECT_NEAR(hint->activeAnimation->X(), 400, 1e-6);
        ASSERT_GT(FramesUntilShown("releaseHint"), 15);
        EXPECT_EQ(hint->activeAnimation->Position(), (Point{700, 600}));
        // The hand of one step is gone before the next is added, so they never pile up over the
        // rounds.
        EXPECT_EQ(scene->hint_cont->Count(), 1);
        ASSERT_GT(FramesUntilShown(""), 0);
    }
    // Two rounds ran on one request, because the flag keeps the first list of steps.
    EXPECT_EQ(game->asked, 1);
}

TEST_F(IdleHint, BrushesWhereSomethingIsLeftAlsoInAScrolledScene)
{
    Play(Card(100, 100) + Thing("layer", 1, 500, 400, "", Tag("subtype", "7")));
    scene->obj_cont->SetX(200);
    game->steps = {ActionData(ActionData::TYPE_TAP, "card", 2), ActionData(ActionData::TYPE_DRAG, "layer", 7),
                   ActionData(ActionData::TYPE_BRUSH), ActionData(ActionData::TYPE_RELEASE)};
    ASSERT_GT(FramesUntilShown("dragHint"), 0);
    // The hand stands outside the scrolled container, so the scroll is added to the card's place:
    // 100 + 200.
    EXPECT_EQ(hint->activeAnimation->Position(), (Point{300, 100}));
    Frame(30);
    for (const char* gesture : {"dragHint", "brushHint", "releaseHint"}) {
        ASSERT_GE(FramesUntilShown(gesture), 0);
        Frame(5);
        // The corner of the stain's hint area plus the scroll: 500 + 30 + 200 = 730, and 400 - 40
        // = 360. Brush and release have no target of their own and stay where the drag ended.
        EXPECT_EQ(hint->activeAnimation->Position(), (Point{730, 360})) << gesture;
    }
}

TEST_F(IdleHint, EveryGestureEndsAndAFittedOneKeepsTheSizeOfItsHand)
{
    for (int gesture = ActionData::TYPE_CLICK; gesture <= ActionData::TYPE_TAP; gesture++) {
        Play(Card(100, 100));
        // A gesture such as a release normally follows another step; here it is given its object
        // directly, so each can be tried alone.
        hint->EnforceLastObj(scene->objects[0]);
        hint->ForceTime(0);
        game->steps = {ActionData(gesture)};
        Frame();
        const Ref<Clip> hand = hint->activeAnimation;
        if (const auto pointer = hand->Child<Container>("pointer")) {
            Frame(30);
            EXPECT_LT(hand->ScaleX(), 0.7);
            // The hand shrinks to fit the card while the pointer inside it is scaled back up, so
            // its picture keeps full size on the stage.
            EXPECT_NEAR(pointer->Child("image")->MatrixToStage().ScaleX(), 1, 1e-9);
        }
        // The clip runs far ahead while the hint gets no updates; the hint must still notice the
        // end once it is updated again.
        Beat(200); // while the game is paused
        Frame(33);
        EXPECT_EQ(hint->state, Hint::COUNTDOWN) << gesture;
        EXPECT_GT(hand->TotalFrames(), 30) << gesture;
    }
}

TEST_F(IdleHint, PointsOnlyAtWhatReachesIntoTheScreen)
{
    Play(Card(100, 750) + Card(100, 19) + Card(100, 300) + Card(300, 300) + Card(500, 300));
    hint->SetMargin(40, 70);
    hint->Add2(ActionData::TYPE_CLICK, "card", 2);
    std::map<PlayObj*, int> counts;
    for (int i = 0; i < 400; i++) {
        hint->ActionsPassed();
        counts[hint->activeObj.Get()]++;
    }
    EXPECT_EQ(counts.size(), 3u);
    // Of the three cards within the margins the middle one is picked about half the time and the
    // outer two share the rest. An even choice would give about 133, below the 140 this allows.
    EXPECT_NEAR(counts[scene->objects[3].Get()], 200, 60);

    hint->SetMargin(600, 0);
    hint->ActionsPassed();
    // A margin that leaves no card sends the hint back to its countdown and logs an error instead
    // of showing a hand.
    EXPECT_EQ(hint->state, Hint::COUNTDOWN);
    EXPECT_TRUE(ErrorLog::last_message.ends_with("Error: Hint.Show() - _targets vector is empty!"));
}

TEST_F(IdleHint, PointsAtWhatStandsInTheBorderOfAWideScreen)
{
    Play(Card(1150, 300));
    hint->Add2(ActionData::TYPE_CLICK, "card", 2);
    hint->ActionsPassed();
    EXPECT_FALSE(hint->activeObj);
    // The border widens what counts as on screen, so the card at 1150 comes within reach without
    // moving.
    Data::border_x = 200;
    hint->ActionsPassed();
    EXPECT_EQ(hint->activeObj, scene->objects[0]);
}

TEST_F(IdleHint, ChangesWaitUntilTheHandHasGone)
{
    Play(Card(100, 100));
    const auto other = Make<PlayObj>();
    other->Init(Xml::Read(Card(800, 100)));
    FramesUntilShown("clickHint");
    hint->Add(ActionData(ActionData::TYPE_RELEASE));
    hint->ResetActionList();
    hint->OverrideObjList(Hint::Objects{other});
    // All three changes were asked for while the hand is shown, so the list still has its one
    // step. Once the hand has gone they are applied in order, and the reset also clears the step
    // added before it.
    EXPECT_EQ(hint->actionList.size(), 1u);
    EXPECT_GT(FramesUntilShown(""), 30);
    EXPECT_TRUE(hint->actionList.empty());
    FramesUntilShown("clickHint");
    EXPECT_EQ(hint->activeObj, other);
}

TEST_F(IdleHint, MakesWayForAPopUp)
{
    Play(Card(100, 100));
    FramesUntilShown("clickHint");
    PopUpBase::Init(stage);
    Make<PopUpBase>(Symbol())->Activate(true);
    EXPECT_EQ(FramesUntilShown(""), 1);
    EXPECT_EQ(FramesUntilShown("clickHint"), -1);
    PopUpBase::RemoveActive();
    // The countdown begins anew after the pop-up; the hint does not return at once.
    EXPECT_GT(FramesUntilShown("clickHint"), 100);
}
