#pragma once

#include "content/Element.h"

#include "runtime/skeleton/ArmatureData.h"

#include <map>

namespace Content::Skeleton
{

using Runtime::Matrix;
using Runtime::Placement;
using Runtime::Point;

/// A bone of two sides is described for the right one; the left one is its mirror image. They are called
/// "arm.right" and "arm.left", and "arm" means both.
struct Bone
{
    std::string name;
    int parent = -1;  // comes before its children
    int twin = -1;    // on the other side; itself in the middle
    Placement rest;   // in the parent's coordinates
    Point tip;        // its other end
    int reaches = -1; // turns and stretches so that its tip lies on this bone

    double swing = 0;     // times a second, for a soft thing that comes after; 0 for a stiff one
    double damping = 0.3; // 1: doesn't swing over
    double hangs = 0;     // 1: keeps pointing the same way, however the figure turns
};

/// A place for pictures on a bone, of which it shows one at a time.
struct Part
{
    std::string name;
    int bone = 0;
    int twin = -1;
    std::vector<std::string> pictures;
    bool is_mirrored = false;
    bool is_hidden = false; // until an animation shows a picture
    std::string until;      // the last bone that bends it, "" when it is stiff
    std::vector<int> bends; // all of these bones, from its own on
};

/// Where the bones are and what hangs on them, as a description tells it. Looks may differ in the numbers.
class Rig
{
public:
    Rig(const Element& description, const Element& look);

    const std::vector<Bone>& Bones() const { return bones; }
    const std::vector<Part>& Parts() const { return parts; } // from the back to the front

    /// One bone, or both of two sides, the right one first.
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

    std::map<std::string, Element> differences; // of the look, by bone
    std::map<int, std::string> reached;
    std::vector<Bone> bones;
    std::vector<Part> parts;
};

/// The same place seen in a mirror.
Placement Mirrored(Placement placement);

} // namespace Content::Skeleton
