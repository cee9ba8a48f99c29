#pragma once

#include <algorithm>
#include <cstdint>
#include <cstring>

/// Arithmetic on two pixels at once: eight channels in lanes of 16 bits, in the order blue, green, red,
/// alpha. The compiler turns it into the vector instructions of the machine.
namespace Runtime::Lanes
{

using Pair = uint16_t __attribute__((vector_size(16)));
using Four = uint32_t __attribute__((vector_size(16))); // whole pixels
using Octets = uint8_t __attribute__((vector_size(16)));

/// These unpack the first two and the last two of four pixels.
inline Pair First(Four pixels)
{
    return Pair(__builtin_shufflevector(Octets(pixels), Octets{}, 0, 16, 1, 17, 2, 18, 3, 19, 4, 20, 5, 21, 6,
                                        22, 7, 23));
}
inline Pair Last(Four pixels)
{
    return Pair(__builtin_shufflevector(Octets(pixels), Octets{}, 8, 16, 9, 17, 10, 18, 11, 19, 12, 20, 13,
                                        21, 14, 22, 15, 23));
}
/// Every lane must hold 0 to 255.
inline Four Join(Pair first, Pair last)
{
    return Four(__builtin_shufflevector(Octets(first), Octets(last), 0, 2, 4, 6, 8, 10, 12, 14, 16, 18, 20,
                                        22, 24, 26, 28, 30));
}

inline Pair Load(const uint32_t* two)
{
    uint64_t pixels;
    std::memcpy(&pixels, two, sizeof(pixels));
    using Whole = uint64_t __attribute__((vector_size(16)));
    return First(Four(Whole{pixels, 0}));
}
inline void Store(uint32_t* to, Pair first, Pair last)
{
    const Four four = Join(first, last);
    std::memcpy(to, &four, sizeof(four));
}

/// Copies each pixel's alpha to all of its lanes.
inline Pair Alphas(Pair pixels)
{
    return __builtin_shufflevector(pixels, pixels, 3, 3, 3, 3, 7, 7, 7, 7);
}

/// Fills all lanes of the first pixel with `first`, and those of the second with `second`.
inline Pair Spread(uint16_t first, uint16_t second)
{
    constexpr uint64_t EACH = 0x0001000100010001;
    using Whole = uint64_t __attribute__((vector_size(16)));
    return Pair(Whole{first * EACH, second * EACH});
}

/// These return the left pixels of two pairs, and the right ones.
inline Pair Lefts(Pair a, Pair b)
{
    return __builtin_shufflevector(a, b, 0, 1, 2, 3, 8, 9, 10, 11);
}
inline Pair Rights(Pair a, Pair b)
{
    return __builtin_shufflevector(a, b, 4, 5, 6, 7, 12, 13, 14, 15);
}

/// Replaces `row` with `step(row, other)`, four pixels at a time.
template <class Step>
void Combine(uint32_t* row, const uint32_t* other, int count, Step step)
{
    const auto combine = [&](int at, size_t size) {
        Four own = {}, others = {};
        std::memcpy(&own, row + at, size);
        std::memcpy(&others, other + at, size);
        own = step(own, others);
        std::memcpy(row + at, &own, size);
    };
    int i = 0;
    for (; i + 4 <= count; i += 4)
        combine(i, sizeof(Four));
    if (i < count)
        combine(i, (count - i) * sizeof(uint32_t));
}

/// Divides a product of two channels by 255, with rounding.
inline Pair Over255(Pair product)
{
    product += 128;
    return (product + (product >> 8)) >> 8;
}

/// Interpolates between two colours by `share` / 256, with rounding.
inline Pair Mix(Pair from, Pair to, Pair share)
{
    return ((from << 8) + (to - from) * share + 128) >> 8;
}

} // namespace Runtime::Lanes
