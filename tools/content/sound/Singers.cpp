/*
 * Sings notes by adding up harmonics, each as loud as the shape of the mouth lets it be, and some
 * breathy noise. MOUTHS holds a shape for each letter, MouthAt blends them along the note, and
 * Resonance turns the blend into the level of one harmonic. Sing does this for all voices, which
 * differ in the Throat they give it. SingCrowd also alters the note for each child and mixes the
 * results.
 */
#include "content/sound/Instruments.h"

#include <algorithm>
#include <cmath>

namespace Content
{

namespace
{

/// The sound of a letter: its three formants, and its amounts of voice and breath.
struct Mouth
{
    char letter;
    double tones[3]; // Hz
    double levels[3];
    double voice;
    double breath;
    double length; // relative to a vowel
};

// The first row also serves letters that are not in the table. The "." has neither voice nor
// breath and makes a pause within a word. IsSung looks here too, so a new row is enough to make a
// letter valid.
constexpr Mouth MOUTHS[] = {
    {'a', {900, 1400, 3000}, {1, 0.6, 0.25}, 1, 0.03, 1},
    {'e', {560, 2200, 3000}, {1, 0.45, 0.3}, 1, 0.03, 1},
    {'i', {330, 2800, 3600}, {1, 0.35, 0.25}, 1, 0.03, 1},
    {'o', {520, 950, 2900}, {1, 0.5, 0.1}, 1, 0.03, 1},
    {'u', {350, 800, 2700}, {1, 0.3, 0.05}, 0.9, 0.03, 1},
    {'m', {280, 1000, 2300}, {0.8, 0.08, 0.03}, 0.5, 0, 0.5},
    {'n', {300, 1500, 2600}, {0.8, 0.1, 0.05}, 0.5, 0, 0.4},
    {'l', {380, 1300, 2800}, {1, 0.2, 0.1}, 0.7, 0, 0.35},
    {'w', {300, 700, 2500}, {1, 0.2, 0.03}, 0.6, 0.02, 0.4},
    {'h', {800, 1500, 3000}, {1, 0.7, 0.3}, 0.15, 0.6, 0.2},
    {'r', {420, 1200, 1700}, {1, 0.4, 0.3}, 0.6, 0.02, 0.4},
    {'y', {300, 2600, 3300}, {1, 0.3, 0.25}, 0.8, 0.02, 0.4},
    {'f', {1200, 3000, 5000}, {0.3, 0.6, 1}, 0, 0.4, 0.4},
    {'.', {400, 1000, 2500}, {1, 0.2, 0.05}, 0, 0, 0.4},
};

// The singers below fill this in by position, so the order of the fields matters. What they leave
// out keeps its default.
struct Throat
{
    double size = 1;   // of the mouth: larger sounds older
    double rough = 0;  // a growl
    double breath = 1; // how much of the letters' breath is heard
    double vibrato = 0.008;
};

const Mouth& MouthFor(char letter)
{
    for (const Mouth& mouth : MOUTHS)
        if (mouth.letter == letter)
            return mouth;
    return MOUTHS[0];
}

/// Returns the mouth at a fraction of the note, interpolated between the letters.
Mouth MouthAt(const std::string& letters, double part)
{
    double whole = 0;
    for (char letter : letters)
        whole += MouthFor(letter).length;
    double begin = 0;
    Mouth mouth = MouthFor(letters[0]);
    for (size_t i = 0; i < letters.size(); i++) {
        const Mouth& next = MouthFor(letters[i]);
        // A letter takes shape during the first 60% of its share of the note, and the added 1 has
        // the first letter in place from the start. In "la" the lengths add up to 1.35: the "a"
        // begins at 0.35 / 1.35 = 0.26 and is reached at 0.26 + 0.6 * 0.74 = 0.70. Letters still
        // to come are clamped to 0 and change nothing.
        const double move = std::clamp((part - begin) * whole / (0.6 * next.length) + (i == 0), 0.0, 1.0);
        // Eases in and out: a move of 0.25 gives a share of 0.16, and 0.5 gives 0.5.
        const double share = move * move * (3 - 2 * move);
        for (int k = 0; k < 3; k++) {
            mouth.tones[k] += (next.tones[k] - mouth.tones[k]) * share;
            mouth.levels[k] += (next.levels[k] - mouth.levels[k]) * share;
        }
        mouth.voice += (next.voice - mouth.voice) * share;
        mouth.breath += (next.breath - mouth.breath) * share;
        begin += next.length / whole;
    }
    return mouth;
}

// Returns how strongly the mouth lets the frequency `pitch` through; `note` is the pitch being
// sung. Each formant is a peak that falls to half at its width, the first one 110 Hz away.
double Resonance(const Mouth& mouth, double size, double note, double pitch)
{
    constexpr double WIDTHS[] = {110, 160, 260};
    // A little gets through everywhere, so that harmonics between the peaks don't vanish.
    double level = 0.015;
    for (int k = 0; k < 3; k++) {
        // As singers do, the mouth opens until its first formant is no lower than the note.
        const double tone = std::max(mouth.tones[k] / size, k == 0 ? note : 0.0);
        const double away = (pitch - tone) / WIDTHS[k];
        level += mouth.levels[k] / (1 + away * away);
    }
    return level;
}

// Mixes the note into `out` from the first sample on, and lengthens `out` if it is too short.
void Sing(const Throat& throat, const Note& note, Signal& out)
{
    constexpr int MAX_HARMONICS = 40;
    constexpr int STEP = 64; // samples between updates of the mouth
    const std::string letters = note.says.empty() ? "a" : note.says;
    // The extra 0.06 s hold the end of the fade-out.
    const size_t length = size_t((note.length + 0.06) * RATE);
    out.resize(std::max(out.size(), length));

    Noise noise(note.seed);
    Band breaths[3];
    double levels[MAX_HARMONICS] = {}, slopes[MAX_HARMONICS] = {};
    double phase = 0, wander = 0;
    Mouth mouth = MouthFor(letters[0]);
    for (size_t i = 0; i < length; i++) {
        const double time = double(i) / RATE;
        const double part = std::min(time / note.length, 1.0);
        // Smoothed noise makes the pitch drift slowly. The breath below draws on the same
        // generator, so one more call here would change both.
        wander += (noise() * 0.03 - wander) * 0.002;
        // The vibrato sets in after 0.2 s and is full at 0.5 s, so short notes go without.
        const double sway = std::sin(2 * PI * 5.6 * time) * std::clamp((time - 0.2) / 0.3, 0.0, 1.0);
        // A voice slides up into its note.
        const double slide = 1 - 0.06 * std::exp(-time / 0.03);
        const double pitch = note.PitchAt(part) * slide * (1 + throat.vibrato * sway + wander);
        if (i % STEP == 0) {
            mouth = MouthAt(letters, part);
            for (int k = 0; k < MAX_HARMONICS; k++) {
                const double tone = pitch * (k + 1);
                const double level = tone > 9000 ? 0
                                                 : mouth.voice * Resonance(mouth, throat.size, pitch, tone) /
                                                       std::pow(k + 1, 0.7);
                // Levels move in small equal steps until the next update, since a jump could be
                // heard as a click. At a pitch of 440 Hz the 20th harmonic, 8800 Hz, still sounds,
                // while the 21st, 9240 Hz, goes to 0.
                slopes[k] = (level - levels[k]) / STEP;
            }
        }
        phase += pitch / RATE;
        // The harmonics use whole multiples of the phase, so dropping whole turns doesn't change
        // them.
        phase -= std::floor(phase);
        double sample = 0;
        for (int k = 0; k < MAX_HARMONICS; k++) {
            levels[k] += slopes[k];
            if (levels[k] > 1e-4)
                sample += levels[k] * std::sin(2 * PI * phase * (k + 1));
        }
        // The growl moves the volume between 1 - rough and 1.
        if (throat.rough > 0)
            sample *= 1 - throat.rough * (0.5 + 0.5 * std::sin(2 * PI * (phase / 2 + 37 * time)));
        const double air = noise() * mouth.breath * throat.breath;
        for (int k = 0; k < 3; k++)
            sample += breaths[k](air, mouth.tones[k] / throat.size, 4) * mouth.levels[k];
        const double rise = std::min(time / 0.02, 1.0);
        // The fade begins 0.03 s before the note's end and reaches 0 at 0.06 s after it. At the
        // end itself it stands at 0.67, which is squared to 0.44.
        const double fall = std::clamp((note.length + 0.06 - time) / 0.09, 0.0, 1.0);
        out[i] += float(sample * note.strength * rise * fall * fall);
    }
}

} // namespace

bool IsSung(char letter)
{
    return std::any_of(std::begin(MOUTHS), std::end(MOUTHS),
                       [letter](const Mouth& mouth) { return mouth.letter == letter; });
}

void SingChild(const Note& note, Signal& out)
{
    Sing({0.85}, note, out);
}

void SingPuppy(const Note& note, Signal& out)
{
    Sing({1, 0.5, 1.5, 0}, note, out);
}

void SingPiglet(const Note& note, Signal& out)
{
    Sing({0.95, 0.85, 1.5, 0}, note, out);
}

void SingKitten(const Note& note, Signal& out)
{
    Sing({0.75, 0.1, 1, 0.012}, note, out);
}

void SingPanda(const Note& note, Signal& out)
{
    // The size of 1.25 lowers the first formant of an "a" from 900 to 720 Hz.
    Sing({1.25, 0, 1.2, 0.006}, note, out);
}

/// Many children, none quite in time or in tune.
void SingCrowd(const Note& note, Signal& out)
{
    constexpr int CHILDREN = 14;
    Noise chance(note.seed);
    for (int i = 0; i < CHILDREN; i++) {
        Note own = note;
        // With 14 children and a factor of 31, neighbouring notes share no seeds: 1 leads to 31 to
        // 44, and 2 to 62 to 75.
        own.seed = note.seed * 31 + unsigned(i);
        // In semitones, and the same for all pitches of this child; each pitch adds a smaller
        // error of its own.
        const double tune = chance() * 5;
        for (double& pitch : own.pitches)
            pitch *= std::pow(2, (tune + chance()) / 12);
        own.length *= 0.85 + 0.2 * chance();
        own.strength *= 0.3 + 0.1 * chance();
        // Sing starts at the first sample, so each child is sung alone and then mixed in with its
        // delay.
        Signal one;
        Sing({0.88 + 0.08 * chance(), 0.1, 2}, own, one);
        // 1 + chance() must not fall below 0, which a size_t can't hold.
        const size_t late = size_t(0.09 * (1 + chance()) * RATE);
        out.resize(std::max(out.size(), late + one.size()));
        for (size_t k = 0; k < one.size(); k++)
            out[late + k] += one[k];
    }
}

} // namespace Content
