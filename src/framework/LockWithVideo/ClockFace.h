#pragma once

#include "runtime/display/Clip.h"
#include "runtime/display/TextField.h"

namespace Velm::Kivoro
{

/// A dial whose hand goes round once in a wait and leaves white behind it.
class ClockFace : public Runtime::Clip
{
public:
    explicit ClockFace(const Runtime::Symbol& art);

    double time_left = 0; // seconds
    double clock_radius = 0;
    const Runtime::Ref<Runtime::DisplayObject> arrow; // points up when it is not turned
    Runtime::Ref<Runtime::Shape> circle;              // what the hand has swept

protected:
    void MakeSector();
    void ShowHand(double total_time);
};

/// The face of a wait, with the time that is left as a text. It is drawn once a second.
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

/// A face that goes round in ten seconds.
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
