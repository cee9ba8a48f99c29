#pragma once

#include "runtime/screen/Shelves.h"

#include <optional>

namespace Runtime
{

/// Premultiplied pixels on the GPU: either one large picture, or a sheet that small pictures share so that
/// many can be drawn in one call.
struct Texture
{
    unsigned name = 0;
    int width = 0;
    int height = 0;
    bool smooth = true;               // the filter that is set
    std::optional<Shelves> room = {}; // only for a sheet

    /// Returns the channel order for uploads, which is that of `Picture` if the GPU supports it.
    static unsigned Format();
    static Texture Make(int width, int height, unsigned format = Format());
    void SetSmooth(bool value); // the texture must be bound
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
