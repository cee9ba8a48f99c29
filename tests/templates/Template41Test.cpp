/*
 * Plays scenes of template 41, where objects are thrown into the air and sliced with a finger, and
 * checks the coins, the lives, the falling halves and the way each scene ends. Most tests wait
 * with Flying until an object is near the top of its path and then draw a stroke through it.
 * Pictures tell the objects apart: BLUE is a wrong one, and GREEN is also the picture of the
 * lives.
 */
#include "templates/PlayedBranch.h"
#include "templates/Template41/Template41Play.h"

namespace Velm::Kivoro
{
namespace
{

using namespace Runtime;
using Thrown = Template41PlaySmashObject;

struct Template41Test : PlayedBranch<Template41Play>
{
    static std::string Good(int image, const std::string& settings = "", const std::string& more = "")
    {
        return Object("gameplay_obj", 3, image, {100, 100}, settings, Tag("correct", 1) + more);
    }
    static std::string Bad() { return Object("gameplay_obj", 2, BLUE, {100, 100}); }
    static std::string Life() { return Object("live", 10, GREEN, {900, 100}); }

    void Play(const std::string& settings, const std::string& objects)
    {
        PlayedBranch::Play(41, settings, objects);
    }
    /// Waits until an object with that picture is high in the air.
    Ref<Thrown> Flying(int image)
    {
        // A small vertical speed means the object is near the top of its arc, where it hardly
        // moves while the stroke is made. If several qualify, the last in the list is taken; if
        // none does within the limit, the result is null.
        Ref<Thrown> found;
        Await(
            [&] {
                for (const Ref<Thrown>& object : scene->objects_in_stage)
                    if (object->img_res->id == image && object->Y() < 400 && object->flight.speed.y < 2 &&
                        object->flight.speed.y > 0)
                        found = object;
                return bool(found);
            },
            40);
        return found;
    }
    void Slice(int image)
    {
        const Point middle = Flying(image)->Position();
        Drag(middle - Point{40, 0}, middle + Point{40, 0});
    }
};

TEST_F(Template41Test, ASlicePaysAndLeavesTwoHalvesThatFallOut)
{
    Play(Setting("game_time", "2.9"), Good(RED, Setting("give_coins", "3")));
    // Counted before anything is thrown, to be compared once the halves are gone.
    const int children = scene->obj_cont->Count();
    const Ref<Thrown> object = Flying(RED);
    EXPECT_NEAR(object->Y(), 255, 65);
    const Point middle = object->Position();
    Hold(middle - Point{75, 0});
    Move(middle + Point{75, 0});
    Frames();
    EXPECT_EQ(SavedData::coins, 3);
    ASSERT_EQ(scene->smashed_objects.size(), 2u);
    const auto left = scene->smashed_objects[0], right = scene->smashed_objects[1];
    EXPECT_NEAR((left->Position() - right->Position()).Length(), 30, 0.01);
    const double x = left->X();
    Frames();
    // The finger moved 150, and a fifteenth of that, 10, is the push per frame; the object's own
    // sideways speed is subtracted from it.
    EXPECT_NEAR(left->X() - x, 150 / 15 - object->flight.speed.x, 0.01) << "pushed by the finger";
    const Ref<Template41Play> played = scene;
    EXPECT_EQ(SceneAfter(), NEXT);
    // The game has gone on to the next scene, so the old one is updated by hand for three seconds
    // to let the halves fall out.
    for (int frame = 0; frame < 180; frame++)
        played->Update(1.0 / 60);
    EXPECT_EQ(played->obj_cont->Count(), children);
}

TEST_F(Template41Test, AStrokeWithinOneFrameSlices)
{
    Play("", Good(RED, Setting("give_coins", "3")));
    const Point middle = Flying(RED)->Position();
    // The whole stroke passes with no Frames() call in between, so the slice cannot depend on the
    // finger being looked at once per frame.
    Press(middle - Point{75, 0});
    Move(middle + Point{75, 0});
    LetGo(middle + Point{75, 0});
    EXPECT_EQ(SavedData::coins, 3);
}

TEST_F(Template41Test, OnlyAStrokeThroughTheInsideOfTheBoxSlices)
{
    Play("", Good(RED, "", Tag("scale_x", -1) + Tag("scale_y", 1))); // mirrored
    const Ref<Thrown> object = Flying(RED);
    // Moves the object to the origin, so the strokes below are relative to its centre.
    object->transf->SetPos(0, 0);
    // The box reaches 30 to each side. A stroke that ends on its edge or runs along it does not
    // count, nor does one without length. The slanted strokes pass the corner (30, -30), where x -
    // y is 60: the line at 70 misses it, the line at 59 cuts it.
    const struct
    {
        Point from, to;
        bool slices;
    } STROKES[] = {{{-50, 10}, {50, 10}, true}, {{10, -50}, {10, 50}, true}, {{1, 1}, {3, 2}, true},
                   {{5, 5}, {5, 5}, false},     {{-50, 0}, {-30, 0}, false}, {{-50, 30}, {50, 30}, false},
                   {{0, -70}, {70, 0}, false},  {{0, -59}, {59, 0}, true}};
    for (const auto& [from, to, slices] : STROKES)
        EXPECT_EQ(object->IsSlicing(from, to), slices) << from.x << ", " << from.y;
}

TEST_F(Template41Test, LivesAreLostWonBackAndBought)
{
    // The long game time keeps the clock from ending the scene before the lives are dealt with.
    Play(Setting("game_time", "200") + On("show_popup_to_continue"), Life() + Life() + Bad() + Good(GREEN));
    // Both lives are still there, so the GREEN object must be held back for all 600 frames.
    for (int frame = 0; frame < 600; frame++, Frames())
        for (const Ref<Thrown>& object : scene->objects_in_stage)
            ASSERT_EQ(object->img_res->id, BLUE) << "no life flies while none is missing";
    Slice(BLUE);
    EXPECT_FALSE(scene->lives.icons[1]->IsVisible());
    Slice(GREEN);
    EXPECT_TRUE(scene->lives.icons[1]->IsVisible());

    // One life was lost and won back, so it takes two more wrong slices to bring up the pop-up.
    Slice(BLUE);
    Slice(BLUE);
    Continue();
    Frames();
    // Continuing gives back one life, not the full two; the restart further down gives both.
    EXPECT_EQ(scene->lives.lives_left, 1u);
    EXPECT_TRUE(scene->lives.icons[0]->IsVisible());
    EXPECT_FALSE(scene->slice_controller->draw_effect) << "the finger left behind the pop-up";

    Slice(BLUE);
    Wait(0.6);
    Tap(window->continue_popup->btn_restart);
    EXPECT_EQ(SceneAfter(), PLAYED);
    EXPECT_EQ(scene->lives.lives_left, 2u);
}

TEST_F(Template41Test, TheLastLifeRestartsItOrLeadsToItsFailureScene)
{
    for (const auto& [link, expected] : {std::pair(0, PLAYED), {OTHER, OTHER}}) {
        Play(Setting("scene_link_on_failure", To(link)), Life() + Bad());
        // Holding the lost scene shows that a restart makes a new one, although the id is the
        // same.
        const Ref<Template41Play> lost = scene;
        Slice(BLUE);
        EXPECT_EQ(SceneAfter(), expected);
        EXPECT_NE(scene, lost);
    }
}

TEST_F(Template41Test, EndsByItsNextButtonEvenIfObjectsCannotFlyOrDisappear)
{
    const std::string fade = Markup::Items("disappear_ani", {{"keyword", "fade"}});
    // The negative speed keeps the object from flying, so the next button has to come with the end
    // of the time alone.
    Play(Setting("game_time", "2") + On("next_button"), Good(RED, Setting("speed_value", "-10") + fade));
    ASSERT_TRUE(Await([&] { return scene->btn_next->IsVisible(); }, 15));
    Tap(scene->btn_next);
    EXPECT_EQ(SceneAfter(), NEXT);
}

TEST_F(Template41Test, StandsStillInTheBackgroundAndKeepsNothingOfPastObjects)
{
    Play(Setting("game_intensity", "9"), Good(RED) + Bad());
    // A weak reference, so that the test itself does not keep the object alive.
    const Weak<Thrown> missed = Flying(BLUE);
    const Point place = missed.Lock()->Position();
    window->Deactivate();
    Wait(1);
    window->Activate();
    // A second in the background must not move the object at all.
    EXPECT_EQ(missed.Lock()->Position(), place);

    Ref<Thrown> object = Flying(RED);
    Drag(object->Position() - Point{40, 0}, object->Position() + Point{40, 0});
    EXPECT_EQ(object->state, Thrown::STATE_DESTROYED);
    // Gives up the test's own strong reference; from here on only the scene could keep the sliced
    // object.
    const Weak<Thrown> sliced = std::exchange(object, nullptr);
    Wait(8);
    EXPECT_FALSE(missed.Lock());
    EXPECT_FALSE(sliced.Lock());
}

TEST_F(Template41Test, SurvivesRoughPlay)
{
    // Puts the pop-up, both visual effects, the progress bar and frequent throws together, so that
    // random touches meet many features at once.
    Play(Setting("game_intensity", "9") + Setting("game_time", "8") + On("show_popup_to_continue") +
             Markup::Items("trail_visual_effect", {{"keyword", "sparkle"}}),
         Life() + Bad() +
             Good(RED,
                  Setting("speed_value", "4") + Markup::Items("idle_visual_effect", {{"keyword", "smoke"}})) +
             Object("progress_bar", 41, 0, {500, 50}));
    ExpectToSurviveRandomFingers();
    ExpectToSurviveHostileDocuments();
}

} // namespace
} // namespace Velm::Kivoro
