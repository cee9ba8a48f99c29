#pragma once

#include "runtime/base/Geometry.h"

#include <cmath>

/// Movements that several kinds of animations share. Each gives the offset from where the object belongs.
namespace Velm::Kivoro::Paths
{

/// Along a direction, and aside from it at right angles.
inline Runtime::Point Along(Runtime::Point direction, double travel, double aside)
{
    const double angle = std::atan2(direction.y, direction.x);
    return direction * travel + Runtime::Point{-std::sin(angle), std::cos(angle)} * aside;
}

/// Once around the circle whose middle lies in the direction, and on which the object itself lies.
inline Runtime::Point Circle(Runtime::Point direction, double progress)
{
    const double angle = (2 * progress - 1) * Runtime::PI + std::atan2(direction.y, direction.x);
    return direction + Runtime::Point{std::cos(angle), std::sin(angle)} * direction.Length();
}

/// Around a point that is fixed to the object, as it turns by some degrees.
inline Runtime::Point Around(Runtime::Point anchor, double degrees)
{
    return anchor - Runtime::Matrix().Rotate(Runtime::ToRadians(degrees)).Apply(anchor);
}

/// Swings ever less from 1 at the beginning to 0 at the end; a greater amount swings faster.
inline double Wobble(double progress, double amount)
{
    const double half_waves = std::floor((amount - 0.5) / 10) + 0.5;
    return std::exp(-progress) * std::cos(Runtime::PI * half_waves * progress);
}

} // namespace Velm::Kivoro::Paths
