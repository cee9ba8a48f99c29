/*
 * Plays scenes of many kinds in which a thing is hidden, out of reach, too dear or impossible to
 * finish, and checks whether the game is won without it. The tables HIDDEN, HOPELESS and NOT_WON
 * describe such scenes, and a test loops over each table: it enters the scene through a map, plays
 * what is left with the row's rest method and looks at the scene that follows. NEXT means that the
 * thing was given up, PLAYED that the game still waits. The value of the status bar "joy" is the
 * switch that hides and shows things during play.
 */
#include "framework/CustomStatusBar/GuiStatusBar.h"
#include "templates/PaintedBranch.h"
#include "templates/Template27/Template27Play.h"
#include "templates/Template48/Template48Play.h"

namespace Velm::Kivoro
{
namespace
{

using namespace Runtime;

// Things to be played lie at A and B, a tool or the first card starts at HOME, and PART holds a
// second one. The gestures below use the same points, so moving one changes what they touch.
constexpr Point A = {300, 300}, B = {700, 300}, HOME = {200, 600}, PART = {800, 600};

/// Scenes in which something can't be seen or done. What is left must be enough to win them.
struct UnseenThings : PaintedBranch<TemplatePlay>
{
    // The id of the map scene. It has nothing to do with the 20 in the tables, which is a kind of
    // game.
    static constexpr int BRANCH_MAP = 20;
    static constexpr int DOG = 9; // a skeleton

    UnseenThings()
    {
        app_settings = On("enable_custom_status_bar");
        AddFile("9.zip", MakeArchive(DogFiles()));
    }

    /// Enters the scene from a map with the bar "joy", which begins at 20.
    void Play(int kind, const std::string& settings, const std::string& objects)
    {
        // The bar is an object of the map and not of the scene under test, so the scene is entered
        // through the map, by a tap on its link.
        const std::string bar = Object("status_bar", 55, GREEN, {100, 700},
                                       Setting("status_bar_id", "joy") + Setting("status_life", "0"));
        const std::string link =
            Object("gameplay_obj", 12, RED, {500, 400}, "", Tag("link_scene_id", int(PLAYED)));
        Leave();
        // The scene before is left first, and joy is then set to 20, whatever earlier play made of
        // it. The rows of a table thus begin alike.
        SavedData::Set("joy", 20);
        Open(Scene(START, FIRST, BRANCH_MAP) + Scene(MAP, BRANCH_MAP, 0, "", bar + link, Resources(files)) +
             Scene(kind, PLAYED, NEXT, settings, objects, Resources(files)) + Scene(ABOUT, NEXT, BRANCH_MAP));
        Tap(Point{500, 400});
        // A failure here leaves Play but not the test that called it, so the caller still runs its
        // next steps.
        ASSERT_EQ(SceneAfter(), PLAYED);
    }
    static std::string ShownAbove(int joy)
    {
        // As joy is 20 on entry, a thing with the limit 50 is hidden from the start. With the
        // limit 10 it is in sight until SetJoy(5) takes the bar below it.
        return Markup::Items("show_or_hide_on_stat",
                             {{"status_id", "joy"}, {"action", "Show"}, {"value", std::to_string(joy)}});
    }
    static std::string SetsJoy(int joy)
    {
        // The table row that uses this passes 60, which lies above both limits, 10 and 50, and so
        // would show the thing again if it could be tapped.
        return Markup::Items("set_status_amount", {{"value", "joy"}, {"amount", std::to_string(joy)}});
    }
    /// Moves a thing beyond the right edge of the screen.
    static std::string Beyond(std::string thing)
    {
        const std::string tag = "<pos_x>";
        // The position moves past the tag before the digits go in, so the next search starts
        // behind this tag and the loop comes to an end. An x of 800 becomes 15800. A string with
        // several objects has all of them changed.
        for (size_t at = 0; (at = thing.find(tag, at)) != std::string::npos;)
            thing.insert(at += tag.size(), "15"); // before 300 or so
        return thing;
    }
    void SetJoy(int joy)
    {
        // Things react to the bar while frames run, so two of them pass before the next touch.
        GuiStatusBar::SetStatus(joy, "joy");
        Frames(2);
    }

