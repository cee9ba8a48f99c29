#pragma once

#include <array>

namespace Runtime
{

/// From a place on the target to one on a texture, or to the GPU's own coordinates.
struct Stretch
{
    float scale_x = 0, scale_y = 0;
    float x = 0, y = 0;
};

/// The one program that draws everything. Steps that a drawing does not need are left out of it: without a
/// GPU they would double the time for every pixel.
class Shader
{
public:
    enum Step : unsigned
    {
        COLOURED = 1,     // premultiplied colour x multiply + alpha x add
        TRANSFORMED = 2,  // straight colour x multiply + add, each held between 0 and 1
        COVERED_ONLY = 4, // the same, but nothing where the picture is transparent
        MASKED = 8
    };

    /// Numbers of a corner's attributes.
    enum Attribute : unsigned
    {
        PLACE,
        PIXEL,
        MULTIPLY,
        ADD,
        ATTRIBUTES
    };

    /// `to_mask` counts with `MASKED` alone. The mask is read from texture unit 1.
    void Use(unsigned steps, const Stretch& to_target, const Stretch& to_mask);

private:
    struct Program
    {
        unsigned name = 0;
        int to_target = 0, to_mask = 0;
    };
    static Program Build(unsigned steps);

    std::array<Program, 16> programs; // by their steps, built when first used
};

} // namespace Runtime
