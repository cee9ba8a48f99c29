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
    std::string says;                    // for singers: letters such as "miau"
    unsigned seed = 1;                   // of its own noise, so that every build sounds the same

    double Pitch() const { return pitches.front(); }
    /// The pitch after a part of the length, 0 to 1.
    double PitchAt(double part) const;
};

/// Small source of even noise, -1 to 1.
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

/// Lets through what lies around a pitch; the narrower, the more it sings.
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
    /// Adds one note to a signal, which grows as the note rings on.
    void (*play)(const Note& note, Signal& out);
    double own_pitch; // Hz, for drums and noises; 0 where every note needs its own
};

/// Null when there is none of that name.
const Instrument* FindInstrument(const std::string& name);
std::string InstrumentNames();

/// Voices are in a file of their own.
void SingChild(const Note& note, Signal& out);
void SingCrowd(const Note& note, Signal& out);
void SingPuppy(const Note& note, Signal& out);
void SingPiglet(const Note& note, Signal& out);
void SingKitten(const Note& note, Signal& out);

} // namespace Content
