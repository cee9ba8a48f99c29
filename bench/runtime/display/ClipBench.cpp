/*
 * Measures what it takes to open a library of 400 clips and make one of them, beside reading the
 * same markup with the XML reader alone. Both benchmarks build the markup before their timed
 * loops, so its making is not counted. The two times together tell how much of the opening is more
 * than plain parsing.
 */
#include "runtime/data/Xml.h"
#include "runtime/display/Clip.h"
#include "runtime/display/ClipFile.h"

#include <benchmark/benchmark.h>
#include <string>

using namespace Runtime;

namespace
{

// With ten children in each of the 400, the markup describes 4,400 clips.
std::string ManyClips()
{
    std::string clips = "<clips>";
    for (int i = 0; i < 400; i++) {
        clips += "<clip name='Clip" + std::to_string(i) + "'><frame label='in'/><frame at='20' do='stop'/>";
        for (int j = 0; j < 10; j++)
            clips += "<clip name='child" + std::to_string(j) + "' x='12'><key/><key at='9' y='4'/></clip>";
        clips += "</clip>";
    }
    return clips + "</clips>";
}

/// What 400 clips cost a start that needs one of them.
void OpenLibrary(benchmark::State& state)
{
    const Bytes packed = ClipFile{ManyClips(), {}}.Pack();
    for (auto _ : state)
        benchmark::DoNotOptimize(ClipLibrary::ReadOwn(packed)->Find("Clip7").New());
}
BENCHMARK(OpenLibrary)->Unit(benchmark::kMicrosecond);

/// The peer: the XML reader alone.
void ReadMarkup(benchmark::State& state)
{
    const std::string text = ManyClips();
    for (auto _ : state)
        benchmark::DoNotOptimize(Xml::Read(text));
}
BENCHMARK(ReadMarkup)->Unit(benchmark::kMicrosecond);

} // namespace
