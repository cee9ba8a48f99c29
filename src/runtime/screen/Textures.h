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
    Area area; // within the texture
    int halvings = 0;
    bool opaque = false; // true if every pixel is opaque
    uint64_t frame = 0;  // the last frame that drew it

    /// Converts a position in the picture's pixels to texture coordinates, 0 to 1.
    Point Find(Point pixel) const
    {
        constexpr double ROUNDING = 0.5 / 256; // a GPU truncates positions between pixels to 1/256
        const double scale = 1.0 / (1 << halvings);
        return {(area.x + pixel.x * scale + ROUNDING) / texture->width,
                (area.y + pixel.y * scale + ROUNDING) / texture->height};
    }
};

/// The GPU's copies of pictures. `Get` brings a copy up to date with its picture. The copy of a freed picture
/// is released at the next `BeginFrame`, so the last frame can be drawn again until then.
///
/// On many devices textures share main memory with the pictures, so their total size is limited too.
class Textures : public std::enable_shared_from_this<Textures>
{
public:
    Textures(); // uses the current context, which frees any remaining textures when it is destroyed

    /// Returns the picture's copy, halved `halvings` times, or more often if it is too large for the GPU or
    /// for what is left of `frame_limit`.
    const Placed& Get(Picture& picture, int halvings);
    const Placed& Get(ShownPicture& picture, int halvings);
    void BeginFrame();
    /// If all sheets together hold little, frees all but the oldest one and packs that one anew. The pictures
    /// that lose their place are uploaded when they are next drawn. Call it right after `BeginFrame`.
    void MergeSheets();

    /// The most bytes of copies that one frame may draw. Further pictures are drawn less sharp. The shipped
    /// content needs 109 MB at 3840 x 2160; a much higher limit would let a hostile package take the hub
    /// above 1 GB.
    static inline uint64_t frame_limit = 112 << 20;
    /// The most bytes of all copies. Above it, those that the current frame has not drawn are dropped.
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
    /// Uploads a part of the picture or of its halved copy; on a sheet it uploads all of it. Returns true if
    /// the part is opaque.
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
