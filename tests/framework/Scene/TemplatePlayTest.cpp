/*
 * Plays a TemplatePlay scene frame by frame: a test writes the scene as XML strings, lets Start
 * build it, touches it or sets its state by hand, runs some frames and checks the outcome. The
 * newest scene is in `scene`, so a second Start within a test puts another one in its place. Time
 * is counted in frames, 60 to the second, and many checks ask how many frames pass before a state
 * is reached. HandOn puts objects and background into static fields of GamePlay, from which a
 * following Start may take them over. Several tests also write static data, such as SavedData or
 * the status bars, which the scene then reads.
 */
#include "ads/Ads/AdServices.h"
#include "data/ObjectTypes.h"
#include "framework/CustomStatusBar/GuiStatusBar.h"
#include "framework/CustomStatusBar/PopupStatusNotEnough.h"
#include "framework/Locks/LockController.h"
#include "framework/ObjectKinds/PlayProgressBar.h"
#include "framework/ObjectKinds/PlayTool.h"
#include "framework/Scene/SceneEnding.h"
#include "framework/Scene/SceneLinks.h"
#include "framework/Scene/SceneRig.h"
#include "framework/Scene/SceneVideo.h"

#include "runtime/display/Bitmap.h"
#include "runtime/skeleton/SkeletonClock.h"

using namespace Runtime;
using namespace Velm;
using namespace Velm::Kivoro;

namespace
{

// Start takes the XML of the objects, then the settings, then further tags such as the background
// or the buttons. The strings below are members, so the tests can share them.
struct TemplatePlayTest : SceneRig
{
    /// As the game window does between two scenes.
    void HandOn()
    {
        // The next scene finds these through the static fields. They are copied before Stop, so
        // the handover doesn't depend on what Stop does to the scene's own lists.
        GamePlay::reusable_objects = scene->objects;
        GamePlay::background_res = scene->bg_res;
        GamePlay::background_obj = scene->bg_img;
        scene->Stop();
    }

    const std::string BACKGROUND = Tag("background", "res3");
    // A touched object with this effect sends out particles that live for more than 5 frames,
    // which two tests below rely on.
    const std::string SPARKS =
        Items("visual_effect", {{"keyword", "sparkle"}, {"amount", "50"}, {"speed", "1"}, {"size", "1"}});
};

} // namespace

TEST_F(TemplatePlayTest, BuildsItsObjectsOverABackgroundThatCoversTheScreen)
{
    // Five entries go in and two objects come out: the one with picture 0, the one without a
    // position and the one of an unknown type are left out.
    Start(Image(1, 100, 100,
                Setting("obj_id", "a") + Setting("objects_links", "b") + Setting("objects_links", "nobody")) +
              Image(0, 0, 0) + "<object><img_id>res1</img_id></object>" + Thing("unheard of", 1, 5, 5) +
              Image(2, 300, 100, Setting("obj_id", "b")),
          Setting("background_opacity", "40") + Setting("price_to_continue", "70") +
              Setting("show_home_button", "0") + Setting("redirect_to_scene", "[scene_id:31]"),
          BACKGROUND);

    ASSERT_EQ(scene->objects.size(), 2u);
    // "nobody" matches no object and is dropped. "b" stands after "a" in the document, so links
    // can be resolved only once the objects have been built.
    ASSERT_EQ(scene->objects[0]->hand.objects_links.size(), 1u);
    EXPECT_EQ(scene->objects[0]->hand.objects_links[0].Lock(), scene->GetObjectById("b"));
    // The box is centred on the screen: -256 + 1536 / 2 = 512, the middle of a width of 1024. It
    // keeps the full height and sticks out by 256 on both sides.
    EXPECT_EQ(scene->bg_img->BoundsIn(nullptr), (Rect{-256, 0, 1536, 768}));
    EXPECT_DOUBLE_EQ(scene->bg_img->Alpha(), 0.4);
    // The list is compared in order, so a layer that is added earlier or later than here fails
    // too.
    EXPECT_EQ(scene->Children(),
              (std::vector<Ref<DisplayObject>>{scene->bg_cont, scene->obj_cont, scene->btn_next,
                                               scene->effects, scene->hint_cont}));
    EXPECT_FALSE(scene->btn_next->IsVisible());
    // 13 is what the test scene names as its successor. The redirect is kept in a field of its own
    // and leaves this one alone.
    EXPECT_EQ(scene->next_scene, 13);
    EXPECT_EQ(scene->redirect_to_scene, 31);
    EXPECT_EQ(scene->price_to_continue, 70);
    EXPECT_FALSE(scene->setting_show_home_button);

    // Hints that are switched off leave their container without a parent, and the ad button joins
    // the next button in the list.
    Start("", Setting("show_hints", "0") + Setting("show_ad_button", "1"));
    EXPECT_FALSE(scene->hint_cont->Parent());
    EXPECT_EQ(scene->buttons->buttons.size(), 2u);
    EXPECT_EQ(Tap({944, 200}), scene->video.watch_ad_btn.Get());
    EXPECT_EQ(scene->video.watch_ad_btn->state, PlayObj::STAT_ENABLED); // there is no video
}

