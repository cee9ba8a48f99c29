#pragma once

#include "templates/Template52/Template52PlayHairPart.h"

namespace Velm::Kivoro
{

class StrokeCut;
class Template52Play;

/// Follows the blade of the scissors, and splits each strand that it crosses. The piece nearer the root stays
/// and the other one falls.
class Template52Cut
{
public:
    explicit Template52Cut(Template52Play& scene)
        : scene(scene)
    {
    }

    /// Moves the blade along `movement` from a point on the stage. Returns true if it cut a strand.
    bool CutHair(Runtime::Point from, Runtime::Point movement);

    bool play_blob_in_animation = false; // pieces wobble when they appear

private:
    using Strand = Runtime::Ref<Template52PlayHairPart>;

    bool SliceImage(const Strand& strand);
    /// Makes the piece on one side of the cut. Returns null if that side is empty.
    Strand NewPiece(const Strand& strand, StrokeCut& cut, bool is_first) const;
    void AddPiece(const Strand& piece, const Strand& strand, int depth);

    Template52Play& scene;
};

} // namespace Velm::Kivoro
