// One beat of many animated objects and of many particles. Beside each, the least that plain code needs for
// it.

#include "animation/AnimationController/AnimationController.h"
#include "animation/VisualEffects/ParticleObj.h"
#include "animation/VisualEffects/ParticleSystem.h"
#include "data/TemplateSettings/SettingData.h"

#include "runtime/device/Device.h"
#include "runtime/display/Stage.h"
#include "runtime/files/Files.h"
#include "runtime/picture/Drawing.h"
#include "runtime/screen/Screen.h"

#include <SDL_opengles2.h>
#include <benchmark/benchmark.h>
#include <cmath>
#include <dlfcn.h>

using namespace Runtime;
using namespace Velm::Kivoro;

namespace
{

constexpr double BEAT = 1.0 / 60;
constexpr int OBJECTS = 300;
constexpr int PARTICLES = 1000;

// Counts since it was last zeroed, whichever benchmark draws, so a benchmark that reports it has
// to zero it first.
int gpu_calls = 0;

} // namespace

/// Stands before the driver's own, to count.
void glDrawArrays(GLenum mode, GLint first, GLsizei count)
{
    // RTLD_NEXT looks past this definition to the next library that has the name; a plain call
    // would come back here without end. Being static, the lookup is done once, at the first draw.
    static const auto draw = reinterpret_cast<decltype(&glDrawArrays)>(dlsym(RTLD_NEXT, "glDrawArrays"));
    gpu_calls++;
    draw(mode, first, count);
}

namespace
{

/// Has three animations that never end, of kinds that differ from one to the next.
struct Dancer : AnimatedObject
{
    explicit Dancer(int number)
    {
        // The rectangle lies evenly around the origin, so turning and scaling work about its
        // middle.
        GetDrawing().BeginFill(0);
        GetDrawing().Rectangle(-50, -40, 100, 80);
        GetDrawing().EndFill();
        const char* const kinds[] = {"slide_curved", "swing_around", "scale", "jump",
                                     "rotate",       "fade",         "bounce"};
        for (const char* const field : {"first", "second", "third"}) {
            // `number` moves on with each animation: dancer 5 gets fade, bounce and slide_curved,
            // and dancer 7 the same three kinds as dancer 0.
            const SettingData::Items items = {
                {"keyword", kinds[number++ % std::ssize(kinds)]}, {"repeat", "0"}, {"direction", "30,-40"}};
            animator->StartAnimation(animator->SetAnim(Make<SettingData>(field, items)));
        }
    }

    // The controller works out one pose from its animations, and this copies it to the display
    // object. Scales are offsets from 1, so a `scaleX` of 0 leaves the width as it is.
    void Update()
    {
        animator->Update(BEAT);
        SetAlpha(animator->alpha);
        SetRotation(animator->rotation);
        SetPosition(animator->x, animator->y);
        SetScale(1 + animator->scaleX, 1 + animator->scaleY);
    }

    // Made before the constructor's body runs, which already starts animations on it.
    const Ref<AnimationController> animator = Make<AnimationController>(this);
};

void ComposeAnimations(benchmark::State& state)
{
    const auto stage = Make<Stage>();
    std::vector<Ref<Dancer>> dancers;
    for (int i = 0; i < OBJECTS; i++) {
        dancers.push_back(Make<Dancer>(i));
        stage->Add(dancers.back());
    }
    for (auto _ : state)
        for (const Ref<Dancer>& dancer : dancers)
            dancer->Update();
    // 300 dancers with three running animations each give 900; less would mean that some have
    // stopped.
    for (const Ref<Dancer>& dancer : dancers)
        state.counters["playing"] += dancer->animator->total_playing;
}
BENCHMARK(ComposeAnimations)->Unit(benchmark::kMicrosecond);

/// The peer: a sine for each animation.
void ComposeBareWaves(benchmark::State& state)
{
    std::vector<Point> places(OBJECTS);
    double time = 0;
    for (auto _ : state) {
        // The remainder keeps the time below 1 however many iterations are run.
        time = std::fmod(time + BEAT, 1);
        for (int i = 0; i < OBJECTS; i++)
            places[size_t(i)] = {std::sin(time + i) + std::sin(2 * time + i), std::sin(3 * time + i)};
        benchmark::DoNotOptimize(places.data());
    }
}
BENCHMARK(ComposeBareWaves)->Unit(benchmark::kMicrosecond);

/// Ten effects in many colours, each played in every beat. Their particles shrink, fade, end and come anew.
struct Flurry
{
    static constexpr int SYSTEMS = 10;

    Flurry()
    {
        // The clips are shared by the whole program, so they are set before the first system is
        // made and taken back in the destructor.
        ClipLibrary::SetApplication(
            ClipLibrary::ReadOwn(Files::Read(Files::Join(Device::ProgramFolder(), "app/clips.pack"))));
        for (int i = 0; i < SYSTEMS; i++) {
            systems.push_back(Make<ParticleSystem>("burst", 0, 0, ParticleData{10, 50, 50}, true));
            stage->Add(systems.back());
        }
        // Five simulated seconds go by unmeasured, so that the benchmarks don't start with effects
        // that are still empty.
        for (int beat = 0; beat < 300; beat++)
            Update();
    }
    ~Flurry() { ClipLibrary::SetApplication(nullptr); }

    void Update()
    {
        for (const Ref<ParticleSystem>& system : systems) {
            system->AddParticles({512, 384}, {0, 1}, {900, 500});
            system->Update(BEAT);
        }
    }
    double Particles() const
    {
        size_t count = 0;
        for (const Ref<ParticleSystem>& system : systems)
            count += system->particles.size();
        return double(count);
    }

    const Ref<Stage> stage = Make<Stage>();
    std::vector<Ref<ParticleSystem>> systems;
};

void MoveParticles(benchmark::State& state)
{
    Flurry flurry;
    for (auto _ : state)
        flurry.Update();
    state.counters["particles"] = flurry.Particles();
}
BENCHMARK(MoveParticles)->Unit(benchmark::kMicrosecond);

/// The peer: places and velocities in a list, and nothing that shows them.
void MoveBarePoints(benchmark::State& state)
{
    // The number is fixed here, while that of MoveParticles comes out of the effects; compare the
    // two by its `particles` counter.
    std::vector<std::pair<Point, Point>> points(PARTICLES);
    for (auto _ : state) {
        for (auto& [place, velocity] : points) {
            place = place + velocity;
            // The damping holds the fall in check: the speed nears 0.9 / (1 - 0.99) = 90 in a
            // beat.
            velocity = velocity * 0.99 + Point{0, 0.9};
        }
        benchmark::DoNotOptimize(points.data());
    }
}
BENCHMARK(MoveBarePoints)->Unit(benchmark::kMicrosecond);

/// Its peer is `ShowParticlesWithSdl`.
void ShowEffects(benchmark::State& state)
{
    Screen screen("", 1366, 768, true);
    Flurry flurry;
    screen.Draw(*flurry.stage);
    // Leaves out the first picture, and what earlier runs have counted, as the library may call
    // this function several times.
    gpu_calls = 0;
    for (auto _ : state) {
        flurry.Update();
        screen.Draw(*flurry.stage);
    }
    state.counters["particles"] = flurry.Particles();
    // The library divides by the iterations: 600 calls in 200 of them are shown as 3.
    state.counters["gpu_calls"] = {double(gpu_calls), benchmark::Counter::kAvgIterations};
}
// Processor time is taken from the whole process, so that threads which a driver may start are
// included.
BENCHMARK(ShowEffects)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime();

} // namespace
