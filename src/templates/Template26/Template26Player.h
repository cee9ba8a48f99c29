#pragma once

#include "framework/Object/PlayObj.h"

#include <limits>
#include <optional>

namespace Velm::Kivoro
{

/// One part of the player that jumps or flies. Only the main part moves by itself. During play it takes three
/// steps a frame, and all its rates are for one step.
class Template26Player : public PlayObj
{
public:
    enum // `state`
    {
        STAT_READY = 103
    };
    /// A skeleton animation that becomes the idle animation after so many seconds of play.
    struct IdleSwap
    {
        std::string animation;
        int seconds;
    };

    Template26Player();

    void Init(const Runtime::Xml& xml = {}) override;
    /// Asks for a jump, or lifts a flying player for as long as the touch lasts.
    void SetTouch(const Runtime::Ref<InputPoint>& touch) override;
    void Update(double dt) override;
    /// Puts it back to where it started. It hangs still there until the next input.
    void ResetPosition();
    /// Plays that entry of `custom_idle_animations` and removes it. Does nothing without a skeleton.
    void PlayNewIdleAnimation(size_t index);

    // Set by the scene
    bool ground_enabled = true;
    bool continuous_control = false; // it flies instead of jumping
    bool enable_rotation = true;     // it tilts with its motion
    double gravity = 50;             // scales all its speeds; above 0
    double jump_speed = 100;         // the higher, the shorter it lingers at the top of a jump; above 0
    double min_y = 0;                // the ceiling
    double max_y = 0;                // the ground, or the depth at which it has fallen
    Runtime::Point mouse_dist;       // from this part to the main one

    std::optional<Runtime::Point> pos; // unset until its appear animation has ended
    double speed_y = 0;                // units a second; negative is upwards
    int jump_count = 0;                // since the last landing
    bool control_started = false;      // no gravity acts before the first input
    bool collision = true;             // it can touch crossing objects
    std::vector<IdleSwap> custom_idle_animations;
    Runtime::Ref<PlaySound> jump_sound;

private:
    void Fly(double dt);
    void Jump(double dt);
    void Move(double dt);
    void Land();

    static constexpr double NO_LIFT = std::numeric_limits<double>::infinity();

    bool clicked = false;     // a jump has been asked for
    double lift_to = NO_LIFT; // the height to which the last tap still has to lift a flying player
    double player_angle = 0;
    Runtime::Point player_starting_pos;
};

} // namespace Velm::Kivoro