TEST_F(TemplatePlayTest, WithoutADocumentItStillRunsAndEnds)
{
    // The data holds the app but no XML, so whatever the scene reads from its document has to cope
    // with finding nothing.
    const auto data = Make<TemplateData>();
    data->app_data = app;
    scene = Make<TemplatePlay>();
    scene->Init(data);
    EXPECT_FALSE(scene->RestartOnFail());
    scene->TimeOut();
    EXPECT_EQ(FramesUntilState(TemplatePlay::STAT_COMPLETED), 2);
}

// 0.495 seconds are 29.7 frames, so the wait runs out in the 30th. The value lies clear of a whole
// frame to keep rounding from moving the count by one.
TEST_F(TemplatePlayTest, AWaitSetBeforeTheWinIsDroppedWithoutATransition)
{
    // Transition "0" drops a wait that was there before TimeOut, so the scene goes after 1 frame.
    // A wait set after TimeOut, or one under transition "1", lasts its 30 frames.
    for (const auto& [transition, set_before, frames] :
         {std::tuple{"0", true, 1}, {"0", false, 30}, {"1", true, 30}}) {
        Start("", "", Tag("transition", transition));
        scene->timeout = set_before ? 0.495 : 0;
        scene->TimeOut();
        if (!set_before)
            scene->timeout = 0.495;
        EXPECT_EQ(FramesUntilState(TemplatePlay::STAT_DISAPPEARING), frames);
    }
}

TEST_F(TemplatePlayTest, WaitsForTheNextButtonAndPointsAtIt)
{
    // The button stands at x = 900 without a border and so at 1000 with a border of 100.
    Data::border_x = 100; // it keeps to the right edge
    Start(Image(1, 100, 100), Setting("next_button", "1"));
    scene->hint->SetOffset(60, 60);
    scene->TimeOut();
    // The hint comes up by itself once the scene waits for the button, so the test runs frames
    // until an animation is there instead of counting on a fixed delay.
    ASSERT_GT(FramesUntil([&] { return bool(scene->hint->activeAnimation); }), 0);
    EXPECT_EQ(scene->state, TemplatePlay::STAT_WAITING_NEXT);
    EXPECT_EQ(scene->hint->activeAnimation->Position(), (Point{1000, 700}));
    Frame(30);
    // 1124 is the screen's width of 1024 plus the border of 100. The pointing picture has to stay
    // inside it even while it moves.
    EXPECT_LT(scene->hint->activeAnimation->BoundsIn(nullptr).Right(), 1124);

    Tap({1000, 700});
    EXPECT_EQ(scene->hint_cont->Count(), 0);
    EXPECT_GE(FramesUntilState(TemplatePlay::STAT_COMPLETED), 0);
}

TEST_F(TemplatePlayTest, EndsOnlyWhenItsSoundsAndAnimationsHave)
{
    // The sound lasts about 60 frames: 10 pass before the scene is deactivated and about 50 remain
    // afterwards. The 120 frames in between would be enough for the whole sound, so they show that
    // it stands still meanwhile.
    Start("", Items("completed_sound", {{"sound_res", "res4"}}));
    scene->TimeOut();
    Frame(10);
    scene->Deactivate();
    Frame(120);
    EXPECT_EQ(scene->state, TemplatePlay::STAT_DISAPPEARING);
    scene->Activate();
    EXPECT_NEAR(FramesUntilState(TemplatePlay::STAT_COMPLETED), 50, 3);

    Start(Image(1, 100, 100, Fade("disappear_ani")));
    scene->Disappear();
    EXPECT_GT(FramesUntilState(TemplatePlay::STAT_COMPLETED), 10);

    // The same fade is not waited for when an appearance that repeats without end (repeat 0)
    // stands beside it: the scene completes after 1 frame instead of more than 10.
    Start(Image(1, 100, 100,
                Fade("disappear_ani") + Items("appear_ani", {{"keyword", "fade"}, {"repeat", "0"}})));
    scene->Disappear();
    EXPECT_EQ(FramesUntilState(TemplatePlay::STAT_COMPLETED), 1);

    // The names can't be told apart by their beginning alone: "walk_left" is idling and isn't
    // waited for, while "walk2" is.
    for (const char* idling : {"walk", "stand", "stand_idle", "walk_left", "run"})
        EXPECT_FALSE(SceneEnding::IsWaitedFor(idling)) << idling;
    for (const char* doing : {"jump", "jumps", "walk2", "cheering"})
        EXPECT_TRUE(SceneEnding::IsWaitedFor(doing)) << doing;
}

