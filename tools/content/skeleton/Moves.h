#pragma once

#include "content/skeleton/Curve.h"
#include "content/skeleton/Rig.h"

namespace Content::Skeleton
{

/// What moves do to a rig at one moment.
struct Stance
{
    struct Offset
    {
        double x = 0, y = 0;
        double rotation = 0; // degrees
        double scale_x = 1, scale_y = 1;
        double shade = 0; // darkens what hangs on the bone
        double alpha = 1;
        int under = -1; // the part behind which it lies, when that is not its place in the order
    };
    explicit Stance(const Rig& rig)
        : bones(rig.Bones().size())
    {
        for (const Part& part : rig.Parts())
            pictures.push_back(part.is_hidden ? -1 : 0);
    }

    std::vector<Offset> bones;
    std::vector<int> pictures; // of each part, -1 for none
};

class Moves;

/// Moves with a name, for use in many animations.
class Gestures
{
public:
    Gestures(const Element& description, const Rig& rig);

    struct Gesture
    {
        std::shared_ptr<const Moves> moves;
        double frames = 0; // 0 for a pose, which animations hold as long and as strongly as they like
        bool has_sides = false;
    };
    const Gesture* Find(const std::string& name) const;

private:
    std::map<std::string, Gesture> gestures;
};

/// Everything that an animation, a gesture or a pose does: an element for each bone, or for a gesture that it
/// is made of.
class Moves
{
public:
    Moves(const Element& element, const Rig& rig, const Gestures& gestures, double loop);

    /// Adds them to a stance. A pose with sides and an amount below 0 is its own mirror image.
    void AddTo(Stance& stance, double frame, double amount = 1, bool mirrored = false) const;

private:
    struct Move // of one bone
    {
        int bone = 0;
        bool mirrored = false;
        double later = 0; // frames
        Curve x, y, rotation, scale_x, scale_y, squash, shade, alpha;
        int under = -1;
    };
    struct Showing // of one part
    {
        int part = 0;
        Steps pictures;
    };
    struct Use // of a gesture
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
