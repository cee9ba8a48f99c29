/*
 * Converts, halves, blends and fades rows of pixels, in groups with the vector helpers of `Lanes`
 * and one by one at a row's end or in harder cases. `BlendRow` holds the loop that both blends
 * share, and the single-pixel functions serve the remainders. There is no shared state and no
 * order of calls. Where a result may replace its source, a whole group is read before it is
 * stored.
 */
#include "Pixels.h"

#include "Lanes.h"

#include <algorithm>
#include <array>

namespace Runtime::Pixels
{

using Lanes::Pair;

namespace
{

constexpr uint32_t OPAQUE = 0xFF000000;
constexpr Pair ALPHA_LANES = {0, 0, 0, 255, 0, 0, 0, 255};

/// 255 / alpha, in 1/65536.
constexpr std::array<uint32_t, 256> INVERSES = [] {
    std::array<uint32_t, 256> inverses = {};
    for (uint32_t alpha = 1; alpha < 256; alpha++)
        inverses[alpha] = (255 * 65536 + alpha / 2) / alpha;
    return inverses;
}();

// Rounds to the nearest without a division. For 12800: 12928 + (12928 >> 8) = 12978, and 12978 >>
// 8 = 50, as 12800 / 255 is 50.2.
uint32_t Over255(uint32_t product)
{
    product += 128;
    return (product + (product >> 8)) >> 8;
}

uint32_t PremultiplyOne(uint32_t pixel)
{
    const uint32_t alpha = Alpha(pixel);
    return alpha << 24 | Over255((pixel >> 16 & 255) * alpha) << 16 |
           Over255((pixel >> 8 & 255) * alpha) << 8 | Over255((pixel & 255) * alpha);
}

uint32_t UnpremultiplyOne(uint32_t pixel)
{
    const uint32_t alpha = Alpha(pixel);
    if (alpha == 255 || alpha == 0)
        return alpha ? pixel : 0;
    const uint32_t inverse = INVERSES[alpha];
    // The largest sum, 255 * INVERSES[1] + 32768 = 4261511168, still fits 32 bits. The limit of
    // 255 keeps a channel that exceeds its alpha from spilling into the next one. With alpha 128,
    // channel 64 becomes 64 * 130560 / 65536, rounded to 128.
    const auto channel = [&](int shift) {
        return std::min(255u, ((pixel >> shift & 255) * inverse + 32768) >> 16) << shift;
    };
    return alpha << 24 | channel(16) | channel(8) | channel(0);
}

uint32_t BlendOne(uint32_t over, uint32_t under)
{
    const uint32_t alpha = Alpha(over);
    // If both alphas were zero, `total` would be too, so this also prevents a division by zero.
    if (alpha == 0)
        return under;
    if (alpha == 255 || Alpha(under) == 0)
        return over;
    // This is the result's alpha times 255, and `share` is the part of the colour that `over`
    // gives, in 1/65536. With both alphas 128, the total is 32640 + 16256 = 48896, so the alpha
    // becomes 192 and `over` gives two thirds of the colour.
    const uint32_t total = alpha * 255 + Alpha(under) * (255 - alpha);
    const int share = int(((uint64_t(alpha) * 255 << 16) + total / 2) / total);
    const auto channel = [&](int shift) {
        const int from = under >> shift & 255, to = over >> shift & 255;
        return uint32_t(from + (((to - from) * share + 32768) >> 16)) << shift;
    };
    return Over255(total) << 24 | channel(16) | channel(8) | channel(0);
}

/// The bitwise AND and OR of four pixels, for testing their alphas together.
struct Four
{
    explicit Four(const uint32_t* pixels)
        : all(pixels[0] & pixels[1] & pixels[2] & pixels[3])
        , any(pixels[0] | pixels[1] | pixels[2] | pixels[3])
    {
    }
    bool AreOpaque() const { return all >= OPAQUE; }
    bool AreTransparent() const { return any < 1u << 24; }

