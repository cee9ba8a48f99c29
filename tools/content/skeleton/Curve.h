#pragma once

#include "content/Element.h"

namespace Content::Skeleton
{

/// A number that changes during an animation, written as frame:value keys: "0 8:-14 20:0!".
///
/// Interpolation is smooth, and slows to a stop at a key where the direction reverses. At a key with a "!" it
/// arrives and leaves at full speed, like a ball that hits the ground. The value is constant before the first
/// key and after the last, except in a loop, where the last key leads to the first.
class Curve
{
public:
    Curve() = default;
    /// The curve is empty if the attribute is missing. `loop` is the loop's length in frames, or 0 for no
    /// loop.
    Curve(const Element& element, const char* attribute, double loop);

    bool IsEmpty() const { return keys.empty(); }
    double At(double frame) const;

private:
    struct Key
    {
        double frame = 0;
        double value = 0;
        bool hits = false;
        double slope_in = 0, slope_out = 0; // per frame
    };
    void FindSlopes();
    /// Finds the previous (`step` -1) or next (1) key, wrapping around in a loop. Returns false if there is
    /// none.
    bool Neighbour(size_t key, int step, Key& found) const;
    static double Between(const Key& from, const Key& to, double frame);

    std::vector<Key> keys;
    double loop = 0;
};

/// A word that changes during an animation. Each applies from its frame on: "Smile 30:Laugh 50:Smile".
class Steps
{
public:
    Steps() = default;
    Steps(const Element& element, const char* attribute, double loop);

    bool IsEmpty() const { return steps.empty(); }
    const std::string& At(double frame) const; // before the first: "", or the last word in a loop
    std::vector<std::string> Words() const;

private:
    std::vector<std::pair<double, std::string>> steps;
    double loop = 0;
};

/// Splits "0:1 8:2" into frames and words. A word without a frame is at 0.
std::vector<std::pair<double, std::string>> ReadKeys(const Element& element, const char* attribute);

} // namespace Content::Skeleton
