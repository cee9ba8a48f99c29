#pragma once

#include "runtime/display/Clip.h"
#include "runtime/display/TextField.h"

namespace Velm::Kivoro
{

/// A dial whose hand goes round once during a wait, leaving a white sector behind it.
class ClockFace : public Runtime::Clip
{
public:
    explicit ClockFace(const Runtime::Symbol& art);

    double time_left = 0; // seconds
    double clock_radius = 0;
    const Runtime::Ref<Runtime::DisplayObject> arrow; // points up at rotation 0
    Runtime::Ref<Runtime::Shape> circle;              // the white sector

protected:
    void MakeSector();
    /// Takes the share of the wait that is gone. Above 1 there is no sector.
    void ShowHand(double share);
};

/// A clock face that also shows the remaining time as text. It is redrawn once a second.
class VideoAdClockObj : public ClockFace
{
public:
    explicit VideoAdClockObj(const Runtime::Symbol& art);

    void Init(double time_left, double total_time);
    void UpdateClock(double time) { time_left = time; }
    void Update(double dt);

    double total_time = 0;
    const Runtime::Ref<Runtime::TextField> t_time; // "4:07", "1:05:09"

private:
    void Draw();

    double time_previous = 0; // the whole second that is shown
};

/// A clock face whose hand goes round in ten seconds.
class RestartClockObj : public ClockFace
{
public:
    static constexpr double anim_time = 10;

    using ClockFace::ClockFace;

    void Init(double time_left);
    void RestartAnim(double time);
    void Update(double dt);

    bool timer_end = false;
};

} // namespace Velm::Kivoro
