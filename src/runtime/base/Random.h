#pragma once

namespace Runtime::Random
{

/// Returns a uniform random number in [0, 1). Use it for decoration and for choices that no replay depends
/// on; it is separate from the games' seeded generator. Under the simulated clock it starts from a fixed
/// seed.
double Next();
void Seed(unsigned seed);

} // namespace Runtime::Random
