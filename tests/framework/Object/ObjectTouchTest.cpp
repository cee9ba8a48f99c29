/*
 * Checks how an object answers touches: what counts as a hit, when a press becomes a click or a
 * hold, and what a click sets off in sounds, links and other objects. Each test builds objects
 * from XML elements, drives them with the pointer and frame helpers of the playground and then
 * reads their fields. A click stays in the object's state until TakeClick reads it, so it has to
 * be taken before a later one can be told apart from it.
 */
#include "framework/Object/DragonBonesObject.h"
#include "framework/Playground.h"

#include "runtime/display/Bitmap.h"
#include "runtime/picture/Drawing.h"

#include <gtest/gtest.h>

using namespace Runtime;

namespace Velm::Kivoro
{

namespace
{

constexpr Point HERE = {300, 200}, THERE = {600, 200};
constexpr Point FEET = {300, 215}; // of a skeleton whose body is HERE

struct ObjectTouchTest : testing::Test, Playground
{
    static int Score(const Ref<PlayObj>& object, Point at) { return object->TestTouch(Make<InputPoint>(at)); }
    static bool TakeClick(const Ref<PlayObj>& object)
    {
        // The exchange uses the click up: a second call without a new click gives false. It also
        // overwrites whatever other state the object was in.
        return std::exchange(object->state, PlayObj::STAT_ENABLED) == PlayObj::STAT_CLICKED;
    }
};

} // namespace

TEST_F(ObjectTouchTest, PicturesAreHitOnSolidPixelsAndClipsAlsoInTheirBox)
{
    // Centred on HERE, the picture covers x 298 to 302 and y 199 to 201, so (298.5, 199.5) falls
    // on pixel (0, 0) and (299.5, 199.5) on pixel (1, 0). Their alphas lie on either side of the
    // limit: 9 is a miss, 10 a hit.
    const auto picture = Make<Picture>(4, 2);
    picture->SetPixel(0, 0, 0x09FFFFFF);
    picture->SetPixel(1, 0, 0x0AFFFFFF);
    Provide(1, "png", picture->EncodePng());
    const auto plain = Add(Element(1, HERE));
    const auto whole = Add(Element(1, HERE, Setting("clickable_transparent_part", "1")));
    const auto ball = Add(Element(LABELLED, HERE));
    // The drawing reaches 50 units to each side, so (320, 200) lies within it but outside the
    // picture, and must still be a miss.
    whole->GetDrawing().BeginFill(0);
    whole->GetDrawing().Rectangle(-50, -50, 100, 100);

    EXPECT_EQ(Score(plain, {298.5, 199.5}), PlayObj::TOUCH_NO);
    EXPECT_EQ(Score(plain, {299.5, 199.5}), PlayObj::TOUCH_FULL);
    // This is pixel (3, 1), which was not set, so it counts only because of the setting.
    EXPECT_EQ(Score(whole, {301.5, 200.5}), PlayObj::TOUCH_FULL);
    EXPECT_EQ(Score(whole, {320, 200}), PlayObj::TOUCH_NO);
    EXPECT_EQ(Score(ball, HERE), PlayObj::TOUCH_FULL);
    // 45 right and 45 down is inside the ball's box but off its shape.
    EXPECT_EQ(Score(ball, {345, 245}), PlayObj::TOUCH_PARTIAL);
    EXPECT_EQ(Score(ball, {355, 200}), PlayObj::TOUCH_NO);
    EXPECT_EQ(ball->TestTouch(nullptr), PlayObj::TOUCH_NO);

    whole->image_obj.As<Bitmap>()->SetPicture(nullptr);
    EXPECT_EQ(Score(whole, HERE), PlayObj::TOUCH_NO);
    EXPECT_EQ(Logged("ObjectBase.TestTouch bitmapData is null") + Logged("Crash in check 3, pos: 2, 1"), 2);
}

TEST_F(ObjectTouchTest, WhatIsHiddenOrTapThroughIsNotHitButWhatIsMerelyTransparentIs)
{
    EXPECT_EQ(Score(Add(Element(SQUARE, HERE, Setting("tap_through", "1"))), HERE), PlayObj::TOUCH_NO);
    EXPECT_EQ(Score(Add(Element(SQUARE, HERE, Moves("hide_ani", "fade"))), HERE), PlayObj::TOUCH_NO);
    const auto clear = Add(Element(SQUARE, HERE, "", Tag("opacity", 0)));
    EXPECT_EQ(Score(clear, HERE), PlayObj::TOUCH_FULL);
    clear->SetVisible(false);
    EXPECT_EQ(Score(clear, HERE), PlayObj::TOUCH_NO);
}

TEST_F(ObjectTouchTest, AShortTouchThatEndsOnTheShapeClicksAndThenFollowsTheLink)
{
    const auto ball = Add(Element(LABELLED, HERE, Setting("scene_link", SceneRef(5))));
    // The limit on movement lies between 44 and 45 units: this drag is too long for a click, the
    // next one just short enough.
    Drag(HERE, HERE + Point{45, 0});
    EXPECT_FALSE(TakeClick(ball));
    EXPECT_FALSE(ball->goto_link);
    EXPECT_FALSE(ball->touch);

    Press(HERE), Move(HERE + Point{44, 0}), Lift();
    EXPECT_TRUE(TakeClick(ball));
    // The link is followed on the second frame after the click, not on the first, and by then the
    // object takes no more touches.
    Frame();
    EXPECT_FALSE(ball->goto_link);
    Frame();
    EXPECT_TRUE(ball->goto_link);
    EXPECT_FALSE(ball->can_set_touch);
    EXPECT_FALSE(TakeClick(ball));

    const auto other = Add(Element(LABELLED, THERE));
    Tap(THERE + Point{45, 45});
    EXPECT_FALSE(TakeClick(other));
}

TEST_F(ObjectTouchTest, ATransparentPartThatTakesATouchAlsoClicks)
{
    Provide(1, "png", Make<Picture>(100, 100)->EncodePng());
    const auto pane = Add(Element(1, HERE, Setting("clickable_transparent_part", "1")));
    Tap(HERE);
    EXPECT_TRUE(TakeClick(pane));
    // The picture ends at x 350, so the finger goes down on it and is lifted beside it at 360. A
    // way of 20 units would be short enough; it is the place of the release that rules the click
    // out.
    Drag(HERE + Point{40, 0}, HERE + Point{60, 0});
    EXPECT_FALSE(TakeClick(pane));
}

TEST_F(ObjectTouchTest, AHoldEndsAlsoWhenTheReleaseIsNeverSeen)
{
    const auto top = Add(Element(
        SQUARE, HERE, Moves("idle_ani", "pulsate") + Moves("on_hold_ani", "rotate", {{"repeat", "0"}})));
    const auto is_let_go = [&] {
        return !top->touch && !top->motion.IsPlaying("on_hold_ani") && top->motion.IsPlaying("idle_ani");
    };
    Press(HERE);
    // Frame runs through step, so with an empty one the release and five frames pass without the
    // object noticing. It keeps its touch until the first real update.
    const auto update = std::exchange(step, [] {}); // the scene stands still
    Lift(), Frame(5);
    EXPECT_FALSE(is_let_go());
    step = update;
    Frame();
    EXPECT_TRUE(is_let_go());

    top->scene_link = 5;
    Press(HERE);
    top->touch->deleted = true; // as the mouse's is when its release was missed
    Frame();
    EXPECT_TRUE(is_let_go());
    EXPECT_FALSE(TakeClick(top) || top->goto_link);
}

TEST_F(ObjectTouchTest, AClickAtTheStartOfATouchIsTheOnlyOne)
{
    const auto object = Add(Element(SQUARE, HERE,
                                    Setting("click_on_touch_start", "1") +
                                        Sounds("touch_start_sound", CHIME) + Sounds("touch_end_sound", HUM)));
    Press(HERE);
    EXPECT_TRUE(TakeClick(object));
    Lift();
    EXPECT_FALSE(TakeClick(object));
    EXPECT_EQ(object->touch_start_sound->state, VelmSound::STAT_STOPPED);
    EXPECT_EQ(object->touch_end_sound->state, VelmSound::STAT_PLAYING);
}

TEST_F(ObjectTouchTest, HoldingTakesThePlaceOfIdling)
{
    // Each keyword has both a motion and a skeleton label, and the two must change over together
    // when the hold starts and when it ends.
    const auto dog = Add(Element(DOG, FEET,
                                 Moves("idle_ani", "pulsate") + Moves("on_hold_ani", "rotate") +
                                     Pair("play_anim_from_swf", "idle_ani", "idle") +
                                     Pair("play_anim_from_swf", "on_hold_ani", "hop")));
    Press(HERE), Frame(5);
    EXPECT_TRUE(dog->motion.IsPlaying("on_hold_ani"));
    EXPECT_FALSE(dog->motion.IsPlaying("idle_ani"));
    EXPECT_TRUE(dog->dragon_bones_obj->AnimationIsPlaying("hop"));
    Lift(), Frame();
    EXPECT_FALSE(dog->motion.IsPlaying("on_hold_ani"));
    EXPECT_TRUE(dog->motion.IsPlaying("idle_ani"));
    EXPECT_TRUE(dog->dragon_bones_obj->AnimationIsPlaying("idle"));
}

TEST_F(ObjectTouchTest, TheSoundModeSaysWhatASecondClickDoes)
{
    const auto object = Add(Element(SQUARE, HERE, Sounds("click_sound", CHIME)));
    const auto channel_after_tap = [&](int mode) {
        object->sound_mode = mode;
        Tap(HERE);
        return object->click_sound->channel;
    };
    const auto first = channel_after_tap(ObjectVoice::SOUND_MODE_DONT_OVERRIDE);
    EXPECT_EQ(channel_after_tap(ObjectVoice::SOUND_MODE_DONT_OVERRIDE), first);
    EXPECT_NE(channel_after_tap(ObjectVoice::SOUND_MODE_OVERRIDE), first);
    // Overriding has stopped the first channel, so one sound is left. Two more on top of it make
    // three.
    EXPECT_EQ(Audio::Playing(), 1);
    channel_after_tap(ObjectVoice::SOUND_MODE_PLAY_ON_TOP);
    channel_after_tap(ObjectVoice::SOUND_MODE_PLAY_ON_TOP);
    EXPECT_EQ(Audio::Playing(), 3);
}

TEST_F(ObjectTouchTest, LinkedObjectsShareATouchAndMayBeDeafToIt)
{
    const std::string settings =
        Moves("click_ani", "rotate") + Pair("block_touch_for_settings", "click_ani", "simulated_touch");
    const auto first = Add(Element(SQUARE, HERE, settings)), second = Add(Element(SQUARE, THERE, settings));
    first->hand.objects_links = {second, Make<PlayObj>()}; // the last is gone
    // The two link to each other, so a touch that was passed on must not be passed back again
    // without end.
    second->hand.objects_links = {first};

    Tap(HERE);
    EXPECT_TRUE(TakeClick(first));
    EXPECT_TRUE(TakeClick(second));
    EXPECT_TRUE(first->motion.IsPlaying("click_ani"));
    // The click of the second came from the simulated touch that its setting blocks for click_ani.
    // A tap of its own does play the animation.
    EXPECT_FALSE(second->motion.IsPlaying("click_ani"));
    Tap(THERE);
    EXPECT_TRUE(second->motion.IsPlaying("click_ani"));
}

TEST_F(ObjectTouchTest, WhatASkeletonPlaysChoosesItsLinks)
{
    const auto dog = Add(Element(DOG, FEET,
                                 Pair("link_to_scene_if_playing", SceneRef(8), "hop") +
                                     Pair("send_touch_if_anim_is_playing", "hop", "bowl")));
    const auto bowl = Add(Element(SQUARE, THERE, Setting("click_on_touch_start", "1")));
    // The setting gives only an id, so the test fills in the object by hand. The assertion keeps
    // the index below from running into an empty list.
    ASSERT_EQ(dog->hand.objects_links_with_animation.at(0).id, "bowl");
    dog->hand.objects_links_with_animation[0].object = bowl;

    Tap(HERE);
    EXPECT_FALSE(TakeClick(bowl));
    EXPECT_FALSE(dog->goto_link);
    dog->PlayFrameByLabel("hop");
    Tap(HERE);
    EXPECT_TRUE(TakeClick(bowl));
    EXPECT_TRUE(dog->goto_link);
    EXPECT_EQ(dog->scene_link, 8);
}

TEST_F(ObjectTouchTest, ClicksShowAndHideAnotherObjectWhichSoundsWhenItIsShown)
{
    const auto lamp = Add(Element(SQUARE, {300, 500},
                                  Moves("show_ani", "fade", {{"invert", "1"}}) + Moves("hide_ani", "fade") +
                                      Sounds("idle_sound", HUM)));
    const auto on = Add(Element(SQUARE, HERE, Pair("show_or_hide_objs", "show", "lamp")));
    const auto off = Add(Element(SQUARE, THERE, Pair("show_or_hide_objs", "hide", "lamp")));
    on->hand.show_or_hide_on_click_objs.at(0).object = off->hand.show_or_hide_on_click_objs.at(0).object =
        lamp;
    EXPECT_EQ(lamp->Alpha(), 0);
    EXPECT_EQ(Audio::Playing(), 0);

    Tap(HERE), Frame(70);
    EXPECT_EQ(lamp->Alpha(), 1);
    EXPECT_EQ(lamp->idle_sound->state, VelmSound::STAT_PLAYING);
    // Showing it again would start the inverted fade from 0, so an alpha of 1 right after the tap
    // proves that an object already shown is left alone.
    Tap(HERE);
    EXPECT_EQ(lamp->Alpha(), 1);
    Tap(THERE), Frame(70);
    EXPECT_EQ(lamp->Alpha(), 0);
    EXPECT_FALSE(lamp->CanGoToLink());
}

TEST_F(ObjectTouchTest, BrisklyStrokingASkeletonBrushesItAndItsPartnerUntilTheFingerRests)
{
    const std::string large = Tag("scale_x", 10) + Tag("scale_y", 6);
    const auto dog = Add(Element(DOG, FEET, Pair("play_anim_from_swf", "brushing_ani", "idle"), large));
    const auto partner = Add(Element(DOG, THERE));
    dog->motion.play_dba_for_other_obj = {{"brushing_ani", partner, "idle"}};
    EXPECT_FALSE(dog->dragon_bones_obj->IsPlaying());

    Press(HERE), Move(HERE + Point{15, 0});
    EXPECT_FALSE(dog->motion.is_brushing);
    Move(HERE + Point{40, 0});
    EXPECT_TRUE(dog->dragon_bones_obj->IsPlaying());
    EXPECT_TRUE(partner->motion.brushing_from_other_object);
    // Once the finger rests, the brushing outlasts 14 frames but not 17, and the partner stops
    // along with it.
    Frame(14);
    EXPECT_TRUE(dog->motion.is_brushing);
    Frame(3);
    EXPECT_FALSE(dog->dragon_bones_obj->IsPlaying());
    EXPECT_FALSE(partner->dragon_bones_obj->IsPlaying());

    // With in_map set, 40 units sideways do not brush, while 25 upwards do.
    dog->in_map = true;
    Move(HERE);
    EXPECT_FALSE(dog->motion.is_brushing);
    Move(HERE - Point{0, 25});
    EXPECT_TRUE(dog->motion.is_brushing);
}

} // namespace Velm::Kivoro
