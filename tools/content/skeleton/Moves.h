#pragma once

#include "content/skeleton/Curve.h"
#include "content/skeleton/Rig.h"

namespace Content::Skeleton
{

/// The combined effect of moves on a rig at one moment.
struct Stance
{
    struct Offset
    {
        double x = 0, y = 0;
        double rotation = 0; // degrees
        double scale_x = 1, scale_y = 1;
        double shade = 0; // darkens the bone's parts
        double alpha = 1;
        int under = -1; // a part to draw it behind, or -1 for the normal order
    };
    explicit Stance(const Rig& rig)
        : bones(rig.Bones().size())
    {
        for (const Part& part : rig.Parts())
            pictures.push_back(part.is_hidden ? -1 : 0);
    }

    std::vector<Offset> bones;
    std::vector<int> pictures; // the picture index of each part, or -1 if it is hidden
};

class Moves;

/// Named moves that many animations can use.
class Gestures
{
public:
    Gestures(const Element& description, const Rig& rig);

    struct Gesture
    {
        std::shared_ptr<const Moves> moves;
        double frames = 0; // 0 for a pose, whose duration and strength each animation chooses
        bool has_sides = false;
    };
    const Gesture* Find(const std::string& name) const;

private:
    std::map<std::string, Gesture> gestures;
};

/// The moves of an animation, gesture or pose. Each child element moves a bone or uses a gesture.
class Moves
{
public:
    Moves(const Element& element, const Rig& rig, const Gestures& gestures, double loop);

    /// Adds the moves at `frame` to a stance. A negative amount mirrors a pose that has sides.
    void AddTo(Stance& stance, double frame, double amount = 1, bool mirrored = false) const;

private:
    struct Move // moves one bone
    {
        int bone = 0;
        bool mirrored = false;
        double later = 0; // a delay in frames
        Curve x, y, rotation, scale_x, scale_y, squash, shade, alpha;
        int under = -1;
    };
    struct Showing // chooses the pictures of one part
    {
        int part = 0;
        Steps pictures;
    };
    struct Use // plays a gesture
    {
        const Gestures::Gesture* gesture;
        Curve amount;
        std::vector<double> starts;
    };
    void AddBones(const Element& element, const std::vector<int>& found);
    void AddUse(const Element& element, const Gestures::Gesture& gesture);

    const Rig& rig;
    double loop;
    std::vector<Move> moves;
    std::vector<Showing> showings;
    std::vector<Use> uses;
};

} // namespace Content::Skeleton
