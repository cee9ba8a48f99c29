#pragma once

#include "framework/Runner/Road.h"

namespace Velm::Kivoro
{

/// The table of all that differs between the lane runner on rows and the one on columns.
struct LaneRules
{
    /// A distance beyond an edge of the design area.
    struct Margin
    {
        double For(double size, Axis axis) const
        {
            return (with_border ? axis.Border() : 0) + sizes * size + units;
        }
        /// Returns true if `place` on the axis is past this margin, at the high end if `side` is positive.
        bool IsPassed(const Runtime::DisplayObject& object, Axis axis, double place, double side) const
        {
            const double margin = For(axis.SizeOf(object), axis);
            return side > 0 ? place > axis.Length() + margin : place < -margin;
        }

        bool with_border = false;
        double sizes = 0; // times the object's own size
        double units = 0;
    };

    Axis road;                // along which the road runs
    int flow;                 // the sign of its movement on that axis while `dir` is 1
    bool reversed_by_default; // without a "direction" setting

    Margin entry;            // where road objects start
    Margin exit;             // where they are removed
    bool exits_at_both_ends; // also if their own speed takes them back to where they came from
    Margin shot_exit;

    bool starts_in_lane;        // the player is put into the middle lane
    bool is_dragged;            // in free steering it follows only a touch that lands on it
    bool changes_lane_at_once;  // in the frame of the request, and not at the start of the next one
    bool is_correct_by_subtype; // good objects are marked by their subtype, and not by `correct`
    bool shots_pay;             // an object that is shot down pays like a collected one
};

} // namespace Velm::Kivoro