TEST_F(TemplatePlayTest, DoesNotWaitForAnAnimationThatNeverEnds)
{
    app->reuse_objects = true;
    // Three fields times two kinds of endlessness make six runs. An animation is endless by its
    // keyword or because its speed is 0.
    for (const char* field : {"click_ani", "correct_ani", "disappear_ani"}) {
        for (const std::string& endless : {Items(field, {{"keyword", "swing_around_axis_click"}}),
                                           Items(field, {{"keyword", "fade"}, {"speed", "0"}})}) {
            SCOPED_TRACE(endless);
            Start(Image(1, 100, 100, endless + Fade("wrong_ani")));
            // The tap, the two AnimateAll calls and Disappear start the four kinds of animation,
            // so the endless one is running whichever field it was put in.
            Tap({100, 100});
            scene->AnimateAll("correct_ani");
            scene->AnimateAll("wrong_ani");
            scene->Disappear();
            EXPECT_GT(FramesUntilState(TemplatePlay::STAT_COMPLETED), 10) << "it waits for the fade only";

            // An endless way out would otherwise keep the old object in the next scene's container
            // for good.
            HandOn();
            Start("");
            EXPECT_EQ(scene->obj_cont->Count(), 0) << "the object doesn't stay in the next scene";
        }
    }
}

TEST_F(TemplatePlayTest, ASkeletonThatItsRulesHideIsSilent)
{
    Put("5.zip", MakeArchive(DogFiles()));
    Load(5, "5.zip");
    const std::string hops = Items("play_anim_from_swf", {{"value", "idle_ani"}, {"second_value", "hop"}}) +
                             Items("boing", {{"sound_res", "res4"}});
    // The picture is to be shown when scene 9 is complete. It isn't, so the object is hidden from
    // the start and doesn't get into `objects`.
    const std::string hidden =
        Items("action_on_scene_complete", {{"value", "[scene_id:9]"}, {"second_value", "show"}});
    for (const bool is_hidden : {false, true}) {
        Start(Image(5, 100, 100, hops + (is_hidden ? hidden : "")));
        ASSERT_EQ(scene->objects.empty(), is_hidden);
        // Moves the skeleton's clock on far enough for the hop to reach its "boing", which plays
        // the sound.
        SkeletonClock::Advance(0.3);
        EXPECT_EQ(Audio::Playing() == 0, is_hidden);
        // The audible run comes first. Its sound has to be gone before the hidden run counts what
        // is playing.
        scene->ForceStopObjectSounds();
        Frame(2);
    }
}

TEST_F(TemplatePlayTest, ItsButtonsShowTheirParticles)
{
    Start("", "", Tag("buttons", Thing("button", 1, 900, 700, SPARKS, Tag("name", "btn_next"))));
    // The button begins invisible and would not take the tap.
    scene->btn_next->SetVisible(true);
    Tap({900, 700});
    const auto systems = scene->btn_next->obj_effects->GetParticleSystems();
    ASSERT_EQ(systems.size(), 1u);
    EXPECT_GT(FramesUntil([&] { return systems[0]->IsCompleted(); }), 5);
}

TEST_F(TemplatePlayTest, AFreezeReportsItsEndUntilTheSceneMovesOn)
{
    struct Frozen : TemplatePlay
    {
        using TemplatePlay::TemplatePlay;
        // Only counts and doesn't move the scene on, so the scene stays where it is and reports
        // again in the next frame.
        void FreezeEnded() override { ended++; }
        int ended = 0;
    };
    const auto frozen = Start<Frozen>("");
    frozen->FreezeFor(0.495);
    Frame(29);
    EXPECT_EQ(frozen->ended, 0);
    Frame(3);
    // The freeze of 29.7 frames is over in frame 30. After 29 + 3 = 32 frames the end was reported
    // in frames 30, 31 and 32.
    EXPECT_EQ(frozen->ended, 3);
    EXPECT_EQ(frozen->timeout, 0);
}

