#pragma once

#include "content/Element.h"

namespace Content::Skeleton
{

/// A number in the course of an animation, written as keys of frame and value: "0 8:-14 20:0!".
///
/// The way between keys is smooth, and rests where it turns back. At a key with a "!" it arrives and leaves
/// at full speed: a ball that hits the ground. Before the first key and after the last one it stands still,
/// or, in a loop, goes on from the last key to the first.
class Curve
{
public:
    Curve() = default;
    /// Empty for an absent attribute. `loop` is 0 for what does not repeat itself.
    Curve(const Element& element, const char* attribute, double loop);

    bool IsEmpty() const { return keys.empty(); }
    double At(double frame) const;

private:
    struct Key
    {
        double frame = 0;
        double value = 0;
        bool hits = false;
        double slope_in = 0, slope_out = 0; // a frame
    };
    void FindSlopes();
    /// The key before or after one, in a loop beyond its ends too; none elsewhere.
    bool Neighbour(size_t key, int step, Key& found) const;
    static double Between(const Key& from, const Key& to, double frame);

    std::vector<Key> keys;
    double loop = 0;
};

/// Words that hold from their frame on: "Smile 30:Laugh 50:Smile".
class Steps
{
public:
    Steps() = default;
    Steps(const Element& element, const char* attribute, double loop);

    bool IsEmpty() const { return steps.empty(); }
    const std::string& At(double frame) const; // "" before the first
    std::vector<std::string> Words() const;

private:
    std::vector<std::pair<double, std::string>> steps;
    double loop = 0;
};

/// Splits "0:1 8:2" into frames and words. A word without a frame is at 0.
std::vector<std::pair<double, std::string>> ReadKeys(const Element& element, const char* attribute);

} // namespace Content::Skeleton
