#include "content/sound/Studio.h"

#include <algorithm>
#include <cmath>

namespace Content
{

namespace
{

constexpr size_t MOMENT = RATE / 5;     // the samples over which the ear judges loudness
constexpr double LOUDNESS = 0.11;       // of the loudest moment, as a mean amplitude
constexpr double LOOP_LOUDNESS = 0.055; // of a whole loop; music is quieter than voices and effects
constexpr float PEAK = 0.8f;
constexpr float SILENCE = 0.0007f;
constexpr size_t FADE_OUT = RATE / 50;

using Stereo = std::vector<float>;

/// Adds a note at its time. A loop wraps around, so that what rings on is heard at its beginning.
void Add(Stereo& track, const Signal& note, size_t at, double left, double right, bool loop)
{
    if (!loop)
        track.resize(std::max(track.size(), 2 * (at + note.size())));
    const size_t frames = track.size() / 2;
    for (size_t i = 0; i < note.size(); i++) {
        const size_t place = 2 * ((at + i) % frames);
        track[place] += float(note[i] * left);
        track[place + 1] += float(note[i] * right);
    }
}

/// The reverb of a small room: eight echoes per side, which get duller as they repeat.
class Room
{
public:
    explicit Room(size_t spread)
    {
        constexpr size_t LENGTHS[] = {1116, 1188, 1277, 1356, 1422, 1491, 1557, 1617};
        for (size_t i = 0; i < 8; i++)
            echoes[i].line.resize(LENGTHS[i] + spread);
        constexpr size_t BLURS[] = {556, 441, 341, 225};
        for (size_t i = 0; i < 4; i++)
            blurs[i].resize(BLURS[i] + spread);
    }

    float operator()(float in, size_t time)
    {
        float out = 0;
        for (Echo& echo : echoes) {
            float& place = echo.line[time % echo.line.size()];
            echo.soft += (place - echo.soft) * 0.55f;
            out += place;
            place = in + echo.soft * 0.76f;
        }
        for (std::vector<float>& blur : blurs) {
            float& place = blur[time % blur.size()];
            const float late = place;
            place = out + late * 0.5f;
            out = late - out;
        }
        return out * 0.03f;
    }

private:
    struct Echo
    {
        std::vector<float> line;
        float soft = 0;
    };
    Echo echoes[8];
    std::vector<float> blurs[4];
};

void AddRoom(Stereo& track, double share, bool loop)
{
    if (share <= 0)
        return;
    if (!loop)
        track.resize(track.size() + 2 * RATE);
    const Stereo dry = track;
    const size_t frames = track.size() / 2;
    for (size_t side = 0; side < 2; side++) {
        Room room(side * 23);
        // Run a loop through once first, so that its reverb carries over into its beginning.
        for (size_t i = 0; loop && i < frames; i++)
            room(dry[2 * i + side], i);
        for (size_t i = 0; i < frames; i++)
            track[2 * i + side] += float(share * 4) * room(dry[2 * i + side], (loop ? frames : 0) + i);
    }
}

/// Returns the mean amplitude of the loudest window. Low tones count for little, as they do for the ear.
double Loudness(const Stereo& track, size_t window)
{
    std::vector<double> power(track.size() / 2);
    for (size_t side = 0; side < 2; side++) {
        double low = 0;
        for (size_t i = 0; i < power.size(); i++) {
            const double sample = track[2 * i + side];
            low += (sample - low) * 0.03;
            power[i] += (sample - low) * (sample - low) / 2;
        }
    }
    double sum = 0, loudest = 0;
    for (size_t i = 0; i < power.size(); i++) {
        sum += power[i] - (i >= window ? power[i - window] : 0);
        loudest = std::max(loudest, sum);
    }
    return std::sqrt(loudest / double(window));
}

/// Renders one part, normalised so that parts with the same volume are equally loud.
Stereo Play(const Part& part, size_t frames, bool loop)
{
    Stereo track(2 * frames);
    for (const Note& note : part.notes) {
        Signal sound;
        part.instrument->play(note, sound);
        // As on a keyboard, high notes sit a little further right.
        const double reach = 0.08 * std::log2(note.Pitch() / 523);
        const double angle = (std::clamp(part.side + reach, -1.0, 1.0) + 1) * PI / 4;
        Add(track, sound, size_t(note.start * RATE), std::cos(angle), std::sin(angle), loop);
    }
    const double loudness = Loudness(track, MOMENT);
    for (float& sample : track)
        sample *= loudness > 0 ? float(part.volume / loudness) : 0;
    return track;
}

void Level(Stereo& track, const Score& score)
{
    const double loudness = Loudness(track, score.loop ? track.size() / 2 : MOMENT);
    if (loudness == 0)
        return;
    const double gain = (score.loop ? LOOP_LOUDNESS : LOUDNESS) * score.volume / loudness;
    for (float& sample : track) {
        sample *= float(gain);
        // Soft-limit single peaks instead of making everything quieter.
        const float size = std::fabs(sample), knee = PEAK / 2;
        if (size > knee)
            sample = std::copysign(knee + (PEAK - knee) * std::tanh((size - knee) / (PEAK - knee)), sample);
    }
}

void CutSilence(Stereo& track)
{
    size_t end = track.size();
    while (end > 2 && std::fabs(track[end - 1]) < SILENCE && std::fabs(track[end - 2]) < SILENCE)
        end -= 2;
    track.resize(end);
    const size_t fade = std::min(FADE_OUT, end / 2);
    for (size_t i = 0; i < 2 * fade; i++) {
        const size_t frame = i / 2;
        track[end - 1 - i] *= float(frame) / float(fade);
    }
}

} // namespace

std::vector<float> Perform(const Score& score)
{
    const size_t frames = size_t(std::llround(score.seconds * RATE));
    Stereo track(2 * frames);
    for (const Part& part : score.parts) {
        const Stereo alone = Play(part, frames, score.loop);
        track.resize(std::max(track.size(), alone.size()));
        for (size_t i = 0; i < alone.size(); i++)
            track[i] += alone[i];
    }
    AddRoom(track, score.room, score.loop);
    Level(track, score);
    if (!score.loop)
        CutSilence(track);
    return track;
}

} // namespace Content
