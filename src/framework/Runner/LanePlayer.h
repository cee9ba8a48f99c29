#pragma once

#include "framework/Runner/Driver.h"
#include "framework/Runner/LaneRules.h"

namespace Velm::Kivoro
{

/// One part of the player of a `LaneRunner`. The main part turns keys and touches into requests for another
/// lane or a shot, or moves freely; the other parts follow it. It is updated twice a frame, and all its rates
/// are for one update.
class LanePlayer : public PlayObj
{
public:
    enum // `localState`
    {
        STAT_MOVING = 100, // between lanes
        STAT_NOT_MOVING
    };

    explicit LanePlayer(const LaneRules& rules);

    void Init(const Runtime::Xml& xml = {}) override;
    void SetTouch(const Runtime::Ref<InputPoint>& touch) override;
    void Update(double dt) override;
    /// Plays the swipe sound, and starts to move to the coordinate `target` if `lane` is another one.
    void MoveTo(int lane, double target);

    Driver driver{*this};
    bool main_player_part = false;
    int localState = STAT_NOT_MOVING;
    int line_num = 1; // the lane that it is in, or is moving to
    int new_move = 0; // asks the scene for the lane that lies so many further; the scene clears it

private:
    void SteerByKeys(double dt);
    void ReadLaneKeys();
    void ReadLaneTouch();
    void LeadTo(int lane);
    void MoveToLane(double dt);

    const LaneRules& lane_rules;
    const Axis across;
    double new_pos = 0;
    bool leads_to_lane = false; // the player goes to the lane under the finger
};

} // namespace Velm::Kivoro
