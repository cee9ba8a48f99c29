#include "runtime/sound/Mixer.h"
#include "runtime/sound/SoundWriter.h"

#include <SDL.h>
#include <benchmark/benchmark.h>
#include <cmath>

using namespace Runtime;

namespace
{

constexpr int FRAMES = 1024; // what the device asks for at a time
constexpr int SOUNDS = 32;

const Bytes& Song()
{
    static const Bytes song = [] {
        std::vector<float> samples(2 * 40 * SOUND_RATE);
        for (size_t i = 0; i < samples.size(); i++)
            samples[i] = float(0.3 * std::sin(double(i) * 0.03) * std::sin(double(i) * 0.0001));
        return EncodeSound(samples, SoundKind::MP3);
    }();
    return song;
}

/// What starting a loaded song of 40 s costs the beat in which it happens.
void StartSong(benchmark::State& state)
{
    const auto file = std::make_shared<SoundFile>(Song());
    Mixer mixer;
    for (auto _ : state) {
        const int voice = mixer.Start(std::make_unique<SoundReader>(file), {0, file->frames}, 1);
        mixer.Stop(voice);
        mixer.Skip(0);
    }
}
BENCHMARK(StartSong)->Unit(benchmark::kMicrosecond);

/// The peer: decoding the song first.
void DecodeSong(benchmark::State& state)
{
    const auto file = std::make_shared<SoundFile>(Song());
    std::vector<float> samples(size_t(2 * file->frames));
    for (auto _ : state)
        SoundReader(file).Read(samples.data(), int(file->frames));
}
BENCHMARK(DecodeSong)->Unit(benchmark::kMicrosecond);

/// The device's call for 23 ms of 32 sounds.
void MixSounds(benchmark::State& state)
{
    const auto file = std::make_shared<SoundFile>(Song());
    Mixer mixer;
    for (int i = 0; i < SOUNDS; i++)
        mixer.Start(std::make_unique<SoundReader>(file), {0, file->frames * 1000}, 0.1);
    std::vector<float> out(2 * FRAMES);
    for (auto _ : state) {
        state.PauseTiming();
        mixer.Feed();
        state.ResumeTiming();
        mixer.Mix(out.data(), FRAMES);
    }
}
BENCHMARK(MixSounds)->Unit(benchmark::kMicrosecond)->Iterations(500);

/// The peer: SDL's own mixing of as many buffers, without live volumes.
void MixSoundsWithSdl(benchmark::State& state)
{
    const std::vector<float> sound(2 * FRAMES, 0.3f);
    std::vector<float> out(2 * FRAMES);
    const auto bytes = [](const std::vector<float>& samples) {
        return reinterpret_cast<const Uint8*>(samples.data());
    };
    for (auto _ : state) {
        std::fill(out.begin(), out.end(), 0.0f);
        for (int i = 0; i < SOUNDS; i++)
            SDL_MixAudioFormat(const_cast<Uint8*>(bytes(out)), bytes(sound), AUDIO_F32SYS,
                               Uint32(out.size() * sizeof(float)), SDL_MIX_MAXVOLUME / 10);
        benchmark::DoNotOptimize(out.data());
    }
}
BENCHMARK(MixSoundsWithSdl)->Unit(benchmark::kMicrosecond);

} // namespace
