#pragma once

#include "framework/Object/PlayObj.h"

namespace Velm::Kivoro
{

/// An object that crosses the screen in a straight line. It deletes itself when it has left the screen, or
/// when it was caught and has finished its animations and sounds.
class Template37RoadObj : public PlayObj
{
public:
    static constexpr int ROAD_OBJ_SPEED = 10; // the default "speed", in steps of 10 pixels a second

    void Init(const Runtime::Xml& xml = {}) override;
    int TestTouch(const Runtime::Ref<InputPoint>& touch) override;
    bool CanShowHint() override;
    void Update(double dt) override;

    // Where it starts
    /// Puts it just beyond the border that it comes from, if it travels along an axis.
    void StartBeyondBorder();
    /// Puts it at a random place across its direction. Uses the seeded random generator.
    void StartAnywhere();
    /// Takes over the other object's depth, position and velocity.
    void TakePathOf(const Template37RoadObj& other);
    /// Brings it to just beyond the border if it is further out.
    void MoveObjectNearBorder();

    /// Returns true if `point`, in the parent's coordinates, is within the object's width and height.
    bool Covers(Runtime::Point point) const;
    /// Call when it is caught. It stops, and plays its sound and its last animations.
    void Destroy();

    bool correct = false;
    int res_id = 0;           // the id of its image, or 0
    Runtime::Point vec;       // pixels a second
    bool tool_exists = false; // only the scene's tool can catch it
    bool is_caught = false;

private:
    Runtime::Point HalfSize() const;
    bool HasLeftScreen() const;
    bool IsAnimating() const;
    bool IsSounding() const;

    double angle = 0; // degrees; 0 is to the right and 90 is down
    Runtime::Ref<PlaySound> sound;
};

} // namespace Velm::Kivoro
