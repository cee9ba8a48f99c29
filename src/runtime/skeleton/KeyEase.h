#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <vector>

namespace Runtime
{

/// How values are interpolated from one key of a skeleton's timeline to the next.
class KeyEase
{
public:
    KeyEase() = default; // holds the value until the next key

    /// 0 is linear. Toward -1 it eases in, toward 1 it eases out, and between 1 and 2 it does both.
    static KeyEase Quadratic(double amount);
    /// `pairs` holds x and y values: the control points of cubic curves from (0, 0) to (1, 1), and the points
    /// where one curve ends and the next begins. The two end points are optional.
    static KeyEase Curve(std::vector<double> pairs);

    bool operator==(const KeyEase&) const = default; // two curves are equal only if one is a copy
    bool Holds() const { return kind == Kind::HOLD; }
    double At(double progress) const; // 0 to 1

private:
    enum class Kind : uint8_t
    {
        HOLD,
        LINEAR,
        IN,
        OUT,
        IN_OUT,
        CURVE
    };
    static constexpr int STEPS = 32;
    using Samples = std::array<float, STEPS + 1>;

    Kind kind = Kind::HOLD;
    float amount = 0;
    std::shared_ptr<const Samples> samples;
};

} // namespace Runtime
