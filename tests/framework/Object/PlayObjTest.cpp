/*
 * Checks how an object is built from its XML element and how it behaves from then on: its place,
 * sounds, motions, clip labels and skeleton animations, and what it keeps when the next scene
 * hands it new settings. Most tests write an element from small setting rows, let Add build the
 * object, advance it with Frame and read the result. What the build depends on, such as saved
 * scene starts, screen borders and the asset scale, must be set before Add, because the frame,
 * animation and image are already chosen when it returns.
 */
#include "core/Math/XorRandom.h"
#include "data/ObjectAlign.h"
#include "framework/Object/DragonBonesObject.h"
#include "framework/Object/ObjectLook.h"
#include "framework/Playground.h"

#include <gtest/gtest.h>
#include <set>

using namespace Runtime;

namespace Velm::Kivoro
{

namespace
{

constexpr Point HERE = {300, 200};

struct PlayObjTest : testing::Test, Playground
{
    static std::string Plays(const std::string& keyword, const std::string& label)
    {
        return Pair("play_anim_from_swf", keyword, label);
    }
    static void Started(int scene_id, int minutes_ago)
    {
        // The record is the scene id and the start in seconds, joined by a comma. For scene 5 and
        // 40 minutes that is "5," followed by the present time less 2400.
        SavedData::Set("change_frame_scene_id_" + std::to_string(scene_id),
                       std::to_string(scene_id) + "," + std::to_string(Data::GetTime() - minutes_ago * 60));
    }
    static std::string FrameAfter(int scene_id, int frame)
    {
        return Row("change_frame_new", {{"value", SceneRef(scene_id)}, {"amount", std::to_string(frame)}});
    }
    static void Carry(const Ref<PlayObj>& object, const std::string& element)
    {
        // One element serves twice, as the source of the settings list and as the element itself.
        // The object stays the same one, which is what happens to it between two scenes.
        const Xml xml = Xml::Read(element);
        const auto settings = Make<SettingDataList>();
        settings->InitWithXML(xml.Child("settings"));
        object->TransferObjSettings(xml, settings);
    }
    static Ref<Clip> ClipOf(const Ref<PlayObj>& object) { return object->image_obj.As<Clip>(); }
};

} // namespace

TEST_F(PlayObjTest, IsBuiltFromItsElement)
{
    EXPECT_FALSE(Make<PlayObj>()->can_set_touch);
    const auto object =
        Add(Element(SQUARE, HERE,
                    Setting("obj_id", "egg") + Row("status_bar_increase", {{"value", "food"}}) +
                        Sounds("idle_sound", HUM) + Sounds("appear_sound", CHIME),
                    Tag("subtype", 22) + Tag("depth_index", 4) + Tag("scale_x", 2) + Tag("scale_y", 1) +
                        Tag("lock_obj", "")));
    // The square is 100 by 100 and centred on its position, so scales of 2 and 1 give 200 by 100,
    // starting at 300 - 100 and 200 - 50.
    EXPECT_EQ(object->BoundsIn(nullptr), (Rect{200, 150, 200, 100}));
    EXPECT_EQ(object->Children().back(), object->obj_effects.Get());
    EXPECT_EQ(std::tuple(object->type, object->subtype, object->depth_index), std::tuple("image", 22, 4));
    // The row names no amount, so the 10 is the default.
    EXPECT_EQ(std::tuple(object->status_bar_id, object->status_amount), std::tuple("food", 10));
    EXPECT_EQ(object->object_id, "egg");
    EXPECT_TRUE(object->lock_promo_data && !object->lock_level_data);
    EXPECT_TRUE(object->appear_sound->end_check);
    EXPECT_FALSE(object->idle_sound->end_check);

    EXPECT_EQ(Audio::Playing(), 2);
    // By now the appearing sound has run out while the idle sound goes on, so pausing and resuming
    // concern the idle sound alone.
    Frame(90);
    EXPECT_EQ(Audio::Playing(), 1);
    object->voice.PauseSounds();
    EXPECT_EQ(Audio::Playing(), 0);
    object->voice.ResumeSounds();
    EXPECT_EQ(Audio::Playing(), 1);

    EXPECT_FALSE(Add(Element(0, HERE))->image_obj);
    EXPECT_GT(Add(Element(555, HERE))->Width(), 0); // a placeholder
}

TEST_F(PlayObjTest, AlternativeSoundsAreDrawn)
{
    // A fixed seed makes the draws the same on each run. Twenty fair draws between two sounds
    // would miss one of them about once in 500,000 seeds.
    XorRandom::SetSeed(7);
    std::set<Sound*> heard;
    for (int i = 0; i < 20; i++)
        heard.insert(Add(Element(0, HERE, Sounds("click_sound", HUM) + Sounds("click_sound", CHIME)))
                         ->click_sound->sound.Get());
    EXPECT_EQ(heard.size(), 2u);
}

TEST_F(PlayObjTest, TheFirstAddressForThisPlatformCountsAndTheWebViewWins)
{
    const auto address = [](const char* keyword, const std::string& platform, const char* text) {
        return Row(keyword, {{"value", platform}, {"text_value", text}});
    };
    const std::string rows = address("url_link", "amazon", "a") +
                             address("url_link", Config::platform_name, "b") +
                             address("url_link", "all", "c");
    // A row for another platform is passed over, so the link of the element itself remains.
    EXPECT_EQ(Add(Element(0, HERE, address("url_link", "amazon", "a"), Tag("link", "own")))->link, "own");
    EXPECT_EQ(Add(Element(0, HERE, rows, Tag("link", "own")))->link, "b");
    // The url_link rows that follow also match this platform, yet they do not replace the web view
    // address.
    const auto inside = Add(Element(0, HERE, address("url_link_webview", "all", "d") + rows));
    EXPECT_EQ(std::tuple(inside->link, inside->url_in_webview), std::tuple("d", true));
}

TEST_F(PlayObjTest, KeepsToTheEdgesOfWideScreens)
{
    Data::border_x = 100;
    // The borders widen the screen to -100 on the left and 1024 + 100 = 1124 on the right. From x
    // 300 the object moves by one border to 200 or 400, or stays. The last two codes put it 60
    // units inside an edge: -100 + 60 = -40 and 1124 - 60 = 1064.
    for (const auto& [code, x] : {std::pair{"1", 200},
                                  {"100", 200},
                                  {"102", 400},
                                  {"101", 300},
                                  {"8", 300},
                                  {"22", -40},
                                  {"50", 1064}}) {
        const auto object = Add(Element(SQUARE, HERE, Setting("align_to_screen", code, "alignment")));
        Frame();
        EXPECT_EQ(object->Position(), (Point{double(x), 200})) << code;
    }
    const auto drawn = Make<PlayObj>();
    drawn->alignment = ObjectAlign::ALIGN_RIGHT;
    drawn->Init();
    EXPECT_EQ(drawn->transf->pos_x, 100);
}

TEST_F(PlayObjTest, AnimationsAddToWhereItBelongs)
{
    const auto object =
        Add(Element(SQUARE, HERE, "",
                    Tag("opacity", "0.8") + Tag("scale_x", 2) + Tag("scale_y", 2) + Tag("rotation", 10)));
    AnimationController& added = *object->animator;
    // Alpha multiplies, 0.8 * 0.5 = 0.4. Scale adds a share of the object's own, 2 + 2 * 0.25 =
    // 2.5, so the untouched 0 for y leaves 2. Rotation and position simply add: 10 + 5 = 15 and
    // 200 - 7 = 193.
    added.alpha = 0.5, added.scaleX = 0.25, added.rotation = 5, added.y = -7;
    object->motion.ApplyAnimatorValues();
    EXPECT_EQ(
        std::tuple(object->Alpha(), object->ScaleX(), object->ScaleY(), object->Rotation(), object->Y()),
        std::tuple(0.4, 2.5, 2, 15, 193));
}

TEST_F(PlayObjTest, DisappearingWaitsForItsTurnWhateverIsStopped)
{
    const auto object = Add(Element(SQUARE, HERE,
                                    Moves("appear_ani", "fade", {{"invert", "1"}}) +
                                        Moves("disappear_ani", "fade") + Sounds("end_sound", CHIME)));
    EXPECT_EQ(object->Alpha(), 0);
    Frame(10);
    EXPECT_TRUE(object->motion.IsPlaying(SettingDataList::APPEAR_ANI));
    // Stopping in the middle of the fade must neither leave the object half clear nor set off the
    // disappearing that is still waiting.
    object->motion.StopMovements();
    Frame(90);
    EXPECT_EQ(object->Alpha(), 1);

    // False means that the object has no movement for this keyword.
    EXPECT_FALSE(object->StartMovements("click_ani"));
    EXPECT_TRUE(object->StartMovements("disappear_ani"));
    EXPECT_EQ(object->end_sound->state, VelmSound::STAT_PLAYING);
    Frame(70);
    EXPECT_EQ(object->Alpha(), 0);
    EXPECT_TRUE(object->animator->FieldIsCompleted("disappear_ani"));
}

TEST_F(PlayObjTest, TheIdleEffectPlaysOnlyWhileItIsSeen)
{
    std::string effect;
    for (const auto& [name, value] : SettingData::GetDefaultsForEffect("bubble"))
        effect += Item(name, value.value_or(""));
    const auto object =
        Add(Element(SQUARE, HERE, "<setting keyword='idle_visual_effect'>" + effect + "</setting>"));
    object->SetVisible(false);
    Frame(3);
    EXPECT_EQ(object->effects_state, PlayObj::EFFECTS_INVISIBLE);
    EXPECT_TRUE(object->obj_effects->GetParticleSystems().empty());
    object->SetVisible(true);
    Frame(3);
    EXPECT_EQ(object->obj_effects->GetParticleSystems().size(), 1u);
}

TEST_F(PlayObjTest, AVectorClipPlaysTheLabelsOfKeywords)
{
    const auto ball = Add(Element(LABELLED, HERE, Plays("idle_ani", "wave") + Plays("click_ani", "jump")));
    EXPECT_EQ(ClipOf(ball)->CurrentLabel(), "wave"); // in place of appearing
    // A keyword without a label still gives true, unlike StartMovements, so the result does not
    // tell whether a label was found.
    EXPECT_TRUE(ball->PlayObjectAnimation("wrong_ani"));

    Tap(HERE);
    EXPECT_TRUE(ball->look.FrameIsPlaying("jump"));
    EXPECT_TRUE(ball->look.FrameIsPlaying());
    // A label that is still playing is not started again, and idling does not cut it short either.
    EXPECT_FALSE(ball->PlayFrameByLabel("jump"));
    ball->PlayObjectIdleAnimation();
    EXPECT_EQ(ClipOf(ball)->CurrentLabel(), "jump");
    Frame(12);
    EXPECT_FALSE(ball->look.FrameIsPlaying());
    EXPECT_EQ(ClipOf(ball)->First().As<Clip>()->CurrentFrame(), 1);

    EXPECT_TRUE(ball->PlayFrameByLabel("rest"));
    Frame(12);
    ball->PlayObjectIdleAnimation();
    EXPECT_EQ(ClipOf(ball)->CurrentLabel(), "wave");
}

TEST_F(PlayObjTest, ASkeletonAppearsAgainAfterItsDelayAndThenIdles)
{
    const auto dog =
        Add(Element(DOG, HERE,
                    Moves("appear_ani", "fade", {{"start_timeout", "1"}, {"timeout", "2"}}) +
                        Plays("appear_ani", "hop") + Plays("idle_ani", "idle") + Sounds("land", CHIME)));
    // The frames add up, so the checks fall at 20, 45, 85 and 130 after the start. The hop is
    // current at the first two, its sound comes between them, idling follows, and by 130 the
    // object appears anew.
    const auto playing = [&](int frames) {
        return Frame(frames), dog->dragon_bones_obj->LastAnimationName();
    };
    EXPECT_EQ(playing(20), "hop");
    EXPECT_EQ(Audio::Playing(), 0);
    EXPECT_EQ(playing(25), "hop");
    EXPECT_EQ(Audio::Playing(), 1);
    EXPECT_EQ(playing(40), "idle");
    EXPECT_EQ(playing(45), "hop");
    EXPECT_FALSE(dog->PlayFrameByLabel("fly"));
}

TEST_F(PlayObjTest, AnotherImageKeepsTheSizeOfTheBranch)
{
    Config::global_assets_scale = 0.5;
    const auto object = Add(Element(SQUARE, HERE));
    object->SetImage(ResourceList::GetResource(DOG));
    EXPECT_EQ(object->image_obj->ScaleX(), 0.5);
    EXPECT_EQ(object->Bounds(), (Rect{-5, -25, 10, 25})); // it stands on its origin

    // A centred picture of 20 by 20 would begin at -10. The difference of 5 moves it to -5.
    ResourceList::GetResource(SMALL)->center_diff = Point{5, 0};
    object->SetImage(ResourceList::GetResource(SMALL));
    EXPECT_EQ(object->Bounds(), (Rect{-5, -10, 20, 20}));
    EXPECT_FALSE(object->dragon_bones_obj);
    // Taking the resource away does not take the picture away: the width is still that of the last
    // image.
    object->SetImage(nullptr);
    EXPECT_TRUE(!object->img_res && object->Width() == 20);
}

TEST_F(PlayObjTest, TheSceneThatWasStartedLastChoosesFrameAnimationAndImage)
{
    Started(5, 40), Started(6, 31), Started(7, 31);
    const std::string timeout = Setting("go_to_first_frame", "30");
    // Scene 6 began 31 minutes ago and scene 5 began 40, so 6 wins the first case. Scenes 6 and 7
    // began together, and then the earlier row wins. Scene 8 has no saved start and is passed
    // over. Asking for frame 4 leaves the clip on 1. With a timeout of 30 minutes the 31 are too
    // long ago and the clip returns to frame 1; with 32 they are not.
    for (const auto& [settings, frame] : {std::pair{FrameAfter(5, 2) + FrameAfter(6, 3), 3},
                                          {FrameAfter(7, 2) + FrameAfter(6, 3), 2},
                                          {FrameAfter(5, 2) + FrameAfter(8, 3), 2},
                                          {FrameAfter(5, 4), 1},
                                          {FrameAfter(6, 3) + timeout, 1},
                                          {FrameAfter(6, 3) + Setting("go_to_first_frame", "32"), 3}})
        EXPECT_EQ(ClipOf(Add(Element(LABELLED, HERE, settings)))->CurrentFrame(), frame) << settings;

    const auto late = [](const char* minutes) {
        return FrameAfter(6, 1) + Row("play_animation_after_time", {{"value", "hop"}, {"amount", minutes}});
    };
    // For a skeleton the frame number picks an animation, so 2 gives "hop". The late rows compare
    // their minutes with the 31 since scene 6 began: 30 have passed, 32 have not.
    for (const auto& [settings, name] : {std::pair{FrameAfter(5, 2), "hop"},
                                         {Pair("change_animation_on_scene", SceneRef(5), "hop"), "hop"},
                                         {Pair("change_animation_on_scene", SceneRef(8), "hop"), "idle"},
                                         {late("30"), "hop"},
                                         {late("32"), "idle"}})
        EXPECT_EQ(Add(Element(DOG, HERE, settings))->dragon_bones_obj->LastAnimationName(), name) << settings;

    const auto image = [](int id, const std::string& scenes) {
        return Pair("change_image_on_scene_complete", Res(id), scenes);
    };
    // The list for DOG includes scene 8, which was not started. SMALL depends on scene 5 alone, 40
    // minutes ago, while LABELLED also has scene 7, 31 minutes ago, and is therefore chosen.
    const auto object = Add(Element(SQUARE, HERE,
                                    image(SMALL, SceneRef(5)) + image(DOG, SceneRef(6) + ";" + SceneRef(8)) +
                                        image(LABELLED, SceneRef(5) + ";" + SceneRef(7))));
    EXPECT_EQ(object->img_res->id, LABELLED);
    EXPECT_TRUE(object->is_type_swf && !ClipOf(object)->IsPlaying());
}

TEST_F(PlayObjTest, InTheNextSceneTheSameSoundsAndIdlingGoOn)
{
    const auto object =
        Add(Element(SQUARE, HERE,
                    Sounds("idle_sound", HUM) + Sounds("click_sound", CHIME) +
                        Moves("idle_ani", "rotate", {{"repeat", "0"}}) + Moves("click_ani", "jump") +
                        Moves("disappear_ani", "rotate") + Setting("obj_id", "egg")));
    // A few frames of idling give the object an angle other than 0. Otherwise the comparison after
    // the change of scene would hold even if the rotation had been reset.
    Frame(7);
    const auto channel = object->idle_sound->channel;
    const double rotation = object->Rotation();
    Carry(object, Element(SMALL, {500, 400},
                          Row("idle_sound", {{"sound_res", Res(HUM)}, {"volume", "0.5"}}) +
                              Sounds("appear_sound", CHIME) + Moves("idle_ani", "rotate", {{"repeat", "0"}}) +
                              Moves("disappear_ani", "fade") + Setting("scene_link", SceneRef(9))));

    // The same sound in both scenes keeps its channel, so it goes on without a break and only its
    // volume changes.
    EXPECT_EQ(object->idle_sound->channel, channel);
    EXPECT_EQ(channel->Volume(), 0.5);
    EXPECT_EQ(object->appear_sound->state, VelmSound::STAT_PLAYING);
    EXPECT_TRUE(!object->click_sound && object->sounds.size() == 2);
    EXPECT_NE(rotation, 0);
    EXPECT_NEAR(object->Rotation(), rotation, 1e-9);
    EXPECT_EQ(object->Position(), (Point{500, 400}));
    EXPECT_EQ(object->Bounds().width, 20);
    EXPECT_FALSE(object->motion.HasAnimField("click_ani") || object->object_id);
    EXPECT_EQ(object->scene_link, 9);
    // The new fade must wait until it is called for, just like one that was there from the start.
    Frame(70);
    EXPECT_EQ(object->Alpha(), 1);
    object->StartMovements("disappear_ani");
    Frame(70);
    EXPECT_EQ(object->Alpha(), 0);

    // With this reuse type the position stays at x 500 although the element says 300. Alpha and
    // rotation, which the motions had changed, return to 1 and 0.
    Carry(object,
          Element(DOG, HERE,
                  Setting("reuse_type", PlayObj::REUSE_TYPE_OLD_TRANSFORM) + Plays("appear_ani", "hop")));
    EXPECT_EQ(Audio::Playing(), 0);
    EXPECT_EQ(std::tuple(object->X(), object->Alpha(), object->Rotation()), std::tuple(500, 1, 0));
    EXPECT_TRUE(object->dragon_bones_obj->AnimationIsPlaying("hop"));
}

TEST_F(PlayObjTest, InTheNextSceneAnotherKindOfIdlingBegins)
{
    const auto object = Add(Element(SQUARE, HERE, Moves("idle_ani", "rotate", {{"repeat", "0"}})));
    Frame(7);
    Carry(object, Element(SQUARE, HERE, Moves("idle_ani", "pulsate", {{"repeat", "0"}})));
    Frame(7);
    EXPECT_EQ(object->Rotation(), 0);
    EXPECT_NE(object->ScaleX(), 1);
}

TEST_F(PlayObjTest, NeitherTheMaskNorTheSkeletonOfTheSceneBeforeLingers)
{
    const auto object = Add(Element(
        DOG, HERE, Moves("disappear_ani", "fill") + Plays("appear_ani", "hop") + Sounds("land", CHIME)));
    // The fill needs its mask from the beginning, so the mask is there although nothing is
    // disappearing yet.
    ASSERT_TRUE(object->Mask());
    Carry(object, Element(SQUARE, HERE));
    EXPECT_FALSE(object->Mask());
    // Within this time the hop would have made its sound, so silence shows that the old skeleton
    // no longer runs.
    Frame(45);
    EXPECT_EQ(Audio::Playing(), 0);
}

} // namespace Velm::Kivoro
