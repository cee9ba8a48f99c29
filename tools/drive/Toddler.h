#pragma once

#include "runtime/base/Geometry.h"

#include <functional>
#include <random>
#include <vector>

namespace Runtime
{
class Application;
}

namespace Drive
{

/// Plays like a toddler, at random. A few times a second it taps, drags, leans on the screen with the other
/// hand, presses the back key or leaves the foreground. The same seed gives the same play.
class Toddler
{
public:
    Toddler(Runtime::Application& application, unsigned seed);

    /// Finishes the last stroke, so it can take a little longer. The other hand may stay on the screen.
    void Play(double seconds);
    /// Lifts the other hand, and releases the key that is held.
    void LetGo();
    /// Leaves the branch that is open or opening, and lets the map come to rest.
    void GoBackToMap();

    /// Runs one frame. If it is null, `Application::Beat` is used.
    std::function<void()> beat;
    /// Returns places worth touching. If it is set, two touches in three go to one of them.
    std::function<std::vector<Runtime::Point>()> targets;
    bool presses_back = true;
    bool presses_keys = false; // also holds down keyboard keys, such as the arrows, one at a time
    bool draws = false;        // draws once a second, unless `beat` is set

private:
    int Below(int limit) { return int(random() % unsigned(limit)); }
    Runtime::Point Somewhere();
    void Pass(int count);
    void PressBack();
    void PressKey();
    void ReleaseKey();
    void LookAway();
    void Lean();
    void Stroke(int steps);

    Runtime::Application& application;
    std::mt19937 random;
    int beats = 0;
    int held_key = 0;
    bool is_leaning = false;
    Runtime::Point leans_at;
};

} // namespace Drive
