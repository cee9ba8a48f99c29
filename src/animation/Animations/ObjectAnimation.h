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

/// What an animation is told: numbers that its kind reads in its own way.
struct AnimationParameters
{
    double speed = 0;   // cycles in `speed_modifier` seconds
    double repeat = 0;  // cycles of a run; 0 is without end, a fraction plays part of one
    double timeout = 0; // seconds of wait before each further cycle
    double amount = 0;  // how much of it
    Runtime::Point anchor;
    Runtime::Point direction; // where to
    bool invert = false;      // backwards
    bool random_timeout = false;
    bool bounce = false;        // each cycle goes there and back
    bool start_timeout = false; // wait before the first cycle too
    Runtime::Point scale;
};

/// One animation of one object, or of none: a timeline that runs from 0 to 1 in cycles, and a kind that turns
/// its progress into a pose. The kinds are derived classes; they override the hooks and stand in
/// `AnimationKind::ALL`.
///
///     const Ref<ObjectAnimation> pulse = animator->SetAnimByKeyword("CLICK_ANI", "_pulsate");
///     pulse->speed = 1.5;
///     pulse->Start();
///
/// An ended run keeps its last pose. Parameters may be changed at any time; `invert` and `bounce` take effect
/// with the next start.
class ObjectAnimation : public Runtime::Object, public AnimationParameters
{
public:
    enum State
    {
        STAT_STOP,
        STAT_PLAY,
        STAT_ACTIVE, // its pose counts, though it does not play
        STAT_PAUSE,
        STAT_FINISHED
    };
    enum Affect : unsigned // what a kind changes
    {
        ALPHA = 1,
        POSITION = 2,
        SCALE = 4,
        ROTATION = 8,
        MASK = 16,
        FRAME = 32
    };
    using Listener = Runtime::Callback<ObjectAnimation&>;
    using AnimationParameters::anchor; // and not that of weak links

    explicit ObjectAnimation(const AnimationKind& kind);

    void Init(const Runtime::Ref<AnimatedObject>& object = nullptr,
              const Runtime::Ref<Runtime::Clip>& object_child = nullptr,
              const AnimationParameters& parameters = {});
    void SetObject(const Runtime::Ref<AnimatedObject>& object, const Runtime::Ref<Runtime::Clip>& child);

    /// Plays a new run from its start, whose pose is drawn at once. At its end the animation is finished, or
    /// stops when it is not to stay active. Locked ones go on from where they stand.
    void Start(bool stay_active = true);
    void Play(); // on from where it stands
    void PlayTo(double point);
    void Pause();                  // refused while `lock_playing`
    void Stop(bool force = false); // refused while `lock_active`, unless forced
    void ForceFinish();            // the next step ends the run
    void Activate() { state = STAT_ACTIVE; }
    void Terminate(); // for good
    void Animate(double dt, bool force = false);
    void SetTimelineMode() { progress.animation_mode = AnimationData::MODE_TIMELINE; } // after `PlayTo`
    void SetFollowMode() { progress.animation_mode = AnimationData::MODE_FOLLOW; }

    /// Called when a run ends; with a point below 1, once when the run comes to that share of it.
    void AddCallback(const Listener& listener, double point = 1);

    // Aims it at a place, a size or a turn of its object, for one cycle
    void AnimatePositionTo(double x, double y);
    void AnimateScaleTo(double x, double y);
    void AnimateRotationTo(double degrees);

    bool IsPlaying() const { return state == STAT_PLAY; }
    bool IsPaused() const { return state == STAT_PAUSE; }
    bool IsFinished() const { return state == STAT_FINISHED || (state == STAT_STOP && was_played); }
    bool IsActivated() const { return state != STAT_STOP || was_played; } // its pose counts
    /// True when a run never ends: it repeats without end, or it has no speed.
    bool IsEndless() const { return repeat <= 0 || !((was_started ? progress.speed : speed) > 0); }
    bool BouncingBack() const { return progress.anim_bouncing; }
    /// The share of the run that is done: 1 at its end, 0 at that of a bouncing one; -1 when it is endless.
    double Completed() const;
    double CycleCompleted() const { return progress.completed / progress.limit; }
    double CycleSeconds() const { return speed_modifier / progress.speed; }
    double CycleSecondsLeft() const { return CycleSeconds() * (1 - progress.completed); }
    double TotalSeconds() const { return CycleSeconds() * repeat; }
    double TotalSecondsLeft() const { return CycleSeconds() * (progress.repeat + progress.completed); }
    void SetCycleSeconds(double seconds);
    void SetTotalSeconds(double seconds);

    const std::string& Keyword() const; // of its kind
    bool HasType(std::string_view field) const;
    std::string GetDefault(std::string_view key) const; // of a parameter, as settings have it

    /// False while it has hidden its object, which then takes no touch.
    virtual bool AcceptsTouches() const;
    /// Draws the pose of the current progress without a start.
    virtual void Preheat();

    bool enabled = true; // others don't start
    State state = STAT_STOP;
    std::string type; // the field that it serves
    AnimationData progress;
    Listener completed_callback;
    bool lock_active = false;
    bool lock_playing = false;
    bool was_played = false; // a run has ended by stopping
    Runtime::Point position_offset;
    Runtime::Ref<Runtime::Shape> object_mask; // of kinds that mask
    bool needs_preheat = false;
    std::optional<std::string> preset_keyword; // of the setting that it was built from
    const AnimationKind& kind;
    double speed_modifier;
    unsigned affect;
    Runtime::Weak<AnimatedObject> object;
    Runtime::Weak<Runtime::Clip> object_child; // whose frame the frame kinds choose
    bool stay_active = true;

protected:
    // Hooks, in the order in which they run
    virtual void SetInitValues() {}   // once it has its parameters
    virtual void SetStartValues() {}  // a run begins
    virtual void SetCycleValues() {}  // a further cycle begins
    virtual void PlayFrame(double) {} // draws the pose; takes the step's seconds
    virtual void SetCycleEndValues() {}

    void CheckProgress(); // ends the cycle, or the run, when it is time
    /// Unscaled, and without the mask that another animation may have put on it.
    static Runtime::Rect OwnBounds(AnimatedObject& owner);
    /// The object's own size, made larger by `scale`.
    Runtime::Point ScaleBoundSize() const;
    void ClearMask();

private:
    void CopyTiming();
    double UpdateTimeout(double dt);
    void NextCycle(double limit, double cycles_to_come);
    void EndRun();
    void CheckCallbacks();

    std::map<double, Listener> intermediate_callbacks; // by the share of the run
    double last_callback = -1;
    bool was_started = false; // from then on `progress.speed` counts, also when a kind has set it to 0
};

} // namespace Velm::Kivoro
