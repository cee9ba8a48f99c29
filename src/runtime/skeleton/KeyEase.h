#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <vector>

namespace Runtime
{

/// The way from one key of a skeleton's timeline to the next.
class KeyEase
{
public:
    KeyEase() = default; // stands still until the next key

    /// 0 goes evenly; toward -1 it starts slowly, toward 1 it ends slowly, and from there to 2 it does both.
    static KeyEase Quadratic(double amount);
    /// Pairs of x and y: the control points of cubic curves from (0, 0) to (1, 1) and the points where one
    /// curve ends and the next begins. The two ends may be written too.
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
