/*
 * Builds the flat lists of bones and parts from a nested description, adjusted by the differences
 * of a look. `AddBone` walks the tree and writes sided bones twice, with a suffix on each name.
 * Links by name are resolved after the walk, since a name may refer to something written further
 * down. Sorting the parts comes last because it changes their indices. Elsewhere bones and parts
 * refer to each other by index, so the order of these steps matters.
 */
#include "content/skeleton/Rig.h"

#include "runtime/base/Text.h"

#include <algorithm>
#include <sstream>

namespace Content::Skeleton
{

namespace
{

constexpr const char* RIGHT = ".right";
constexpr const char* LEFT = ".left";

std::vector<std::string> Words(const std::string& text)
{
    std::istringstream stream(text);
    return {std::istream_iterator<std::string>(stream), {}};
}

template <class Things>
std::vector<int> Find(const Things& things, const std::string& name)
{
    std::vector<int> found;
    // Callers rely on this order, in which the right one precedes the left: they take the front of
    // the list for one side and the back for the other. "arm" finds "arm.right" and "arm.left",
    // while "arm.left" finds itself.
    for (const std::string& full : {name, name + RIGHT, name + LEFT})
        for (size_t i = 0; i < things.size(); i++)
            if (things[i].name == full)
                found.push_back(int(i));
    return found;
}

template <class Things>
void Pair(Things& things)
{
    for (size_t i = 0; i < things.size(); i++) {
        std::string name = things[i].name;
        if (name.ends_with(RIGHT))
            name = Runtime::Text::Replace(name, RIGHT, LEFT);
        else
            name = Runtime::Text::Replace(name, LEFT, RIGHT);
        // A name without a suffix stays as it is, so a middle bone or part is its own twin. A name
        // with a suffix needs its counterpart in the list, since `front` requires a result.
        things[i].twin = Find(things, name).front();
    }
}

Point ReadPoint(const Element& element, const std::string& text)
{
    std::istringstream stream(text);
    Point point;
    if (!text.empty() && !(stream >> point.x >> point.y))
        element.Fail("\"" + text + "\" is no place");
    return point;
}

} // namespace

Placement Mirrored(Placement placement)
{
    // Reflects left and right: x 10, y 5 and 30 degrees become x -10, y 5 and -30 degrees. Doing
    // this to each bone in its parent's coordinates mirrors the whole limb.
    placement.x = -placement.x;
    placement.rotation = -placement.rotation;
    return placement;
}

Rig::Rig(const Element& description, const Element& look)
{
    for (const Element& bone : look.Children("bone"))
        differences.emplace(bone.Text("name"), bone);
    for (const Element& bone : description.Children("bone"))
        AddBone(bone, -1, Side::MIDDLE);
    for (const auto& [name, difference] : differences)
        if (FindBones(name).empty())
            difference.Fail("the rig has no bone " + name);
    Pair(bones);
    Pair(parts);
    // Waits until the bones are complete, because a bone may reach for one that is written after
    // it.
    for (const auto& [bone, name] : reached)
        bones[size_t(bone)].reaches = FindBeside(description, name, bones[size_t(bone)].name);
    for (Part& part : parts)
        if (!part.until.empty())
            FindChain(description, part);
    for (const Element& order : description.Children("order"))
        PutInOrder(order);
}

std::vector<int> Rig::FindBones(const std::string& name) const
{
    return Find(bones, name);
}

std::vector<int> Rig::FindParts(const std::string& name) const
{
    return Find(parts, name);
}

void Rig::AddBone(const Element& element, int parent, Side side)
{
    element.Expect({"name", "x", "y", "rotation", "tip", "reaches", "sides", "swing", "damping", "hangs"});
    element.ExpectChildren({"bone", "part"});
    // Both calls pass a side on, and the children inherit it, so a `sides` flag further down
    // doesn't split a limb again.
    if (side == Side::MIDDLE && element.Flag("sides")) {
        AddBone(element, parent, Side::LEFT);
        AddBone(element, parent, Side::RIGHT);
        return;
    }
    const std::string name = element.Text("name");
    const auto difference = differences.find(name);
    const auto number = [&](const char* key, double fallback) {
        const double own = element.Number(key, fallback);
        // The look's number wins, then the rig's, then the fallback. The look is searched by the
        // name without suffix, so one entry changes both sides.
        return difference == differences.end() ? own : difference->second.Number(key, own);
    };
    Bone bone;
    bone.name = name + (side == Side::RIGHT ? RIGHT : side == Side::LEFT ? LEFT : "");
    bone.parent = parent;
    bone.rest.x = number("x", 0);
    bone.rest.y = number("y", 0);
    bone.rest.rotation = Runtime::ToRadians(number("rotation", 0));
    bone.tip = ReadPoint(element, element.Text("tip"));
    bone.swing = number("swing", 0);
    bone.damping = number("damping", bone.damping);
    bone.hangs = number("hangs", 0);
    if (difference != differences.end())
        difference->second.Expect({"name", "x", "y", "rotation", "swing", "damping", "hangs"});
    // Comes after the look's changes, so both the rig and the look give their numbers for the
    // right side.
    if (side == Side::LEFT) {
        bone.rest = Mirrored(bone.rest);
        bone.tip.x = -bone.tip.x;
    }
    if (bone.swing > 0 && !(bone.tip.Length() > 0))
        element.Fail("what swings needs a tip");
    // Children get an index rather than a reference, because the list may move in memory as it
    // grows. Storing the bone before its children also puts parents first, which `Puppet::Places`
    // needs.
    const int index = int(bones.size());
    if (element.Has("reaches"))
        reached[index] = element.Text("reaches");
    bones.push_back(std::move(bone));
    for (const Element& child : element.Children())
        child.Name() == "bone" ? AddBone(child, index, side) : AddPart(child, index, side);
}

void Rig::AddPart(const Element& element, int bone, Side side)
{
    element.Expect({"name", "pictures", "mirror", "until", "hidden"});
    Part part;
    part.name = element.Text("name") + (side == Side::RIGHT ? RIGHT : side == Side::LEFT ? LEFT : "");
    part.bone = bone;
    part.pictures = Words(element.Text("pictures"));
    // The right side's pictures are reused flipped for the left, unless the part says "no".
    part.is_mirrored = side == Side::LEFT && element.Text("mirror") != "no";
    part.is_hidden = element.Flag("hidden");
    part.until = element.Text("until");
    if (part.pictures.empty())
        element.Fail("a part needs pictures");
    parts.push_back(std::move(part));
}

/// Returns the bone called `name` that is on the same side as the bone or part called `other`.
int Rig::FindBeside(const Element& description, const std::string& name, const std::string& other) const
{
    const std::vector<int> found = FindBones(name);
    if (found.empty())
        description.Fail(other + " names a bone " + name + ", which is not there");
    // For "arm.left", the name "hand" gives "hand.left". A bone without sides is both front and
    // back, so either side finds it.
    return other.ends_with(LEFT) ? found.back() : found.front();
}

void Rig::FindChain(const Element& description, Part& part) const
{
    for (int bone = FindBeside(description, part.until, part.name); bone >= 0;
         bone = bones[size_t(bone)].parent) {
        // The walk goes up from the far end, so inserting at the front leaves the chain running
        // from the part's own bone down to `until`. A part on "upper" until "hand" may get upper,
        // lower, hand.
        part.bends.insert(part.bends.begin(), bone);
        if (bone == part.bone)
            return;
    }
    description.Fail(part.until + " hangs on no bone of " + part.name);
}

/// Parts that the order doesn't list go in front, in the order in which they are written.
void Rig::PutInOrder(const Element& order)
{
    std::vector<Part> sorted;
    for (const std::string& name : Words(order.Content())) {
        const std::vector<int> found = FindParts(name);
        if (found.empty())
            order.Fail("there is no part " + name);
        for (size_t i = found.size(); i-- > 0;) // the left one first
            sorted.push_back(parts[size_t(found[i])]);
    }
    // Compares names because the indices no longer match between the two lists.
    for (const Part& part : parts)
        if (std::none_of(sorted.begin(), sorted.end(), [&](auto& other) { return other.name == part.name; }))
            sorted.push_back(part);
    parts = std::move(sorted);
    // The twins were indices into the old order and have to be found again. The `bends` stay
    // valid, since they refer to bones.
    Pair(parts);
}

} // namespace Content::Skeleton
