#pragma once

#include "runtime/screen/Shelves.h"

#include <optional>

namespace Runtime
{

/// Premultiplied pixels on the GPU: a large picture's own, or a sheet that small ones share, so that many of
/// them are drawn in one go.
struct Texture
{
    unsigned name = 0;
    int width = 0;
    int height = 0;
    bool smooth = true;               // the filter that is set
    std::optional<Shelves> room = {}; // of a sheet

    /// The order of colours that the GPU takes: where it can, that of `Picture`.
    static unsigned Format();
    static Texture Make(int width, int height, unsigned format = Format());
    void SetSmooth(bool value); // while it is bound
};

/// A texture to draw on.
struct Target
{
    Texture texture;
    unsigned framebuffer = 0;

    static Target Make(int width, int height);
    void Free();
};

} // namespace Runtime
