/*
 * Plays particle effects, a clip and shakes of the screen, and checks numbers, places, lifetimes
 * and reuse. Some tests drive a ParticleSystem alone: AddParticles asks for particles, and the
 * updates after it show, move and end them. Others go through a layer inside a toy, where
 * PlayEffect reads a setting and puts what it shows beside the toy in the toy's container. The
 * clip library, the limit on particles and the template of the global effects are shared between
 * objects, so the tests have to set them up or free them in time.
 */
#include "animation/VisualEffects/VisualEffects.h"

#include "Allocations.h"
#include "Toy.h"
#include "animation/VisualEffects/GlobalEffects.h"
#include "animation/VisualEffects/ParticleObj.h"
#include "core/Input/InputPoint.h"
#include "data/Resources/Resource.h"

#include <gtest/gtest.h>

using namespace Runtime;
using namespace Velm::Kivoro;

namespace
{

constexpr double BEAT = 1.0 / 60;

/// The art that effects name.
class VisualEffectsTest : public testing::Test
{
protected:
    // The effects find their art by these names. CorrectAnimation stops on frame 1, which is
    // empty, and shows its square from frame 2 on.
    VisualEffectsTest()
    {
        const std::string_view markup = R"(<clips>
            <clip name="particle_mc"><rect x="-25" y="-20" width="50" height="40"/></clip>
            <clip name="CorrectAnimation">
                <frame do="stop"/>
                <frame at="5"/>
                <rect from="2" width="9" height="9"/>
            </clip>
        </clips>)";
        ClipLibrary::SetApplication(ClipLibrary::ReadOwn(Bytes(markup.begin(), markup.end())));
    }
    // The library is set for the whole application, so it is taken away again after the test.
    ~VisualEffectsTest() override { ClipLibrary::SetApplication(nullptr); }

    static Ref<SettingData> Setting(const std::string& effect, SettingData::Items more = {},
                                    const std::string& keyword = "visual_effect")
    {
        more.insert(more.begin(), {{"keyword", effect}, {"img_res", "-1"}});
        // Adds only what the test has not named itself, so that no item comes twice and a value
        // given in more is kept.
        for (const auto& [name, value] : {std::pair{"size", "10"}, {"amount", "50"}, {"speed", "50"}})
            if (std::none_of(more.begin(), more.end(),
                             [name = name](const auto& item) { return item.first == name; }))
                more.push_back({name, value});
        return Make<SettingData>(keyword, more, SettingData::GROUP_EFFECT, SettingData::TYPE_EFFECT);
    }
};

/// A toy between two others, with an effect layer.
struct Playing
{
    // The members declared below are initialised before this body runs. The toy becomes the middle
    // one of three children, so its neighbours show exactly where an effect is put in.
    Playing()
    {
        layer->effects_enabled = true;
        toy->Add(layer);
        for (const Ref<DisplayObject>& child :
             {Ref<DisplayObject>(Make<Toy>()), Ref<DisplayObject>(toy), Ref<DisplayObject>(Make<Toy>())})
            container->Add(child);
    }
    void Update(int beats)
    {
        for (int i = 0; i < beats; i++)
            layer->Update(BEAT);
    }

    const Ref<Container> container = Make<Container>();
    const Ref<Toy> toy = Make<Toy>();
    const Ref<VisualEffects> layer = Make<VisualEffects>();
};

} // namespace

TEST_F(VisualEffectsTest, EmitBurstsAndStreams)
{
    struct
    {
        const char* effect;
        ParticleData data;
        // Bursts give one particle for 5 of the amount, rounded up: 50 gives 10, 7 gives 2, and
        // 2e9 stops at the limit of 3000. A stream such as snow grows from update to update and
        // stays empty at a speed of 0. watter gives 2 an update even for a negative amount, and an
        // unknown effect acts like sparkle.
        size_t after_one, after_ten; // updates
    } const cases[] = {
        {"sparkle", {10, 50, 50}, 10, 10},
        {"sparkle", {10, 7, 50}, 2, 2},
        {"sparkle", {10, 0, 50}, 0, 0},
        {"sparkle", {10, 50, 0}, 10, 10},
        {"sparkle", {10, 2e9, 50}, 3000, 3000},
        {"snow", {10, 50, 50}, 0, 3},
        {"snow", {10, 50, 0}, 0, 0},
        {"watter", {10, -5, 50}, 2, 20},
        {"burst", {10, 50, 50}, 0, 12},
        {"no such effect", {10, 50, 50}, 10, 10},
    };
    for (const auto& test : cases) {
        DisplayObject::FreeReleased(); // all systems share one limit
        const auto system = Make<ParticleSystem>(test.effect, 0, 0, test.data);
        system->AddParticles({100, 100}, {}, {});
        system->Update(BEAT);
        EXPECT_EQ(system->particles.size(), test.after_one) << test.effect << " " << test.data.amount;
        for (int i = 1; i < 10; i++)
            system->Update(BEAT);
        EXPECT_EQ(system->particles.size(), test.after_ten) << test.effect << " " << test.data.amount;
    }
}

