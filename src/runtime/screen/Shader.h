#pragma once

#include <array>
#include <optional>

namespace Runtime
{

/// A scale and offset from target coordinates to texture coordinates or to the GPU's clip space.
struct Stretch
{
    float scale_x = 0, scale_y = 0;
    float x = 0, y = 0;
};

/// The shader that draws everything. It is compiled in variants that leave out what a draw call doesn't need,
/// because without a GPU the full shader would double the time per pixel.
class Shader
{
public:
    /// How the shader changes a picture's colour, from cheapest to most expensive.
    enum Colouring
    {
        PLAIN,
        EXACT,             // unchanged, like `PLAIN`; see `Shader.cpp`
        MULTIPLIED,        // premultiplied colour x multiply
        ADDED,             // premultiplied colour x multiply + alpha x add
        TRANSFORMED,       // straight colour x multiply + add, clamped to the range 0 to 1
        COVER_TRANSFORMED, // the same, but transparent pixels stay transparent
        COLOURINGS
    };

    /// The indexes of the vertex attributes.
    enum Attribute : unsigned
    {
        PLACE,
        PIXEL,
        MULTIPLY,
        ADD
    };

    /// Activates a variant. If `to_mask` is not null, the output is multiplied by the mask on texture unit 1.
    void Use(Colouring colouring, const Stretch& to_target, const Stretch* to_mask);
    /// Releases the driver's shader compiler, which takes megabytes, once it has been idle for a while.
    void RestCompiler();

private:
    struct Program
    {
        unsigned name = 0;
        int to_target = 0, to_mask = 0;
    };
    static Program Build(Colouring colouring, bool masked);

    std::array<std::array<Program, 2>, COLOURINGS> programs; // built when first used
    std::optional<double> last_build; // when a variant was last built; empty once the compiler is released
};

} // namespace Runtime
