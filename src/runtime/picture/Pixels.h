#pragma once

#include "runtime/base/Geometry.h"

#include <cstdint>

/// Arithmetic on rows of pixels, 0xAARRGGBB. Painters filter premultiplied pixels; pictures hold straight
/// ones.
namespace Runtime::Pixels
{

inline uint32_t Alpha(uint32_t pixel)
{
    return pixel >> 24;
}

bool AreOpaque(const uint32_t* pixels, int count);

/// Converts straight to premultiplied colour. `to` may be `from`. Returns true if every pixel is opaque.
bool Premultiply(const uint32_t* from, uint32_t* to, int count);
/// Converts premultiplied to straight colour. Returns true if any pixel is not fully transparent.
bool Unpremultiply(const uint32_t* from, uint32_t* to, int count);

/// Averages two rows of premultiplied pixels into one of half the length, rounded up. An odd last pixel
/// counts twice; pass an odd last row as both rows. `to` may be `upper`.
void Halve(const uint32_t* upper, const uint32_t* lower, int count, uint32_t* to);
/// Halves a picture of premultiplied pixels in place, and updates its size.
void Halve(uint32_t* pixels, int& width, int& height);
/// Returns the length of a picture's side after that many halvings.
inline int Halved(int side, int times)
{
    return ((side - 1) >> times) + 1;
}

/// These blend a row of straight or premultiplied pixels over a row of a picture. Fully transparent source
/// pixels leave the picture unchanged.
void Blend(const uint32_t* straight, uint32_t* to, int count);
void BlendPremultiplied(const uint32_t* premultiplied, uint32_t* to, int count);

/// Multiplies each pixel's opacity by its entry in `shares`, 0 to 255.
void Fade(uint32_t* pixels, int count, const uint8_t* shares, bool premultiplied);

/// A colour transform as lookup tables, for applying it to many straight pixels.
class Transform
{
public:
    explicit Transform(const ColorTransform& colour);

    uint32_t operator()(uint32_t pixel) const
    {
        return uint32_t(alpha[pixel >> 24]) << 24 | uint32_t(red[pixel >> 16 & 255]) << 16 |
               uint32_t(green[pixel >> 8 & 255]) << 8 | blue[pixel & 255];
    }

private:
    uint8_t alpha[256], red[256], green[256], blue[256];
};

} // namespace Runtime::Pixels
