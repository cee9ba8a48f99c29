#pragma once

#include "runtime/loop/Application.h"

#include <vector>

namespace Drive
{

/// Statistics of how long beats took in real time, not counting the simulated clock's waiting for loads.
class Figures
{
public:
    void Add(const Runtime::Application::Cost& cost);
    size_t Beats() const { return updates.size(); }
    /// Returns the memory that these figures take. It grows with every beat.
    double Megabytes() const;

    /// Prints the number of beats, the times of update and drawing, and the longest beat. The number of late
    /// beats, those that took longer than 1/60 s, means something only if every beat was drawn.
    void Print(bool with_late_beats) const;

private:
    std::vector<double> updates, drawings; // milliseconds
    double longest = 0;                    // the update and drawing of one beat
    size_t late = 0;
};

/// The memory of this process, in megabytes.
struct Memory
{
    static Memory Now();

    double allocated = 0; // blocks in use
    double resident = 0;
    double peak = 0; // the most that was ever resident
};

} // namespace Drive