    static std::string Thing(int subtype, int image, Point at, const std::string& settings = "",
                             const std::string& more = "")
    {
        return Object("gameplay_obj", subtype, image, at, settings, more);
    }
    static std::string Target(int image, Point at) { return Object("target", 25, image, at); }
    /// Something that is hidden until a tap on another thing shows it.
    static std::string Hides()
    {
        // Such a thing needs an obj_id, because Shows names the one to bring back by its id.
        return Markup::Items("hide_ani", {{"keyword", "hide"}}) +
               Markup::Items("show_ani", {{"keyword", "fade_in"}});
    }
    static std::string Shows(const char* id)
    {
        return Markup::Items("show_or_hide_objs", {{"value", "show"}, {"second_value", id}});
    }
    static std::string Picture(const char* id, Point at, const std::string& settings)
    {
        return Object("image", 0, BLUE, at, Setting("obj_id", id) + settings);
    }
    static std::string Pair(const std::string& settings = "")
    {
        // Two cards with the same picture make a pair. The settings go to the first alone, so a
        // hidden or untouchable card leaves a partner in sight that has no match.
        return Thing(22, RED, {}, settings, Tag("back_image", "res2")) +
               Thing(22, RED, {}, "", Tag("back_image", "res2"));
    }
    static std::string Fading(Point at, const std::string& settings = "", const char* repeat = "1")
    {
        return Layer(RED_SHEET,
                     Markup::Items("interactive_ani", {{"keyword", "fade"},
                                                       {"preset", "fade_out"},
                                                       {"speed", "2"},
                                                       {"amount", "100"},
                                                       {"repeat", repeat}}) +
                         settings,
                     at);
    }
    static std::string Key(const char* id, Point at, const std::string& settings = "")
    {
        return Thing(2, RED, at, Setting("obj_id", id) + settings);
    }
    static std::string Steps()
    {
        return Thing(48, RED, {500, 100}, Setting("object_link", "a")) +
               Thing(48, RED, {600, 100}, Setting("object_link", "b"));
    }

