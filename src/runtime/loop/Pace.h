#pragma once

namespace Runtime
{

/// Schedules 60 beats a second, however long each takes. A beat that starts late skips its drawing, and beats
/// that were missed entirely are dropped. All times are in milliseconds.
class Pace
{
public:
    static constexpr double PERIOD = 1000.0 / 60;

    explicit Pace(double now);

    double Due() const { return due; } // when the next beat starts

    /// Call it when a beat starts. Returns false if the beat should skip its drawing.
    bool Start(double now);

private:
    double due;
    int undrawn = 0; // beats since the last drawing
};

} // namespace Runtime
