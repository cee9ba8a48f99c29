#pragma once

#include "framework/LockWithVideo/ClockFace.h"

namespace Velm::Kivoro
{

/// Shows the rest of the wheel's cool-down as a white wedge that shrinks.
class Template28Clock : public ClockFace
{
public:
    explicit Template28Clock(const Runtime::Symbol& art);

    /// Takes the share of the cool-down that is left. Above 1 it draws no wedge.
    void Update(double fraction);

private:
    double shown_degrees = -1;
};

} // namespace Velm::Kivoro
