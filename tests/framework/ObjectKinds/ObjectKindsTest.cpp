/*
 * Builds play objects from element markup, drives them with a simulated finger and checks their
 * state, position, sounds and saved coins. Add runs Init on the element, puts the object on the
 * stage and lists it for updates and touches. Press, Move and Lift each run one frame, in which a
 * new touch goes to the listed object with the highest TestTouch score before all objects are
 * updated. Objects stay listed until the test ends, so one added later at the same place takes the
 * touch when scores are equal.
 */
#include "ads/Ads/AdServices.h"
#include "framework/GuiCoins/GuiCoins.h"
#include "framework/IAPShop/IAPList.h"
#include "framework/Locks/LockController.h"
#include "framework/Locks/PromoTemplateData.h"
#include "framework/ObjectKinds/PlayImage.h"
#include "framework/ObjectKinds/PlayObjWithCollider.h"
#include "framework/ObjectKinds/PlayPhotoFrame.h"
#include "framework/ObjectKinds/PlayTool.h"
#include "framework/Playground.h"
#include "framework/SceneButtons/ColoredUIObject.h"
#include "framework/SceneButtons/PlayBtnRewardedAd.h"
#include "framework/SceneButtons/PlayButtonList.h"

#include <cmath>
#include <gtest/gtest.h>

using namespace Runtime;

namespace Velm::Kivoro
{

namespace
{

// The two points lie 300 apart on both axes, so 100 x 100 pictures centred on them don't overlap:
// the one at HERE covers 250 to 350 across and 150 to 250 down.
constexpr Point HERE = {300, 200}, THERE = {600, 500};

struct ObjectKindsTest : testing::Test, Playground
{
    ObjectKindsTest() { coins->Init(); }

    static Ref<PlayButton> NewButton() { return Symbol::Named("Velm.Kivoro.PlayButton").New<PlayButton>(); }
    // The IDs are set before Add because Add runs Init, and a tool whose number is already bought
    // must come out of it without a lock. startPos is the place the tool slides back to; a tool
    // without one stays where it is dropped.
    Ref<PlayTool> Tool(const std::string& settings, int number = 0)
    {
        const auto tool = Make<PlayTool>();
        tool->SetToolIDs(4, number);
        Add(Element(SQUARE, HERE, settings), tool);
        tool->startPos = HERE;
        return tool;
    }

