#pragma once

namespace Runtime::Random
{

/// Uniform in [0, 1), from the runtime's own source. For looks and choices that no replay depends on; the
/// games' seeded generator is another thing. Under the simulated clock it starts from a fixed value.
double Next();
void Seed(unsigned seed);

} // namespace Runtime::Random
