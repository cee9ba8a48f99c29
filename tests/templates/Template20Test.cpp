/*
 * Plays a scene in which cards are dragged onto targets, and checks where the cards rest, what
 * they pay and which scene follows. A test joins the markup of its objects and settings into
 * strings, `Play` builds a scene from them, and simulated fingers then act on it. Cards and
 * targets are numbered in the order of their markup, so `cards[1]` is the second card written.
 * `Rest` waits for a slide to finish, while `SceneAfter` waits for the next scene, after which
 * `scene` may be another object. Coins live in `SavedData` and outlast a scene, so a test that
 * plays several rounds has to account for them.
 */
#include "framework/Object/DragonBonesObject.h"
#include "framework/PopUps/PopupContinue.h"
#include "templates/PlayedBranch.h"
#include "templates/Template20/Template20Play.h"

namespace Velm::Kivoro
{
namespace
{

using namespace Runtime;

// Where cards begin, and where targets are
constexpr Point A = {200, 600}, B = {400, 600}, C = {600, 600};
constexpr Point X = {300, 300}, Y = {700, 300};

struct Template20Test : PlayedBranch<Template20Play>
{
    // A card belongs to the target with the same image, unless its `target_links` names a target
    // by `obj_id`. The image therefore decides the rules of a test as well as the look.
    static std::string Card(int image, Point at, const std::string& settings = "")
    {
        return Object("gameplay_obj", 2, image, at, settings);
    }
    // `more` takes tags that stand beside the settings, such as scale and rotation.
    static std::string Target(int image, Point at, const std::string& settings = "",
                              const std::string& more = "")
    {
        return Object("target", 25, image, at, settings, more);
    }
    // Card 0 belongs to target 0 at X and card 1 to target 1 at Y, so dragging from A to Y is a
    // wrong drop.
    static std::string Pairs() { return Card(RED, A) + Card(BLUE, B) + Target(RED, X) + Target(BLUE, Y); }
    static std::string Timer() { return Object("timer", 62, 0, {400, 20}); }
    // The offsets of 0 put the working area on the tool's middle, so a finger that slides the tool
    // to a card's place brings the area there too.
    static std::string Tool(Point at, const std::string& settings = "")
    {
        return Object("tool", 8, GREEN, at, settings,
                      Tag("area_x", 0) + Tag("area_y", 0) + Tag("area_scale", "0.5"));
    }