    // What the child does with the rest
    void TapA() { Tap(A); }
    void TapB() { Tap(B); }
    // Taps both slots of kind 57, so that the row does not depend on which of them holds the card
    // that is left.
    void TapBoth()
    {
        Tap(A);
        Tap(B);
    }
    void RubA()
    {
        // The finger rubs from 100 above and left of A and stays down for a second before it lets
        // go at the opposite corner.
        Hold(A);
        Scrub(40, A - Point{100, 100});
        Wait(1);
        LetGo(A + Point{100, 100});
    }
    void RubAWithTool()
    {
        // Starts at HOME, where the rows put the tool, so the finger takes the tool along to A.
        Hold(HOME);
        Scrub(20, A - Point{100, 100});
        Wait(1);
        LetGo(A + Point{100, 100});
    }
    void DragToA() { Drag(HOME, A); }
    void CarryToA()
    {
        Hold(HOME);
        // Passes over (300, 500), where the load lies in the rows of kind 30, then waits at A with
        // the finger down for the load to be delivered.
        Slide({300, 500});
        Slide(A);
        Wait(1);
        LetGo(A);
    }
    void TurnThePair()
    {
        const auto game = window->game.As<Template27Play>();
        // This is a copy of the list, so the loop keeps its two cards whatever the first tap does
        // to the game's own.
        const auto cards = game->cards;
        for (size_t i = 0; i < 2; i++)
            Tap(cards[i]->ToStage({}));
    }
    void CutA()
    {
        Hold(A - Point{150, 0});
        // The 31 steps of 10 draw a level stroke through A, from 150 on its left to 150 on its
        // right.
        for (double x = -150; x <= 150; x += 10)
            Slide(A + Point{x, 0});
        LetGo(A + Point{150, 0});
    }
    void Nothing() {}
    // For rows in which the thing has to vanish before anything was touched.
    void LoseJoy() { SetJoy(5); }
};

// A row of HIDDEN: a scene that can be won with objects alone, plus one thing that is added in
// flawed forms. Since rest plays what is left, NEXT is reached when the game has given the thing
// up.
struct Flawed
{
    const char* title;
    int kind;
    std::string settings;
    std::string objects; // the part before the thing's own settings
    // Builds the thing from the settings that flaw it. It is called with ShownAbove(50), with
    // ShownAbove(10), or with an empty string, in which case Beyond moves the result.
    std::function<std::string(const std::string&)> thing;
    // A pointer to a method of the fixture, since the tables exist outside any test. The loops
    // call it on the test that is running.
    void (UnseenThings::*rest)();
};

using Scene = UnseenThings;

/// Each scene is played with a thing that is hidden from the start, with one that is hidden during play, and
/// with one that stands beside the screen.
const Flawed HIDDEN[] = {
    {"20: a card", 20, "",
     Scene::Thing(2, Scene::RED, HOME) + Scene::Target(Scene::RED, A) + Scene::Target(Scene::BLUE, B),
     [](auto& how) { return Scene::Thing(2, Scene::BLUE, PART, how); }, &Scene::DragToA},
    {"21: a right card", 21, "", Scene::Thing(3, Scene::RED, A),
     [](auto& how) { return Scene::Thing(3, Scene::RED, B, how); }, &Scene::TapA},
    {"21: a card that only its own tap would show", 21, "", Scene::Thing(3, Scene::RED, A),
     [](auto& how) { return Scene::Thing(3, Scene::RED, B, how + Scene::SetsJoy(60)); }, &Scene::TapA},
    {"21: the tool", 21, "", Scene::Thing(3, Scene::RED, A),
     [](auto& how) { return Scene::Tool(HOME, 1, how); }, &Scene::TapA},
    {"21: the tool's part", 21, "", Scene::Thing(3, Scene::RED, A) + Scene::Tool(HOME, 1),
     [](auto& how) { return Scene::Part(PART, how); }, &Scene::DragToA},
    {"23: a layer", 23, "", Scene::Layer(Scene::RED_SHEET, "", A),
     [](auto& how) { return Scene::Layer(Scene::RED_SHEET, how, B); }, &Scene::RubA},
    {"23: the tool", 23, "", Scene::Layer(Scene::RED_SHEET, "", A),
     [](auto& how) { return Scene::Tool(HOME, 1, how); }, &Scene::RubA},
    {"23: the tool's part", 23, "", Scene::Layer(Scene::RED_SHEET, "", A) + Scene::Tool(HOME, 1),
     [](auto& how) { return Scene::Part(PART, how); }, &Scene::RubAWithTool},
    {"27: a card", 27, "", Scene::Pair(), [](auto& how) { return Scene::Pair(how); }, &Scene::TurnThePair},
    {"30: a load", 30, "",
     Scene::Target(Scene::RED, A) + Scene::Target(Scene::BLUE, B) + Scene::Thing(2, Scene::RED, {300, 500}) +
         Scene::Tool(HOME, 1),
     [](auto& how) { return Scene::Thing(2, Scene::BLUE, PART, how); }, &Scene::CarryToA},
    {"34: a layer", 34, "", Scene::Fading(A), [](auto& how) { return Scene::Fading(B, how); }, &Scene::RubA},
    {"34: the tool", 34, "", Scene::Fading(A), [](auto& how) { return Scene::Tool(HOME, 1, how); },
     &Scene::RubA},
    {"34: the tool's part", 34, "", Scene::Fading(A) + Scene::Tool(HOME, 1),
     [](auto& how) { return Scene::Part(PART, how); }, &Scene::RubAWithTool},
    {"40: a layer", 40, "", Scene::Layer(Scene::RED_SHEET, "", A),
     [](auto& how) { return Scene::Layer(Scene::RED_SHEET, how, B); }, &Scene::RubA},
    {"40: the tool", 40, "", Scene::Layer(Scene::RED_SHEET, "", A),
     [](auto& how) { return Scene::Tool(HOME, 1, how); }, &Scene::RubA},
    {"40: the tool's part", 40, "", Scene::Layer(Scene::RED_SHEET, "", A) + Scene::Tool(HOME, 1),
     [](auto& how) { return Scene::Part(PART, how); }, &Scene::RubAWithTool},
    {"42: a picture", 42, Setting("slices", "2"), Scene::Layer(Scene::RED_SHEET, "", A),
     [](auto& how) { return Scene::Layer(Scene::RED_SHEET, how, B); }, &Scene::CutA},
    {"42: the knife", 42, Setting("slices", "2"), Scene::Layer(Scene::RED_SHEET, "", A),
     [](auto& how) { return Scene::Tool(HOME, 1, how); }, &Scene::CutA},
    {"55: a button of the sequence", 55, "", Scene::Key("b", B) + Scene::Steps(),
     [](auto& how) { return Scene::Key("a", A, how); }, &Scene::TapB},
    {"55: a button in any order", 55, Setting("must_click_in_sequence", "0"), Scene::Key("a", A),
     [](auto& how) { return Scene::Key("b", B, how); }, &Scene::TapA},
    {"57: a card", 57, "", Scene::Target(Scene::RED, A) + Scene::Thing(2, Scene::RED, {}),
     [](auto& how) { return Scene::Target(Scene::RED, B) + Scene::Thing(2, Scene::RED, {}, how); },
     &Scene::TapBoth},
};

TEST_F(UnseenThings, WhatIsHiddenIsNotNeeded)
{
    const std::pair<const char*, std::function<std::string(const Flawed&)>> WAYS[] = {
        {"hidden from the start", [](auto& row) { return row.thing(ShownAbove(50)); }},
        {"hidden during play", [](auto& row) { return row.thing(ShownAbove(10)); }},
        {"beside the screen", [](auto& row) { return Beyond(row.thing("")); }}};
    for (const auto& [way, thing] : WAYS) {
        for (const Flawed& row : HIDDEN) {
            // The pointer in way was copied from WAYS itself, so comparing pointers is enough and
            // no text is compared. The index 2 has to follow if the ways change their order.
            if (row.kind == 27 && way == WAYS[2].first) // it lays out its cards itself
                continue;
            SCOPED_TRACE(std::string(row.title) + ", " + way);
            Play(row.kind, row.settings, row.objects + thing(row));
            Wait(0.5);
            // The thing has been in its first state for half a second. Now joy falls below 10,
            // which hides it in the second way and changes nothing in the other two.
            SetJoy(5);
            (this->*row.rest)();
            EXPECT_EQ(SceneAfter(10), NEXT);
        }
    }
}

TEST_F(UnseenThings, WhatHidesAfterATapIsNotNeededEither)
{
    Play(20, "",
         Target(RED, A) + Target(BLUE, B) + Thing(2, RED, HOME) + Thing(2, BLUE, PART, ShownAbove(10)));
    // The card is touched but not placed before it hides. Having been touched must not make it
    // needed; the tool in the next scene is treated alike.
    Tap(PART);
    SetJoy(5);
    DragToA();
    EXPECT_EQ(SceneAfter(), NEXT);
    Play(21, "", Thing(3, RED, A) + Tool(HOME, 1, ShownAbove(10)));
    Tap(HOME);
    SetJoy(5);
    TapA();
    EXPECT_EQ(SceneAfter(), NEXT);
    // The tap on A raises joy to 60, and SetJoy(5) then hides B. From here on another tap on A
    // would be needed to show B, but A has been used up.
    Play(21, "", Thing(3, RED, A, SetsJoy(60)) + Thing(3, RED, B, ShownAbove(10)));
    TapA();
    SetJoy(5);
    EXPECT_EQ(SceneAfter(), NEXT) << "the card that would show it has gone";
}

// Like Flawed, but with the whole scene in objects. The type serves both HOPELESS, where the scene
// must be won, and NOT_WON, where it must not, so the table in which a row stands decides what is
// expected.
struct Stuck
{
    const char* title;
    int kind;
    std::string settings;
    std::string objects;
    void (UnseenThings::*rest)();
};

/// Here the thing is in plain sight, but no child could finish it.
const Stuck HOPELESS[] = {
    {"20: more targets than cards", 20, "",
     Scene::Target(Scene::RED, A) + Scene::Target(Scene::RED, B) + Scene::Thing(2, Scene::RED, HOME),
     &Scene::DragToA},
    {"20: a target beside the screen", 20, "",
     Scene::Target(Scene::RED, A) + Scene::Target(Scene::BLUE, {1200, 300}) +
         Scene::Thing(2, Scene::RED, HOME) + Scene::Thing(2, Scene::BLUE, PART),
     &Scene::DragToA},
    {"20: a card that ignores touches", 20, "",
     Scene::Target(Scene::RED, A) + Scene::Target(Scene::BLUE, B) + Scene::Thing(2, Scene::RED, HOME) +
         Scene::Thing(2, Scene::BLUE, PART, Scene::On("tap_through")),
     &Scene::DragToA},
    {"20: a card that is too dear", 20, "",
     Scene::Target(Scene::RED, A) + Scene::Target(Scene::BLUE, B) + Scene::Thing(2, Scene::RED, HOME) +
         Scene::Thing(2, Scene::BLUE, PART, Setting("coin_price", "5000")),
     &Scene::DragToA},
    {"20: only a card that has been placed would show it", 20, "",
     Scene::Target(Scene::RED, A) + Scene::Target(Scene::BLUE, B) +
         Scene::Thing(2, Scene::RED, HOME, Scene::Shows("b")) +
         Scene::Thing(2, Scene::BLUE, PART, Setting("obj_id", "b") + Scene::Hides()),
     &Scene::DragToA},
    {"21: a picture that shows it stands beside the screen", 21, "",
     Scene::Thing(3, Scene::RED, A) +
         Scene::Thing(3, Scene::RED, B, Setting("obj_id", "b") + Scene::Hides()) +
         Scene::Picture("c", {1300, 300}, Scene::Shows("b")),
     &Scene::TapA},
    {"23: only a layer that has been rubbed away would show it", 23, "",
     Scene::Layer(Scene::RED_SHEET, Scene::Shows("b"), A) +
         Scene::Layer(Scene::RED_SHEET, Setting("obj_id", "b") + Scene::Hides(), B),
     &Scene::RubA},
    {"30: only a load that has been delivered would show it", 30, "",
     Scene::Target(Scene::RED, A) + Scene::Target(Scene::BLUE, B) +
         Scene::Thing(2, Scene::RED, {300, 500}, Scene::Shows("b")) +
         Scene::Thing(2, Scene::BLUE, PART, Setting("obj_id", "b") + Scene::Hides()) + Scene::Tool(HOME, 1),
     &Scene::CarryToA},
    {"21: a card that ignores touches", 21, "",
     Scene::Thing(3, Scene::RED, A) + Scene::Thing(3, Scene::RED, B, Scene::On("tap_through")), &Scene::TapA},
    {"21: a card without a picture", 21, "", Scene::Thing(3, Scene::RED, A) + Scene::Thing(3, 0, B),
     &Scene::TapA},
    {"27: a card that ignores touches", 27, "", Scene::Pair() + Scene::Pair(Scene::On("tap_through")),
     &Scene::TurnThePair},
    {"28: a wheel beside the screen", 28, "", Scene::Thing(2, Scene::RED, {1500, 400}), &Scene::Nothing},
    {"30: more places than loads", 30, "",
     Scene::Target(Scene::RED, A) + Scene::Target(Scene::RED, B) + Scene::Thing(2, Scene::RED, {300, 500}) +
         Scene::Tool(HOME, 1),
     &Scene::CarryToA},
    {"30: a place beside the screen", 30, "",
     Scene::Target(Scene::RED, A) + Scene::Target(Scene::BLUE, {1200, 300}) +
         Scene::Thing(2, Scene::RED, {300, 500}) + Scene::Thing(2, Scene::BLUE, PART) + Scene::Tool(HOME, 1),
     &Scene::CarryToA},
    {"40: a shown layer and no tool", 40, "",
     Scene::Layer(Scene::RED_SHEET, "", A) + Scene::Layer(Scene::RED_SHEET, Scene::On("show_on_start"), B),
     &Scene::RubA},
    {"40: a shown layer and only its own tool", 40, "",
     Scene::Layer(Scene::RED_SHEET, "", A) + Scene::Layer(Scene::RED_SHEET, Scene::On("show_on_start"), B) +
         Scene::Tool(HOME, 1),
     &Scene::RubAWithTool},
    {"40: a layer for a tool that isn't there", 40, "",
     Scene::Layer(Scene::RED_SHEET, "", A) +
         Scene::Layer(Scene::RED_SHEET, Setting("tool_relation", "7"), B) + Scene::Tool(HOME, 1),
     &Scene::RubAWithTool},
    {"46: cups that ignore touches", 46, Setting("shuffle_amount", "0"),
     Scene::Thing(25, Scene::GREEN, A) + Scene::Thing(31, Scene::RED, A, Scene::On("tap_through")),
     &Scene::Nothing},
    {"49: a crop without a picture", 49, "", Scene::Thing(2, 0, B) + Scene::Thing(2, Scene::RED, A),
     &Scene::TapA},
    {"49: a crop that ignores touches", 49, "",
     Scene::Thing(2, Scene::RED, A) + Scene::Thing(2, Scene::RED, B, Scene::On("tap_through")), &Scene::TapA},
    {"55: a button that ignores touches", 55, "",
     Scene::Key("a", A, Scene::On("tap_through")) + Scene::Key("b", B) + Scene::Steps(), &Scene::TapB},
    {"57: a card that ignores touches", 57, "",
     Scene::Target(Scene::RED, A) + Scene::Thing(2, Scene::RED, {}, Scene::On("tap_through")),
     &Scene::Nothing},
};

TEST_F(UnseenThings, WhatNobodyCanFinishIsNotNeeded)
{
    // The bar plays no part in these rows, so joy is left as it is. Rows whose rest is Nothing
    // have to be won without a touch, such as the wheel beside the screen.
    for (const auto& row : HOPELESS) {
        SCOPED_TRACE(row.title);
        Play(row.kind, row.settings, row.objects);
        Wait(0.5);
        (this->*row.rest)();
        EXPECT_EQ(SceneAfter(10), NEXT);
    }
}

/// Here the child can't play yet, or the game has no end.
const std::string DEAR_TOOL =
    Scene::Tool(HOME, 1, Scene::On("lock_with_coins") + Setting("price_coins", "5000"));
// This string and DEAR_TOOL have to stay above NOT_WON. Globals of one file are initialised in the
// order of their definitions, and rows of the table are built from both.
const std::string TOOL_OF_LEVEL_9 = Scene::Tool(HOME, 1, Setting("lock_with_level", "9"));
// Small differences from HOPELESS turn the outcome. One RED card for two RED targets wins there
// but not here, where decorate_mode is on. A wheel beside the screen is passed over, while one
// that the bar hides is waited for. ShownAbove(50) hides a thing from the start, and
// ShownAbove(10) together with LoseJoy hides it before the first touch.
const Stuck NOT_WON[] = {
    {"20: the only card is too dear", 20, "",
     Scene::Target(Scene::RED, A) + Scene::Thing(2, Scene::RED, HOME, Setting("coin_price", "5000")),
     &Scene::Nothing},
    {"20: places and no cards", 20, "", Scene::Target(Scene::RED, A), &Scene::Nothing},
    {"20: more places than decorations", 20, Scene::On("decorate_mode"),
     Scene::Target(Scene::RED, A) + Scene::Target(Scene::RED, B) + Scene::Thing(2, Scene::RED, HOME),
     &Scene::DragToA},
    {"21: a tool that is too dear", 21, "", Scene::Thing(3, Scene::RED, A) + DEAR_TOOL, &Scene::Nothing},
    {"23: a tool for a higher level", 23, "", Scene::Layer(Scene::RED_SHEET, "", A) + TOOL_OF_LEVEL_9,
     &Scene::Nothing},
    {"30: a tool that is too dear", 30, "",
     Scene::Target(Scene::RED, A) + Scene::Thing(2, Scene::RED, B) + DEAR_TOOL, &Scene::Nothing},
    {"30: a hidden tool", 30, "",
     Scene::Target(Scene::RED, A) + Scene::Thing(2, Scene::RED, B) +
         Scene::Tool(HOME, 1, Scene::ShownAbove(50)),
     &Scene::Nothing},
    {"30: no places", 30, "", Scene::Thing(2, Scene::RED, B) + Scene::Tool(HOME, 1), &Scene::Nothing},
    {"34: a tool for a higher level", 34, "", Scene::Fading(A) + TOOL_OF_LEVEL_9, &Scene::Nothing},
    {"34: an animation that never ends", 34, "", Scene::Fading(A) + Scene::Fading(B, "", "0"), &Scene::RubA},
    {"40: a tool for a higher level", 40, "", Scene::Layer(Scene::RED_SHEET, "", A) + TOOL_OF_LEVEL_9,
     &Scene::Nothing},
    {"42: a knife for a higher level", 42, Setting("slices", "2"),
     Scene::Layer(Scene::RED_SHEET, "", A) + TOOL_OF_LEVEL_9, &Scene::Nothing},
    {"20: all cards are hidden", 20, Scene::On("target_accept_multi_obj"),
     Scene::Target(Scene::RED, A) + Scene::Thing(2, Scene::RED, HOME, Scene::ShownAbove(50)),
     &Scene::Nothing},
    {"21: the right card is hidden", 21, "",
     Scene::Thing(3, Scene::RED, A, Scene::ShownAbove(50)) + Scene::Thing(4, Scene::RED, B), &Scene::TapB},
    {"21: the only card hides before it is touched", 21, "",
     Scene::Thing(3, Scene::RED, A, Scene::ShownAbove(10)), &Scene::LoseJoy},
    {"21: the right card comes with more coins", 21, "",
     Scene::Thing(3, Scene::RED, A,
                  Markup::Items("action_if_coin_val_is_higher", {{"value", "hide"}, {"amount", "-1"}})),
     &Scene::Nothing},
    {"23: a hidden layer", 23, "", Scene::Layer(Scene::RED_SHEET, Scene::ShownAbove(50), A), &Scene::RubA},
    {"27: a hidden pair", 27, "", Scene::Pair(Scene::ShownAbove(50)), &Scene::Nothing},
    {"28: a hidden wheel", 28, "", Scene::Thing(2, Scene::RED, {500, 400}, Scene::ShownAbove(50)),
     &Scene::Nothing},
    {"28: the wheel hides before it is spun", 28, "",
     Scene::Thing(2, Scene::RED, {500, 400}, Scene::ShownAbove(10)), &Scene::LoseJoy},
    {"34: a hidden layer", 34, "", Scene::Fading(A, Scene::ShownAbove(50)), &Scene::RubA},
    {"40: a hidden layer", 40, "", Scene::Layer(Scene::RED_SHEET, Scene::ShownAbove(50), A), &Scene::RubA},
    {"40: a hidden layer and a tool", 40, "",
     Scene::Layer(Scene::RED_SHEET, Scene::ShownAbove(50), A) + Scene::Tool(HOME, 1), &Scene::RubAWithTool},
    {"42: a hidden picture", 42, Setting("slices", "2"),
     Scene::Layer(Scene::RED_SHEET, Scene::ShownAbove(50), A), &Scene::CutA},
    {"44: a hidden page", 44, "", Scene::Layer(Scene::RED_SHEET, Scene::ShownAbove(50), A), &Scene::Nothing},
    {"48: all the food is hidden", 48, "",
     Scene::Thing(38, Scene::BLUE, A) + Scene::Thing(36, Scene::GREEN, B) +
         Scene::Thing(35, Scene::RED, HOME, Scene::ShownAbove(50)),
     &Scene::Nothing},
    {"49: a hidden crop", 49, "", Scene::Thing(2, Scene::RED, A, Scene::ShownAbove(50)), &Scene::Nothing},
    {"55: a hidden button of the sequence", 55, "",
     Scene::Key("a", A, Scene::ShownAbove(50)) + Scene::Steps(), &Scene::Nothing},
    {"55: a hidden button in any order", 55, Setting("must_click_in_sequence", "0"),
     Scene::Key("a", A, Scene::ShownAbove(50)), &Scene::Nothing},
    {"57: the only card is too dear", 57, "",
     Scene::Target(Scene::RED, A) + Scene::Thing(2, Scene::RED, {}, Setting("give_coins_on_click", "-5000")),
     &Scene::Nothing},
};

TEST_F(UnseenThings, AGameThatCanNotBeFinishedYetIsNotWon)
{
    constexpr Point WAY_OUT = {950, 100};
    // This picture is added to the objects of each row. It stands apart from A, B, HOME and PART,
    // so the gestures do not touch it by accident.
    const std::string way_out = Picture("way out", WAY_OUT, Setting("scene_link", To(BRANCH_MAP)));
    for (const auto& row : NOT_WON) {
        SCOPED_TRACE(row.title);
        Play(row.kind, row.settings, row.objects + way_out);
        Wait(0.5);
        (this->*row.rest)();
        EXPECT_EQ(SceneAfter(3), PLAYED);
        // Three seconds without a win could also mean that the scene hangs. The tap shows that it
        // still takes touches and can be left for the map.
        Tap(WAY_OUT);
        EXPECT_EQ(SceneAfter(), BRANCH_MAP);
    }
}

TEST_F(UnseenThings, WhatPlayCanStillShowIsWaitedFor)
{
    // With the 5 coins set below, the first condition holds and the card is hidden. The pay for
    // the card at A has to lift the coins above 12. Then both conditions hold, and the one that
    // shows the card is expected to prevail.
    const std::string on_coins =
        Markup::Items("action_if_coin_val_is_higher", {{"value", "hide"}, {"amount", "0"}}) +
        Markup::Items("action_if_coin_val_is_higher", {{"value", "show"}, {"amount", "12"}});
    const struct
    {
        const char* title;
        std::string first, second, more;
        // The taps that win the row, in order. The list {A, HOME, PART} does without B, because
        // the picture at PART passes its touch on to the card there.
        std::vector<Point> taps;
    } CASES[] = {
        {"the coins for the first card show the second", "", on_coins, "", {A, B}},
        {"a tap on the first card shows the second", Shows("b"), Hides(), "", {A, B}},
        {"a tap on a picture shows it", "", Hides(), Picture("c", HOME, Shows("b")), {A, HOME, B}},
        {"a tap shows the picture that shows it",
         "",
         Hides(),
         Picture("c", HOME, Shows("d")) + Picture("d", PART, Hides() + Shows("b")),
         {A, HOME, PART, B}},
        {"a tap shows the picture that passes touches on to it",
         "",
         On("tap_through"),
         Picture("c", HOME, Shows("d")) + Picture("d", PART, Hides() + Setting("objects_links", "b")),
         {A, HOME, PART}},
        {"a skeleton passes touches on while it plays",
         "",
         On("tap_through"),
         Object("image", 0, DOG, B,
                Markup::Items("send_touch_if_anim_is_playing", {{"value", "idle"}, {"second_value", "b"}})),
         {A, B - Point{0, 20}}},
        {"a tap on a picture raises the bar that shows it",
         "",
         ShownAbove(10),
         Object("image", 0, BLUE, HOME,
                Markup::Items("set_status_amount", {{"value", "joy"}, {"amount", "60"}})),
         {A, HOME, B}},
        {"it appears after a while",
         "",
         Markup::Items("appear_ani",
                       {{"keyword", "hide"}, {"invert", "1"}, {"timeout", "2"}, {"start_timeout", "1"}}),
         "",
         {A, B}},
    };
    for (const auto& row : CASES) {
        SCOPED_TRACE(row.title);
        SavedData::coins = 5;
        Play(21, "",
             Thing(3, RED, A, row.first) + Thing(3, RED, B, Setting("obj_id", "b") + row.second) + row.more);
        // Hides the second card in the row about the bar, where it would be in sight at 20.
        SetJoy(5);
        for (const Point tap : row.taps) {
            // Checked before each tap, the last one included: the game has to wait three seconds
            // for a card that can't be seen yet instead of giving it up.
            EXPECT_EQ(SceneAfter(3), PLAYED);
            Tap(tap);
        }
        EXPECT_EQ(SceneAfter(), NEXT);
    }
}

TEST_F(UnseenThings, WhatIsCarriedBeyondTheEdgeIsStillNeeded)
{
    for (const int kind : {20, 30}) {
        Play(kind, "",
             Target(RED, A) + Target(BLUE, B) + Thing(2, RED, {300, 500}) + Thing(2, BLUE, PART) +
                 Tool(HOME, 1));
        // Delivers the RED one first, so that the BLUE one alone is left to win.
        CarryToA();
        Wait(1);
        Hold(HOME);
        Slide(PART);
        // The BLUE one is taken past the lower edge here and is out of sight, like the things in
        // HIDDEN. But it can still be brought back, so the game must not give it up.
        Slide({800, 900});
        EXPECT_EQ(SceneAfter(3), PLAYED) << kind;
        Slide(B);
        Wait(1);
        LetGo(B);
        EXPECT_EQ(SceneAfter(), NEXT) << kind;
    }
}

TEST_F(UnseenThings, AHiddenPageIsNotPaid)
{
    for (const int kind : {43, 44}) {
        SavedData::coins = 0;
        Play(kind, "", Layer(RED_SHEET, Coins(7), A) + Layer(BLUE_SHEET, Coins(20) + ShownAbove(10), B));
        // Hides the second page, which was in sight at 20. Of the 27 coins on both pages the 7 of
        // the first remain.
        SetJoy(5);
        Tap(scene->btn_next);
        EXPECT_EQ(SceneAfter(), NEXT);
        EXPECT_EQ(SavedData::coins, 7) << kind;
    }
}

TEST_F(UnseenThings, TheHandPassesOverWhatIsHiddenOrTooDear)
{
    // In both scenes A is the one card that can be played: B hides when joy falls to 5 in the
    // first and costs 5000 coins in the second.
    const std::pair<int, std::string> scenes[] = {{21, Thing(3, RED, A) + Thing(3, RED, B, ShownAbove(10))},
                                                  {20, Target(RED, HOME) + Target(BLUE, PART) +
                                                           Thing(2, RED, A) +
                                                           Thing(2, BLUE, B, Setting("coin_price", "5000"))}};
    for (const auto& [kind, objects] : scenes) {
        Play(kind, "", objects);
        SetJoy(5);
        // A single hint could point at A by luck. With an even choice between two cards, eight in
        // a row would do so once in 256 runs.
        for (int i = 0; i < 8; i++) { // it points at any card that counts
            // The object is read while the animation runs, and the loop then waits for its end, so
            // the next round sees a new hint.
            ASSERT_TRUE(Await([&] { return bool(scene->hint->activeAnimation); }, 10));
            EXPECT_EQ(scene->hint->activeObj->Position(), A) << kind;
            ASSERT_TRUE(Await([&] { return !scene->hint->activeAnimation; }, 10));
        }
    }
}

TEST_F(UnseenThings, ARunnerWhosePlayerIsHiddenIsPassedOver)
{
    for (const int kind : {24, 26, 29, 50}) {
        // No touch is made: with the player hidden from the start the scene has to move on by
        // itself. A hidden wheel or card in NOT_WON keeps its scene waiting instead.
        Play(kind, "", Object("player", 9, BLUE, A, ShownAbove(50)));
        EXPECT_EQ(SceneAfter(), NEXT) << kind;
    }
}

} // namespace
} // namespace Velm::Kivoro
