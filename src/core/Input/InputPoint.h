#pragma once

#include "runtime/base/Geometry.h"
#include "runtime/display/DisplayObject.h"

namespace Velm
{

/// One touch of a finger or the mouse, from the frame in which it is offered as new to three frames after it
/// was lifted. Whoever takes it keeps it and reads it every frame until it is up or `deleted`.
class InputPoint : public Runtime::Object
{
public:
    enum
    {
        STATE_NONE = 0,            // made since the last frame
        STATE_DOWN = 1,            // its first frame, in which it is offered
        STATE_ACTIVE = 2,          // held
        STATE_UP = 3,              // the first frame after the release
        STATE_WILL_BE_DELETED = 5, // the second
        STATE_DELETE = 6,          // the last
        STATE_FORCE_END = 7,       // ended by the game, up in the next frame
        STATE_UNRESPONSIVE = 8
    };
    static constexpr int FAKE_TOUCH_ID = 999999; // of touches that a replay makes

    explicit InputPoint(Runtime::Point position = {}, int id = 0);

    int GetState() const { return state; }
    void SwitchState(int value) { state = value; }
    bool IsDown() const { return state == STATE_DOWN; }
    bool IsUp() const { return state == STATE_UP || state == STATE_WILL_BE_DELETED; } // for two frames
    bool IsDeleted() const { return state == STATE_DELETE; }
    bool IsGone() const { return IsDeleted() || deleted; } // also one that was dropped without a release
    /// Ends a touch that the game no longer follows, while the finger may still be down.
    void EndManually();

    Runtime::Point Position() const { return {x, y}; }
    operator Runtime::Point() const { return {x, y}; }
    void SetPosition(double x, double y);
    void SetPosition(Runtime::Point point) { SetPosition(point.x, point.y); }
    void Prepare(); // finds out this frame's movement

    int id = 0;   // 0 for the mouse
    double x = 0; // on the stage
    double y = 0;
    double last_x = 0; // in the frame before
    double last_y = 0;
    double dx = 0; // this frame's movement
    double dy = 0;
    double delta_distance = 0;        // its length
    double distance = 0;              // of the whole path since the touch began
    bool deleted = false;             // dropped: whoever holds it lets go
    bool up_event = false;            // released, and not yet up
    bool manually_ended = false;      // by `EndManually`
    static inline bool debug = false; // new touches are marked on the screen

    static constexpr double radius = 14; // of the mark
    static constexpr double crossSize = 4;
    Runtime::Ref<Runtime::Shape> shape; // the mark, or none

private:
    int state = STATE_NONE;
};

} // namespace Velm