TEST_F(TemplatePlayTest, GivingUpRestartsOrFollowsTheFailureLink)
{
    const std::string failure =
        Setting("scene_link_on_failure", "[scene_id:7]") + Setting("redirect_to_scene", "(id:5)");
    // Without a link the scene just fails and keeps 13. With a failure link it disappears towards
    // 7, and with a link for the pop-up as well it completes at once.
    const std::tuple<std::string, int, int> CASES[] = {
        {"", TemplatePlay::STAT_FAILED, 13},
        {failure, TemplatePlay::STAT_DISAPPEARING, 7},
        {failure + Setting("scene_link_on_pop_up_continue", "[scene_id:7]"), TemplatePlay::STAT_COMPLETED,
         7}};
    for (const auto& [settings, state, next] : CASES) {
        Start("", settings)->ContinueGame(false);
        EXPECT_EQ(scene->state, state);
        EXPECT_EQ(scene->next_scene, next);
        // The settings of the last two cases ask for a redirect to 5. It is cleared, as it would
        // otherwise compete with the failure link.
        EXPECT_EQ(scene->redirect_to_scene, 0);
    }
}

TEST_F(TemplatePlayTest, RedirectsByTheSceneThatWasCompletedLast)
{
    const auto row = [](const char* scenes, const char* target) {
        return Items("redirect_to_scene_if_scene_completed", {{"value", scenes}, {"second_value", target}});
    };
    // The first list has two entries, and its "0" matches nothing. The plain setting, 40, holds
    // when no row applies.
    const std::string settings = Setting("redirect_to_scene", "[scene_id:40]") +
                                 row("0;[scene_id:345]", "[scene_id:41]") +
                                 row("[scene_id:9]", "[scene_id:42]");
    // "x" and "0" both count as not completed, which leaves 40. With 3 and 5 the higher value,
    // that of scene 9, wins and gives 42. With 5 and 5 the earlier row wins and gives 41.
    for (const auto& [first, second, target] : {std::tuple{"x", "0", 40}, {"3", "5", 42}, {"5", "5", 41}}) {
        SavedData::Set("completed_scene_7345", first);
        SavedData::Set("completed_scene_79", second);
        EXPECT_EQ(Start("", settings)->redirect_to_scene, target);
    }
}

TEST_F(TemplatePlayTest, ATouchGoesToTheBestHit)
{
    Start(Image(1, 900, 700) + Image(1, 100, 100) + Image(1, 150, 100));
    const auto& objects = scene->objects;
    scene->btn_next->SetVisible(true);
    EXPECT_EQ(Tap({900, 700}), scene->btn_next.Get());
    EXPECT_EQ(Tap({945, 745}), objects[0]); // only in the corner of the button's box
    // Both pictures lie under the finger. It is 20 from the place of the first and 30 from that of
    // the second, yet the second gets it: the later object wins, not the nearer one.
    EXPECT_EQ(Tap({120, 100}), objects[2]);
    EXPECT_EQ(Tap({500, 500}), nullptr);

    objects[2]->can_set_touch = false; // and nobody below gets it
    EXPECT_EQ(Tap({120, 100}), nullptr);

    // A held picture doesn't keep other fingers from the button, but a thing that is being dragged does.
    const Ref<InputPoint> drag = Finger({60, 100});
    // At x = 60 the finger is on the picture at 100 but not on the one at 150, so it is clear
    // which of them is held.
    EXPECT_EQ(scene->CheckTouch(drag), objects[1]);
    drag->x += 20;
    drag->Prepare();
    EXPECT_EQ(scene->CheckTouch(Finger({900, 700})), scene->btn_next.Get());
    // The finger has moved by 20. With this type that counts as dragging, so the next button is
    // passed over and the second finger reaches the picture beneath it.
    objects[1]->type = ObjectTypes::TYPE_GAMEPLAY_OBJECT;
    EXPECT_EQ(scene->CheckTouch(Finger({900, 700})), objects[0]);
    scene->state = TemplatePlay::STAT_DISAPPEARING;
    EXPECT_EQ(scene->CheckTouch(Finger({900, 700})), objects[0]);
}

