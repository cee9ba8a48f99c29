#pragma once

#include "Pose.h"

#include <memory>

namespace Runtime
{

class Armature;

/// Plays the animations of one armature, usually one at a time. Each fades in from the current pose.
///
/// An animation on a higher layer overrides lower layers in everything that it animates. An unknown animation
/// name is ignored.
class AnimationPlayer
{
public:
    static constexpr double OWN_FADE = -1;
    static constexpr int FOREVER = -1;
    static constexpr int OWN_COUNT = -2; // use the play count from the skeleton's data

    /// Which running animations end when a new one starts.
    enum class Ends
    {
        NOTHING,
        SAME_LAYER,
        SAME_GROUP,
        SAME_LAYER_AND_GROUP,
        ALL
    };

    /// Returns the names of the animations, in the order of the skeleton's document.
    const std::vector<std::string>& Names() const;
    const AnimationData* Find(const std::string& name) const; // null when there is none
    /// Returns the animation that a new armature plays, or "" if it has no animations.
    const std::string& DefaultName() const;

    /// Starts an animation from its beginning, even if it is already playing. A count of 0 loops forever,
    /// like `FOREVER`. Returns false for an unknown name.
    bool FadeIn(const std::string& name, double seconds = OWN_FADE, int play_count = OWN_COUNT, int layer = 0,
                const std::string& group = "", Ends ends = Ends::SAME_LAYER_AND_GROUP);
    /// Like `FadeIn`, but without a fade, and it ends all other animations.
    bool Play(const std::string& name, int play_count = OWN_COUNT);

    /// Pauses an animation at its current frame. "" means the one that was started last.
    void Stop(const std::string& name = "");
    /// Continues an animation that was stopped.
    void Resume(const std::string& name = "");

    /// Returns true if the animation that was started last has neither been stopped nor ended.
    bool IsPlaying() const;
    /// Returns the seconds until that animation ends: 0 if it isn't playing, and infinity if it loops
    /// forever.
    double SecondsLeft() const;
    const std::string& LastName() const; // "" if none has been started

    /// How fast all animations play; 1 is the skeleton's own speed. Values below 0 are ignored.
    double Speed() const { return speed; }
    void SetSpeed(double factor);

private:
    friend class Armature;
    struct Playing;
    /// Either a frame event or the end of an animation.
    struct Report
    {
        const FrameEvent* event = nullptr;
        const AnimationData* completed = nullptr;
    };

    AnimationPlayer(Armature& armature, const ArmatureData& data);
    ~AnimationPlayer();

    /// Returns false if nothing has moved.
    bool Advance(double seconds);
    void Mix(Pose& pose) const;

    std::unique_ptr<Playing> NewPlaying();
    void Put(std::unique_ptr<Playing> started);
    Playing* FindPlaying(const std::string& name) const;
    void Move(Playing& moving, double frames);
    void Pass(const AnimationData& animation, double from, double to);
    void ShowKeys(Playing& shown);
    void ShowAtRest(const AnimationData& ended, const AnimationData& now);

    Armature& armature;
    const ArmatureData& data;
    std::vector<std::unique_ptr<Playing>> playing; // highest layer first; within a layer, the newest last
    std::vector<std::unique_ptr<Playing>> spare;
    std::vector<bool> chosen; // scratch flags per slot, used while one animation replaces another
    Playing* last = nullptr;
    double speed = 1;
    std::vector<Report> reports; // the armature delivers them after it has updated its pose
};

} // namespace Runtime
