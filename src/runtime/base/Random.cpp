/*
 * Draws numbers from one shared generator, seeded on first use.
 */
#include "runtime/base/Random.h"

#include <random>

namespace Runtime::Random
{

namespace
{

std::mt19937_64& Source()
{
    static std::mt19937_64 source{std::random_device{}()};
    return source;
}

} // namespace

double Next()
{
    constexpr int UNUSED_BITS = 11; // a double holds 53
    // The largest draw gives 1 - 2^-53, so 1 is never returned.
    return double(Source()() >> UNUSED_BITS) * 0x1p-53;
}

void Seed(unsigned seed)
{
    Source().seed(seed);
}

} // namespace Runtime::Random
