#pragma once

#include "content/skeleton/Moves.h"

namespace Content::Skeleton
{

/// A figure's pose in one frame. Each bone is in the coordinates of its `Puppet::ParentOf`.
struct Frame
{
    std::vector<Placement> bones;
    Stance stance;
};

/// Plays the moves of an animation and adds the secondary motion: limbs that reach for a target, a hand that
/// holds on, and soft parts that swing behind.
class Puppet
{
public:
    static constexpr double RATE = 60; // frames a second

    Puppet(const Rig& rig, const Gestures& gestures);

    /// Returns the rig's parent of a bone, except that a target becomes the child of the bone that reaches
    /// for it.
    int ParentOf(int bone) const { return parents[size_t(bone)]; }

    Frame AtRest() const;
    /// Returns the frames of an animation, with the `additions` of a look. There is one frame more than its
    /// length, so a loop ends as it began.
    std::vector<Frame> Play(const Element& animation, const std::vector<Element>& additions) const;

private:
    struct Hold // moves the whole figure to keep `bone` at the position of `at`
    {
        int bone = 0, at = 0;
        Curve amount;
    };
    struct Wind // accelerates soft parts, in units per second squared
    {
        Curve x, y;
        double flutter = 0; // how gusty it is, 0 to 1
    };
    struct Score
    {
        Score(const Element& animation, const std::vector<Element>& additions, const Puppet& puppet);
        void Add(const Element& element, const Puppet& puppet);

        double frames;
        double loop; // equal to `frames` for a loop, otherwise 0
        std::vector<Moves> moves;
        std::vector<Hold> holds;
        std::vector<Wind> winds;
    };
    /// The tip of a swinging bone, simulated as a mass on a spring that lags behind the bone.
    struct Soft
    {
        Point place, speed; // in units and units per second
        bool moves = false;
    };

    Frame Pose(const Score& score, double frame) const;
    void Keep(const Hold& hold, double amount, Frame& frame) const;
    std::vector<Matrix> Places(const Frame& frame) const;
    void Swing(Frame& frame, std::vector<Soft>& soft, const Score& score, double now) const;
    void Swing(Soft& soft, const Bone& bone, double rest, const Matrix& parent, Placement& placement,
               Point wind) const;
    void Reach(Frame& frame) const;

    const Rig& rig;
    const Gestures& gestures;
    std::vector<int> parents;
    std::vector<double> directions; // the angle from each bone to its tip in the rest pose
};

} // namespace Content::Skeleton
