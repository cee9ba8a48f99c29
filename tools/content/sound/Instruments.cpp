/*
 * Synthesises single notes from sine waves and filtered noise. FindInstrument looks up a name in a
 * table whose entries hold the function that plays the note; struck instruments share Strike and
 * blown ones share Blow, differing only in their numbers, while drums and noises pass arguments to
 * theirs. The players defined here add their sound to `out` from its first sample and extend it
 * where needed without looking at the note's start, so placing it in time is up to the caller.
 * Their noise comes from the note's seed, so the same note gives the same samples.
 */
#include "content/sound/Instruments.h"

#include <algorithm>
#include <cmath>
#include <map>

namespace Content
{

namespace
{

/// One overtone of a struck or plucked instrument, relative to the note.
struct Partial
{
    double ratio;
    double level;
    double ring; // seconds until it has faded, for the C above middle C
};

/// The noise of the strike itself.
struct Knock
{
    double level = 0;
    double pitch = 1000;
    double ring = 0.02;
};

/// Bars, tines and strings: everything that is struck once and fades.
struct Struck
{
    std::vector<Partial> partials;
    Knock knock;
    double tremble = 0;  // depth of a slow tremolo
    double muffling = 0; // seconds to fade after the note ends; 0 lets it ring
};

/// Pipes, reeds and bows: everything that sounds as long as it is played.
struct Blown
{
    std::vector<double> harmonics;
    double attack = 0.04;
    double release = 0.08;
    double vibrato = 0; // as a fraction of the pitch
    double breath = 0;
};

// A level of exp(-FADED * time / ring) has dropped to a thousandth when time reaches ring, which
// is what the ring and muffling times mean.
constexpr double FADED = 6.9; // natural logarithm of a thousand: 60 dB
constexpr double C5 = 523.25;

void Strike(const Struck& body, const Note& note, Signal& out)
{
    for (const Partial& partial : body.partials) {
        const double pitch = note.Pitch() * partial.ratio;
        // 0.4 * RATE is 17640 Hz, a margin below half the sample rate, above which a tone would
        // fold back as a false lower one.
        if (pitch > 0.4 * RATE)
            continue;
        // High notes fade sooner, soft ones are duller.
        const double ring = partial.ring * std::pow(C5 / note.Pitch(), 0.6);
        // An octave up shortens the ring to 0.66 of its value. At strength 0.5, a partial of ratio
        // 3 gets another factor of 0.5, while ratio 1 gets none beyond the strength itself.
        const double level =
            partial.level * note.strength * std::pow(note.strength, 0.5 * (partial.ratio - 1));
        const size_t length = size_t(ring * 1.2 * RATE);
        out.resize(std::max(out.size(), length));
        const double turn = 2 * PI * pitch / RATE;
        const double fade = std::exp(-FADED / (ring * RATE));
        // Turning and shrinking the pair (x, y) by a fixed step gives a decaying sine without
        // calling sin or exp for each sample. Starting at x = 0 avoids a click, and `next` keeps
        // the old x until y has used it.
        const double c = std::cos(turn) * fade, s = std::sin(turn) * fade;
        double x = 0, y = level; // x follows a sine wave
        for (size_t i = 0; i < length; i++) {
            out[i] += float(x);
            const double next = x * c + y * s;
            y = y * c - x * s;
            x = next;
        }
    }

    Noise noise(note.seed);
    Band band;
    // The knock never lengthens `out`. After twice its ring it is down to a millionth, so it can
    // stop there.
    const size_t knock = std::min(out.size(), size_t(2 * body.knock.ring * RATE));
    for (size_t i = 0; i < knock; i++) {
        const double fade = std::exp(-FADED * double(i) / (body.knock.ring * RATE)) * std::min(1.0, i / 20.0);
        out[i] += float(band(noise(), body.knock.pitch, 3) * fade * body.knock.level * note.strength);
    }

    // The tremolo starts at full level and dips to 1 - tremble, 5.5 times a second: to 0.65 for a
    // depth of 0.35. Like the muffling below, it scales everything that `out` holds, not just this
    // note's share.
    for (size_t i = 0; body.tremble > 0 && i < out.size(); i++)
        out[i] *= float(1 - body.tremble * (0.5 - 0.5 * std::cos(2 * PI * 5.5 * double(i) / RATE)));
    const size_t end = size_t(note.length * RATE);
    for (size_t i = end; body.muffling > 0 && i < out.size(); i++)
        out[i] *= float(std::exp(-FADED * double(i - end) / (body.muffling * RATE)));
}

void Blow(const Blown& body, const Note& note, Signal& out)
{
    const double release = body.release;
    const size_t length = size_t((note.length + release) * RATE);
    out.resize(std::max(out.size(), length));
    Noise noise(note.seed);
    Band band;
    double phase = 0;
    for (size_t i = 0; i < length; i++) {
        const double time = double(i) / RATE;
        // Vibrato sets in after 0.15 s and reaches its full depth at 0.45 s.
        const double sway = std::sin(2 * PI * 5.2 * time) * std::clamp((time - 0.15) / 0.3, 0.0, 1.0);
        const double pitch = note.PitchAt(std::min(time / note.length, 1.0)) * (1 + body.vibrato * sway);
        // Summing up the pitch keeps the wave unbroken while the pitch glides. Dropping whole
        // turns changes nothing because the harmonics are whole multiples.
        phase += pitch / RATE;
        phase -= std::floor(phase);
        double sample = 0;
        for (size_t k = 0; k < body.harmonics.size() && pitch * double(k + 1) < 0.4 * RATE; k++)
            sample += body.harmonics[k] * std::sin(2 * PI * phase * double(k + 1));
        sample += band(noise(), std::min(pitch * 2, 9000.0), 4) * body.breath;
        const double rise = std::min(time / body.attack, 1.0);
        const double fall = std::clamp((note.length + release - time) / release, 0.0, 1.0);
        out[i] += float(sample * note.strength * rise * rise * (3 - 2 * rise) * fall * fall);
    }
}

/// A drum, whose pitch falls a little while it fades.
void Drum(const Note& note, Signal& out, double drop, double ring, const Knock& knock)
{
    const size_t length = size_t(ring * 1.2 * RATE);
    out.resize(std::max(out.size(), length));
    Noise noise(note.seed);
    Band band;
    double phase = 0;
    for (size_t i = 0; i < length; i++) {
        const double time = double(i) / RATE;
        // The extra pitch dies away with a time constant of 20 ms: at 55 Hz and a drop of 1.6, it
        // starts at 143 Hz and is near 87 Hz after 20 ms.
        phase += note.Pitch() * (1 + drop * std::exp(-time / 0.02)) / RATE;
        const double skin = std::sin(2 * PI * phase) * std::exp(-FADED * time / ring);
        const double hit = band(noise(), knock.pitch, 2) * std::exp(-FADED * time / knock.ring) * knock.level;
        out[i] += float((skin + hit) * note.strength * std::min(1.0, time / 0.001));
    }
}

/// Band-filtered noise, for rustling, hissing and wind.
void Rustle(const Note& note, Signal& out, double narrowness, double attack, double ring)
{
    const bool held = ring == 0; // sounds as long as the note, swelling and falling
    const size_t length = size_t((held ? note.length : attack + 1.2 * ring) * RATE);
    out.resize(std::max(out.size(), length));
    Noise noise(note.seed);
    Band band;
    for (size_t i = 0; i < length; i++) {
        const double time = double(i) / RATE;
        const double part = double(i) / double(length);
        // A held sound is at half level a quarter of the way in. `attack` is only used for the
        // other kind, so the wind can pass 0 without a division by it.
        const double level =
            held ? std::pow(std::sin(PI * part), 2)
                 : std::min(time / attack, 1.0) * std::exp(-FADED * std::max(time - attack, 0.0) / ring);
        out[i] += float(band(noise(), note.PitchAt(part), narrowness) * level * note.strength);
    }
}

void Clap(const Note& note, Signal& out)
{
    Noise chance(note.seed);
    for (int hand = 0; hand < 4; hand++) {
        Note each = note;
        // Steps of seven keep the four hands of neighbouring seeds from sharing their noise: seed
        // 1 uses 7 to 10, seed 2 uses 14 to 17.
        each.seed = note.seed * 7 + unsigned(hand);
        each.pitches = {note.Pitch() * (1 + 0.25 * chance())};
        Signal one;
        Rustle(each, one, 2.5, 0.001, hand == 3 ? 0.12 : 0.03);
        // The hands follow 11 ms apart with up to 6 ms of chance, so the last one, which rings
        // longest, comes after 33 to 39 ms.
        const size_t late = size_t((0.011 * hand + 0.003 * (1 + chance())) * RATE);
        out.resize(std::max(out.size(), late + one.size()));
        for (size_t i = 0; i < one.size(); i++)
            out[late + i] += one[i] * 1.5f;
    }
}

/// A water drop: a short tone that rises quickly.
void Bubble(const Note& note, Signal& out)
{
    const size_t length = size_t(0.16 * RATE);
    out.resize(std::max(out.size(), length));
    double phase = 0;
    for (size_t i = 0; i < length; i++) {
        const double time = double(i) / RATE;
        // A note of 400 Hz reaches 560 Hz after 35 ms and stays at 1040 Hz from 70 ms on.
        phase += note.Pitch() * (1 + 1.6 * std::pow(std::min(time / 0.07, 1.0), 2)) / RATE;
        const double level = std::min(time / 0.002, 1.0) * std::exp(-FADED * time / 0.13);
        out[i] += float(std::sin(2 * PI * phase) * level * note.strength);
    }
}

// The values go by position: partials as ratio, level and ring, then the knock as level, pitch and
// ring, then tremble and muffling, which stay 0 when left out.
const Struck KALIMBA = {{{1, 1, 1.5}, {2, 0.08, 0.9}, {3, 0.1, 0.35}, {5.4, 0.12, 0.12}, {6.3, 0.05, 0.2}},
                        {0.5, 320, 0.05}};
const Struck MARIMBA = {{{1, 1, 0.8}, {3.93, 0.2, 0.2}, {9.6, 0.06, 0.06}}, {0.35, 500, 0.03}};
const Struck XYLOPHONE = {{{1, 1, 0.45}, {3, 0.4, 0.2}, {6.2, 0.15, 0.08}}, {0.5, 1500, 0.02}};
const Struck GLOCKENSPIEL = {{{1, 1, 2.2}, {2.76, 0.16, 0.8}, {5.4, 0.06, 0.3}}, {0.12, 4000, 0.01}};
const Struck CELESTA = {{{1, 1, 1.8}, {2, 0.25, 1}, {4, 0.14, 0.5}, {7.1, 0.03, 0.15}}, {0.15, 900, 0.03}};
const Struck VIBRAPHONE = {{{1, 1, 3}, {4, 0.15, 1}, {10, 0.03, 0.15}}, {0.1, 700, 0.03}, 0.35, 0.4};
const Struck UKULELE = {{{1, 1, 1.3},
                         {2, 0.62, 1},
                         {3, 0.4, 0.8},
                         {4, 0.16, 0.6},
                         {5, 0.05, 0.5},
                         {6, 0.1, 0.4},
                         {7, 0.08, 0.3},
                         {8, 0.05, 0.25}},
                        {0.35, 420, 0.04},
                        0,
                        0.25};
const Struck PIZZICATO = {{{1, 1, 0.5}, {2, 0.5, 0.35}, {3, 0.3, 0.25}, {4, 0.15, 0.18}, {5, 0.1, 0.14}},
                          {0.3, 350, 0.03}};
const Struck BASS = {
    {{1, 1, 0.9}, {2, 0.45, 0.7}, {3, 0.2, 0.4}, {4, 0.08, 0.25}}, {0.15, 180, 0.04}, 0, 0.12};
const Struck BLOCK = {{{1, 1, 0.09}, {2.6, 0.4, 0.05}}, {0.6, 1800, 0.012}};
const Struck TRIANGLE = {{{1, 0.7, 2.5}, {2.2, 0.5, 2}, {3.1, 0.5, 1.8}, {4.7, 0.35, 1.2}},
                         {0.2, 6000, 0.01}};

const Blown FLUTE = {{1, 0.25, 0.12, 0.04}, 0.05, 0.1, 0.004, 0.06};
const Blown OCARINA = {{1, 0.06, 0.1}, 0.035, 0.08, 0.005, 0.05};
const Blown WHISTLE = {{1, 0.05}, 0.02, 0.06, 0.003, 0.04};
const Blown CLARINET = {{1, 0.06, 0.5, 0.05, 0.25, 0.04, 0.12, 0.02, 0.05}, 0.03, 0.07, 0.002, 0.02};
const Blown ACCORDION = {{1, 0.7, 0.45, 0.4, 0.2, 0.2, 0.1, 0.08}, 0.05, 0.09, 0.002, 0};
const Blown FIDDLE = {{1, 0.6, 0.45, 0.3, 0.28, 0.2, 0.12, 0.1, 0.08, 0.05}, 0.07, 0.12, 0.006, 0.02};
const Blown PAD = {{1, 0.3, 0.15, 0.06}, 0.4, 0.7, 0.002, 0.01};

// A plain function pointer can't carry data, so the body is built into the function as a template
// argument. Its type selects this overload or the one below.
template <const Struck& BODY>
void Play(const Note& note, Signal& out)
{
    Strike(BODY, note, out);
}

template <const Blown& BODY>
void Play(const Note& note, Signal& out)
{
    Blow(BODY, note, out);
}

// The flag at the end matters to Blow and Rustle, which follow PitchAt through the note; Strike,
// Drum and Bubble read only the first pitch.
const std::map<std::string, Instrument> INSTRUMENTS = {
    {"kalimba", {Play<KALIMBA>, 0}},
    {"marimba", {Play<MARIMBA>, 0}},
    {"xylophone", {Play<XYLOPHONE>, 0}},
    {"glockenspiel", {Play<GLOCKENSPIEL>, 0}},
    {"celesta", {Play<CELESTA>, 0}},
    {"vibraphone", {Play<VIBRAPHONE>, 0}},
    {"ukulele", {Play<UKULELE>, 0}},
    {"pizzicato", {Play<PIZZICATO>, 0}},
    {"bass", {Play<BASS>, 0}},
    {"flute", {Play<FLUTE>, 0, true}},
    {"ocarina", {Play<OCARINA>, 0, true}},
    {"whistle", {Play<WHISTLE>, 0, true}},
    {"clarinet", {Play<CLARINET>, 0, true}},
    {"accordion", {Play<ACCORDION>, 0, true}},
    {"fiddle", {Play<FIDDLE>, 0, true}},
    {"pad", {Play<PAD>, 0, true}},
    {"block", {Play<BLOCK>, 900}},
    {"triangle", {Play<TRIANGLE>, 2600}},
    {"drum",
     {[](const Note& note, Signal& out) {
          Drum(note, out, 1.6, 0.28, {0.3, 1200, 0.01});
      },
      55}},
    {"bongo",
     {[](const Note& note, Signal& out) {
          Drum(note, out, 0.25, 0.16, {0.5, 1500, 0.02});
      },
      260}},
    {"shaker", {[](const Note& note, Signal& out) { Rustle(note, out, 1.5, 0.018, 0.05); }, 7500, true}},
    {"brush", {[](const Note& note, Signal& out) { Rustle(note, out, 0.8, 0.006, 0.16); }, 3200, true}},
    {"clap", {Clap, 1300}},
    {"bubble", {Bubble, 400}},
    {"wind", {[](const Note& note, Signal& out) { Rustle(note, out, 3, 0, 0); }, 600, true}},
    {"child", {SingChild, 0, true}},
    {"crowd", {SingCrowd, 0, true}},
    {"puppy", {SingPuppy, 0, true}},
    {"piglet", {SingPiglet, 0, true}},
    {"kitten", {SingKitten, 0, true}},
    {"panda", {SingPanda, 0, true}},
};

} // namespace

double Note::PitchAt(double part) const
{
    // From 440 to 880 Hz, halfway gives 622 Hz, which is half the interval to the ear. At part 1
    // both indexes are the last one, so the exponent is 0. `pitches` must not be empty.
    const double place = part * double(pitches.size() - 1);
    const size_t from = std::min(size_t(place), pitches.size() - 1);
    const size_t to = std::min(from + 1, pitches.size() - 1);
    return pitches[from] * std::pow(pitches[to] / pitches[from], place - double(from));
}

double Band::operator()(double in, double pitch, double narrowness)
{
    // The cap of 0.16 stops the centre at 7056 Hz and keeps `step` below 1, because this kind of
    // filter becomes unstable when it grows too large.
    const double step = 2 * std::sin(PI * std::min(pitch / RATE, 0.16));
    low += step * band;
    const double high = in - low - band / narrowness;
    band += step * high;
    // Noise through a narrower band comes out louder, roughly with the root of `narrowness`, and
    // this evens it out.
    return band / std::sqrt(narrowness);
}

const Instrument* FindInstrument(const std::string& name)
{
    const auto found = INSTRUMENTS.find(name);
    return found == INSTRUMENTS.end() ? nullptr : &found->second;
}

std::string InstrumentNames()
{
    std::string names;
    for (const auto& each : INSTRUMENTS)
        names += (names.empty() ? "" : ", ") + each.first;
    return names;
}

} // namespace Content
