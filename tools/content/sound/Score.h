#pragma once

#include "content/Element.h"
#include "content/sound/Instruments.h"

namespace Content
{

/// The notes for one instrument, with its volume and stereo position.
struct Part
{
    const Instrument* instrument = nullptr;
    double volume = 1;
    double side = 0; // -1 left to 1 right
    std::vector<Note> notes;
};

/// A parsed sound description, ready to be rendered.
struct Score
{
    double seconds = 0; // from the first step to the end of the last
    bool loop = false;  // its end leads into its beginning
    double room = 0.15; // the amount of reverb
    double volume = 1;
    std::vector<Part> parts;
};

/// Reads a <sound> element as docs/content.md describes it.
Score ReadScore(const Element& sound);

} // namespace Content