    uint32_t all, any;
};

// `pairs` is called only where all four target pixels are opaque, so straight and premultiplied
// colour are the same there. Mixed groups and the last `count % 4` pixels go to `single`.
template <class BlendPairs, class BlendSingle>
void BlendRow(const uint32_t* from, uint32_t* to, int count, BlendPairs pairs, BlendSingle single)
{
    int i = 0;
    for (; i + 4 <= count; i += 4) {
        const Four over(from + i);
        if (over.AreTransparent())
            continue;
        if (over.AreOpaque())
            std::memcpy(to + i, from + i, 16);
        else if (Four(to + i).AreOpaque())
            Lanes::Store(to + i, pairs(Lanes::Load(from + i), Lanes::Load(to + i)),
                         pairs(Lanes::Load(from + i + 2), Lanes::Load(to + i + 2)));
        else
            for (int j = i; j < i + 4; j++)
                to[j] = single(from[j], to[j]);
    }
    for (; i < count; i++)
        to[i] = single(from[i], to[i]);
}

} // namespace

bool AreOpaque(const uint32_t* pixels, int count)
{
    constexpr int RUN = 64; // a fixed length, for which the compiler uses vector instructions
    int i = 0;
    for (; i + RUN <= count; i += RUN) {
        uint32_t all = OPAQUE;
        for (int j = 0; j < RUN; j++)
            all &= pixels[i + j];
        if (all < OPAQUE)
            return false;
    }
    return std::all_of(pixels + i, pixels + count, [](uint32_t pixel) { return pixel >= OPAQUE; });
}

bool Premultiply(const uint32_t* from, uint32_t* to, int count)
{
    uint32_t all = OPAQUE;
    int i = 0;
    for (; i + 4 <= count; i += 4) {
        const Four four(from + i);
        all &= four.all;
        if (four.AreOpaque()) {
            std::memmove(to + i, from + i, 16);
            continue;
        }
        // Both pairs are loaded before the store, since `to` may be `from`. The OR makes the
        // factor for the alpha lanes 255, so that the alpha itself is kept.
        const Pair first = Lanes::Load(from + i), second = Lanes::Load(from + i + 2);
        Lanes::Store(to + i, Lanes::Over255(first * (Lanes::Alphas(first) | ALPHA_LANES)),
                     Lanes::Over255(second * (Lanes::Alphas(second) | ALPHA_LANES)));
    }
    for (; i < count; i++) {
        all &= from[i];
        to[i] = PremultiplyOne(from[i]);
    }
    return all >= OPAQUE;
}

bool Unpremultiply(const uint32_t* from, uint32_t* to, int count)
{
    uint32_t any = 0;
    for (int i = 0; i < count; i++) {
        any |= from[i];
        to[i] = UnpremultiplyOne(from[i]);
    }
    return Alpha(any) > 0;
}

void Halve(const uint32_t* upper, const uint32_t* lower, int count, uint32_t* to)
{
    const auto mean = [](Pair left, Pair right) {
        const Pair sum = left + right + 2;
        return sum >> 2;
    };
    // A `Pair` holds the sums of two adjacent columns, so its halves are then added.
    const auto columns = [&](int i) { return Pair(Lanes::Load(upper + i) + Lanes::Load(lower + i)); };
    int i = 0;
    // The output advances half as fast as the input, so writing into `upper` overwrites only
    // pixels that have been used.
    for (; i + 8 <= count; i += 8, to += 4) {
        const Pair a = columns(i), b = columns(i + 2), c = columns(i + 4), d = columns(i + 6);
        Lanes::Store(to, mean(Lanes::Lefts(a, b), Lanes::Rights(a, b)),
                     mean(Lanes::Lefts(c, d), Lanes::Rights(c, d)));
    }
    for (; i < count; i += 2) {
        const int next = std::min(i + 1, count - 1);
        uint32_t pixel = 0;
        for (int shift = 0; shift < 32; shift += 8) {
            const auto channel = [&](uint32_t value) { return value >> shift & 255; };
            pixel |=
                ((channel(upper[i]) + channel(upper[next]) + channel(lower[i]) + channel(lower[next]) + 2) >>
                 2)
                << shift;
        }
        *to++ = pixel;
    }
}

void Halve(uint32_t* pixels, int& width, int& height)
{
    // A missing last row is replaced by the one before it. Results are packed at the new width,
    // behind the rows still to be read: 5 x 3 pixels become 3 x 2, and row 2 is averaged with
    // itself into pixels 3 to 5.
    const auto row = [&](int y) { return pixels + size_t(std::min(y, height - 1)) * width; };
    const int half = (width + 1) / 2;
    for (int y = 0; y < height; y += 2)
        Halve(row(y), row(y + 1), width, pixels + size_t(y / 2) * half);
    width = half;
    height = (height + 1) / 2;
}

void Blend(const uint32_t* straight, uint32_t* to, int count)
{
    BlendRow(
        straight, to, count,
        [](Pair over, Pair under) {
            // The formula serves the colours only. The OR then sets the alpha to 255, which is
            // right because the target is opaque.
            const Pair alpha = Lanes::Alphas(over);
            return Pair(Lanes::Over255(over * alpha + under * (255 - alpha)) | ALPHA_LANES);
        },
        BlendOne);
}

void BlendPremultiplied(const uint32_t* premultiplied, uint32_t* to, int count)
{
    BlendRow(
        premultiplied, to, count,
        [](Pair over, Pair under) {
            return Pair(over + Lanes::Over255(under * (255 - Lanes::Alphas(over))));
        },
        [](uint32_t over, uint32_t under) { return BlendOne(UnpremultiplyOne(over), under); });
}

void Fade(uint32_t* pixels, int count, const uint8_t* shares, bool premultiplied)
{
    // In straight pixels the colour lanes get the factor 255 and stay as they are: with share 128,
    // only the alpha changes, from 200 to 100. Premultiplied pixels are scaled in every lane.
    const Pair kept = premultiplied ? Pair{} : 255 - ALPHA_LANES;
    const auto fade = [&](uint32_t* two, const uint8_t* share) {
        return Lanes::Over255(Lanes::Load(two) * (Lanes::Spread(share[0], share[1]) | kept));
    };
    int i = 0;
    for (; i + 4 <= count; i += 4)
        Lanes::Store(pixels + i, fade(pixels + i, shares + i), fade(pixels + i + 2, shares + i + 2));
    if (i == count)
        return;
    // The remainder is padded to four pixels to go through the same arithmetic. The inner call has
    // no remainder, so it does not recurse again.
    uint32_t rest[4] = {};
    uint8_t rest_shares[4] = {};
    std::copy(pixels + i, pixels + count, rest);
    std::copy(shares + i, shares + count, rest_shares);
    Fade(rest, 4, rest_shares, premultiplied);
    std::copy_n(rest, count - i, pixels + i);
}

Transform::Transform(const ColorTransform& colour)
{
    for (uint32_t value = 0; value < 256; value++) {
        // With the same value in all four bytes, one call fills an entry of each table. This needs
        // a channel's result to depend on that channel alone.
        const uint32_t result = colour.Apply(value * 0x01010101);
        alpha[value] = uint8_t(result >> 24);
        red[value] = uint8_t(result >> 16);
        green[value] = uint8_t(result >> 8);
        blue[value] = uint8_t(result);
    }
}

} // namespace Runtime::Pixels
