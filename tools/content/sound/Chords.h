#pragma once

#include "content/sound/Line.h"

namespace Content
{

/// Parses a note name such as "C", "F#" or "Bb" at `place` into semitones above C, and advances `place`.
/// Returns false if there is no note name.
bool ReadKey(const std::string& text, size_t& place, int& key);

/// The chords of a sound, one for each bar.
class Chords
{
public:
    Chords(const Element& sound, double bar);

    double Length() const { return length; } // in steps; 0 if there are no chords
    /// Returns a tone of the chord at `step`, in semitones above the C that starts the part's octave. Tones
    /// count upwards from 1, so the 4th of a triad is its root an octave higher.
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
