#pragma once

#include <string>
#include <vector>

namespace Content
{

constexpr int RATE = 44100;
constexpr double PI = 3.14159265358979;

/// One note as it is played.
struct Note
{
    double start = 0;                    // seconds
    double length = 0;                   // seconds
    std::vector<double> pitches = {440}; // Hz; it glides from one to the next
    double strength = 0.75;              // 0 to 1
    std::string says;                    // for voices: the letters to sing, such as "miau"
    unsigned seed = 1;                   // for its noise, so that every build sounds the same

    double Pitch() const { return pitches.front(); }
    /// Returns the pitch at a fraction of the note's length, 0 to 1.
    double PitchAt(double part) const;
};

/// A small generator of white noise, -1 to 1.
class Noise
{
public:
    explicit Noise(unsigned seed)
        : state(seed * 2654435761u + 12345u)
    {
    }
    double operator()()
    {
        state = state * 1664525u + 1013904223u;
        return double(state >> 8) / double(1 << 23) - 1;
    }

private:
    unsigned state;
};

/// A band-pass filter around `pitch`. The narrower it is, the more it resonates.
class Band
{
public:
    double operator()(double in, double pitch, double narrowness);

private:
    double low = 0;
    double band = 0;
};

using Signal = std::vector<float>;

struct Instrument
{
    /// Mixes one note into `out`, and extends `out` if the note rings past its end.
    void (*play)(const Note& note, Signal& out);
    double own_pitch;    // the default in Hz, for drums and noises; 0 if every note must give a pitch
    bool glides = false; // from pitch to pitch during a note
};

/// Returns null for an unknown name.
const Instrument* FindInstrument(const std::string& name);
std::string InstrumentNames();

/// The singing voices, which have their own source file.
void SingChild(const Note& note, Signal& out);
void SingCrowd(const Note& note, Signal& out);
void SingPuppy(const Note& note, Signal& out);
void SingPiglet(const Note& note, Signal& out);
void SingKitten(const Note& note, Signal& out);
void SingPanda(const Note& note, Signal& out);
bool IsSung(char letter);

} // namespace Content