TEST_F(VisualEffectsTest, TogetherHaveALimitedNumberOfParticles)
{
    DisplayObject::FreeReleased();
    std::vector<Ref<ParticleSystem>> systems;
    const auto burst = [&](size_t first, size_t count) {
        size_t particles = 0;
        // first must equal the number of systems so far, as systems[i] is taken to be the one just
        // added.
        for (size_t i = first; i < first + count; i++) {
            systems.push_back(Make<ParticleSystem>("explode", 50, 50, ParticleData{10, 5000, 50}));
            systems[i]->AddParticles({300, 300}, {}, {50, 50});
            systems[i]->Update(BEAT);
            particles += systems[i]->particles.size();
        }
        return particles;
    };
    // 300 systems ask for 5000 / 5 = 1000 particles each, but together they get the 3000 of the
    // shared limit.
    EXPECT_EQ(burst(0, 300), 3000u);
    // The particles end while their systems live on. What those keep for later use must not stop a
    // new system from getting its full 1000.
    for (const Ref<ParticleSystem>& system : systems)
        system->Update(2); // they end
    EXPECT_EQ(burst(300, 1), 1000u) << "the pools of the others keep too many";
    // Dropped first and then freed, so that these particles do not count against the limit in a
    // later test.
    systems.clear();
    DisplayObject::FreeReleased();
}

TEST_F(VisualEffectsTest, MoveParticlesByFramesAndEndThemBySeconds)
{
    const auto system = Make<ParticleSystem>("stream", 0, 0, ParticleData{10, 50, 100});
    system->AddParticles({100, 100}, {3, 0}, {});
    system->Update(0.05);
    ASSERT_EQ(system->particles.size(), 1u);
    const Ref<ParticleObj> particle = system->particles[0];
    // Differs from particle to particle within the range below, so the fall is worked out from
    // this one's own value.
    const double gravity = particle->gravity;
    EXPECT_GE(gravity, 0.45);
    EXPECT_LT(gravity, 0.9);
    EXPECT_EQ(particle->clip->Position(), (Point{100, 100}));
    system->Update(1); // whatever the time, one step: it moves before it gains speed
    // At a speed of 100 a velocity of 3 moves it by 6 a step. The next step falls by twice the
    // gravity for the same reason, although its time is 0.
    EXPECT_EQ(particle->clip->Position(), (Point{106, 100}));
    EXPECT_DOUBLE_EQ(particle->clip->Alpha(), 0.98);
    system->Update(0);
    EXPECT_DOUBLE_EQ(particle->clip->Y(), 100 + 2 * gravity);
    // Its age does count in seconds, so this one step ends it and takes its clip out of the
    // system.
    system->Update(3.1);
    EXPECT_TRUE(system->IsCompleted());
    EXPECT_EQ(system->Count(), 0);
}

TEST_F(VisualEffectsTest, UseParticlesAgain)
{
    const auto system = Make<ParticleSystem>("explode", 50, 50);
    std::vector<DisplayObject*> first;
    for (int play = 0; play < 3; play++) {
        system->AddParticles({300, 300}, {}, {50, 50});
        system->Update(BEAT);
        std::vector<DisplayObject*> shown;
        // The pointers are compared between plays: the same objects must come back in the same
        // order, which holds only if the system keeps them when they end.
        for (const Ref<DisplayObject>& child : system->Children())
            shown.push_back(child.Get());
        if (play == 0)
            first = shown;
        EXPECT_EQ(shown.size(), 10u);
        EXPECT_EQ(shown, first);
        system->Update(2);
        EXPECT_TRUE(system->IsCompleted());
    }
    // After this the system takes no more particles, so the request below leaves it completed.
    system->Destroy();
    system->AddParticles({300, 300}, {}, {50, 50});
    system->Update(BEAT);
    EXPECT_TRUE(system->IsCompleted());
}

