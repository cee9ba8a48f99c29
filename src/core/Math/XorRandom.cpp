/*
 * Steps a 32-bit xorshift state and scales it to a fraction, from which the ranges and indices are
 * derived. All callers share the one state, and `SetSeed` must come first: until then the state is
 * 0 and every draw gives 0.
 */
#include "core/Math/XorRandom.h"

#include "core/Debugging/ErrorLog.h"

#include "runtime/base/Numbers.h"
#include "runtime/base/Random.h"

#include <algorithm>
#include <limits>

namespace Velm
{

namespace Numbers = Runtime::Numbers;

namespace
{
constexpr double HIGHEST = std::numeric_limits<uint32_t>::max();
}

void XorRandom::SetSeed(double seed)
{
    state = Numbers::ToUnsigned(seed);
    // Zero would stay zero through every shift and XOR in `Next`.
    if (state == 0)
        state = Numbers::ToUnsigned(Runtime::Random::Next() * HIGHEST);
}

uint32_t XorRandom::Next()
{
    state ^= state << 21;
    state ^= state >> 3;
    state ^= state << 4;
    return state;
}

double XorRandom::Random()
{
    return Next() * (1 / HIGHEST);
}

int XorRandom::Range(double min, double max)
{
    int low = Numbers::ToInt(min);
    int high = Numbers::ToInt(max);
    if (low > high) {
        ErrorLog::Trace("Argument \"_min\" must be less than or equal to \"_max\".", ErrorLog::SCREEN);
        std::swap(low, high);
    }
    // Computed in `double`, so that wide bounds cannot overflow. For 1 to 6, a draw of 0.5 gives
    // 0.5 * 6 + 1 = 4.
    const double drawn = Random() * (double(high) - low + 1) + low;
    return std::clamp(Numbers::ToInt(drawn), low, high); // a random value of exactly 1 would give high + 1
}

size_t XorRandom::Index(size_t count)
{
    // Drawn before the test for an empty list, so that such a call advances the sequence as well.
    const auto drawn = size_t(Random() * double(count));
    return count == 0 ? 0 : std::min(drawn, count - 1);
}

size_t XorRandom::WrappedIndex(size_t count)
{
    const auto drawn = size_t(Random() * double(count));
    return drawn < count ? drawn : 0;
}

} // namespace Velm
