#pragma once

#include <cstddef>
#include <cstdint>

namespace Velm
{

/// The seeded random numbers that scenes, settings and animations draw from. A recorded seed replays only
/// when every draw comes in the same order, so nothing else may take one.
class XorRandom
{
public:
    static void SetSeed(double seed = 0); // cut to a whole number; 0 takes a random one
    static double Random();               // 0 to 1, both included
    /// A whole number from min to max, both included. Fractions of the bounds are cut, and so is the result,
    /// toward zero: ranges that reach below 0 give their lowest number hardly ever.
    static int Range(double min, double max);
    /// An index into a list of `count` entries, from exactly one draw. The rare draw of 1 gives the last
    /// entry. An empty list gives 0, so the caller checks for that first.
    static size_t Index(size_t count);
    /// Like `Index`, but the draw of 1 wraps round to the first entry.
    static size_t WrappedIndex(size_t count);

private:
    static uint32_t Next();
    static inline uint32_t state = 0;
};

} // namespace Velm
