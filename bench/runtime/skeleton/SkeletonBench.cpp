/*
 * Compares the cost of one beat of 40 skeletal characters with plain Cairo matrix work for as many
 * bones, and measures apart how long a skeleton takes to read. One generated JSON text feeds both
 * skeleton benchmarks. The playing one parses it once, builds its armatures from that one
 * skeleton, adds them to the static clock and then times only the clock's advance and the bounds.
 * The reading one parses the text anew in each iteration.
 */
#include "runtime/skeleton/Armature.h"
#include "runtime/skeleton/Skeleton.h"
#include "runtime/skeleton/SkeletonClock.h"

#include <benchmark/benchmark.h>
#include <cairo.h>
#include <sstream>

using namespace Runtime;

namespace
{

constexpr int ARMATURES = 40;
constexpr int BONES = 25; // and as many slots, each with a picture
// Eight keys of duration 6 add up to the animation's duration of 48 in Character(), so the two
// must change together.
constexpr int KEYS = 8;

/// A tree of bones that all turn, move and grow along curves.
std::string Character()
{
    std::ostringstream bones, slots, displays, tracks;
    for (int i = 0; i < BONES; i++) {
        const char* const comma = i ? "," : "";
        bones << comma << R"({"name":"b)" << i << '"';
        // Halving the index makes a binary tree: b1 hangs on b0, b2 and b3 on b1, b24 on b12. A
        // parent is thus listed before its children, and b0 is the root.
        if (i)
            bones << R"(,"parent":"b)" << i / 2 << '"';
        bones << R"(,"transform":{"x":12,"y":5,"skX":20,"skY":20}})";
        slots << comma << R"({"name":"s)" << i << R"(","parent":"b)" << i << R"("})";
        displays << comma << R"({"name":"s)" << i << R"(","display":[{"name":"part"}]})";
        tracks << comma << R"({"name":"b)" << i << '"';
        for (const char* list : {"rotateFrame", "translateFrame", "scaleFrame"}) {
            tracks << ",\"" << list << "\":[";
            for (int key = 0; key < KEYS; key++)
                tracks << (key ? "," : "") << R"({"duration":6,"curve":[0.3,0,0.7,1],"rotate":)"
                       << key % 3 * 15 << R"(,"x":)" << 1 + key % 2 << R"(,"y":1})";
            tracks << ']';
        }
        tracks << '}';
    }
    return R"({"armature":[{"bone":[)" + bones.str() + R"(],"slot":[)" + slots.str() +
           R"(],"skin":[{"slot":[)" + displays.str() +
           R"(]}],"animation":[{"name":"dance","duration":48,"playTimes":0,"bone":[)" + tracks.str() +
           "]}]}]}";
}

const char* const ATLAS = R"({"SubTexture":[{"name":"part","width":64,"height":48}]})";

struct Dancers
{
    Dancers()
    {
        const auto skeleton = Make<Skeleton>(Character(), ATLAS, Make<Picture>(64, 48, 0xFFFFCC00));
        // The clock is static and Google Benchmark may call a benchmark more than once, so it is
        // emptied before these 40 are added.
        SkeletonClock::Clear();
        for (int i = 0; i < ARMATURES; i++) {
            all.push_back(skeleton->Build());
            SkeletonClock::Add(all.back());
        }
    }
    std::vector<Ref<Armature>> all;
};

/// One beat of 40 characters, with what their scenes ask each beat.
void PlayingArmatures(benchmark::State& state)
{
    const Dancers dancers;
    for (auto _ : state) {
        SkeletonClock::Advance(1 / 60.0);
        for (const Ref<Armature>& dancer : dancers.all)
            benchmark::DoNotOptimize(dancer->Bounds());
    }
}
BENCHMARK(PlayingArmatures)->Unit(benchmark::kMicrosecond);

/// The peer: Cairo's matrices for as many bones, without keys, curves, slots or bounds.
void CairoBones(benchmark::State& state)
{
    double time = 0;
    for (auto _ : state) {
        time += 1 / 60.0;
        for (int armature = 0; armature < ARMATURES; armature++) {
            cairo_matrix_t bones[BONES];
            for (int i = 0; i < BONES; i++) {
                cairo_matrix_init_translate(&bones[i], 12, 5);
                cairo_matrix_rotate(&bones[i], time + i);
                cairo_matrix_scale(&bones[i], 1.5, 1);
                // Cairo applies the first factor first, so the bone's own matrix comes before its
                // parent's. The parent is finished by then because i / 2 < i; bone 0 is left out,
                // as it would be multiplied by itself.
                if (i)
                    cairo_matrix_multiply(&bones[i], &bones[i], &bones[i / 2]);
            }
            benchmark::DoNotOptimize(bones);
        }
    }
}
BENCHMARK(CairoBones)->Unit(benchmark::kMicrosecond);

void ReadSkeleton(benchmark::State& state)
{
    const std::string text = Character();
    for (auto _ : state)
        benchmark::DoNotOptimize(Make<Skeleton>(text, ATLAS, nullptr)->Build());
    state.SetBytesProcessed(int64_t(state.iterations() * text.size()));
    DisplayObject::FreeReleased();
}
BENCHMARK(ReadSkeleton)->Unit(benchmark::kMicrosecond);

} // namespace
