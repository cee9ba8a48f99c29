#pragma once

#include "runtime/picture/Area.h"
#include "runtime/screen/Texture.h"

#include <cstdint>
#include <memory>
#include <unordered_set>
#include <vector>

namespace Runtime
{

class Picture;
class ShownPicture;

/// Where a picture, or a halved copy of it, lies on the GPU.
struct Placed
{
    Texture* texture = nullptr;
    Area area; // of the texture
    int halvings = 0;
    bool opaque = false; // in every pixel
    uint64_t frame = 0;  // the last one that drew it

    /// A place of the picture, in its own pixels, as one of the texture from 0 to 1.
    Point Find(Point pixel) const
    {
        constexpr double ROUNDING = 0.5 / 256; // where it falls between pixels, a GPU cuts it to 1/256
        const double scale = 1.0 / (1 << halvings);
        return {(area.x + pixel.x * scale + ROUNDING) / texture->width,
                (area.y + pixel.y * scale + ROUNDING) / texture->height};
    }
};

/// The GPU's copies of pictures. They follow the pixels whenever they are asked for, and what has lost its
/// picture makes room at the next `BeginFrame`: until then what was drawn can be drawn again.
///
/// On many devices textures lie in main memory, beside the pictures, so their size is limited too.
class Textures : public std::enable_shared_from_this<Textures>
{
public:
    Textures(); // for the current context, which also frees what is left at its end

    /// The picture halved that often, or more often when it is too large for the GPU or for what is left of
    /// `frame_limit`.
    const Placed& Get(Picture& picture, int halvings);
    const Placed& Get(ShownPicture& picture, int halvings);
    void BeginFrame();
    /// If all sheets together hold little, frees all but the oldest one. The pictures that were on the others
    /// are uploaded again when they are next drawn. Call it right after `BeginFrame`.
    void MergeSheets();

    /// Bytes of the copies that one frame draws. Pictures beyond it are drawn less sharp. The shipped content
    /// needs 109 MB on a screen of 3840 x 2160; with much more, a hostile package takes the hub above 1 GB.
    static inline uint64_t frame_limit = 112 << 20;
    /// Bytes of all copies. Beyond it, those that the present frame has not drawn are dropped.
    static inline uint64_t limit = 160 << 20;

private:
    struct Copy;

    int Fitting(int width, int height, int halvings, Copy& copy) const;
    const Placed& Use(Placed& placed);
    void MakeRoom(uint64_t bytes);
    void Free(const Placed& placed);
    void Update(Picture& picture, Copy& copy);
    Placed Place(const Picture& picture, int halvings, bool is_alone);
    void PlaceOnSheet(Placed& placed);
    /// Sends a part of the picture, or of its halved copy; all of it to a sheet. True when the part is
    /// opaque.
    bool Upload(const Picture& picture, const Placed& placed, const Area& part);
    void Send(const Texture& texture, const Area& area, std::vector<uint32_t>& pixels) const;
    Texture& NewTexture(int width, int height);

    int max_side = 0;
    std::vector<std::unique_ptr<Texture>> textures;
    std::vector<Placed> released;
    std::unordered_set<Copy*> copies;
    uint64_t frame = 1;
    uint64_t frame_bytes = 0;
    uint64_t all_bytes = 0;
};

} // namespace Runtime
