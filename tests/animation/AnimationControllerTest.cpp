/*
 * Checks how an AnimationController keeps one animation per named field, advances them together
 * and composes their effects into a single alpha, position and rotation. A toy stands for the
 * animated object: Add puts an animation into a field, which then has to be started before it has
 * an effect, and Update moves it on and writes the result into the controller. The later tests
 * cover completion, masks, and handing animations from one object to another.
 */
#include "Toy.h"

#include <gtest/gtest.h>

using namespace Runtime;
using namespace Velm::Kivoro;

namespace
{

constexpr double BEAT = 1.0 / 60;

} // namespace

// Alphas multiply and offsets add up. Two fades of one half give 0.25; the slide halfway along
// 100,10 gives 50 and 5, and the wave at a quarter adds its full 40 to x. The wave names no y and
// so leaves the 5 alone. The field that was never started adds no rotation and is not counted.
TEST(AnimationController, ComposesAllFields)
{
    const auto toy = Make<Toy>();
    AnimationController& animator = *toy->animator;
    toy->Add({{"keyword", "fade"}, {"amount", "50"}}, "one");
    toy->Add({{"keyword", "fade"}, {"amount", "50"}}, "two");
    toy->Add({{"keyword", "slide_curved"}, {"direction", "100,10"}}, "three");
    toy->Add({{"keyword", "wave"}, {"direction", "40"}, {"amount", "-10"}}, "four"); // no y
    toy->Add({{"keyword", "rotate"}}, "never started");
    for (const char* field : {"one", "two", "three", "four"})
        EXPECT_TRUE(animator.StartByKeyword(field));
    animator.GetAnim("three")->progress.completed = 0.5;
    animator.GetAnim("four")->progress.completed = 0.25;
    // A step of no length composes the values for the progress set by hand without moving it.
    animator.Update(0);
    EXPECT_DOUBLE_EQ(animator.alpha, 0.25);
    EXPECT_DOUBLE_EQ(animator.x, 50 + 40);
    EXPECT_DOUBLE_EQ(animator.y, 5);
    EXPECT_EQ(animator.rotation, 0);
    EXPECT_EQ(animator.total_activated, 4);

    // The list names the fields to spare: afterwards nothing but "one" is playing.
    animator.PauseAll({"one"});
    EXPECT_TRUE(animator.HasPlayingExcept({}));
    animator.Update(BEAT);
    EXPECT_FALSE(animator.HasPlayingExcept({"one"}));
    EXPECT_DOUBLE_EQ(animator.y, 5); // paused, and still there
    // Stopping, unlike pausing, takes the effect away: after the next update the controller is
    // back at its neutral values.
    animator.StopAll();
    animator.Update(BEAT);
    EXPECT_DOUBLE_EQ(animator.x, 0);
    EXPECT_DOUBLE_EQ(animator.alpha, 1);
    EXPECT_FALSE(animator.HasActivated());
}

TEST(AnimationController, BuildsWhatSettingsName)
{
    const auto toy = Make<Toy>();
    const auto settings = Make<SettingDataList>();
    const auto add = [&](const char* field, const SettingData::Items& items) {
        settings->Add(Make<SettingData>(field, items), true);
        return settings->At(settings->Count() - 1);
    };
    const auto idle = add("idle_ani", {{"keyword", "fade"}, {"speed", "none"}});
    add("click_ani", {{"keyword", "rotate"}, {"speed", "3"}});
    add("click_ani", {{"keyword", "jump"}}); // the last one of a field wins
    add("show_ani", {{"keyword", "fill_up"}});
    add("sound", {{"keyword", "fade"}});
    add("hide_ani", {{"keyword", "no such kind"}});
    toy->animator->Init(settings);
    // Idle, click and show. The sound is not an animation field even though its keyword names a
    // kind, and an unknown kind in hide_ani is passed over without an error.
    EXPECT_EQ(toy->animator->animation_list.size(), 3u);
    EXPECT_EQ(toy->animator->GetAnim("click_ani")->Keyword(), "jump");
    EXPECT_EQ(toy->animator->GetAnim("show_ani")->preset_keyword, "fill_up");
    EXPECT_EQ(idle->GetValue("speed"), "1.0"); // the default, written back

    const auto click = toy->animator->GetAnim("click_ani");
    click->lock_active = true;
    click->Start();
    EXPECT_EQ(toy->Add({{"keyword", "jump"}, {"speed", "9"}}, "click_ani"), click); // the same one, anew
    EXPECT_FALSE(click->IsActivated());
    EXPECT_EQ(click->speed, 9);
    // Another kind cannot reuse the object, so the field gets a new one. A pointer kept to the old
    // animation then no longer belongs to the field.
    EXPECT_NE(toy->Add({{"keyword", "fade"}}, "click_ani"), click);
    // A keyword that yields nothing leaves the field's animation in place.
    EXPECT_FALSE(toy->animator->SetAnimByKeyword("click_ani", "none"));
    EXPECT_TRUE(toy->animator->HasAnimInField("fade", "click_ani"));
    EXPECT_EQ(toy->animator->SetAnimByKeyword("appear_ani", "blob_in")->Keyword(), "scale");
    // A preset's name is turned into its kind in appear_ani, but not in a field of any name.
    EXPECT_FALSE(toy->animator->SetAnimByKeyword("my field", "blob_in"));
}

