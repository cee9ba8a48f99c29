#pragma once

#include "content/sound/Line.h"

namespace Content
{

/// Reads "C", "F#" or "Bb" from a place on, as semitones above C.
bool ReadKey(const std::string& text, size_t& place, int& key);

/// The chords of a sound, one for each bar.
class Chords
{
public:
    Chords(const Element& sound, double bar);

    double Length() const { return length; } // steps; 0 when there are none
    /// A tone of the chord at a step, in semitones above the C that the part's octave begins with. Tones
    /// count from 1 and go on upwards: the 4th of a triad is its root an octave higher.
    int Tone(double step, int number) const;

private:
    struct Chord
    {
        double start;
        std::vector<int> tones;
    };
    std::vector<Chord> chords;
    double length = 0;
};

} // namespace Content
