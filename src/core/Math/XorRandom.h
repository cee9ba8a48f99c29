#pragma once

#include <cstddef>
#include <cstdint>

namespace Velm
{

/// The seeded random generator for scenes, settings and animations. A recorded seed replays correctly only if
/// all calls come in the same order, so no other code may use it.
class XorRandom
{
public:
    static void SetSeed(double seed = 0); // truncated to an integer; 0 picks a random seed
    static double Random();               // 0 to 1, both included
    /// Returns an integer from `min` to `max`, both included. The bounds and the result are truncated toward
    /// zero, so a range that reaches below 0 hardly ever returns its lowest number.
    static int Range(double min, double max);
    /// Returns an index into a list of `count` entries, using exactly one random number. The rare value 1
    /// gives the last entry. It returns 0 for an empty list, so the caller must check for that first.
    static size_t Index(size_t count);
    /// Like `Index`, but the value 1 wraps round to the first entry.
    static size_t WrappedIndex(size_t count);

private:
    static uint32_t Next();
    static inline uint32_t state = 0;
};

} // namespace Velm
