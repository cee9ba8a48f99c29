/*
 * Plays a game in which buttons are tapped in the order given by a row of indicators, or in free
 * order, and checks coins, pictures and the scene that follows. Key, Steps and Fades build the
 * document, Play opens it as kind 55, and Taps sends touches with no wait between them. Shown then
 * reads the state of buttons and indicators back from the colours of their pictures. A game that
 * is won leads to NEXT, a lost one to OTHER.
 */
#include "templates/PlayedBranch.h"
#include "templates/Template55/Template55Play.h"

#include "runtime/display/Bitmap.h"

namespace Velm::Kivoro
{
namespace
{

using namespace Runtime;

constexpr Point A = {300, 500}, B = {500, 500}, C = {700, 500};
// The colours tell the three pictures of an object apart: its own RED one, res2 while it is the
// active one and res3 after a right tap.
constexpr uint32_t IDLE = 0xFFFF0000, LIT = 0xFF0000FF, DONE = 0xFF00FF00;

struct Template55Test : PlayedBranch<Template55Play>
{
    static std::string Faces()
    {
        return Setting("active_image", "res2") + Setting("clicked_correctly_image", "res3");
    }
    static std::string Key(const std::string& id, Point at, const std::string& settings = "")
    {
        return Object("gameplay_obj", 2, RED, at, Setting("obj_id", id) + Faces() + settings);
    }
    static std::string Keys(const std::string& settings = "")
    {
        return Key("a", A, settings) + Key("b", B, settings);
    }
    /// An indicator for each letter.
    static std::string Steps(const std::string& ids, const std::string& settings = "")
    {
        std::string steps;
        for (const char id : ids)
            steps += Object("gameplay_obj", 48, RED, {500, 200},
                            Setting("object_link", {id}) + Faces() + settings);
        return steps;
    }
    // The tests pass 0 and -1 as times for an animation without end.
    static std::string Fades(const std::string& keyword, const std::string& times = "1")
    {
        return "<setting keyword='" + keyword + "'><item name='keyword' value='fade'/>" +
               "<item name='bounce' value='1'/><item name='repeat' value='" + times + "'/></setting>";
    }
    static std::string Free() { return Setting("must_click_in_sequence", "0"); }

