#pragma once

#include "content/Element.h"

#include "runtime/skeleton/ArmatureData.h"

#include <map>

namespace Content::Skeleton
{

using Runtime::Matrix;
using Runtime::Placement;
using Runtime::Point;

/// A pair of bones is described for the right side, and the left one is its mirror image. They are called
/// "arm.right" and "arm.left", and "arm" means both.
struct Bone
{
    std::string name;
    int parent = -1;  // a parent always comes before its children
    int twin = -1;    // the bone on the other side, or itself if it isn't one of a pair
    Placement rest;   // in the parent's coordinates
    Point tip;        // its other end
    int reaches = -1; // the bone that its tip turns and stretches to reach, or -1

    double swing = 0;     // swings per second of a soft bone; 0 for a stiff one
    double damping = 0.3; // at 1 it doesn't overshoot
    double hangs = 0;     // at 1 it keeps its direction however the figure turns
};

/// A slot on a bone that shows one of its pictures at a time.
struct Part
{
    std::string name;
    int bone = 0;
    int twin = -1;
    std::vector<std::string> pictures;
    bool is_mirrored = false;
    bool is_hidden = false; // until an animation shows a picture
    std::string until;      // the last bone that bends it, "" when it is stiff
    std::vector<int> bends; // the chain of bones from `bone` to `until`
};

/// The bones of a description and the parts attached to them. A look may override the bones' numbers.
class Rig
{
public:
    Rig(const Element& description, const Element& look);

    const std::vector<Bone>& Bones() const { return bones; }
    const std::vector<Part>& Parts() const { return parts; } // from the back to the front

    /// Returns the bone with that name, or both bones of a pair, the right one first.
    std::vector<int> FindBones(const std::string& name) const;
    std::vector<int> FindParts(const std::string& name) const;

private:
    enum class Side
    {
        MIDDLE,
        RIGHT,
        LEFT
    };
    void AddBone(const Element& element, int parent, Side side);
    void AddPart(const Element& element, int bone, Side side);
    int FindBeside(const Element& description, const std::string& name, const std::string& other) const;
    void FindChain(const Element& description, Part& part) const;
    void PutInOrder(const Element& order);

    std::map<std::string, Element> differences; // the look's overrides, by bone name
    std::map<int, std::string> reached;
    std::vector<Bone> bones;
    std::vector<Part> parts;
};

/// Returns the placement mirrored horizontally.
Placement Mirrored(Placement placement);

} // namespace Content::Skeleton
