#pragma once

#include "framework/Object/HitMask.h"
#include "framework/Object/PlayObj.h"

#include <optional>

namespace Velm::Kivoro
{

/// An object that a stroke can cut. The scene feeds it the stroke point by point, and it finds where the
/// stroke enters and leaves its visible pixels. `StrokeCut` then makes the pictures of the two pieces.
///
///     for (const Point sample : StrokeCut::Samples(from, movement))
///         if (object->HitPoint(sample) && object->touch_state == CuttableObj::STAT_SECOND_POINT)
///             ...
class CuttableObj : public PlayObj
{
public:
    enum // `touch_state`; `HitPoint` leaves any other value alone
    {
        STAT_WAITING = 101, // the next sample tells whether the stroke begins on the object or off it
        STAT_FIRST_POINT,   // the stroke has entered
        STAT_SECOND_POINT,  // the stroke has left again, so the object can be cut
        STAT_INSIDE_TOUCH,  // the stroke began on the object, and must leave it before it can enter
        STAT_OUTSIDE_TOUCH  // the stroke is off the object
    };

    using PlayObj::PlayObj;

    /// Takes the next point of the stroke, on the stage. Returns true if it was recorded as the entry or the
    /// exit.
    bool HitPoint(Runtime::Point point);
    /// Returns true if the stage point lies on a pixel of the snapshot that is not fully transparent.
    bool GetPixel(Runtime::Point point) const { return hit_mask.Covers(FromStage(point)); }
    /// Forgets the entry and the exit, and waits for a new stroke.
    void ClearPoints();
    /// Called when a new stroke begins. Override it to stop the sound of the last cut.
    virtual void StopSound() {}

    int touch_state = STAT_WAITING;
    std::optional<Runtime::Point> first_point;  // the entry, on the stage
    std::optional<Runtime::Point> second_point; // the exit

protected:
    /// Keeps the object's present look for `GetPixel`. Call it once the object has its image.
    void TakeSnapshot() { hit_mask.Capture(*this); }

    /// If set, a point counts as the exit only when it is farther than this from the entry.
    std::optional<double> shortest_cut;

private:
    HitMask hit_mask;
};

} // namespace Velm::Kivoro