TEST(AnimationController, TellsWhatIsCompleted)
{
    struct
    {
        const char* bounce;
        const char* repeat;
        // A repeat of 0 goes on for ever: without bounce it never completes, with bounce it counts
        // as completed at every moment, so nobody waits for it. A bouncing animation also counts
        // as completed before it starts, a plain one does not.
        bool at_start, on_the_way, at_end;
    } const cases[] = {
        {"0", "1", false, false, true},  {"0", "3", false, false, true}, {"1", "1", true, false, true},
        {"0", "0", false, false, false}, {"1", "0", true, true, true},
    };
    for (const auto& test : cases) {
        const auto toy = Make<Toy>();
        toy->Add({{"keyword", "rotate"}, {"speed", "1"}, {"bounce", test.bounce}, {"repeat", test.repeat}});
        SCOPED_TRACE(std::string("bounce ") + test.bounce + " repeat " + test.repeat);
        EXPECT_EQ(toy->animator->FieldIsCompleted("field"), test.at_start);
        toy->animator->StartByKeyword("field");
        toy->animator->Update(1);
        EXPECT_EQ(toy->animator->FieldIsCompleted("field"), test.on_the_way);
        for (int i = 0; i < 20; i++)
            toy->animator->Update(1);
        EXPECT_EQ(toy->animator->FieldIsCompleted("field"), test.at_end);
    }
    // A field without an animation counts as completed too.
    EXPECT_TRUE(Make<AnimationController>()->FieldIsCompleted("field"));
}

TEST(AnimationController, ShowsTheFirstMomentBeforeItIsSeen)
{
    const auto toy = Make<Toy>();
    // The fade has a timeout to sit out first, yet Preheat already applies its opening value, so
    // the object is not seen at full alpha in the meantime. The inverted slide begins at its
    // direction, -300, and a removed field must not get in the way.
    toy->Add({{"keyword", "fade"}, {"invert", "1"}, {"timeout", "1"}, {"start_timeout", "1"}}, "appear");
    toy->Add({{"keyword", "slide_curved"}, {"direction", "0,-300"}, {"invert", "1"}}, "slide");
    toy->Add({{"keyword", "rotate"}}, "gone");
    toy->animator->RemoveByKeyword("gone");
    toy->animator->StartByKeyword("appear");
    toy->animator->StartByKeyword("slide");
    toy->animator->Preheat();
    EXPECT_EQ(toy->animator->alpha, 0);
    EXPECT_DOUBLE_EQ(toy->animator->y, -300);
}

TEST(AnimationController, PutsMasksOnAndTakesThemOff)
{
    const auto toy = Make<Toy>();
    AnimationController& animator = *toy->animator;
    const auto fill = toy->Add({{"keyword", "fill"}}, "fill");
    toy->Add({{"keyword", "fade"}}, "fade");
    animator.StartByKeyword("fill");
    // Starting the fill sets the mask and also adds it to the toy as its last child; both have to
    // be undone in the end.
    EXPECT_EQ(toy->Mask(), fill->object_mask);
    EXPECT_EQ(toy->At(toy->Count() - 1), fill->object_mask);
    // The fade was not even started; stopping it must not take off a mask that belongs to another
    // field.
    animator.StopByKeyword("fade");
    EXPECT_TRUE(toy->Mask());
    // A locked animation outlasts StopAll and keeps its mask. ForceStopAll ignores the lock.
    animator.LockAnimActive("fill");
    animator.StopAll();
    EXPECT_TRUE(animator.FieldIsPlaying("fill"));
    EXPECT_TRUE(toy->Mask());
    animator.ForceStopAll();
    EXPECT_FALSE(toy->Mask());
    EXPECT_EQ(toy->Count(), 0);
}

TEST(AnimationController, GoesOnWithTheSettingsOfTheNextScene)
{
    const auto toy = Make<Toy>(), next = Make<Toy>();
    const auto old = toy->Add({{"keyword", "rotate"}, {"speed", "1"}, {"repeat", "0"}}, "idle");
    toy->animator->StartByKeyword("idle");
    toy->animator->Update(0.5);
    const double turned = toy->animator->rotation;
    // Takes over the new speed but keeps the progress, so the turn does not jump: the update by 0
    // shows the same angle. After that 0.25 at speed 2 goes as far as 0.5 did at speed 1, which
    // doubles the angle.
    toy->animator->ContinueAnimWithNewValues(old, next->Add({{"keyword", "rotate"}, {"speed", "2"}}));
    toy->animator->Update(0);
    EXPECT_EQ(toy->animator->rotation, turned);
    toy->animator->Update(0.25);
    EXPECT_DOUBLE_EQ(toy->animator->rotation, turned * 2);

    const auto moved = next->Add({{"keyword", "wave"}, {"direction", "5,5"}}, "click");
    // Moves the animation itself, not a copy, under its own field name. It plays at once without a
    // start and now acts on this toy.
    toy->animator->TransferAnim(moved);
    EXPECT_EQ(toy->animator->GetAnim("click"), moved);
    EXPECT_TRUE(toy->animator->FieldIsPlaying("click"));
    EXPECT_EQ(moved->object, toy.Get());

    // A clone takes the settings but not the state: its source is playing, the clone is not
    // activated.
    next->animator->CloneFromByKeyword(toy->animator, "click");
    const auto clone = next->animator->GetAnim("click");
    EXPECT_NE(clone, moved);
    EXPECT_EQ(clone->direction, (Point{5, 5}));
    EXPECT_FALSE(clone->IsActivated());
}
