#pragma once

#include "runtime/base/Geometry.h"

#include <cmath>

/// Movements that several animations share. The points returned are offsets from the object's base position.
namespace Velm::Kivoro::Paths
{

/// Moves by `travel` times `direction`, and by `aside` units at right angles to it.
inline Runtime::Point Along(Runtime::Point direction, double travel, double aside)
{
    const double angle = std::atan2(direction.y, direction.x);
    return direction * travel + Runtime::Point{-std::sin(angle), std::cos(angle)} * aside;
}

/// Goes once around a circle that passes through the base position and has its centre at `direction`.
inline Runtime::Point Circle(Runtime::Point direction, double progress)
{
    const double angle = (2 * progress - 1) * Runtime::PI + std::atan2(direction.y, direction.x);
    return direction + Runtime::Point{std::cos(angle), std::sin(angle)} * direction.Length();
}

/// Returns the offset that makes a rotation by `degrees` pivot about `anchor`, a point on the object.
inline Runtime::Point Around(Runtime::Point anchor, double degrees)
{
    return anchor - Runtime::Matrix().Rotate(Runtime::ToRadians(degrees)).Apply(anchor);
}

/// A damped oscillation that goes from 1 at the start to 0 at the end. A greater `amount` oscillates faster.
inline double Wobble(double progress, double amount)
{
    const double half_waves = std::floor((amount - 0.5) / 10) + 0.5;
    return std::exp(-progress) * std::cos(Runtime::PI * half_waves * progress);
}

} // namespace Velm::Kivoro::Paths