TEST_F(TemplatePlayTest, AnOnlyToolThatWasUnlockedComesToATouchOnNothing)
{
    struct Workshop : TemplatePlay
    {
        using TemplatePlay::TemplatePlay;
        // Turns whatever object the document holds into a tool, so the test needs no tool type of
        // its own in the XML.
        void InitObject(const Xml& xml) override { AddObject<PlayTool>(xml); }
    };
    const std::string tool = Thing("tool", 1, 100, 100);
    // The tool comes only when it is alone and has a lock controller. Without one, or with a
    // second tool beside it, the touch on the empty place finds nothing.
    for (const auto& [tools, had_lock, comes] :
         {std::tuple{tool, true, true}, {tool, false, false}, {tool + tool, true, false}}) {
        const Ref<PlayObj> first = Start<Workshop>(tools)->objects[0];
        first->lock_controller = had_lock ? Make<LockController>() : nullptr;
        if (had_lock)
            first->lock_controller->Init();
        EXPECT_EQ(scene->CheckTouch(Finger({600, 500})) == first, comes);
        Frame();
        // One frame is enough for the tool to arrive under the finger.
        EXPECT_EQ(first->X(), comes ? 600 : 100);
    }
}

TEST_F(TemplatePlayTest, NewObjectsTakeTheirDepthAndDeletedOnesLeaveTheirSparks)
{
    const auto at = [&](const char* depth) { return Image(1, 100, 100, SPARKS, Tag("depth_index", depth)); };
    Start(at("1") + at("7") + at("3"));
    // The built objects keep the order of the document: 1, 7, 3. A new one goes before the first
    // that has a greater depth, so 5 lands at place 1, before the 7. Nothing is greater than 8, so
    // it goes to the end, place 4. The list and the container must agree.
    for (const auto& [depth, place] : {std::pair{5, 1}, {8, 4}}) {
        const auto object = Make<PlayObj>();
        object->Init();
        object->depth_index = depth;
        scene->AddNewChild(object);
        EXPECT_EQ(scene->objects[place], object);
        EXPECT_EQ(scene->obj_cont->IndexOf(object.Get()), place);
    }

    // Starts the particles before the objects are deleted. The objects leave after one frame,
    // while the container empties only when the particles have finished.
    Tap({100, 100});
    for (const Ref<PlayObj>& object : scene->objects)
        object->state = PlayObj::STAT_DELETED;
    Frame();
    EXPECT_TRUE(scene->objects.empty());
    EXPECT_GT(FramesUntil([&] { return scene->obj_cont->Count() == 0; }), 5);
}

TEST_F(TemplatePlayTest, AStillTapOpensEachLinkedAddressOnceAndNeverAsCode)
{
    std::vector<std::string> opened;
    // The listener writes to a local vector by reference, so it has to be taken off before the
    // test returns. The 6 is the length of "opens ".
    SetLogListener([&](std::string_view line) {
        if (line.starts_with("opens "))
            opened.emplace_back(line.substr(6));
    });
    Start(Image(1, 100, 100, Setting("objects_links", "b"), Tag("link", "https://games.example/a b")) +
          Image(1, 300, 100, Setting("obj_id", "b"), Tag("link", "https://games.example/b")));
    // The two taps differ in their second argument, and together they open each of the two
    // addresses once: first that of the touched object, then that of the object it links to.
    Tap({100, 100}, 10);
    Tap({100, 100}, 9);
    for (const char* link :
         {"javascript:showPage/12", "file:///etc/passwd", ":x", "words", "market://x\n--y"})
        scene->scene_links.OpenLink(link);
    SetLogListener(nullptr);

    // The space and the line break arrive encoded, as %20 and %0A, so an address can't bring a
    // second line along. Of the four refused links only the "file" one is logged as an unknown
    // scheme.
    EXPECT_EQ(opened, (std::vector<std::string>{"https://games.example/a%20b", "https://games.example/b",
                                                "market://x%0A--y"}));
    EXPECT_EQ(Logged("Unknown scheme! file"), 1);
    EXPECT_EQ(Logged("Unknown scheme!"), 1);
}

TEST_F(TemplatePlayTest, ASceneLinkWaitsForTheClickAnimation)
{
    Start(Image(1, 100, 100, Setting("scene_link", "[scene_id:30]") + Fade("click_ani")) +
              Image(1, 300, 100, Setting("scene_link", "[scene_id:2]")),
          Setting("next_button", "1"));
    Tap({300, 100}); // other games, of which there are none
    Frame(3);
    EXPECT_TRUE(scene->objects[1]->can_set_touch);
    EXPECT_EQ(scene->next_scene, 13);

    // The scene is already listed as completed, yet the counter goes up by one: it counts
    // completions, not different scenes.
    SceneLockManager::completed_scenes = {SceneLockManager::CompletionKey(12)};
    const int completions = SceneLockManager::completed_scene_count;
    Tap({100, 100});
    // The link is remembered, but the scene stays enabled while the fade of the click is still
    // running.
    EXPECT_EQ(scene->state, TemplatePlay::STAT_ENABLED);
    EXPECT_GT(FramesUntilState(TemplatePlay::STAT_COMPLETED), 5);
    EXPECT_EQ(SceneLockManager::completed_scene_count, completions + 1);
    EXPECT_EQ(scene->next_scene, 30);
    EXPECT_TRUE(scene->go_to_link);
}

