#pragma once

#include "framework/Object/PlayObj.h"

namespace Velm::Kivoro
{

/// A note that flies from a start point to its pad and on past it, growing all the way.
class Template56PlayNote : public PlayObj
{
public:
    /// Returns the seconds that a note of this speed takes to reach its pad.
    static double FlightTime(double speed);

    void Init(const Runtime::Xml& xml) override;
    /// Starts the flight, as far along as `anim_timeout` says.
    void SetPoints(Runtime::Point start, Runtime::Point end, double speed);
    void Update(double dt) override;

    /// Returns true once it is farther beyond its pad than `target_size`, along either axis.
    bool HasPassedItsPad() const;
    bool IsOffScreen() const;

    double anim_timeout = 0;    // the progress: 0 at the start point and 1 at the pad
    Runtime::Point target_size; // of the pad's hit area
    bool missed = false;

private:
    Runtime::Point PlaceOnTheWay() const { return start_point + (end_point - start_point) * anim_timeout; }

    Runtime::Point start_point;
    Runtime::Point end_point;
    double speed = 0;
    double note_scale_at_beginning = 0;
    Runtime::Point start_scale; // from its element; it has this scale when it arrives
};

} // namespace Velm::Kivoro
