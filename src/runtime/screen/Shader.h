#pragma once

#include <array>
#include <optional>

namespace Runtime
{

/// From a place on the target to one on a texture, or to the GPU's own coordinates.
struct Stretch
{
    float scale_x = 0, scale_y = 0;
    float x = 0, y = 0;
};

/// The one program that draws everything. What a drawing does not need is left out of it: where there is no
/// GPU it would double the time for every pixel.
class Shader
{
public:
    /// What becomes of a picture's colour, from little work to much.
    enum Colouring
    {
        PLAIN,
        EXACT,             // the same; see `Shader.cpp`
        MULTIPLIED,        // premultiplied colour x multiply
        ADDED,             // premultiplied colour x multiply + alpha x add
        TRANSFORMED,       // straight colour x multiply + add, each held between 0 and 1
        COVER_TRANSFORMED, // the same, but nothing where the picture is transparent
        COLOURINGS
    };

    /// Numbers of a corner's attributes.
    enum Attribute : unsigned
    {
        PLACE,
        PIXEL,
        MULTIPLY,
        ADD
    };

    /// With `to_mask` the drawing is faded by the mask on texture unit 1.
    void Use(Colouring colouring, const Stretch& to_target, const Stretch* to_mask);
    /// Lets the driver's compiler, which takes megabytes, go once it has had nothing to do for a while.
    void RestCompiler();

private:
    struct Program
    {
        unsigned name = 0;
        int to_target = 0, to_mask = 0;
    };
    static Program Build(Colouring colouring, bool masked);

    std::array<std::array<Program, 2>, COLOURINGS> programs; // built when first used
    std::optional<double> last_build;                        // its time; none while the compiler rests
};

} // namespace Runtime