    Ref<GuiCoins> coins = Symbol::Named("Velm.Kivoro.GuiCoins").New<GuiCoins>();
    Kept<bool> ads{IAPList::ads_enabled}, watched{AdServices::ad_completed};
};

} // namespace

TEST_F(ObjectKindsTest, AButtonClicksOnceAndSoundsItsPressOnce)
{
    const auto button = Add(Element(0, HERE), NewButton());
    // The finger slides this far before it lifts: at 27 the button clicks with its sound, at 30 it
    // clicks silently, and at 45 it does neither. Reading Clicked() also clears it, so the second
    // read is false. The 90 frames outlast the half-second sound, which would otherwise be counted
    // in the next round.
    for (const auto& [way, clicks, sounds] : {std::tuple{27., true, 1}, {30., true, 0}, {45., false, 0}}) {
        Drag(HERE, HERE + Point{way, 0});
        EXPECT_EQ(button->Clicked(), clicks) << way;
        EXPECT_FALSE(button->Clicked());
        EXPECT_EQ(Audio::Playing(), sounds) << way;
        Frame(90);
    }

    const auto own = Add(Element(0, THERE, Sounds("click_sound", HUM) + Setting("click_on_touch_start", "1")),
                         NewButton());
    // This button clicks on the press, and the click waits through the lift until it is read. The
    // lift must add neither a second click nor a second sound.
    Press(THERE), Lift();
    EXPECT_TRUE(own->Clicked());
    Frame(3);
    EXPECT_FALSE(own->Clicked());
    EXPECT_EQ(Audio::Playing(), 1);
}

TEST_F(ObjectKindsTest, AButtonDoesNotStayInItsHoldAnimation)
{
    const std::string holds =
        Moves("idle_ani", "pulsate") + Moves("on_hold_ani", "rotate", {{"repeat", "0"}});
    for (const std::string& press :
         {std::string(), Moves("touch_start_ani", "jump") + Moves("touch_end_ani", "jump")}) {
        // The second button covers the first and gets the touch, because offer walks from the
        // newest object back and an equal score doesn't replace the best one.
        const auto button = Add(Element(0, HERE, holds + press), NewButton());
        Press(HERE), Lift();
        EXPECT_TRUE(button->motion.IsPlaying("on_hold_ani"));
        Frame(2);
        EXPECT_FALSE(button->motion.IsPlaying("on_hold_ani"));
        EXPECT_TRUE(button->motion.IsPlaying("idle_ani")) << press;
    }
}

TEST_F(ObjectKindsTest, AButtonKeepsItsArtUntilItsImageHasLoadedAndGetsItBack)
{
    Put("late.png", Png(30, 30));
    List(1, "late.png")->TryLoad();
    // A button without Init still has its own art, which gives the width to compare with.
    const double width = NewButton()->Width();
    const auto button = Add(Element(1, HERE), NewButton());
    EXPECT_EQ(button->Width(), width);
    Frame(5);
    EXPECT_EQ(button->Width(), 30);
    // A picture 30 wide reaches 15 to each side of HERE, so a point 30 away misses it. After the
    // reset the button's own art covers that point again.
    EXPECT_FALSE(button->ObjHitTest(*Make<InputPoint>(HERE + Point{30, 0}), false));

    button->ResetToDefault();
    EXPECT_EQ(button->Width(), width);
    EXPECT_TRUE(button->ObjHitTest(*Make<InputPoint>(HERE + Point{30, 0}), true));
    EXPECT_EQ(button->Children().back(), button->obj_effects.Get());
}

TEST_F(ObjectKindsTest, AButtonThatIsBuiltAgainHumsOnlyOnce)
{
    const std::string element = Element(0, HERE, Sounds("idle_sound", HUM));
    const auto button = Add(element, NewButton());
    button->Init(Xml::Read(element));
    EXPECT_EQ(Audio::Playing(), 1);
}

TEST_F(ObjectKindsTest, ButtonsTakeTheFirstElementOfTheirName)
{
    const auto panel = Make<Container>();
    panel->Add(Make<PlayObj>());
    for (const char* name : {"btn_home", "btn_next"}) {
        panel->Add(NewButton());
        panel->Children().back()->name = name;
    }
    // An element applies to the button of the same name, and the first match wins: btn_next
    // becomes the 20 x 20 picture around THERE, not the later square at HERE. The nameless object
    // is left out of the list, and btn_home, which has no element, keeps its art and stays
    // touchable.
    const auto list = Make<PlayButtonList>(*panel);
    list->Init(Xml::Read(Tag("buttons", Element(SQUARE, HERE, "", Tag("name", "btn_other")) +
                                            Element(SMALL, THERE, "", Tag("name", "btn_next")) +
                                            Element(SQUARE, HERE, "", Tag("name", "btn_next")))));
    ASSERT_EQ(list->buttons.size(), 2u);
    EXPECT_TRUE(list->buttons[0]->can_set_touch && !list->buttons[0]->image_obj);
    EXPECT_EQ(list->buttons[1]->BoundsIn(nullptr), (Rect{590, 490, 20, 20}));
}

TEST_F(ObjectKindsTest, InterfaceClipsFollowTheColourUntilTheyLeaveTheStage)
{
    const Symbol art = Symbol::Named("Velm.Kivoro.ColoredUIObject");
    // Only one of the clips is put on the stage. The other follows the colour without ever being
    // there, so it is the removal that ends the following, not merely being off the stage.
    const auto staying = art.New(), leaving = art.New();
    stage->Add(leaving);
    ColoredUIObject::SetColor(3);
    EXPECT_EQ(art.New()->CurrentFrame(), 3);
    leaving->RemoveFromParent();
    ColoredUIObject::SetColor(1);
    Frame(2);
    EXPECT_EQ(std::pair(staying->CurrentFrame(), leaving->CurrentFrame()), std::pair(1, 3));
}

TEST_F(ObjectKindsTest, ClicksSwitchTheSoundOfAMutableImage)
{
    const auto radio =
        Add<PlayImage>(Element(SQUARE, HERE, Setting("mute_sound", "1") + Sounds("idle_sound", HUM)));
    // The sound starts silent, and each tap switches it between 0 and 1.
    for (const double volume : {0, 1, 0}) {
        EXPECT_EQ(radio->idle_sound->channel->Volume(), volume);
        Tap(HERE);
    }
}

TEST_F(ObjectKindsTest, AnImageWearsTheLockOfItsLink)
{
    const auto promo = [](int id, const std::string& more) {
        return Scene(PROMO, id, 1, Setting("lock_with_level", "3") + more);
    };
    Write(Scene(START, 1, 0) + promo(5, "") + promo(6, Setting("promo_is_active", "0")),
          Setting("level_up_enabled", "1"));
    const auto image = [&](int scene, const std::string& more) {
        return Add<PlayImage>(Element(SQUARE, HERE, Setting("scene_link", SceneRef(scene)) + more));
    };
    EXPECT_FALSE(image(6, "")->lock_controller);
    // Scene 6 is an inactive promo and gives no lock of its own, so this one comes from level_lock
    // alone.
    const Ref<LockController> by_scene = image(6, Setting("level_lock", SceneRef(1)))->lock_controller;
    EXPECT_EQ(by_scene->GetLockType(), LockBase::TYPE_SCENE_LOCK);
    const auto is_lock = [](const Ref<DisplayObject>& child) { return bool(child.As<LockBase>()); };
    EXPECT_EQ(std::ranges::count_if(by_scene->Children(), is_lock), 1); // none for the level besides

    Press(HERE), Lift();
    Frame(4);
    EXPECT_FALSE(by_scene->Parent().As<PlayImage>()->goto_link) << "its scene stays closed";

    const auto unseen = image(5, "");
    // Without show_lock the lock exists but has no parent. A point far outside the picture must
    // not be taken for a hit on it.
    EXPECT_FALSE(unseen->lock_controller->Parent());
    EXPECT_EQ(unseen->TestTouch(Make<InputPoint>(Point{1, 1})), PlayObj::TOUCH_NO);

    const auto shown = image(5, Setting("show_lock", "1"));
    EXPECT_TRUE(shown->lock_controller->Parent() && shown->lock_controller->IsLocked());
    Press(HERE), Lift();
    EXPECT_TRUE(shown->goto_link); // to the promo scene
}

TEST_F(ObjectKindsTest, ALockWhosePromoIsNotShownIsBoughtOnTheSpot)
{
    Write(Scene(START, 1, 0) + Scene(PROMO, 5, 1,
                                     Setting("do_not_show_promo", "1") + Setting("unlock_with_coins", "1") +
                                         Setting("price_coins", "40")));
    const auto door = Add<PlayImage>(Element(SQUARE, HERE, Setting("scene_link", SceneRef(5))));
    door->lock_controller = Make<LockController>(door);
    // Editor mode has to be on before InitPromoLock is called. With do_not_show_promo, the press
    // then pays at once, 50 - 40 = 10 coins, and the link isn't followed.
    door->lock_controller->SetEditorMode(true); // nowhere else does a promo lock
    ASSERT_TRUE(door->lock_controller->InitPromoLock({}, Make<PromoTemplateData>(app->GetTemplateById(5))));
    coins->AddCoins(50);
    Press(HERE), Lift();
    EXPECT_FALSE(door->goto_link);
    EXPECT_EQ(SavedData::coins, 10);
}

TEST_F(ObjectKindsTest, NeitherTheLockNorTheVideoButtonOfAHiddenImageIsHit)
{
    const auto finger_here = Make<InputPoint>(HERE);
    for (const std::string& extra :
         {Setting("level_lock", SceneRef(1)), Setting("give_reward_after_ad", "1")}) {
        // The element has no picture, so a hit at HERE can come only from the lock or the video
        // button. Both must stop answering when the image is hidden, whether by SetVisible or from
        // the start through hide_ani.
        const auto image = Add<PlayImage>(Element(0, HERE, extra));
        EXPECT_TRUE(image->TestTouch(finger_here)) << extra;
        image->SetVisible(false);
        EXPECT_FALSE(image->TestTouch(finger_here)) << extra;
        EXPECT_FALSE(
            Add<PlayImage>(Element(0, HERE, extra + Moves("hide_ani", "fade")))->TestTouch(finger_here))
            << extra;
    }
}

TEST_F(ObjectKindsTest, APhotoFrameStaysInItsSceneUnseenAndUntouched)
{
    const auto frame = Add<PlayPhotoFrame>(Element(SQUARE, HERE, Setting("show_photo_frame", "1")));
    Tap(HERE);
    EXPECT_TRUE(frame->show_frame);
    // The frame isn't drawn, but its bounds remain usable as the area of a photo: 100 x 100 around
    // HERE.
    EXPECT_FALSE(frame->IsVisible() || frame->hidden_object);
    EXPECT_EQ(frame->state, PlayObj::STAT_ENABLED);
    EXPECT_EQ(frame->BoundsIn(nullptr), (Rect{250, 150, 100, 100}));
}

TEST_F(ObjectKindsTest, AWatchedVideoPaysAndOpensItsScene)
{
    const std::string element =
        Element(SQUARE, HERE,
                Setting("give_reward_after_ad", "1") + Setting("mute_sound", "1") + Sounds("idle_sound", HUM),
                Tag("give_reward_after_ad_obj",
                    Tag("settings", Setting("on_ad_completion_give_coins", "30") +
                                        Setting("on_ad_completion_open_scene", SceneRef(9)))));
    const auto image = Add<PlayImage>(element);
    Tap(HERE); // there is none to watch
    // The volume shows who got the tap: had it reached the mute switch, the volume would now be 1.
    EXPECT_EQ(image->idle_sound->Volume(), 0);
    // The broken-off video comes first, because the coins and the link of the completed one remain
    // set.
    for (const bool to_its_end : {false, true}) {
        image->btn_give_reward_after_ad->local_state = PlayBtnRewardedAd::STAT_SHOWING_AD;
        AdServices::ad_completed = to_its_end;
        Frame(2);
        EXPECT_EQ(SavedData::coins, to_its_end ? 30 : 0);
        EXPECT_EQ(image->goto_link, to_its_end);
    }
    EXPECT_EQ(image->scene_link, 9);

    IAPList::ads_enabled = false;
    const auto unused = Add<PlayImage>(element);
    EXPECT_FALSE(unused->IsVisible() || unused->TestTouch(Make<InputPoint>(HERE)));
}

TEST_F(ObjectKindsTest, AToolFollowsTheFingerAndSlidesBackWithoutAJump)
{
    const auto tool = Tool("");
    // The finger grips the tool 10 right of and 20 below its centre and keeps that offset, so the
    // tool lands exactly on THERE.
    Press(HERE + Point{10, 20}), Move(THERE + Point{10, 20});
    EXPECT_EQ(tool->Position(), THERE);
    EXPECT_FALSE(tool->tool_released);
    Lift();
    EXPECT_TRUE(tool->tool_released && !tool->touch);
    EXPECT_LT((tool->Position() - THERE).Length(), 25);
    Frame(15);
    EXPECT_NEAR(tool->X(), 450, 120);
    Frame(50);
    EXPECT_NEAR((tool->Position() - HERE).Length(), 0, 0.01);

    // The finger leaves while the scene stands still.
    Press(HERE), Move(THERE);
    // With an empty step the input still runs but no object is updated. Five frames outlast the
    // touch, so the tool has to notice afterwards that its finger is gone.
    const auto update = std::exchange(step, [] {});
    Lift(), Frame(5);
    step = update;
    Frame(70);
    EXPECT_TRUE(tool->tool_released);
    EXPECT_NEAR((tool->Position() - HERE).Length(), 0, 0.01);
}

TEST_F(ObjectKindsTest, AToolThatIsCaughtOnItsWayHomeStaysUnderTheFinger)
{
    const auto tool = Tool("");
    Drag(HERE, THERE), Frame(8);
    const Point caught = tool->Position();
    // The tool must still be well on its way here, or catching it would show nothing. The press
    // has to stop the slide, which would otherwise pull it from under the finger.
    ASSERT_GT((caught - HERE).Length(), 100);
    Press(caught), Frame(3);
    EXPECT_NEAR((tool->Position() - caught).Length(), 0, 0.01);
    Lift(), Frame(70);
    EXPECT_NEAR((tool->Position() - HERE).Length(), 0, 0.01);
}

TEST_F(ObjectKindsTest, ToolsThatStay)
{
    const auto fixed = Tool(Setting("movable", "0"));
    Press(HERE), Move(THERE);
    EXPECT_TRUE(fixed->touch && fixed->Position() == HERE);
    Lift(), Frame(3);

    // Having these animations isn't enough to keep a tool in place: the first drag ends at home.
    // In the second one correct_ani is started while the tool is held, and it stays at THERE.
    const auto fading = Tool(Moves("correct_ani", "fade") + Moves("disappear_ani", "fade"));
    Drag(HERE, THERE), Frame(70);
    EXPECT_NEAR(fading->X(), HERE.x, 0.01);
    Press(HERE), Move(THERE);
    fading->StartMovements("correct_ani");
    Lift(), Frame(70);
    EXPECT_EQ(fading->Position(), THERE);

    const auto homeless = Tool("");
    homeless->startPos.reset();
    Drag(HERE, THERE), Frame(70);
    EXPECT_EQ(homeless->Position(), THERE);
}

TEST_F(ObjectKindsTest, AToolTurnsAsFastAsItIsDragged)
{
    const auto tool = Tool(Setting("rotate_to_direction", "1"));
    // A drag to the right turns the tool towards -90 degrees and one downwards towards 0. After 20
    // pixels it has reached about -65.8, while 300 pixels complete the turn within two frames.
    Press(HERE), Move(HERE + Point{20, 0}), Frame(3);
    EXPECT_NEAR(tool->Rotation(), -ToDegrees(std::atan2(2, 0.9)), 1e-9);
    Move(HERE + Point{320, 0}), Frame();
    EXPECT_NEAR(tool->Rotation(), -90, 1e-9);
    Lift(), Frame(70);
    Press(HERE), Move(HERE + Point{0, 300}), Frame();
    EXPECT_NEAR(tool->Rotation(), 0, 1e-9);
}

TEST_F(ObjectKindsTest, ALockedToolIsBoughtBeforeItIsHeld)
{
    const std::string settings = Setting("lock_with_coins", "1") + Setting("price_coins", "40");
    const auto tool = Tool(settings, 1);
    coins->AddCoins(50);
    Press(HERE);
    EXPECT_FALSE(tool->touch);
    Lift(), Frame(90);
    EXPECT_EQ(SavedData::coins, 10);
    EXPECT_EQ(SavedData::GetInt("tool_locked4:1"), 1);
    Press(HERE);
    EXPECT_TRUE(tool->touch);

    // The purchase is saved under both IDs, 4:1, so a new tool with number 1 has no lock, while
    // number 2 must be bought separately.
    EXPECT_FALSE(Tool(settings, 1)->lock_controller);
    const auto other = Tool(settings, 2);
    EXPECT_TRUE(other->lock_controller->IsLocked());
    other->SetVisible(false);
    EXPECT_EQ(other->TestTouch(Make<InputPoint>(HERE)), PlayObj::TOUCH_NO);
}

TEST_F(ObjectKindsTest, CollisionAreasAreScaledAsTheBranchsPictures)
{
    Config::global_assets_scale = 0.5;
    const auto area = [](const char* width) {
        return Row("collision_area",
                   {{"area_x", "100"}, {"area_y", "40"}, {"area_w", width}, {"area_h", "60"}});
    };
    // Offset and size are both halved, and the offset leads to the centre of the area: 300 + 50 -
    // 20 = 330 across and 200 + 20 - 15 = 205 down, at 40 x 30. The area of zero width is dropped.
    const auto runner = Add<PlayObjWithCollider>(Element(SQUARE, HERE, area("0") + area("80")));
    ASSERT_EQ(runner->collision_area.size(), 1u);
    EXPECT_EQ(runner->collision_area[0]->BoundsIn(nullptr), (Rect{330, 205, 40, 30}));
    EXPECT_EQ(runner->collision_area[0]->Alpha(), 0);
}

} // namespace Velm::Kivoro
