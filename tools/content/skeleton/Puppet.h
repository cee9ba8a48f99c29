#pragma once

#include "content/skeleton/Moves.h"

namespace Content::Skeleton
{

/// How a figure stands in one frame, each bone in the coordinates of `Puppet::ParentOf`.
struct Frame
{
    std::vector<Placement> bones;
    Stance stance;
};

/// Plays the moves of an animation and adds what follows from them: limbs that reach, a hand that holds on,
/// and soft things that swing after the rest.
class Puppet
{
public:
    static constexpr double RATE = 60; // frames a second

    Puppet(const Rig& rig, const Gestures& gestures);

    /// What is reached for hangs on what reaches, whatever the rig says.
    int ParentOf(int bone) const { return parents[size_t(bone)]; }

    Frame AtRest() const;
    /// An animation with the moves that a look adds to it. One frame more than its length: a loop ends as it
    /// began.
    std::vector<Frame> Play(const Element& animation, const std::vector<Element>& additions) const;

private:
    struct Hold // moves the whole figure so that a bone stays where another one is
    {
        int bone = 0, at = 0;
        Curve amount;
    };
    struct Wind // what it adds to the speed of soft things in a second, in units
    {
        Curve x, y;
        double flutter = 0; // how unsteady it is, 0 to 1
    };
    struct Score
    {
        Score(const Element& animation, const std::vector<Element>& additions, const Puppet& puppet);
        void Add(const Element& element, const Puppet& puppet);

        double frames;
        double loop; // as long, or 0
        std::vector<Moves> moves;
        std::vector<Hold> holds;
        std::vector<Wind> winds;
    };
    /// The tips of all that swings. They have weight, and only then follow their bones.
    struct Soft
    {
        Point place, speed; // in units and seconds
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
    std::vector<double> directions; // from the bones to their tips when the figure rests
};

} // namespace Content::Skeleton
