#pragma once

#include "framework/Runner/Road.h"

namespace Velm::Kivoro
{

/// A good or bad object that crosses the screen in a straight line.
class Template26RoadObj : public PlayObj
{
public:
    enum // `state`; after these comes `STAT_DELETED`
    {
        STAT_ACTIVE = 100,
        STAT_DISAPPEARING,
        STAT_WAITING_FOR_SOUND_END
    };

    Template26RoadObj() { state = STAT_ACTIVE; }

    void Init(const Runtime::Xml& xml = {}) override;
    /// Moves it just outside the edge from which it enters.
    void MoveOffScreen();
    int TestTouch(const Runtime::Ref<InputPoint>&) override { return TOUCH_NO; }
    void Update(double dt) override;
    /// Plays its effect, its sound and its disappear animation. It is deleted when those have ended.
    void Disappear();

    bool correct = false;
    bool add_live = false; // collecting it gives a life back
    bool adapt_to_screen = true;
    int direction = 180; // degrees
    Course course;
    double speed = 0; // units a second, signed; the scene sets it
    Runtime::Ref<PlaySound> sound;

private:
    void Move(double dt);
};

} // namespace Velm::Kivoro
