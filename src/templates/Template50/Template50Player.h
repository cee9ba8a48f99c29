#pragma once

#include "framework/ObjectKinds/PlayObjWithCollider.h"
#include "framework/Runner/Driver.h"

namespace Velm::Kivoro
{

/// One part of the collider runner's player. The main part moves to the lane nearest to the finger, or
/// follows the finger freely. It takes two steps a frame, and all its rates are for one step.
class Template50Player : public PlayObjWithCollider
{
public:
    enum // `localState`
    {
        STAT_MOVING = 100, // between lanes
        STAT_NOT_MOVING
    };
    // Values of "control_type"
    static constexpr const char* TYPE_UP_DOWN = "template_50_up_down";
    static constexpr const char* TYPE_LEFT_RIGHT = "template_50_left_right";

    Template50Player();

    void Init(const Runtime::Xml& xml = {}) override;
    /// Returns how far this part reaches from the main part: with its collision rectangles, or else its box.
    Extents Reach() const;
    /// Takes a touch. With `disable_tap` the player keeps its distance from the finger, so only a drag moves
    /// it.
    void SetTouch2(const Runtime::Ref<InputPoint>& touch, bool disable_tap);
    void Update(double dt) override;
    void MoveToClosestLine(double coordinate);

    Driver driver{*this};
    Axis across = AXIS_Y; // on which it changes lanes
    int localState = STAT_NOT_MOVING;
    int line_num = 1;       // it stays where it was placed until its first move
    int fire_direction = 0; // degrees; 0 is to the right and 90 is down
    bool collision = true;  // it takes part in hits

private:
    void ReadLaneTouch();
    void MoveTo(int lane, double coordinate);
    void MoveOn(double dt);

    Runtime::Point grab_offset;
    double anim_time = 0; // the progress of a lane change, from 0 to 1
    Runtime::Point anim_start;
    Runtime::Point anim_end;
};

} // namespace Velm::Kivoro
