/*
 * Rubs layers with a finger or a tool and checks that their animations advance just as long as the
 * rubbing lasts. Fading() gives a layer with a known length, and Progress() reads how much of the
 * first layer's animation has played. A layer is done and pays when its animation has ended, and
 * the scene goes on once its layers are done. With a tool in the scene, a bare finger has no
 * effect, and a part must be fetched first if there is one.
 */
#include "templates/PaintedBranch.h"
#include "templates/Template34/Template34Play.h"

namespace Velm::Kivoro
{
namespace
{

using namespace Runtime;

struct Template34Test : PaintedBranch<Template34Play>
{
    void Play(const std::string& settings, const std::string& objects)
    {
        PlayedBranch::Play(34, settings, objects);
    }
    /// It fades in 2 seconds of its own time.
    static std::string Fading(const std::string& settings = "", Point at = MIDDLE)
    {
        return Layer(RED_SHEET,
                     Markup::Items("interactive_ani", {{"keyword", "fade"},
                                                       {"preset", "fade_out"},
                                                       {"speed", "0.5"},
                                                       {"amount", "100"},
                                                       {"repeat", "1"}}) +
                         settings,
                     at);
    }
    // Looks at the first layer, so a test that has several must put the one it measures first.
    double Progress() const { return scene->layers[0]->animation->Completed(); }
};

TEST_F(Template34Test, RubbingPlaysTheAnimationAtTwiceItsSpeedAndWins)
{
    Play(On("next_button"), Fading(Coins(7) + Hum("erase_sound")) + Layer(0));
    Wait(1);
    EXPECT_EQ(Progress(), 0);
    Hold(MIDDLE);
    // At twice its speed the animation of 2 seconds takes 1 second of rubbing, so half a second
    // brings it to 0.5.
    Wait(0.5);
    EXPECT_TRUE(IsHumming(*scene->layers[0]));
    // The finger leaves the layer but stays down: the animation and its sound must pause there,
    // and the next hold goes on from the same point.
    Slide({800, 300});
    const double paused = Progress();
    EXPECT_NEAR(paused, 0.5, 0.07);
    EXPECT_FALSE(IsHumming(*scene->layers[0]));
    Wait(1);
    LetGo({800, 300});
    EXPECT_EQ(Progress(), paused);

    Hold(MIDDLE);
    EXPECT_TRUE(Await([&] { return scene->btn_next->IsVisible(); }));
    LetGo(MIDDLE);
    EXPECT_EQ(SavedData::coins, 7);
    Tap(scene->btn_next);
    EXPECT_EQ(SceneAfter(), NEXT);
}

TEST_F(Template34Test, TheHandShowsWhatIsLeftWhileAFingerRestsOnWhatIsDone)
{
    Play("", Fading() + Fading("", MIDDLE + Point{400, 0}));
    Hold(MIDDLE);
    EXPECT_TRUE(Await([&] { return bool(scene->hint->activeAnimation); }, 20));
    EXPECT_EQ(scene->hint->activeObj, scene->layers[1]);
}

TEST_F(Template34Test, ALayerWhoseAnimationEndsAsTheFingerLiftsIsDone)
{
    int finished = 0;
    // Each try lifts the finger 1/120 second later. That is 1/120 of the animation, or 0.0083, so
    // six steps add 0.05 to the 0.945 and carry the lift across the end.
    for (int half_frames = 0; half_frames < 7; half_frames++) {
        Play("", Fading());
        Hold(MIDDLE);
        Await([&] { return Progress() > 0.945; });
        Frames(half_frames, 1.0 / 120);
        LetGo(MIDDLE);
        const auto layer = scene->layers[0];
        EXPECT_EQ(layer->rewarded, layer->animation->IsFinished()) << half_frames;
        finished += layer->rewarded;
    }
    // Both outcomes have to occur, or the comparison above would have tested one side of the end
    // alone.
    EXPECT_TRUE(finished > 0 && finished < 7) << "the end must lie among those frames";
}

TEST_F(Template34Test, WithoutAnimateOnHoldTheFingerMustMove)
{
    Play(Setting("animate_on_hold", "0"), Fading());
    Hold(MIDDLE);
    Wait(0.5);
    EXPECT_EQ(Progress(), 0);
    for (const double step : {7, 8}) { // its diagonal / 40 is 7.07
        // The finger goes to and fro, so each move is a whole step of 7 or 8. The tenth move ends
        // at the middle again, where the next round starts.
        for (int frame = 1; frame <= 10; frame++) {
            Move(MIDDLE + Point{step * (frame % 2), 0});
            Frames();
        }
        EXPECT_EQ(Progress() > 0, step == 8);
    }
}

TEST_F(Template34Test, AFingerElsewhereDoesNotStopTheOneThatRubs)
{
    Play("", Fading());
    Hold(MIDDLE, 1);
    Hold({800, 600}, 2);
    const double before = Progress();
    Wait(0.5);
    EXPECT_GT(Progress(), before);
    EXPECT_EQ(SceneAfter(), NEXT);
}

TEST_F(Template34Test, TheToolRubsWithItsAreaOnceItHasItsPart)
{
    Play("", Fading() + Part({200, 600}) +
                 Tool({200, 300}, 2, Hum("tool_hold_sound"), Tag("scale_x", 2) + Tag("scale_y", 2)));
    // A bare finger on the layer, then the tool without its part: neither may advance the
    // animation, which is still at 0 further down.
    Hold(MIDDLE, 2);
    LetGo(MIDDLE, 2);
    Hold({200, 300});
    Slide(MIDDLE);
    Slide({200, 600});
    // The edge of the tool's reach lies between the two stops: at 295 it does not touch the layer
    // yet, at 305 it does.
    Slide({295, 300});
    EXPECT_EQ(Progress(), 0);
    // Kept because scene can be another one after SceneAfter(), and the sound of this tool is
    // checked after that.
    const auto tool = scene->tool;
    EXPECT_TRUE(IsHumming(*tool));
    Slide({305, 300});
    EXPECT_EQ(SceneAfter(), NEXT) << "with the finger still down";
    EXPECT_FALSE(IsHumming(*tool));
}

TEST_F(Template34Test, AFingerThatTakesTheToolOverRubsAtOnce)
{
    Play(Setting("animate_on_hold", "0"), Fading() + Tool({200, 300}, 2));
    Hold({200, 300}, 1);
    Slide(MIDDLE, 1);
    Wait(1); // a finger that rests can be relieved
    const double before = Progress();
    // Finger 1 is still down and rests, so finger 2 can take the tool over. Its steps of 8 are
    // long enough to count as rubbing, and they must count without a new grip on the tool.
    Hold(MIDDLE, 2);
    for (int frame = 1; frame <= 10; frame++) {
        Move(MIDDLE + Point{8.0 * (frame % 2), 0}, 2);
        Frames();
    }
    EXPECT_GT(Progress(), before);
}

TEST_F(Template34Test, LayersWithoutAnAnimationAreDoneAtOnceAndFourOfThemSound)
{
    std::string five;
    for (int i = 0; i < 5; i++)
        five += Layer(RED_SHEET, Hum("correct_sound"));
    Play("", five);
    Hold(MIDDLE);
    // All five layers are done by the one press, and two frames are enough for their sounds to
    // start. The fifth finds no channel.
    Frames(2);
    EXPECT_EQ(std::ranges::count_if(scene->layers,
                                    [](const auto& layer) { return bool(layer->correct_sound->channel); }),
              4);
    EXPECT_EQ(SceneAfter(), NEXT);
}

TEST_F(Template34Test, SurvivesRoughPlay)
{
    Play(Setting("animate_on_hold", "0"), Fading(Hum("erase_sound")));
    ExpectToSurviveRandomFingers(10);
    Play("", Fading() + Part({600, 300}) + Tool({200, 300}, 1, On("disable_drag"), Tag("scale_x", 1)));
    ExpectToSurviveRandomFingers(10);
    ExpectToSurviveHostileDocuments();
}

} // namespace
} // namespace Velm::Kivoro
