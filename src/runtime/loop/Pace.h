#pragma once

namespace Runtime
{

/// When beats are due: 60 a second whatever a single one costs. A beat that starts late leaves out its
/// drawing, and those that were missed altogether are never made up for. All times are in milliseconds.
class Pace
{
public:
    static constexpr double PERIOD = 1000.0 / 60;

    explicit Pace(double now);

    double Due() const { return due; } // when the next beat starts

    /// A beat starts now. False when it leaves out its drawing.
    bool Start(double now);

private:
    double due;
    int undrawn = 0; // beats since the last drawing
};

} // namespace Runtime
