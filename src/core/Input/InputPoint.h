#pragma once

#include "runtime/base/Geometry.h"
#include "runtime/display/DisplayObject.h"

namespace Velm
{

/// One touch of a finger or the mouse. It lives from the frame in which it is offered as new until three
/// frames after its release. The object that takes it keeps it and polls it every frame until it is up or
/// `deleted`.
class InputPoint : public Runtime::Object
{
public:
    enum
    {
        STATE_NONE = 0,            // created since the last frame
        STATE_DOWN = 1,            // its first frame, in which it is offered
        STATE_ACTIVE = 2,          // held
        STATE_UP = 3,              // the first frame after the release
        STATE_WILL_BE_DELETED = 5, // the second frame after the release
        STATE_DELETE = 6,          // the last frame
        STATE_FORCE_END = 7,       // ended by the game; it is up in the next frame
        STATE_UNRESPONSIVE = 8
    };
    static constexpr int FAKE_TOUCH_ID = 999999; // the id of replayed touches

    explicit InputPoint(Runtime::Point position = {}, int id = 0);

    int GetState() const { return state; }
    void SwitchState(int value) { state = value; }
    bool IsDown() const { return state == STATE_DOWN; }
    bool IsUp() const { return state == STATE_UP || state == STATE_WILL_BE_DELETED; } // true for two frames
    bool IsDeleted() const { return state == STATE_DELETE; }
    bool IsGone() const { return IsDeleted() || deleted; } // includes touches dropped without a release
    bool HasEnded() const { return IsUp() || IsGone(); }   // from the release on, also behind a pop-up
    /// Returns true until the finger leaves its place, and again once it has stayed at another for half a
    /// second. A finger that only trembles stays.
    bool IsResting() const { return still_frames >= REST_FRAMES; }
    /// Ends a touch that the game no longer follows, while the finger may still be down.
    void EndManually();

    Runtime::Point Position() const { return {x, y}; }
    operator Runtime::Point() const { return {x, y}; }
    void SetPosition(double x, double y);
    void SetPosition(Runtime::Point point) { SetPosition(point.x, point.y); }
    void Prepare(); // computes this frame's movement

    int id = 0;   // 0 for the mouse
    double x = 0; // in stage coordinates
    double y = 0;
    double last_x = 0; // in the previous frame
    double last_y = 0;
    double dx = 0; // this frame's movement
    double dy = 0;
    double delta_distance = 0; // length of this frame's movement
    /// The length of the finger's path. Moves within 10 units of one place don't add up, because a finger
    /// trembles. It is infinite for a touch that was dropped without a release, so that it is nobody's tap.
    double distance = 0;
    bool deleted = false;             // the touch was dropped, and its holder must stop using it
    bool up_event = false;            // released, but the state is not yet `STATE_UP`
    bool manually_ended = false;      // by `EndManually`
    static inline bool debug = false; // new touches are marked on the screen

    static constexpr double radius = 14; // of the debug mark
    static constexpr double crossSize = 4;
    Runtime::Ref<Runtime::Shape> shape; // the debug mark, or null

private:
    static constexpr int REST_FRAMES = 30;

    Runtime::Point place; // where it rests, or was when it last moved on
    int still_frames = REST_FRAMES;
    int state = STATE_NONE;
};

} // namespace Velm