TEST_F(TemplatePlayTest, ASceneLinkWaitsForNoAnimationThatIsNotComingToAnEnd)
{
    // In each case an animation is there that never starts or never ends, and the link has to be
    // followed all the same.
    const struct
    {
        const char* what;
        std::string animations;
        double slide; // pixels that the finger moves to the right, off the picture
    } cases[] = {{"slid off", Fade("click_ani"), 22},
                 {"only held", Fade("on_hold_ani"), 0},
                 {"endless click", Items("click_ani", {{"keyword", "swing_around_axis_click"}}), 0},
                 {"endless appearance", Items("appear_ani", {{"keyword", "rotate"}, {"repeat", "0"}}), 0}};
    for (const auto& each : cases) {
        SCOPED_TRACE(each.what);
        Start(Image(1, 100, 100, Setting("scene_link", "[scene_id:30]") + each.animations));
        // The finger lands 40 to the right of the picture's place, which is still on it. Another
        // 22 take it to 162, past the edge, so lifting it there is no click.
        const Ref<InputPoint> touch = Finger({140, 100});
        ASSERT_TRUE(scene->CheckTouch(touch));
        touch->x += each.slide;
        touch->distance = each.slide;
        Lift(touch);
        // Only that the scene completes matters here, not how soon.
        EXPECT_GE(FramesUntilState(TemplatePlay::STAT_COMPLETED), 0);
        EXPECT_EQ(scene->next_scene, 30);
    }
}

TEST_F(TemplatePlayTest, AVideoPaysAtItsButtonOnlyWhenItWasWatchedToItsEnd)
{
    const Kept ads(AdServices::state);
    const std::string button =
        Thing("button", 1, 80, 300, Setting("give_coins", "25"), Tag("name", "btn_show_ad"));
    for (const bool watched : {false, true}) {
        // The reference points into the scene that the fixture keeps, so it holds until the next
        // Start.
        SceneVideo& video = Start("", Setting("show_ad_button", "1"), Tag("buttons", button))->video;
        // Any number that is no state in use here will do: it shows that the scene goes on to
        // whatever was noted before the video.
        video.next_state = 101;
        video.watch_ad_btn->state = WatchAdButtonPlay::SHOWING_AD;
        scene->state = TemplatePlay::STAT_SHOWING_VIDEO_AD;
        AdServices::state = AdServices::STAT_SHOWING_AD;
        Frame(3);
        EXPECT_EQ(scene->state, TemplatePlay::STAT_SHOWING_VIDEO_AD);

        // The services leaving their showing state is what ends the video for the scene. The flag
        // alone decides whether it pays.
        AdServices::state = AdServices::STAT_ENABLED;
        AdServices::ad_completed = watched;
        Frame();
        EXPECT_EQ(scene->state, 101);
        const std::vector<PostedReward> posted = scene->TakePostedRewards();
        ASSERT_EQ(posted.size(), size_t(watched));
        if (watched) {
            // The reward is posted at the place of the button and with the button's own 25 coins.
            EXPECT_EQ(std::pair(posted[0].place, posted[0].reward.coins), std::pair(Point{80, 300}, 25));
        }
        // The flag is used up, so one viewing can't be paid for twice.
        EXPECT_FALSE(AdServices::ad_completed);
    }
}

