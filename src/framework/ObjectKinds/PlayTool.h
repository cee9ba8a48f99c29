#pragma once

#include "framework/Locks/LockData.h"
#include "framework/Object/PlayObj.h"

namespace Velm::Kivoro
{

/// What the child picks up and drags: a comb, a brush, a spoon. It follows the finger, may turn along its
/// way, and slides back when it is let go. It may be locked.
///
///     auto comb = Make<PlayTool>();
///     comb->SetToolIDs(scene_id, 0);
///     comb->Init(xml);
///     comb->startPos = Point{comb->transf->pos_x, comb->transf->pos_y};
class PlayTool : public PlayObj
{
public:
    enum // `localState`, for kinds of tools; the first is `STAT_ENABLED`
    {
        STAT_SNAPPING = 1,
        STAT_SNAPPED,
        STAT_SHOWING_VIDEO_AD
    };
    static constexpr const char* POSITION_ANIMATION_NAME = "slide_float";
    static constexpr const char* POSITION_ANIMATION_KEY = "POSITION_ANI";
    static constexpr double RETURN_ANIMATION_SPEED = 6;

    explicit PlayTool(const Runtime::Symbol& art = {});

    void SetToolIDs(int scene, int tool); // under which its lock is saved; before `Init`
    void Init(const Runtime::Xml& xml = {}) override;
    virtual void InitLock();
    virtual LockData GenerateLockData();

    int TestTouch(const Runtime::Ref<InputPoint>& touch) override;
    void SetTouch(const Runtime::Ref<InputPoint>& touch) override; // a locked one tries to unlock instead
    virtual void SnapToTouchPos(const Runtime::Ref<InputPoint>& touch); // jumps under the finger
    void Update(double dt) override;

    virtual void UpdatePosition();
    /// Turns until its art's downward axis points along the drag: at once in a fast one.
    virtual void RotateToDirection(const Runtime::Ref<InputPoint>& touch);
    /// Belongs there from now on, and slides there. One that is fading away stays.
    virtual void GoTo(Runtime::Point place);
    virtual void ResetSnapping() { localState = STAT_ENABLED; }

    int localState = STAT_ENABLED;
    int scene_id = 0;
    int tool_id = 0;
    bool is_movable = true;
    bool rotate_to_direction = false;
    bool auto_pick = true;                    // as a scene's only tool it comes to a touch on nothing
    bool tool_released = true;                // no finger holds it
    double area_size = 0;                     // of what it works on, for kinds of tools
    std::optional<Runtime::Point> click_diff; // from the finger to the tool, in its container
    std::optional<Runtime::Point> converted_lock_position;
    Runtime::Ref<ObjectAnimation> release_position_animation; // the slide of `GoTo`

    std::optional<double> start_rot;   // degrees, from its first touch
    Runtime::Point direction = {0, 1}; // of the drag, smoothed

protected:
    Runtime::Point InContainer(const InputPoint& touch) const;

private:
    void LetGo();
    bool IsFadingAway() const;
};

} // namespace Velm::Kivoro
