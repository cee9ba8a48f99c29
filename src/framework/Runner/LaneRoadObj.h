#pragma once

#include "framework/Runner/LaneRules.h"

namespace Velm::Kivoro
{

/// A good or bad object that the road of a `LaneRunner` carries past the player.
class LaneRoadObj : public PlayObj
{
public:
    enum // `localState`
    {
        STAT_ACTIVE = 100,
        STAT_FADE_OUT // touched or shot down; it no longer collides, and drifts on until the scene ends
    };

    /// `dir` is the scene's direction, 1 or -1.
    LaneRoadObj(const LaneRules& rules, int dir);

    void Init(const Runtime::Xml& xml = {}) override;
    /// Puts it into the lane, just outside the edge that the road comes from.
    void Enter(int lane);
    /// Moves it with the road, which has scrolled by `dx` in this frame, and deletes it beyond the screen.
    void UpdatePos(double dt, double dx);
    /// Plays its sound and its click effect, and ends its collisions.
    void FadeOut();

    int localState = STAT_ACTIVE;
    int line_num = 0;
    int res_id = 0; // of its image
    bool correct = false;
    double speed = 0;  // its own, in units a second, times `dir`
    double health = 0; // the shots that it takes to destroy a bad object
    Blink blink;
    Runtime::Ref<PlaySound> sound;

private:
    const LaneRules& lane_rules;
    const int dir;
};

} // namespace Velm::Kivoro
