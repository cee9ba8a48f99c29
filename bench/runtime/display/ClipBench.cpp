#include "runtime/data/Xml.h"
#include "runtime/display/Clip.h"
#include "runtime/display/ClipFile.h"
#include "runtime/display/Stage.h"

#include <benchmark/benchmark.h>
#include <cmath>
#include <string>

using namespace Runtime;

namespace
{

constexpr int PLAYING = 300;
constexpr int CLIPS = 500; // each with three children: 2,000 objects

Ref<ClipLibrary> Read(const std::string& text)
{
    return ClipLibrary::ReadOwn(Bytes(text.begin(), text.end()));
}

Ref<Stage> FullStage(std::vector<Ref<Clip>>& clips)
{
    const auto library =
        Read("<clips><clip name='Moving'>"
             "<clip><key/><key at='30' x='90' ease='in-out'/><key at='60' ease='bounce'/></clip>"
             "<clip><key alpha='0'/><key at='60' rotation='180' scale='2'/></clip>"
             "<clip/></clip></clips>");
    const auto stage = Make<Stage>();
    for (int i = 0; i < CLIPS; i++) {
        clips.push_back(library->Find("Moving").New());
        stage->Add(clips.back());
        if (i >= PLAYING)
            clips.back()->Stop();
    }
    return stage;
}

/// One beat of a stage with 2,000 objects, 300 of them playing timelines of two tweens each.
void PlayingTimelines(benchmark::State& state)
{
    std::vector<Ref<Clip>> clips;
    const auto stage = FullStage(clips);
    for (auto _ : state)
        Clip::AdvanceAll();
}
BENCHMARK(PlayingTimelines)->Unit(benchmark::kMicrosecond);

/// The peer: code that writes the same movements onto the same children.
void MovedByCode(benchmark::State& state)
{
    std::vector<Ref<Clip>> clips;
    const auto stage = FullStage(clips);
    int beat = 0;
    for (auto _ : state) {
        const double time = (beat++ % 60) / 60.0;
        for (int i = 0; i < PLAYING; i++) {
            const auto& children = clips[size_t(i)]->Children();
            children[0]->SetX(90 * time * time * time);
            children[1]->SetRotation(180 * time);
            children[1]->SetScale(1 + time);
            children[1]->SetAlpha(time);
        }
    }
}
BENCHMARK(MovedByCode)->Unit(benchmark::kMicrosecond);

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
