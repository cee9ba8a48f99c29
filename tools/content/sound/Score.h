#pragma once

#include "content/Element.h"
#include "content/sound/Instruments.h"

namespace Content
{

/// Notes for one instrument, with its place in the sound.
struct Part
{
    const Instrument* instrument = nullptr;
    double volume = 1;
    double side = 0; // -1 left to 1 right
    std::vector<Note> notes;
};

/// A sound as it is written down, ready to be played.
struct Score
{
    double seconds = 0; // from the first step to the end of the last
    bool loop = false;  // its end leads into its beginning
    double room = 0.15; // how much of the room is heard
    double volume = 1;
    std::vector<Part> parts;
};

/// Reads a <sound> element as docs/content.md describes it.
Score ReadScore(const Element& sound);

} // namespace Content
