#pragma once

#include "framework/Locks/LockData.h"
#include "framework/Object/PlayObj.h"

namespace Velm::Kivoro
{

/// An object that the child picks up and drags: a comb, a brush, a spoon. It follows the finger, may rotate
/// in the direction of the drag, and slides back to `startPos` when it is released. It may be locked.
///
///     auto comb = Make<PlayTool>();
///     comb->SetToolIDs(scene_id, 0);
///     comb->Init(xml);
///     comb->startPos = Point{comb->transf->pos_x, comb->transf->pos_y};
class PlayTool : public PlayObj
{
public:
    enum // `localState`, for subclasses; it starts as `STAT_ENABLED`
    {
        STAT_SNAPPING = 1,
        STAT_SNAPPED,
        STAT_SHOWING_VIDEO_AD
    };
    static constexpr const char* POSITION_ANIMATION_NAME = "slide_float";
    static constexpr const char* POSITION_ANIMATION_KEY = "POSITION_ANI";
    static constexpr double RETURN_ANIMATION_SPEED = 6;

    explicit PlayTool(const Runtime::Symbol& art = {});

    /// Sets the ids under which the tool's lock is saved. Call it before `Init`.
    void SetToolIDs(int scene, int tool);
    void Init(const Runtime::Xml& xml = {}) override;
    void InitLock();
    LockData GenerateLockData();

    int TestTouch(const Runtime::Ref<InputPoint>& touch) override;
    /// Picks the tool up. If it is locked, tries to unlock it instead.
    void SetTouch(const Runtime::Ref<InputPoint>& touch) override;
    /// Moves the tool under the finger at once and picks it up.
    void SnapToTouchPos(const Runtime::Ref<InputPoint>& touch);
    void Update(double dt) override;

    /// Returns true if a part that the tool has to pick up lies near the point with which the tool works.
    /// While the tool is held, the part may also lie under its picture, since children don't know where that
    /// point is. `active_point` is in the coordinates of the part's parent.
    bool Reaches(const PlayObj& part, Runtime::Point active_point) const;
    void UpdatePosition();
    /// Rotates the tool so that the downward axis of its art points along the drag. The faster the drag, the
    /// faster it turns.
    virtual void RotateToDirection(const Runtime::Ref<InputPoint>& touch);
    /// Makes `place` the tool's resting position and slides it there. Does nothing while the tool is fading
    /// out.
    void GoTo(Runtime::Point place);
    void ResetSnapping() { localState = STAT_ENABLED; }
    /// Returns the point with which it works, on the stage.
    Runtime::Point WorkingPoint() const { return ToStage(area_pos); }

    int localState = STAT_ENABLED;
    int scene_id = 0;
    int tool_id = 0;
    bool is_movable = true;
    bool rotate_to_direction = false;
    /// Allows a touch that hits nothing to pick it up, if it is the scene's only tool; see `SceneTouch`.
    bool auto_pick = true;
    bool tool_released = true; // no finger holds it
    Runtime::Point area_pos;   // the point with which it works, in its own coordinates
    double area_size = 0;      // size of the area that it works on, for subclasses
    /// Offset from the finger to the tool, in the coordinates of the tool's parent.
    std::optional<Runtime::Point> click_diff;
    std::optional<Runtime::Point> converted_lock_position;
    Runtime::Ref<ObjectAnimation> release_position_animation; // the slide that `GoTo` plays

    std::optional<double> start_rot;   // degrees; set at the first touch
    Runtime::Point direction = {0, 1}; // smoothed direction of the drag

protected:
    /// Starts following the finger. `touch` must be set already.
    void Grip(const InputPoint& point);
    Runtime::Point InContainer(const InputPoint& touch) const;

private:
    void LetGo();
    bool IsFadingAway() const;
};

} // namespace Velm::Kivoro