TEST_F(VisualEffectsTest, RunWithoutAllocating)
{
    Playing play;
    const auto idle = Setting("watter", {{"bound_width", "90"}}, "idle_visual_effect");
    const auto hold = Setting("smoke", {{"anchor_x", "9"}}, "visual_effect_on_hold");
    const auto run = [&] {
        for (int beat = 0; beat < 300; beat++) { // each takes the other's place, and is read anew
            play.layer->PlayEffect(idle);
            play.layer->PlayEffect(hold);
            play.Update(1);
        }
    };
    EXPECT_GT(AllocationsOf(run), 0); // the pools fill
    EXPECT_EQ(AllocationsOf(run), 0);
    // Makes sure that the effects were really at work, since idle ones would allocate nothing
    // either.
    for (const Ref<ParticleSystem>& system : play.layer->GetParticleSystems())
        EXPECT_GT(system->particles.size(), 10u);
}

TEST_F(VisualEffectsTest, UseParticlesAgainWhoseImageIsASound)
{
    const auto system = Make<ParticleSystem>("sparkle", 0, 0);
    system->resource = Make<Resource>();
    system->resource->SetID(7);
    system->resource->type = Resource::TYPE_SOUND;
    const auto burst = [&] {
        system->AddParticles({300, 300}, {}, {});
        system->Update(BEAT);
        system->Update(3);
    };
    EXPECT_GT(AllocationsOf(burst), 0);
    EXPECT_EQ(AllocationsOf(burst), 0);
}

TEST_F(VisualEffectsTest, DropParticlesThatHaveLeftTheStage)
{
    const auto lives_on = [](Point from, Point velocity) {
        // An amount of 5 gives a single particle, so the state of the system tells the fate of
        // that one. Ten beats are too short for it to end by age.
        const auto system = Make<ParticleSystem>("sparkle", 0, 0, ParticleData{10, 5, 50});
        system->AddParticles(from, velocity, {});
        for (int i = 0; i < 10; i++)
            system->Update(BEAT);
        return !system->IsCompleted();
    };
    EXPECT_TRUE(lives_on({500, 300}, {10, 0}));
    EXPECT_FALSE(lives_on({1000, 300}, {50, 0}));
    EXPECT_TRUE(lives_on({-500, 300}, {-50, 0})); // it may still come in
    EXPECT_FALSE(lives_on({-300, 300}, {500, 0}));
}

TEST_F(VisualEffectsTest, AppearJustAboveTheirOwner)
{
    Playing play;
    const auto setting = Setting("sparkle", {{"anchor_x", "20"}, {"anchor_y", "-10"}, {"bound_width", "2"}});
    play.layer->PlayEffect(setting);
    play.layer->PlayEffect(setting);
    ASSERT_EQ(play.layer->GetParticleSystems().size(), 1u);
    const Ref<ParticleSystem> system = play.layer->GetParticleSystems()[0];
    // The toy has index 1, so 2 is just above it and still below the other toy. The start is the
    // toy's place plus the anchor, (300 + 20, 200 - 10).
    EXPECT_EQ(play.container->IndexOf(system.Get()), 2);
    EXPECT_EQ(play.layer->final_local_pos, (Point{320, 190}));

    // Another setting gets a system of its own, and a touch moves the start.
    const auto touch = Make<Velm::InputPoint>(Point{7, 8});
    play.layer->PlayEffect(Setting("sparkle", {}, "idle_visual_effect"), touch);
    EXPECT_EQ(play.layer->GetParticleSystems().size(), 2u);
    EXPECT_EQ(play.layer->final_local_pos, (Point{7, 8}));
    EXPECT_EQ(play.layer->size, (Point{100, 80})); // of the owner, as the setting says nothing

    // With play_anim_on_top a position set from outside is kept, but for one play: the next one
    // takes the anchor again.
    play.layer->final_local_pos = {1, 2};
    play.layer->play_anim_on_top = true;
    play.layer->PlayEffect(setting);
    EXPECT_EQ(play.layer->final_local_pos, (Point{1, 2}));
    play.layer->PlayEffect(setting);
    EXPECT_EQ(play.layer->final_local_pos, (Point{320, 190}));

    const auto next = Make<Container>();
    next->Add(play.toy);
    // Brings the systems after the toy, which has index 0 in its new container, so that they take
    // 1 and 2.
    play.layer->AssignNewContainer();
    EXPECT_EQ(next->IndexOf(system.Get()), 2); // the other one was put between them

    play.layer->effects_enabled = false;
    play.layer->PlayEffect(Setting("explode"));
    EXPECT_EQ(play.layer->GetParticleSystems().size(), 2u);
}

TEST_F(VisualEffectsTest, HaveAllTheyNeedWhereASettingNamesOnlyTheKind)
{
    Playing play;
    play.layer->PlayEffect(Make<SettingData>("visual_effect", SettingData::Items{{"keyword", "explode"}}));
    play.Update(1);
    EXPECT_EQ(play.layer->GetParticleSystems().at(0)->particles.size(), 10u);
}