    void Play(const std::string& settings, const std::string& objects)
    {
        PlayedBranch::Play(55, settings, objects);
    }
    void Taps(std::initializer_list<Point> places)
    {
        for (const Point place : places)
            Tap(place);
    }
    /// The colours of all pictures that the objects show.
    template <class T>
    static std::vector<uint32_t> Shown(const std::vector<Ref<T>>& objects)
    {
        // The order of the objects is kept. A child that is no Bitmap adds nothing, so an object
        // without a picture would shift the colours after it.
        std::vector<uint32_t> colours;
        for (const auto& object : objects)
            for (const Ref<DisplayObject>& child : object->Children())
                if (const auto bitmap = child.As<Bitmap>())
                    colours.push_back(bitmap->GetPicture()->Pixel(0, 0));
        return colours;
    }
    using Colours = std::vector<uint32_t>;
};

TEST_F(Template55Test, FollowsItsIndicatorsAndPaysForEachRightTap)
{
    Play("", Key("a", A, Setting("give_coins", "3")) + Key("b", B) + Steps("a?ba"));
    // B is wrong here, as the first step asks for a, and it changes nothing.
    Taps({B});
    EXPECT_EQ(Shown(scene->btns), (Colours{LIT, IDLE}));
    Taps({A, A});
    EXPECT_EQ(SavedData::coins, 3);
    EXPECT_EQ(Shown(scene->btns), (Colours{DONE, LIT}));
    EXPECT_EQ(Shown(scene->indicators), (Colours{DONE, IDLE, LIT, IDLE})) << "an unknown id is passed over";
    EXPECT_EQ(scene->btns[0]->Parent(), scene) << "on top";
    Taps({B});
    EXPECT_EQ(Shown(scene->btns), (Colours{LIT, DONE}));
    Taps({A});
    // Tapped rightly were a, b and a: 3 + 10 + 3, as a button without give_coins pays 10.
    EXPECT_EQ(SavedData::coins, 16);
    Wait(0.8);
    EXPECT_EQ(scene->state, TemplatePlay::STAT_TIMEOUT);
    EXPECT_EQ(SceneAfter(), NEXT);
}

TEST_F(Template55Test, AQuickTapWaitsForTheFeedbackAndThePauseBeforeIt)
{
    Play(Setting("time_between", "0.5"), Keys(Fades("correct_ani")) + Steps("ba"));
    Wait(0.6);
    Taps({B, A});
    // With a pause of 0.5 seconds between taps, neither of the two has been judged yet, so nothing
    // is paid.
    EXPECT_EQ(SavedData::coins, 0);
    EXPECT_EQ(SceneAfter(12), NEXT);
    EXPECT_EQ(SavedData::coins, 20);
}

TEST_F(Template55Test, TapsThatWaitAreJudgedInTheirOwnOrder)
{
    Play(On("reset_on_wrong_action") + Setting("time_between", "0.5"),
         Keys(Fades("correct_ani")) + Key("c", C, Fades("correct_ani")) + Steps("cba"));
    Wait(0.6);
    // Judged in another order, a tap would be wrong and start the sequence again, and the scene
    // would not end with 3 x 10 coins.
    Taps({C, B, A});
    EXPECT_EQ(SceneAfter(12), NEXT);
    EXPECT_EQ(SavedData::coins, 30);
}

TEST_F(Template55Test, AnEndlessFeedbackIsNotWaitedFor)
{
    for (const std::string& endless : {Fades("wrong_ani", "0"), Fades("wrong_ani", "-1"),
                                       Setting("wrong_ani", "fade", "keyword", Item("speed", "0"))}) {
        Play("", Keys(endless) + Steps("a"));
        Taps({B, A});
        EXPECT_EQ(SceneAfter(), NEXT) << endless;
    }
}

TEST_F(Template55Test, ATapThatWaitedBehindTheLosingOneDoesNotUndoAContinue)
{
    Play(On("show_popup_to_continue") + Setting("scene_link_on_failure", To(OTHER)),
         Keys(Fades("wrong_ani")) + Key("c", {500, 650}) + Steps("a"));
    // The tap on c comes while the wrong tap on b still has its feedback. If it were judged after
    // the continue, the game would be lost a second time.
    Taps({B, {500, 650}});
    Continue();
    Wait(2);
    Tap(A);
    EXPECT_EQ(SceneAfter(), NEXT);
}

TEST_F(Template55Test, AWrongTapCanStartTheSequenceAgain)
{
    for (const std::string& animation : {std::string(), Fades("reset_ani")}) {
        // Both a reset and a failure scene are set. The reset is expected to win: the scene goes
        // on after wrong taps and ends at NEXT.
        Play(On("reset_on_wrong_action") + Setting("scene_link_on_failure", To(OTHER)),
             Keys() + Steps("ab", animation));
        Taps({B, A, A});
        if (!animation.empty()) {
            EXPECT_EQ(scene->state, Template55Play::STATE_RESET);
            Taps({A}); // refused
            Await([&] { return scene->state == Template55Play::STATE_IDLE; });
            Frames(5);
        }
        EXPECT_EQ(Shown(scene->btns), (Colours{LIT, IDLE}));
        EXPECT_EQ(Shown(scene->indicators), (Colours{LIT, IDLE}));
        // Step a was paid before the sequence began again. With the coins back at 0, the next pass
        // adds 10 for b and nothing for a.
        SavedData::coins = 0;
        Taps({A, B});
        EXPECT_EQ(SceneAfter(), NEXT);
        EXPECT_EQ(SavedData::coins, 10) << "for the second step alone";
    }
}

TEST_F(Template55Test, AWrongTapLosesOnlyWithAFailureSceneAndNoClock)
{
    const std::string link = Setting("scene_link_on_failure", To(OTHER));
    Play(link, Keys() + Steps("a"));
    Taps({B});
    EXPECT_EQ(SceneAfter(), OTHER);
    Play(link, Keys() + Steps("a") + Object("timer", 62, 0, {400, 20}));
    Taps({B, A});
    EXPECT_EQ(SceneAfter(), NEXT);
}

TEST_F(Template55Test, InFreeModeEveryRealButtonIsTappedOnce)
{
    Play(Free(), Keys() + Key("c", C, On("is_fake")) + Steps("abb", On("put_on_top")));
    Taps({B, B, C});
    EXPECT_EQ(SavedData::coins, 20);
    // The taps on b complete both of its indicators, and the fake c does not stand in for a, which
    // the game still waits for.
    EXPECT_EQ(Shown(scene->indicators), (Colours{IDLE, DONE, DONE}));
    EXPECT_EQ(scene->indicators[1]->Parent(), scene);
    EXPECT_EQ(scene->state, Template55Play::STATE_IDLE);
    Taps({A});
    EXPECT_EQ(SceneAfter(), NEXT);
}

TEST_F(Template55Test, AFreeGameOfFakeButtonsEndsAtItsFirstTap)
{
    Play(Free(), Keys(On("is_fake")));
    EXPECT_EQ(SceneAfter(2), PLAYED);
    Taps({B});
    EXPECT_EQ(SceneAfter(), NEXT);
}

TEST_F(Template55Test, EachFakeButtonSkipsAStepOfTheFirstPass)
{
    Play(On("reset_on_wrong_action"), Keys() + Key("c", C, On("is_fake")) + Steps("aba"));
    // One fake button skips one step, so play begins at b. Paid are b in the first pass and both
    // steps of a after the restart, which makes 30; the second b earns nothing more.
    EXPECT_EQ(Shown(scene->indicators), (Colours{IDLE, LIT, IDLE}));
    Taps({B, B, A, B, A}); // the second tap is wrong, and the sequence starts again with the first step
    EXPECT_EQ(SceneAfter(), NEXT);
    EXPECT_EQ(SavedData::coins, 30) << "once for each step";

    Play("", Keys() + Key("c", C, On("is_fake")) + Key("d", {500, 650}, On("is_fake")) + Steps("ab"));
    Taps({A, B});
    EXPECT_EQ(SceneAfter(), NEXT);
    EXPECT_EQ(SavedData::coins, 50) << "as many fake buttons as steps skip none";
}

TEST_F(Template55Test, TimeRunsOutWithoutAClockAndAContinueKeepsTheStep)
{
    Play(Setting("game_time", "2") + On("show_popup_to_continue"), Keys() + Steps("ab"));
    Taps({A});
    Continue();
    // The clock is back near its full 2 seconds, while the step of a stays done: b alone finishes
    // the game.
    EXPECT_NEAR(*scene->GameTime(), 2, 0.5);
    Taps({B});
    EXPECT_EQ(SceneAfter(), NEXT);
}

TEST_F(Template55Test, TimeThatRunsOutDuringTheLastFeedbackLosesNothing)
{
    Play(Free() + Setting("game_time", "0.5") + Setting("scene_link_on_failure", To(OTHER)),
         Key("a", A, Fades("correct_ani")));
    Tap(A);
    EXPECT_EQ(SceneAfter(), NEXT);
}

TEST_F(Template55Test, GoesOnWhenNothingIsLeftToTap)
{
    for (const auto& [settings, objects] :
         {std::pair(std::string(), Keys()), {"", Keys() + Steps("?")}, {Free(), Steps("a")}}) {
        Play(settings, objects);
        // A game that is passed over at once may leave no scene here to wait on, so the result is
        // read from the window instead.
        if (scene)
            SceneAfter();
        EXPECT_EQ(window->game->template_data->scene_id, NEXT);
    }
}

TEST_F(Template55Test, SurvivesRoughPlay)
{
    Play(On("reset_on_wrong_action") + Setting("game_time", "9") + Setting("time_between", "0.1"),
         Keys(Fades("wrong_ani")) + Steps("aba", Fades("reset_ani")) + Object("timer", 62, 0, {400, 20}));
    ExpectToSurviveRandomFingers();
    ExpectToSurviveHostileDocuments();
}

} // namespace
} // namespace Velm::Kivoro