TEST_F(TemplatePlayTest, OffersTheMissingStatusAndPaysIt)
{
    using PopUp = PopupStatusNotEnough;
    const auto pop_up = Symbol::Named("Velm.Kivoro.PopupStatusNotEnough").New<PopUp>();
    const auto bar = Make<PlayStatusBar>();
    bar->id = "food";
    bar->value = 10;
    const auto other = Make<PlayStatusBar>();
    other->id = "sleep";
    const Kept bars(GuiStatusBar::status_bars);
    GuiStatusBar::status_bars = {bar, other};
    const auto offer = [](const char* id, const char* price) {
        return Items("increase_status_popup_with_coins",
                     {{"value_1", "res2"}, {"value_2", id}, {"value_3", price}});
    };
    // "food" is the second offer on purpose: the price shown must be found by the id of the bar,
    // not by its position.
    Start(Image(1, 100, 100, offer("sleep", "5") + offer("food", "30")),
          Items("restart_on_stat", {{"status_id", "food"}, {"action", "Restart On Fail"}, {"value", "10"}}));
    // The limit itself counts: 10 is enough and 9.5 is not.
    EXPECT_TRUE(scene->RestartOnFail());
    bar->value = 9.5;
    EXPECT_FALSE(scene->RestartOnFail());

    scene->objects[0]->not_enough_status = bar;
    Frame();
    EXPECT_TRUE(pop_up->IsVisible());
    EXPECT_EQ(pop_up->t_price->Text(), "30");
    scene->objects[0]->not_enough_status = other; // a second finger can't change what is on offer
    Frame();

    // Does what a purchase in the pop-up does: the scene sees the amount in its next frame and
    // posts the reward.
    PopUp::status_amount = PopUp::status_increase;
    Frame();
    const std::vector<PostedReward> posted = scene->TakePostedRewards();
    ASSERT_EQ(posted.size(), 1u);
    const Reward& bought = posted[0].reward;
    // It goes to "food", the bar that opened the pop-up, although "sleep" was asked for in
    // between.
    EXPECT_EQ(std::tuple(bought.status_bar_id, bought.status_amount, bought.coins),
              std::tuple("food", 30, 0));
    EXPECT_EQ(scene->LastReward().coins, 0) << "until a move has an amount of its own";

    // Its picture leads where the bar does, and nowhere when that has no link.
    PopUp::go_to_link = true;
    Frame();
    EXPECT_EQ(scene->state, TemplatePlay::STAT_ENABLED);
    // The request is used up even when there is no link, so it can't fire later when a link
    // appears.
    EXPECT_FALSE(PopUp::go_to_link);
    PopUp::link_to_scene = 44;
    PopUp::go_to_link = true;
    EXPECT_GT(FramesUntilState(TemplatePlay::STAT_COMPLETED), 0);
    EXPECT_EQ(scene->next_scene, 44);
}

TEST_F(TemplatePlayTest, TakesOverWhatTheSceneBeforeShowedAlike)
{
    app->reuse_objects = true;
    Start(Image(1, 100, 200) + Image(2, 100, 200) + Image(1, 5, 5, Setting("obj_id", "hero")) +
              Image(1, 700, 200, Fade("disappear_ani")) +
              Thing("smart_obj", 2, 9, 9, Setting("obj_id", "egg")),
          Setting("background_opacity", "50"), BACKGROUND);
    const std::vector<Ref<PlayObj>> before = scene->objects;
    const Ref<DisplayObject> background = scene->bg_img;
    HandOn();
    // The hero is found by its id, though picture and place differ. Picture 1 is found by its
    // equal place. Picture 2 is half a pixel off and is built anew, and the smart object is built
    // anew in spite of its equal id.
    Start(Image(2, 600, 600, Setting("obj_id", "hero")) + Image(1, 100, 200) + Image(2, 100, 200.5) +
              Thing("smart_obj", 2, 9, 9, Setting("obj_id", "egg")),
          "", BACKGROUND);

    ASSERT_EQ(scene->objects.size(), 4u);
    EXPECT_EQ(scene->objects[0], before[2]);
    EXPECT_EQ(scene->objects[1], before[0]);
    EXPECT_FALSE(before[1]->Parent());
    EXPECT_FALSE(before[4]->Parent());
    EXPECT_EQ(scene->bg_img, background);
    // The new scene names no opacity, so the background keeps the 0.5 it was given before.
    EXPECT_EQ(background->Alpha(), 0.5);
    EXPECT_TRUE(GamePlay::reusable_objects.empty());

    // The picture left at 700 is still fading out, but it belongs to the scene before and takes no
    // touch.
    EXPECT_EQ(Tap({700, 200}), nullptr);
    EXPECT_GT(FramesUntil([&] { return !before[3]->Parent(); }), 5);

    HandOn();
    // The scene's own setting overrules the app's. Nothing old may remain, hence the counts of 1.
    Start(Image(1, 100, 200), Setting("reuse_objects", "0"), BACKGROUND);
    EXPECT_NE(scene->objects[0], before[0]);
    EXPECT_EQ(scene->obj_cont->Count(), 1);
    EXPECT_EQ(scene->bg_cont->Count(), 1);
    EXPECT_NE(scene->bg_img, background);

    HandOn();
    EXPECT_EQ(Start("")->bg_cont->Count(), 0);
}

