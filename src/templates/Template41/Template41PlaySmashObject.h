#pragma once

#include "framework/Object/PlayObj.h"

namespace Velm::Kivoro
{

/// The motion of a thrown object or of one of its halves. Speeds are in units per 1/60 second, and y counts
/// upwards.
struct Template41Flight
{
    /// Applies gravity if `y` is above the line where it begins, and returns the movement on the screen.
    Runtime::Point Step(double y, double dt);

    Runtime::Point speed;
    double gravity = 0;    // speed lost per second; it equals the launch speed
    int random_height = 0; // shifts the line above which gravity acts
};

/// An object that is thrown up from below the screen. Its animations don't play: only its flight moves it.
class Template41PlaySmashObject : public PlayObj
{
public:
    enum // `state`
    {
        STATE_LAUNCHED = 100,
        STATE_ACTIVE,    // built and aimed, but not flying
        STATE_INACTIVE,  // taken out of the game after a miss
        STATE_DESTROYED, // sliced
        STATE_MISSED     // it has fallen below the screen
    };

    /// Builds the object below the screen and aims it. Uses the seeded random generator.
    void Init(const Runtime::Xml& xml) override;
    void Update(double dt) override;
    /// Returns true if the stroke passes through the inside of the object's upright box. The points are in
    /// the scene's coordinates.
    bool IsSlicing(Runtime::Point from, Runtime::Point to) const;
    /// Takes it off the display with its particles, and ends its looping sound. Other sounds play on.
    void Retire();
    bool IsSounding() const;

    bool correct = false;
    Template41Flight flight;
    Runtime::Ref<PlaySound> hit_sound;

private:
    void Fly(double dt);

    int rotation_direction = 0; // degrees per frame
    double bottom_line = 0;     // below this y it counts as missed
};

} // namespace Velm::Kivoro
