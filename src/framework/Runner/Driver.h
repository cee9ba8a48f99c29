#pragma once

#include "core/Input/PlayingFinger.h"
#include "framework/Runner/Road.h"

#include <optional>

namespace Velm::Kivoro
{

/// How far a player reaches from its position to each side.
struct Extents
{
    /// Returns the reach of a box whose centre lies at `centre` from the position.
    static Extents OfBox(Runtime::Point centre, Runtime::Point size);
    /// Raises each side to that of `other`, where that is larger.
    void Include(const Extents& other);

    double min_x = 0; // to the left
    double max_x = 0; // to the right
    double min_y = 0; // upwards
    double max_y = 0; // downwards
};

/// The controls that the players of the lane runners and of the collider runner share: following a finger,
/// gliding on without it, reading swipes, and reloading. Each player object has one.
class Driver
{
public:
    explicit Driver(PlayObj& player);
    /// Reads "movement_speed", "fire_rate" and "swipe_sound". Call it after the player's `Init`.
    void ReadSettings();

    // Free steering
    /// Returns true if the player should take this new touch now. Otherwise it waits for its turn.
    bool Accepts(const Runtime::Ref<InputPoint>& touch);
    /// Moves the player one step towards the touch that it holds and fires, or lets it glide without one.
    void Steer(double dt);
    /// Moves the player by `distance`, but not across its bounds.
    void Push(Axis axis, double distance);
    void StopGliding() { speed = {}; }

    // Lanes
    /// Returns how far the touch has gone since `touch_pos` once that is enough for a swipe, and measures on
    /// from there.
    std::optional<Runtime::Point> TakeSwipe(const InputPoint& touch);
    void PlaySwipeSound() const;

    // Shooting
    /// Sets `shoot` if the player is in shooting mode and has reloaded.
    void Fire();

    bool con_controls = false; // free steering instead of lanes
    double movement_speed = 5;
    Extents extents;                          // of the whole player, with all its parts
    std::optional<Runtime::Rect> moving_area; // without one the player may use the whole screen
    Runtime::Point mouse_dist;                // from this part to the main one
    Runtime::Point touch_pos;                 // where the swipe is measured from

    bool shooting_mode = false;
    bool shoot = false;     // a shot is due; the scene fires it and clears this
    double reload_time = 0; // seconds of steps since the last shot; the player counts them

private:
    struct Range
    {
        double low, high;
    };
    Range Bounds(Axis axis) const;
    void Glide(Axis axis, double& axis_speed);

    PlayObj& player;
    PlayingFinger finger;
    Runtime::Ref<PlaySound> swipe_sound;
    double fire_rate = 6; // tenths of a second between shots
    Runtime::Point speed; // units a step
    Runtime::Point delta; // what each step of a glide takes off the speed
};

} // namespace Velm::Kivoro