TEST_F(VisualEffectsTest, FollowEachSettingOfOneKeyword)
{
    // Both effects move to the second anchor, 300 + 40. explode takes the new amount too, 7 / 5
    // rounded up to 2, while sparkle shows the 10 that belong to the first setting's 50.
    for (const auto& [effect, particles] : {std::pair{"explode", 2u}, {"sparkle", 10u}}) {
        Playing play;
        play.layer->PlayEffect(Setting(effect, {{"anchor_x", "20"}}));
        play.layer->PlayEffect(Setting(effect, {{"anchor_x", "40"}, {"amount", "7"}}));
        EXPECT_EQ(play.layer->final_local_pos.x, 340) << effect;
        play.Update(1);
        EXPECT_EQ(play.layer->GetParticleSystems().at(0)->particles.size(), particles) << effect;
    }
}

TEST_F(VisualEffectsTest, LetFireworksGoOnceTheyHaveBurst)
{
    Playing play;
    play.layer->PlayEffect(
        Setting("fireworks", {{"bound_width", "200"}, {"bound_height", "200"}, {"direction_y", "-100"}}));
    EXPECT_EQ(play.layer->GetParticleSystems().size(), 12u);
    // Twelve systems and three toys make the 15 children. After 140 beats in all, or 2.3 s, the
    // systems must have left both the layer's list and the container.
    play.Update(10);
    EXPECT_EQ(play.layer->GetParticleSystems().size(), 12u);
    EXPECT_EQ(play.container->Count(), 15);
    play.Update(130);
    EXPECT_EQ(play.layer->GetParticleSystems().size(), 0u);
    EXPECT_EQ(play.container->Count(), 3);
}

TEST_F(VisualEffectsTest, ShowTheCorrectClipOnceForEachPlay)
{
    Playing play;
    // The second round must find one clip beside the three toys again, not a second one left from
    // the first play.
    for (int i = 0; i < 2; i++) {
        play.layer->PlayEffect(Setting("correct", {{"anchor_x", "5"}}));
        const Ref<Clip> clip = play.layer->correctAni;
        EXPECT_EQ(play.container->Count(), 4);
        EXPECT_EQ(clip->Position(), (Point{305, 200}));
        EXPECT_EQ(clip->CurrentFrame(), 2);
        // Clips advance by this call and not by the layer's update. From frame 2 it takes four
        // steps, over 5 and round to 1, where the clip stops and shows nothing.
        for (int beat = 0; beat < 9; beat++)
            Clip::AdvanceAll();
        EXPECT_EQ(clip->CurrentFrame(), 1);
    }
}

TEST_F(VisualEffectsTest, ShakeAndPutBack)
{
    const auto scene = Make<EffectScene>();
    const auto layer = Make<VisualEffects>();
    layer->effects_enabled = true;
    scene->Add(layer);
    GlobalEffects::SetTemplate(scene);

    // One that templates start on themselves: 13 frames away from its place, then back.
    scene->SetY(30);
    layer->ShakeScreen(scene);
    // This shake counts updates and not time, so steps of half a second do not shorten it. It
    // keeps within 20 of 0, not of the scene's 30, and the 14th update puts the 30 back.
    for (int i = 0; i < 13; i++) {
        layer->Update(0.5);
        EXPECT_NE(scene->Y(), 30);
        EXPECT_LE(std::abs(scene->Y()), 20);
    }
    layer->Update(0.5);
    EXPECT_EQ(scene->Y(), 30);

    // One that a setting starts: a jump in every second frame, and back to 0.
    layer->PlayEffect(Setting("shake"));
    int jumps = 0;
    // This shake is moved by GlobalEffects, not by the layer, and leaves the scene at 0 although
    // it stood at 30 before.
    for (int i = 0; i < 14; i++) {
        const double before = scene->Y();
        GlobalEffects::Update(BEAT);
        jumps += scene->Y() != before;
        EXPECT_LE(std::abs(scene->Y()), 30);
    }
    EXPECT_EQ(scene->Y(), 0);
    EXPECT_NEAR(jumps, 6, 1);

    // The first in the middle of the second ends at 0 too.
    layer->PlayEffect(Setting("shake"));
    for (int i = 0; i < 5; i++)
        GlobalEffects::Update(BEAT);
    EXPECT_NE(scene->Y(), 0);
    // Starts while the other shake holds the scene off its place, and that passing offset must not
    // be what it puts back. The 20 updates outlast both shakes.
    layer->ShakeScreen(scene);
    for (int i = 0; i < 20; i++) {
        layer->Update(BEAT);
        GlobalEffects::Update(BEAT);
    }
    EXPECT_EQ(scene->Y(), 0);
}
