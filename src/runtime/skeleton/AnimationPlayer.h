#pragma once

#include "Pose.h"

#include <memory>

namespace Runtime
{

class Armature;

/// Plays the animations of one armature: as a rule one at a time, each fading in from the pose that stands.
///
/// Animations on a higher layer hide those below on all that they move. A name that the skeleton lacks
/// changes nothing.
class AnimationPlayer
{
public:
    static constexpr double OWN_FADE = -1;
    static constexpr int FOREVER = -1;
    static constexpr int OWN_COUNT = -2; // as often as the skeleton says

    /// What ends when an animation begins.
    enum class Ends
    {
        NOTHING,
        SAME_LAYER,
        SAME_GROUP,
        SAME_LAYER_AND_GROUP,
        ALL
    };

    /// In the order of the skeleton.
    const std::vector<std::string>& Names() const;
    const AnimationData* Find(const std::string& name) const; // null when there is none
    /// What a new armature plays; "" for one without animations.
    const std::string& DefaultName() const;

    /// Starts an animation from its beginning, also one that plays already. A count of 0 plays without end,
    /// as `FOREVER` does. False when there is none of that name.
    bool FadeIn(const std::string& name, double seconds = OWN_FADE, int play_count = OWN_COUNT, int layer = 0,
                const std::string& group = "", Ends ends = Ends::SAME_LAYER_AND_GROUP);
    /// The same at once, in place of all that plays.
    bool Play(const std::string& name, int play_count = OWN_COUNT);

    /// Halts an animation where it stands; the last one started for "".
    void Stop(const std::string& name = "");
    /// Goes on with one that was stopped.
    void Resume(const std::string& name = "");

    /// The last animation started still runs: it was not stopped and has not come to its end.
    bool IsPlaying() const;
    const std::string& LastName() const; // "" before the first

    /// How fast all animations play; 1 is the skeleton's own speed. Values below 0 are ignored.
    double Speed() const { return speed; }
    void SetSpeed(double factor);

private:
    friend class Armature;
    struct Playing;
    /// Either something on a frame or an animation's end.
    struct Report
    {
        const FrameEvent* event = nullptr;
        const AnimationData* completed = nullptr;
    };

    AnimationPlayer(Armature& armature, const ArmatureData& data);
    ~AnimationPlayer();

    /// False when nothing has moved.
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
    std::vector<std::unique_ptr<Playing>> playing; // from the highest layer down, the last started last
    std::vector<std::unique_ptr<Playing>> spare;
    std::vector<bool> chosen; // slots, while one animation takes over from another
    Playing* last = nullptr;
    double speed = 1;
    std::vector<Report> reports; // for the armature to deliver once it stands
};

} // namespace Runtime