    void Play(const std::string& settings, const std::string& objects)
    {
        PlayedBranch::Play(20, settings, objects);
    }
    /// Where a card comes to rest.
    Point Rest(int card)
    {
        // A card that was let go is still on its way for some frames. Reading its place before the
        // slide ends would give a point between the drop and the goal, and rounding lets the tests
        // compare whole points.
        Await([&] { return !scene->cards[card]->IsSliding(); });
        const Point at = scene->cards[card]->Position();
        return {std::round(at.x), std::round(at.y)};
    }
};

TEST_F(Template20Test, IsWonWhenEveryCardLiesOnItsTargetAndPaysForEachOnce)
{
    // Only the first card names an amount, and only the second target is scaled and turned, so the
    // later checks can tell what each card took over.
    Play("", Card(RED, A, Setting("give_coins", "50")) + Card(BLUE, B) + Target(RED, X) +
                 Target(BLUE, Y, "", Tag("scale_x", 2) + Tag("scale_y", 2) + Tag("rotation", 90)));
    Drag(A, Y);
    EXPECT_EQ(Rest(0), A);
    // A drop 30 beside X is near enough to snap. The check that follows allows 14 to 30 beside X,
    // so it fails if the card jumps to the target at once.
    Drag(A, X + Point{30, 0});
    EXPECT_NEAR(scene->cards[0]->X(), X.x + 22, 8) << "it slides";
    EXPECT_EQ(Rest(0), X);
    EXPECT_FALSE(scene->targets[0]->IsVisible());
    // The coins are read after this second drag, so 50 also shows that a placed card isn't paid
    // again.
    Drag(X, C);
    EXPECT_EQ(Rest(0), X) << "a placed card stays";
    EXPECT_EQ(SavedData::coins, 50);

    // Held apart from `scene`, because its scale and rotation are read after the next scene has
    // come.
    const auto blue = scene->cards[1];
    Drag(B, Y + Point{0, 20});
    EXPECT_EQ(scene->state, TemplatePlay::STAT_ENABLED) << "until it has arrived";
    EXPECT_EQ(SceneAfter(), NEXT);
    EXPECT_EQ(SavedData::coins, 100) << "a card that names no amount gives the last one";
    EXPECT_NEAR(blue->ScaleX(), 2, 1e-6);
    EXPECT_NEAR(blue->Rotation(), 90, 1e-6);
}

// Press, move and release come without a frame between them. The card has to be looked up at the
// point of the press, since the finger is already at X when the scene gets to run.
TEST_F(Template20Test, AFlickWithinOneFrameCarriesTheCardThatItBeganOn)
{
    Play("", Pairs());
    Press(A);
    Move(X);
    LetGo(X);
    EXPECT_EQ(Rest(0), X);
}

TEST_F(Template20Test, ACardSnapsWithinTheReachOfATargetThatItMayUse)
{
    // The reach ends just below 80: 79 snaps and 80 goes home. An `indicator_size` of 2 doubles
    // it, so 159 still snaps. With `fall` a card drops onto a target 150 below it but doesn't rise
    // to one above. A link to "y" beats the matching image, so X refuses the card, while a link
    // that no target answers to leaves the image in charge.
    const struct
    {
        std::string scene, card, target;
        Point dropped, rests;
    } cases[] = {
        {"", "", "", X + Point{79, 0}, X},
        {"", "", "", X + Point{80, 0}, A},
        {"", "", Setting("indicator_size", "2"), X + Point{159, 0}, X},
        {"", On("fall"), "", X + Point{20, -150}, X},
        {"", On("fall"), "", X + Point{20, 150}, A},
        {On("go_to_correct"), "", "", Y, X},
        {On("decorate_mode"), "", "", Y, Y},
        {On("target_accept_multi_obj"), "", "", Y, Y},
        {"", Setting("target_links", "y"), "", Y, Y},
        {"", Setting("target_links", "y"), "", X, A},
        {"", Setting("target_links", "nobody"), "", X, X},
    };
    for (const auto& c : cases) {
        // The blue card is never placed, so the scene is still open when the resting place is
        // read.
        Play(c.scene, Card(RED, A, c.card) + Card(BLUE, B) + Target(RED, X, c.target) +
                          Target(BLUE, Y, Setting("obj_id", "y")));
        Drag(A, c.dropped);
        EXPECT_EQ(Rest(0), c.rests) << c.scene << c.card << c.target << c.dropped.x;
    }
}

// Two fingers let go together. The amounts differ so that the sum tells what went wrong: 3 or 40
// means a card was missed, 6 or 80 that one was paid for both, and only 3 + 40 = 43 is right.
TEST_F(Template20Test, CardsThatLandInOneFrameAreAllPaid)
{
    Play("", Card(RED, A, Setting("give_coins", "3")) + Card(BLUE, B, Setting("give_coins", "40")) +
                 Target(RED, X) + Target(BLUE, Y));
    Hold(A, 1);
    Hold(B, 2);
    Slide(X, 1);
    Slide(Y, 2);
    Lift(X, 1);
    Lift(Y, 2);
    EXPECT_EQ(SceneAfter(), NEXT);
    EXPECT_EQ(SavedData::coins, 43);
}

// The second finger lands 5 beside the card's middle and becomes its only guide. The first
// finger's later slide to {100, 100} must have no effect, and the tolerance of 10 leaves room for
// the 5 between finger and card.
TEST_F(Template20Test, ASecondFingerTakesTheCardOver)
{
    Play("", Pairs());
    Hold(A, 1);
    Slide({250, 450}, 1);
    Hold({255, 455}, 2);
    Slide({500, 400}, 2);
    Slide({100, 100}, 1);
    EXPECT_NEAR(scene->cards[0]->X(), 500, 10);
}

// An ordinary target is hidden once its card has arrived. One that accepts several cards has to
// stay visible for the next.
TEST_F(Template20Test, ATargetForManyCardsShowsAgainAtOnce)
{
    Play(On("decorate_mode") + Setting("complete_when_all_targets_used", "0") + On("target_accept_multi_obj"),
         Card(RED, A) + Card(BLUE, B) + Target(RED, X));
    Drag(A, X);
    EXPECT_TRUE(scene->targets[0]->IsVisible());
}

// The picture in the corner is neither card nor target, yet it has to play its `wrong_ani` too. It
// is written last, which makes it `objects.back()`.
TEST_F(Template20Test, AWrongDropMakesEverythingAnswer)
{
    Play("", Pairs() + Object("image", 0, GREEN, C, Setting("wrong_ani", "jump", "keyword")));
    Drag(A, Y);
    EXPECT_TRUE(scene->objects.back()->motion.IsPlaying("wrong_ani"));
}

// With `snap_on_hover` the card leaves the finger as soon as it comes within reach, so it stays at
// X while the finger goes on to C.
TEST_F(Template20Test, ACardLandsUnderTheFingerAndChangesItsLook)
{
    // No card belongs to the green target. It stays empty and so keeps the scene from ending
    // before the looks are checked.
    Play("", Card(RED, A, On("snap_on_hover") + Setting("correct_image", "res4")) +
                 Card(BLUE, B, On("disappear")) + Target(RED, X) + Target(BLUE, Y) + Target(GREEN, C));
    Hold(A);
    Slide(X + Point{50, 0});
    Slide(C);
    EXPECT_EQ(Rest(0), X);
    // The card now shows `res4`, which reaches 128 to the left of its middle: 300 - 128 = 172.
    EXPECT_NEAR(scene->cards[0]->BoundsIn(nullptr).Left(), X.x - 128, 0.5);
    LetGo(C);
    Drag(B, Y);
    Wait(1);
    EXPECT_FALSE(scene->cards[1]->IsVisible());
}

// A `spawn_count` of 2 means two cards besides the one that is written, three in all. The fourth
// drag finds the pile empty, although a target at B is still free to take a card.
TEST_F(Template20Test, APileGivesOneCardMoreThanItsCount)
{
    Play(On("decorate_mode"), Card(RED, A, Setting("spawn_count", "2")) + Target(RED, X) + Target(RED, Y) +
                                  Target(RED, C) + Target(RED, B));
    for (const Point target : {X, Y, C, B})
        Drag(A, target);
    ASSERT_EQ(scene->cards.size(), 3u);
    EXPECT_EQ(Rest(0), X);
    EXPECT_EQ(Rest(1), Y);
    EXPECT_EQ(Rest(2), C);
}

// A shuffle has to change the place that a card returns to, and not just where it is first shown.
TEST_F(Template20Test, ShuffledCardsKeepTheirNewHomes)
{
    std::set<double> homes_of_first;
    for (int round = 0; round < 8; round++) {
        Play(On("randomize_pos"), Pairs() + Card(GREEN, C));
        const Point home = Rest(0);
        // The three places share one height, so comparing x is enough. A set of three also proves
        // that no two cards got the same place.
        EXPECT_EQ((std::set{home.x, Rest(1).x, Rest(2).x}), (std::set{A.x, B.x, C.x}));
        // Y belongs to the blue card, so the red one is refused and has to go back to its shuffled
        // place, which may differ from A.
        Drag(home, Y);
        EXPECT_EQ(Rest(0), home);
        homes_of_first.insert(home.x);
    }
    // If the shuffle is even, the first card gets the same one of three places in all eight rounds
    // with a chance of 1 in 3^7 = 2187.
    EXPECT_GT(homes_of_first.size(), 1u);
}

TEST_F(Template20Test, APickedCardComesAsFarUpAsTheSceneSays)
{
    // The scene holds five objects: two cards at 0 and 1, two targets at 2 and 3, and the picture
    // at 4. Layer 4 is the very top, 3 lies above both targets but under the picture, and 2 is
    // right above the card's own target, as the others move down by one. An unknown value of
    // `put_on_top` still outranks `picked_on_top`, so the card stays at 0.
    const std::pair<std::string, int> cases[] = {
        {"", 0},
        {On("picked_on_top"), 4},
        {Setting("put_on_top", "template20_put_top"), 4},
        {Setting("put_on_top", "template20_put_top_object"), 3},
        {Setting("put_on_top", "template20_put_at_target_index"), 2},
        {Setting("put_on_top", "sideways") + On("picked_on_top"), 0},
    };
    for (const auto& [settings, layer] : cases) {
        Play(settings + Setting("targets_always_on_top", "0"), Pairs() + Object("image", 0, GREEN, C));
        Drag(A, X);
        // The display container and the scene's own list are separate, and both must show the same
        // order after the move.
        EXPECT_EQ(scene->obj_cont->IndexOf(scene->cards[0].Get()), layer) << settings;
        EXPECT_EQ(scene->objects[layer], scene->cards[0].Get()) << settings;
    }
}

// The first round picks the large card itself and the second another card. In both, the pick
// changes the order of the objects, and afterwards the large card must still be found 60 beside
// its middle.
TEST_F(Template20Test, APickedCardCanBeTakenAgainWhereATargetCoversIt)
{
    const std::string large = Object("gameplay_obj", 2, RED, A, "", Tag("scale_x", 4) + Tag("scale_y", 4));
    const Point ring = {60, 0};
    for (const Point picked_before : {A + ring, B}) {
        Play(On("picked_on_top"), Target(BLUE, A) + Target(RED, X) + large + Card(GREEN, B));
        // C is farther than the reach from both targets, so this drag picks the card up and sends
        // it home without placing it.
        Drag(picked_before, C);
        ASSERT_EQ(Rest(0), A);
        ASSERT_EQ(Rest(1), B);
        Drag(A + ring, X + ring);
        EXPECT_EQ(Rest(0), X);
    }
}

// Picking with `picked_on_top` reorders the objects. Two releases that fall into the same frame
// must still both be handled, with neither card passed over.
TEST_F(Template20Test, TwoCardsThatAreLetGoAtOnceBothPlayTheirEnd)
{
    const std::string end = Setting("touch_end_ani", "jump", "keyword");
    Play(On("picked_on_top"), Card(RED, A, end) + Card(BLUE, B, end) + Target(RED, X) + Target(BLUE, Y));
    Hold(A, 1);
    Hold(B, 2);
    Lift(A, 1);
    Lift(B, 2);
    Frames(2);
    for (const auto& card : scene->cards)
        EXPECT_TRUE(card->motion.IsPlaying("touch_end_ani"));
}

TEST_F(Template20Test, DecorationsShareATargetUntilAllAreUsed)
{
    // The green target matches neither card by image, and decoration mode accepts them all the
    // same. With `complete_when_all_targets_used` off, the one used target doesn't end the scene;
    // the second card does.
    Play(On("decorate_mode") + Setting("complete_when_all_targets_used", "0"),
         Card(RED, A) + Card(BLUE, B) + Target(GREEN, X));
    Drag(A, X);
    EXPECT_TRUE(scene->targets[0]->IsVisible());
    EXPECT_EQ(SceneAfter(1), PLAYED);
    Drag(B, X);
    EXPECT_EQ(SceneAfter(), NEXT);
    // Neither card names an amount, so each pays the default of 10.
    EXPECT_EQ(SavedData::coins, 20);
}

// With `correct_on_scene_end` a wrong target keeps its card until the arrangement is full. Only
// then is it judged, and a wrong one freezes the scene before it starts afresh under the same
// number.
TEST_F(Template20Test, AWrongArrangementStartsTheSceneAgain)
{
    Play(On("correct_on_scene_end"), Pairs());
    Drag(A, Y);
    Drag(B, X);
    EXPECT_TRUE(Await([&] { return scene->state == TemplatePlay::STAT_FREEZE; }));
    EXPECT_EQ(SceneAfter(), PLAYED);
    Drag(A, X);
    Drag(B, Y);
    EXPECT_EQ(SceneAfter(), NEXT);
}

TEST_F(Template20Test, ContinuingAfterAWrongArrangementSendsTheCardsHome)
{
    // The second round uses cards that vanish on landing. They have to be back and ready to be
    // taken after the player continues.
    for (const std::string& card : {std::string(), On("disappear")}) {
        Play(On("correct_on_scene_end") + On("show_popup_to_continue"),
             Card(RED, A, card) + Card(BLUE, B, card) + Target(RED, X) + Target(BLUE, Y));
        Drag(A, Y);
        Drag(B, X);
        ASSERT_TRUE(Await([&] { return window->state == GamePlay::STAT_CONTINUE_POPUP; }));
        // Stands in for the player's choice in the pop-up. The wait after it gives the window time
        // to return to play and the cards time to go home.
        window->continue_popup->state = PopupContinue::STAT_CONTINUE_FOR_AD;
        Wait(2);
        ASSERT_EQ(window->state, GamePlay::STAT_PLAY);
        Drag(A, X);
        Drag(B, Y);
        EXPECT_EQ(SceneAfter(), NEXT) << card;
    }
}

// With `unsnap_objects` a wrong arrangement sends the cards home within the same scene, with
// neither a restart nor a `wrong_ani`. Payment waits for the right arrangement.
TEST_F(Template20Test, AWrongArrangementOfLooseCardsCanBeTriedAgain)
{
    for (const std::string& counting : {std::string(), On("target_accept_multi_obj")}) {
        Play(On("correct_on_scene_end") + On("unsnap_objects") + counting,
             Pairs() + Object("image", 0, GREEN, C, Setting("wrong_ani", "jump", "keyword")));
        Drag(A, Y);
        Drag(B, X);
        EXPECT_FALSE(Await([&] { return scene->objects.back()->motion.IsPlaying("wrong_ani"); }, 1.5));
        EXPECT_EQ(Rest(0), A);
        EXPECT_EQ(Rest(1), B);
        EXPECT_EQ(SavedData::coins, 0) << "a wrong arrangement pays nothing";
        Drag(A, X);
        // As long as the wrong arrangement took to be undone. A first card that lies right must
        // not be sent home while the second is still missing.
        Wait(1.5);
        EXPECT_EQ(Rest(0), X) << counting;
        Drag(B, Y);
        EXPECT_EQ(SceneAfter(), NEXT);
        // Sets the coins back to 0, because the next round again expects that nothing has been
        // paid.
        EXPECT_EQ(std::exchange(SavedData::coins, 0), 20);
    }
}

// The green card goes home with the two wrong ones. Its target must be free again, or the second
// drag to Z would be refused.
TEST_F(Template20Test, ACardThatWasRightInAWrongArrangementGoesBackToTheSamePlace)
{
    constexpr Point Z = {500, 150};
    Play(On("correct_on_scene_end") + On("unsnap_objects"), Pairs() + Card(GREEN, C) + Target(GREEN, Z));
    Drag(A, Y);
    Drag(B, X);
    Drag(C, Z);
    Wait(1.5);
    ASSERT_EQ(Rest(2), C);
    Drag(C, Z);
    EXPECT_EQ(Rest(2), Z);
}

TEST_F(Template20Test, ACardIsLetGoWhenTheFingerLeftWhileTheSceneStoodStill)
{
    // The second animation undoes the first, so a size of exactly 1 at the end shows that both ran
    // their full course or neither left a trace.
    const std::string swells =
        Markup::Items("touch_start_ani", {{"keyword", "scale"}, {"scale", "0.5,0.5"}, {"speed", "6"}}) +
        Markup::Items("touch_end_ani",
                      {{"keyword", "scale"}, {"scale", "0.5,0.5"}, {"speed", "6"}, {"invert", "1"}});
    // The pause lasts 1 or 6 frames, so the release is met at different moments of the swelling,
    // both for a card in the hand and for one that a tool carries.
    for (const auto& [with_tool, frames] : {std::pair{false, 1}, {false, 6}, {true, 1}, {true, 6}}) {
        Play("", Card(RED, A, swells) + Target(RED, X) + (with_tool ? Tool(C, swells) : ""));
        Hold(with_tool ? C : A);
        Slide(A);
        Slide({500, 450});
        Lift({500, 450});
        Frame(frames); // as behind a pop-up
        Wait(1);
        ASSERT_EQ(Rest(0), A) << with_tool;
        EXPECT_EQ(scene->cards[0]->ScaleX(), 1) << with_tool << frames;
        // Without a tool this compares 1 with 1, because `tools` is empty and must not be indexed.
        EXPECT_EQ(with_tool ? scene->tools[0]->ScaleX() : 1, 1) << frames;

        // A second grip shows that the lost release was really dealt with: had the card or tool
        // kept its old finger, the new one couldn't bring the card to X.
        Hold(with_tool ? C : A);
        Slide(A);
        Slide(X);
        LetGo(X);
        EXPECT_EQ(Rest(0), X) << with_tool;
    }
}

TEST_F(Template20Test, ACardTakesItsTargetsSizeAndTurnInTheHandAndItsOwnAtHome)
{
    // The blue target comes first and has no transform of its own. The card must look for the
    // target that it belongs to and not take the first in the list.
    Play(On("transform_on_click"),
         Card(RED, A) + Target(BLUE, B) +
             Target(RED, X, "", Tag("scale_x", 2) + Tag("scale_y", 2) + Tag("rotation", 90)));
    const auto card = scene->cards[0];
    Hold(A);
    Wait(0.5);
    EXPECT_EQ(Rest(0), A);
    EXPECT_NEAR(card->ScaleX(), 2, 1e-6);
    EXPECT_NEAR(card->Rotation(), 90, 1e-6);
    LetGo(A);
    Wait(0.5);
    EXPECT_NEAR(card->ScaleX(), 1, 1e-6);
    EXPECT_NEAR(card->Rotation(), 0, 1e-6);
}

TEST_F(Template20Test, TheCardThatLandsChoosesTheNextScene)
{
    // One row of the target's table: the `obj_id` of a card and the scene that it leads to.
    const auto row = [](const std::string& card, int to) {
        return Setting("on_snap_link_to_scene", To(to), "value", Item("second_value", card));
    };
    // Card "a" has two rows and the later one wins, so it leads to OTHER and not to FIRST. Card
    // "b" has none and goes to the usual next scene. In both rounds a single landing ends the
    // scene, although a card and a target are left, and nothing is paid.
    for (const auto& [from, next] : {std::pair{A, OTHER}, {B, NEXT}}) {
        Play(Setting("snap_action", Template20Play::ON_SNAP_LINK_TO_SCENE),
             Card(RED, A, Setting("obj_id", "a")) + Card(RED, B, Setting("obj_id", "b")) +
                 Target(RED, X, row("a", FIRST) + row("a", OTHER)) + Target(RED, Y));
        Drag(from, X);
        EXPECT_EQ(SceneAfter(), next);
        EXPECT_EQ(SavedData::coins, 0);
    }
}

TEST_F(Template20Test, ATargetLendsACardAnotherIdleAnimationAndSound)
{
    AddFile("5.zip", MakeArchive(DogFiles()));
    // At 44100 samples a second, 4410 last a tenth of a second at most. The sound can be playing
    // 0.6 seconds later only because it repeats.
    AddFile("6.mp3", EncodeSound(std::vector<float>(4410, 0.1f), SoundKind::MP3));
    const std::string lends = Setting("dog_idle_sound_res", "res6", "sound_res") +
                              Setting("play_dba_for_other_obj", "idle_ani", "value_1",
                                      Item("value_2", "dog") + Item("value_3", "hop"));
    Play(Setting("snap_action", Template20Play::ON_SNAP_OVERRIDE_IDLE) + On("unsnap_objects"),
         Card(5, A, Setting("obj_id", "dog")) + Card(BLUE, C) + Target(5, X, lends) + Target(BLUE, Y));
    const auto dog = scene->cards[0];
    // The middle of the dog's picture isn't taken to be its position. Gripping the picture's
    // middle and shifting the drop by the same amount brings the position itself to X.
    const Point grip = dog->BoundsIn(nullptr).Centre() - A;
    Drag(A + grip, X + grip);
    EXPECT_TRUE(dog->dragon_bones_obj->AnimationIsPlaying("hop"));
    const auto sound = dog->sounds.back();
    Wait(0.6);
    EXPECT_EQ(sound->state, VelmSound::STAT_PLAYING);
    // Taking the dog off the target ends the loan, so the borrowed sound and animation both have
    // to stop.
    Hold(X + grip);
    EXPECT_EQ(sound->state, VelmSound::STAT_STOPPED);
    EXPECT_FALSE(dog->dragon_bones_obj->AnimationIsPlaying("hop"));
}

// The player starts without coins, so the first drag fails. The blue card earns the 10 that the
// lock costs, and the tap spends them. The green target stays empty to keep the scene open that
// long.
TEST_F(Template20Test, ALockedCardIsBoughtBeforeItMoves)
{
    const std::string objects = Card(BLUE, B) + Card(RED, A, Setting("coin_price", "10")) + Target(RED, X) +
                                Target(BLUE, Y) + Target(GREEN, C);
    Play("", objects);
    Drag(A, X);
    EXPECT_EQ(Rest(1), A);
    Drag(B, Y);
    Wait(2);
    Tap(A);
    EXPECT_EQ(SavedData::coins, 0);
    EXPECT_EQ(SavedData::GetInt("scene_10_locked_obj_id_1"), 1);
    Wait(2);
    Drag(A, X);
    EXPECT_EQ(Rest(1), X);
}

// A picture lies at the same place as the card. Once the lock is gone, the touch must reach the
// card and not the picture.
TEST_F(Template20Test, ABoughtCardCanBeTakenFromThePictureThatItLiesOn)
{
    SavedData::coins = 10;
    Play("", Object("image", 0, WIDE, A) + Card(RED, A, Setting("coin_price", "10")) + Card(BLUE, B) +
                 Target(RED, X) + Target(BLUE, Y));
    Tap(A);
    ASSERT_EQ(SavedData::coins, 0);
    Wait(1); // until the padlock has opened
    Drag(A, X);
    EXPECT_EQ(Rest(0), X);
}

TEST_F(Template20Test, WithoutCoinsAPricedCardIsFree)
{
    app_settings = Setting("coins_enabled", "0");
    Play("", Card(RED, A, Setting("coin_price", "10")) + Target(RED, X) + Card(BLUE, B) + Target(BLUE, Y));
    Drag(A, X);
    EXPECT_EQ(Rest(0), X);
}

TEST_F(Template20Test, WithoutLevelsAToolThatAsksForOneIsOpen)
{
    for (const bool has_levels : {true, false}) {
        // Set before `Play`, because the scene is built with these settings.
        app_settings = Setting("level_up_enabled", has_levels ? "1" : "0");
        Play("",
             Object("tool", 8, GREEN, A, Setting("lock_with_level", "3")) + Card(RED, B) + Target(RED, X));
        EXPECT_EQ(bool(scene->tools.at(0)->lock_controller), has_levels);
    }
}

TEST_F(Template20Test, NothingIsSoldOnceTheGameIsWon)
{
    const std::string price = Setting("coin_price", "10") + On("lock_is_consumable");
    // The fade keeps the won scene on show for a while, which leaves a moment in which the lock
    // can still be tapped.
    const std::string farewell = Markup::Items("disappear_ani", {{"keyword", "fade"}, {"speed", "1"}});
    Play("", Card(RED, A, farewell) + Target(RED, X) + Card(BLUE, B, price));
    Drag(A, X);
    ASSERT_TRUE(Await([&] { return scene->HasEnded(); }));
    // More than the price of 10, so a lack of coins can't be the reason why nothing is sold.
    SavedData::coins = 50;
    Tap(B);
    EXPECT_EQ(SceneAfter(), NEXT);
    EXPECT_EQ(SavedData::coins, 50);
}

TEST_F(Template20Test, TimeThatRunsOutLosesTheGame)
{
    const std::string limit = Setting("game_time", "1");
    const std::string link = Setting("scene_link_on_failure", To(OTHER));
    Play(limit + link, Pairs() + Timer());
    EXPECT_EQ(SceneAfter(), OTHER);

    Play(limit, Pairs() + Timer());
    // The restarted scene has the same number as the lost one, so only comparing the objects
    // proves that there was a restart.
    const auto lost = scene;
    EXPECT_EQ(SceneAfter(), PLAYED);
    EXPECT_NE(scene, lost);

    Play(limit + link, Pairs() + Object("progress_bar", 41, 0, {512, 40}));
    EXPECT_EQ(SceneAfter(2), PLAYED) << "a bar alone ends nothing";

    Play(limit + link + On("show_popup_to_continue"), Pairs() + Timer());
    ASSERT_TRUE(Await([&] { return window->state == GamePlay::STAT_CONTINUE_POPUP; }));
    // Continuing has to give back the whole second and clear the timer's ended mark, or the scene
    // would be lost again at once.
    scene->ContinueGame(true);
    EXPECT_EQ(*scene->GameTime(), 1);
    EXPECT_FALSE(scene->time_limit.timer_bar->time_ended);
}

TEST_F(Template20Test, TimeStandsWhileTheLastCardSlidesIn)
{
    Play(Setting("game_time", "1"), Card(RED, A) + Target(RED, X) + Timer());
    // Leaves less than 0.3 seconds, so the time could run out during the slide if the clock went
    // on.
    Await([&] { return *scene->GameTime() < 0.3; });
    Drag(A, X + Point{40, 0});
    EXPECT_EQ(SceneAfter(), NEXT);
}

TEST_F(Template20Test, AToolCarriesCardsAndFingersDoNot)
{
    Play("", Pairs() + Tool(C));
    Drag(A, X);
    EXPECT_EQ(Rest(0), A);

    Hold(C);
    Slide(B);
    Slide({500, 450});
    EXPECT_EQ(Rest(1), (Point{500, 450}));
    LetGo({500, 450});
    EXPECT_EQ(Rest(1), B);
    Wait(1);

    Hold(C);
    // Both cards are placed in one stroke. The way ends 60 beside each target, within the reach of
    // 80, so a card snaps while the tool is held and leaves it free for the next.
    for (const Point way : {B, Y + Point{0, 60}, A, X + Point{60, 0}})
        Slide(way);
    EXPECT_EQ(SceneAfter(), NEXT) << "with the finger still down";
}

TEST_F(Template20Test, AFingerThatTakesTheToolOverAlsoCarriesItsCard)
{
    Play("", Pairs() + Tool(C));
    Hold(C);
    Slide(A);
    Slide({500, 450});
    Wait(1);
    // The second finger grips the tool before the first lets go, so the tool never drops its card.
    Hold({500, 450}, 2);
    LetGo({500, 450});
    Slide(X, 2);
    EXPECT_EQ(Rest(0), X);
}

TEST_F(Template20Test, AToolsAreaHasItsOwnSizeHoweverTheToolIsShown)
{
    // The tool is shown at half size, but its area keeps a width of 100. The offset does shrink
    // with the tool and counts in whole units: 12 * 0.5 = 6, whereas 12.7 * 0.5 = 6.35 would miss
    // the tolerance of 0.1.
    Play("", Pairs() + Object("tool", 8, GREEN, C, Setting("appear_ani", "elastic_in", "keyword"),
                              Tag("scale_x", "0.5") + Tag("scale_y", "0.5") + Tag("area_x", "12.7") +
                                  Tag("area_y", 0) + Tag("area_scale", 1)));
    Wait(3);
    const Rect area = scene->tools[0]->area->BoundsIn(nullptr);
    EXPECT_NEAR(area.width, 100, 1);
    EXPECT_NEAR(area.Centre().x, C.x + 6, 0.1);
}

TEST_F(Template20Test, AToolLiftsADecorationAgainOnlyAfterItHasGoneAway)
{
    Play(On("decorate_mode"), Card(RED, A) + Card(RED, B) + Target(RED, X) + Target(RED, Y) + Tool(C));
    const auto tool = scene->tools[0];
    Hold(C);
    Slide(A);
    Slide(X);
    Wait(1);
    // Going 170 away isn't enough to lift the card again, but 180 is. Without such a distance the
    // tool would pick up the card that it has just put down.
    for (const Point way : {X + Point{0, 100}, X + Point{0, 170}, X + Point{0, 40}})
        Slide(way);
    EXPECT_FALSE(tool->picked_card);
    for (const Point way : {X + Point{0, 180}, X})
        Slide(way);
    EXPECT_TRUE(tool->picked_card);
    EXPECT_FALSE(scene->targets[0]->used) << "it doesn't snap back at once";
}

TEST_F(Template20Test, TheHintLeadsFromTheHeldCardToItsOwnTarget)
{
    Play(On("hide_target_area"), Pairs());
    Hold(B);
    ASSERT_TRUE(Await([&] { return bool(scene->hint->activeAnimation); }));
    EXPECT_EQ(scene->hint->actionList.front().type, ActionData::TYPE_DRAG);
    EXPECT_EQ(scene->hint->activeObj, scene->targets[1].Get());
}

TEST_F(Template20Test, TheHintLeadsALinkedCardToItsLink)
{
    // By its image the card would belong to the first target. The hint has to follow the link to
    // the second, as a drop does.
    Play("", Card(GREEN, A, Setting("target_links", "home")) + Target(GREEN, X) +
                 Target(BLUE, Y, Setting("obj_id", "home")));
    Hold(A);
    ASSERT_TRUE(Await([&] { return bool(scene->hint->activeAnimation); }));
    EXPECT_EQ(scene->hint->activeObj, scene->targets[1].Get());
}

TEST_F(Template20Test, TheHintLeavesOutACardThatBelongsNowhere)
{
    Play("", Card(GREEN, A) + Card(RED, B) + Card(GREEN, C) + Target(RED, X));
    // The hint may choose another card each time, so one look proves little. An even choice among
    // the three cards would hit the red one five times running only once in 3^5 = 243 tries.
    for (int i = 0; i < 5; i++) {
        scene->hint->ForceTime(0);
        ASSERT_TRUE(Await([&] { return bool(scene->hint->activeAnimation); }));
        EXPECT_EQ(scene->hint->activeObj, scene->cards[1]);
        EXPECT_TRUE(Await([&] { return scene->hint->state == Hint::COUNTDOWN; }));
    }
}

TEST_F(Template20Test, TheHintTakesACardThatLiesWrongToItsOwnTargetFirst)
{
    Play(On("correct_on_scene_end") + On("unsnap_objects"), Pairs() + Card(GREEN, C));
    Drag(A, Y); // where B belongs
    const Ref<Hint>& hint = scene->hint;
    ASSERT_TRUE(Await([&] { return bool(hint->activeAnimation); }));
    EXPECT_EQ(hint->activeObj, scene->cards[0]);
    // The hint shows the card first and then its goal, so the second object is awaited and must be
    // the red target at X, not the one that the card lies on.
    ASSERT_TRUE(Await([&] { return hint->activeObj != scene->cards[0]; }));
    EXPECT_EQ(hint->activeObj, scene->targets[0]);
}

TEST_F(Template20Test, BusyHandsSeeNoHint)
{
    for (const bool with_tool : {false, true}) {
        Play("", Pairs() + (with_tool ? Tool(C) : ""));
        const Point start = with_tool ? C : A;
        Hold(start);
        // The finger swings between 0 and 20 beside its start, so it never rests long enough for a
        // hint. The hint has to come once it lets go.
        for (int i = 0; i < 300; i++) {
            Slide(start + Point{i % 2 * 20.0, 0});
            ASSERT_FALSE(scene->hint->activeAnimation) << with_tool << " " << i;
        }
        LetGo(start);
        EXPECT_TRUE(Await([&] { return bool(scene->hint->activeAnimation); })) << with_tool;
    }
}

// Decorations, a tool and a clock share one scene, so random touches mix the states that the tests
// above look at one by one.
TEST_F(Template20Test, SurvivesRoughPlayAgainstTheClock)
{
    Play(On("decorate_mode"), Pairs() + Tool(C) + Timer());
    ExpectToSurviveRandomFingers();
    ExpectToSurviveHostileDocuments();
}

} // namespace
} // namespace Velm::Kivoro
