#pragma once

#include "animation/AnimationController/AnimatedObject.h"
#include "animation/Animations/AnimationData.h"

#include "runtime/base/Signal.h"

#include <map>
#include <optional>
#include <string>
#include <string_view>

namespace Velm::Kivoro
{

struct AnimationKind;

/// The parameters of an animation. Each kind interprets them in its own way.
struct AnimationParameters
{
    double speed = 0;   // cycles per `speed_modifier` seconds
    double repeat = 0;  // cycles per run; 0 is endless, and a fraction plays part of a cycle
    double timeout = 0; // seconds to wait between cycles
    double amount = 0;  // the strength of the effect
    Runtime::Point anchor;
    Runtime::Point direction; // the offset to move by
    bool invert = false;      // play backwards
    bool random_timeout = false;
    bool bounce = false;        // each cycle plays forwards and then back
    bool start_timeout = false; // wait before the first cycle too
    Runtime::Point scale;
};

/// One animation, usually of an object. Its progress runs from 0 to 1 in each cycle, and a run is a number of
/// cycles. Each kind is a subclass that overrides the hooks to turn the progress into a pose, and is listed
/// in `AnimationKind::ALL`.
///
///     const Ref<ObjectAnimation> pulse = animator->SetAnimByKeyword("CLICK_ANI", "_pulsate");
///     pulse->speed = 1.5;
///     pulse->Start();
///
/// A finished run keeps its last pose. Parameters may be changed at any time; `invert` and `bounce` take
/// effect at the next start.
class ObjectAnimation : public Runtime::Object, public AnimationParameters
{
public:
    enum State
    {
        STAT_STOP,
        STAT_PLAY,
        STAT_ACTIVE, // not playing, but its pose is applied
        STAT_PAUSE,
        STAT_FINISHED
    };
    enum Affect : unsigned // bit flags for what a kind changes
    {
        ALPHA = 1,
        POSITION = 2,
        SCALE = 4,
        ROTATION = 8,
        MASK = 16,
        FRAME = 32
    };
    using Listener = Runtime::Callback<ObjectAnimation&>;
    using AnimationParameters::anchor; // hides `Object::anchor`

    explicit ObjectAnimation(const AnimationKind& kind);

    void Init(const Runtime::Ref<AnimatedObject>& object = nullptr,
              const Runtime::Ref<Runtime::Clip>& object_child = nullptr,
              const AnimationParameters& parameters = {});
    void SetObject(const Runtime::Ref<AnimatedObject>& object, const Runtime::Ref<Runtime::Clip>& child);

    /// Starts a new run and computes its first pose at once. At the end the state is `STAT_FINISHED`, or
    /// `STAT_STOP` if `stay_active` is false. With `lock_active` it continues from its current position.
    void Start(bool stay_active = true);
    void Play(); // continues from the current position
    void PlayTo(double point);
    void Pause();                  // ignored while `lock_playing`
    void Stop(bool force = false); // ignored while `lock_active`, unless forced
    void ForceFinish();            // the next step ends the run
    void Activate() { state = STAT_ACTIVE; }
    void Terminate(); // stops it and detaches it from its object
    void Animate(double dt, bool force = false);
    void SetTimelineMode() { progress.animation_mode = AnimationData::MODE_TIMELINE; } // undoes `PlayTo`
    void SetFollowMode() { progress.animation_mode = AnimationData::MODE_FOLLOW; }

    /// The listener is called when a run ends or, if `point` is below 1, once when the run reaches that
    /// fraction. It replaces an earlier listener for the same point.
    void AddCallback(const Listener& listener, double point = 1);

    // These set the parameters so that one cycle takes the object to a position, scale or rotation.
    void AnimatePositionTo(double x, double y);
    void AnimateScaleTo(double x, double y);
    void AnimateRotationTo(double degrees);

    bool IsPlaying() const { return state == STAT_PLAY; }
    bool IsPaused() const { return state == STAT_PAUSE; }
    bool IsFinished() const { return state == STAT_FINISHED || (state == STAT_STOP && was_played); }
    bool IsActivated() const { return state != STAT_STOP || was_played; } // its pose is applied
    /// Returns true if a run never ends, because it repeats forever or has no speed.
    bool IsEndless() const { return repeat <= 0 || !((was_started ? progress.speed : speed) > 0); }
    bool BouncingBack() const { return progress.anim_bouncing; }
    /// Returns the fraction of the run that is done: 1 at its end, but 0 at the end of a bouncing run, and -1
    /// if it repeats forever.
    double Completed() const;
    double CycleCompleted() const { return progress.completed / progress.limit; }
    double CycleSeconds() const { return speed_modifier / progress.speed; }
    double CycleSecondsLeft() const { return CycleSeconds() * (1 - progress.completed); }
    double TotalSeconds() const { return CycleSeconds() * repeat; }
    double TotalSecondsLeft() const { return CycleSeconds() * (progress.repeat + progress.completed); }
    void SetCycleSeconds(double seconds);
    void SetTotalSeconds(double seconds);

    const std::string& Keyword() const; // the name of its kind
    bool HasType(std::string_view field) const;
    std::string GetDefault(std::string_view key) const; // a parameter's default, as text

    /// Returns false while it has hidden its object, which then ignores touches.
    virtual bool AcceptsTouches() const;
    /// Computes the pose for the current progress without starting the animation.
    virtual void Preheat();

    bool enabled = true; // if false, `Start` does nothing
    State state = STAT_STOP;
    std::string type; // the name of its field in the controller
    AnimationData progress;
    Listener completed_callback;
    bool lock_active = false;
    bool lock_playing = false;
    bool was_played = false; // true once a run has ended in `STAT_STOP`
    Runtime::Point position_offset;
    Runtime::Ref<Runtime::Shape> object_mask; // only for kinds that use a mask
    bool needs_preheat = false;
    std::optional<std::string> preset_keyword; // from the setting that it was built from
    const AnimationKind& kind;
    double speed_modifier;
    unsigned affect;
    Runtime::Weak<AnimatedObject> object;
    Runtime::Weak<Runtime::Clip> object_child; // the clip whose frame a `FrameAnimation` sets
    bool stay_active = true;

protected:
    // Hooks for subclasses, in the order in which they run
    virtual void SetInitValues() {}   // after the parameters are set
    virtual void SetStartValues() {}  // at the start of a run
    virtual void SetCycleValues() {}  // at the start of each later cycle
    virtual void PlayFrame(double) {} // computes the pose; gets the step in seconds
    virtual void SetCycleEndValues() {}

    void CheckProgress(); // ends the cycle or the run if it is complete
    /// Returns the object's unscaled bounds, ignoring any mask that another animation has put on it.
    static Runtime::Rect OwnBounds(AnimatedObject& owner);
    /// Returns the object's unscaled size multiplied by 1 + `scale`.
    Runtime::Point ScaleBoundSize() const;
    void ClearMask();

private:
    void CopyTiming();
    double UpdateTimeout(double dt);
    void NextCycle(double limit, double cycles_to_come);
    void EndRun();
    void CheckCallbacks();

    std::map<double, Listener> intermediate_callbacks; // by fraction of the run
    double last_callback = -1;
    bool was_started = false; // once true, `progress.speed` applies, even if a subclass has set it to 0
};

} // namespace Velm::Kivoro