TEST_F(TemplatePlayTest, ATakenOverPictureLooksAsItsNewSceneWants)
{
    app->reuse_objects = true;
    Start(Image(1, 100, 200, "", Tag("opacity", "0.3")) + Image(2, 300, 200));
    const std::vector<Ref<PlayObj>> before = scene->objects;
    const Ref<Resource> drawing = ResourceList::GetResource(1);
    // A smart resource with a new picture must replace what the reused object shows, as that
    // object was built from the older one.
    drawing->smart_object = 1;
    drawing->new_bitmap_data = Make<Picture>(30, 30); // what the child has just made
    HandOn();
    Start(Image(1, 100, 200) + Image(2, 300, 200, Fade("hide_ani")));
    // Both objects are the old ones, so the checks below are about bringing them up to date and
    // not about building them.
    ASSERT_EQ(scene->objects, before);
    EXPECT_EQ(before[0]->image_obj.As<Bitmap>()->GetPicture(), drawing->new_bitmap_data);
    EXPECT_EQ(before[0]->Alpha(), 1);
    EXPECT_EQ(before[1]->Alpha(), 0) << "it begins hidden";
    // The resource stays in the list after the scene is gone, so the changes are undone by hand.
    drawing->smart_object = 0;
    drawing->new_bitmap_data = nullptr;
}

TEST_F(TemplatePlayTest, APictureIsTakenOverUnlessItsRulesDiffer)
{
    app->reuse_objects = true;
    const std::string hidden = Items("action_if_coin_val_is_higher", {{"value", "hide"}, {"amount", "10"}});
    const std::string locked = Setting("level_lock", "[scene_id:44]");
    const std::string sells = Items("get_status_for_coins", {{"status", "food"}, {"coins", "5"}});
    // Both directions count: a rule that is lost must not live on in the old object, and a rule
    // that is new must not be missed.
    for (const std::string& rule : {locked, hidden, sells})
        for (const bool is_first : {true, false}) {
            Start(Image(1, 100, 200, is_first ? rule : ""));
            const Ref<PlayObj> before = scene->objects.at(0);
            HandOn();
            Start(Image(1, 100, 200, is_first ? "" : rule));
            EXPECT_NE(scene->objects.at(0), before) << rule << is_first;
            EXPECT_EQ(bool(scene->objects[0]->lock_controller), !is_first && rule == locked);
        }
    // The same rule on both sides is no difference. The lock is left out here, since the next test
    // follows it through a handover.
    for (const std::string& rule : {hidden, sells}) {
        Start(Image(1, 100, 200, rule));
        const Ref<PlayObj> before = scene->objects.at(0);
        HandOn();
        Start(Image(1, 100, 200, rule));
        EXPECT_EQ(scene->objects.at(0), before);
    }
}

TEST_F(TemplatePlayTest, APadlockThatIsTakenOverOpensOnceItsGameIsWon)
{
    app->reuse_objects = true;
    const std::string picture = Image(1, 100, 200, Setting("level_lock", "[scene_id:44]"));
    Start(picture);
    const Ref<PlayObj> before = scene->objects.at(0);
    for (const bool is_won : {false, true}) {
        // The win is written between two scenes. The padlock was made before it and has to read
        // its state again when it is taken over.
        if (is_won)
            SavedData::Set(SceneLockManager::LevelLockKey(SceneLockManager::CompletionKey(44)), "true");
        HandOn();
        Start(picture);
        ASSERT_EQ(scene->objects.at(0), before);
        EXPECT_EQ(before->lock_controller->IsLocked(), !is_won);
        EXPECT_EQ(before->lock_controller->Parent(), before);
    }
}

TEST_F(TemplatePlayTest, WhatIsLeftOverOnlyPlaysItsWayOut)
{
    struct Timed : TemplatePlay
    {
        using TemplatePlay::TemplatePlay;
        // The bar draws a strip besides its picture, and both have to go when the next scene lets
        // it fade out.
        void InitObject(const Xml& xml) override { AddObject<PlayProgressBar>(xml); }
    };
    app->reuse_objects = true;
    Start<Timed>(Thing("progress_bar", 0, 500, 50, Fade("disappear_ani")));
    HandOn();
    Start("");
    EXPECT_GT(FramesUntil([&] { return scene->obj_cont->Count() == 0; }), 5); // its strip doesn't stay
}
