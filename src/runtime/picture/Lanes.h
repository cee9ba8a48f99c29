#pragma once

#include <algorithm>
#include <cstdint>
#include <cstring>

/// Arithmetic on two pixels at once: eight channels in lanes of 16 bits, in the order blue, green, red,
/// alpha. The compiler turns it into the vector instructions of the machine.
namespace Runtime::Lanes
{

using Pair = uint16_t __attribute__((vector_size(16)));
using Octets = uint8_t __attribute__((vector_size(16)));

inline Pair Load(const uint32_t* pixels)
{
    uint64_t two;
    std::memcpy(&two, pixels, sizeof(two));
    using Whole = uint64_t __attribute__((vector_size(16)));
    return Pair(__builtin_shufflevector(Octets(Whole{two, 0}), Octets{}, 0, 16, 1, 17, 2, 18, 3, 19, 4, 20, 5,
                                        21, 6, 22, 7, 23));
}

/// Stores four pixels; every lane must hold 0 to 255.
inline void Store(uint32_t* pixels, Pair first, Pair second)
{
    const Octets four = __builtin_shufflevector(Octets(first), Octets(second), 0, 2, 4, 6, 8, 10, 12, 14, 16,
                                                18, 20, 22, 24, 26, 28, 30);
    std::memcpy(pixels, &four, sizeof(four));
}

/// Each pixel's alpha in all of its lanes.
inline Pair Alphas(Pair pixels)
{
    return __builtin_shufflevector(pixels, pixels, 3, 3, 3, 3, 7, 7, 7, 7);
}

/// One value in all lanes of the first pixel, another in those of the second.
inline Pair Spread(uint16_t first, uint16_t second)
{
    constexpr uint64_t EACH = 0x0001000100010001;
    using Whole = uint64_t __attribute__((vector_size(16)));
    return Pair(Whole{first * EACH, second * EACH});
}

/// The left pixels of two pairs, and the right ones.
inline Pair Lefts(Pair a, Pair b)
{
    return __builtin_shufflevector(a, b, 0, 1, 2, 3, 8, 9, 10, 11);
}
inline Pair Rights(Pair a, Pair b)
{
    return __builtin_shufflevector(a, b, 4, 5, 6, 7, 12, 13, 14, 15);
}

/// Runs `step` on four pixels of both rows at a time; the rest of a row is filled up with zeros.
template <class Step>
void ForFours(uint32_t* row, const uint32_t* other, int count, Step step)
{
    int i = 0;
    for (; i + 4 <= count; i += 4)
        step(row + i, other + i);
    if (i == count)
        return;
    uint32_t last[4] = {}, last_other[4] = {};
    std::copy(row + i, row + count, last);
    std::copy(other + i, other + count, last_other);
    step(last, last_other);
    std::copy(last, last + count - i, row + i);
}

/// A product of two channels back to 0 to 255, rounded.
inline Pair Over255(Pair product)
{
    product += 128;
    return (product + (product >> 8)) >> 8;
}

} // namespace Runtime::Lanes
