/*
 * Builds one armature's shared data from its parsed document, resolving names to indexes on the
 * way. Bones are read first, because slots and reaches look them up by name, then slots, reaches
 * and displays. Animations come last, because their reader is given the data read so far. The same
 * order fixes the pose layout: three channels per bone, one per slot, two per reach, then those of
 * the meshes. ArmatureData computes channel numbers from that layout, so a channel added in
 * between would shift those that follow.
 */
#include "ArmatureReader.h"

#include "AnimationReader.h"
#include "Fields.h"
#include "MeshReader.h"

#include "runtime/base/Error.h"

namespace Runtime
{

namespace
{

/// The order in which every bone comes after its parent. Throws when one is its own ancestor.
std::vector<int> ParentsFirst(const std::vector<int>& parents)
{
    // `order` is both the result and the queue of a breadth-first walk from the roots. Bones on a
    // cycle, and those below one, are never reached, so a short result reveals them. Parents {2,
    // -1, 1} give the order 1, 2, 0.
    std::vector<std::vector<int>> children(parents.size());
    std::vector<int> order;
    for (size_t i = 0; i < parents.size(); i++)
        (parents[i] < 0 ? order : children[size_t(parents[i])]).push_back(int(i));
    for (size_t next = 0; next < order.size(); next++)
        for (const int child : children[size_t(order[next])])
            order.push_back(child);
    if (order.size() < parents.size())
        throw Error("a bone is its own ancestor");
    return order;
}

/// Returns the skin that armatures use, which lists the displays of each slot.
const Value& FindSkin(const Value& skins)
{
    for (const Value& skin : skins.Items())
        if (Fields::Text(skin, "name").empty() || Fields::Text(skin, "name") == "default")
            return skin;
    return skins[0];
}

/// Returns the first animation that a list of actions starts.
std::string FirstToPlay(const Value& actions)
{
    std::vector<FrameEvent> events;
    ReadEvents(actions, FrameEvent::Kind::PLAY, events);
    for (const FrameEvent& event : events)
        if (event.kind == FrameEvent::Kind::PLAY)
            return event.name;
    return {};
}

} // namespace

void SkeletonSource::Count(size_t steps)
{
    constexpr size_t MOST = 16 << 20;
    // The total belongs to the source, so the limit of 16,777,216 steps holds for all armatures
    // read through it together, not for each one.
    counted += steps;
    if (counted > MOST)
        throw Error("it is too large");
}

Placement ReadPlacement(const Value& transform)
{
    Placement placement;
    placement.x = Fields::Real(transform, "x");
    placement.y = Fields::Real(transform, "y");
    placement.scale_x = Fields::Real(transform, "scX", 1);
    placement.scale_y = Fields::Real(transform, "scY", 1);
    if (transform["rotate"].IsNone() && transform["skew"].IsNone()) {
        // This form gives each axis its own angle in degrees, and the skew is their difference
        // brought within half a turn. With skX 350 and skY -5 the rotation is -5, and the
        // difference of 355 becomes a skew of -5.
        const double down = Fields::Real(transform, "skX"), across = Fields::Real(transform, "skY");
        placement.rotation = ToRadians(across);
        placement.skew = ToRadians(std::remainder(down - across, 360));
    } else {
        placement.rotation = ToRadians(Fields::Real(transform, "rotate"));
        placement.skew = ToRadians(Fields::Real(transform, "skew"));
    }
    return placement;
}

ColorTransform ReadColour(const Value& colour)
{
    const auto share = [&](const char* key) { return Fields::Real(colour, key, 100) / 100; };
    const auto offset = [&](const char* key) { return Fields::Real(colour, key); };
    return {share("rM"),  share("gM"),  share("bM"),  share("aM"),
            offset("rO"), offset("gO"), offset("bO"), offset("aO")};
}

ArmatureData ArmatureReader::Read(const Value& armature)
{
    data.name = Fields::Text(armature, "name");
    ReadBones(armature["bone"]);
    ReadSlots(armature["slot"]);
    ReadReaches(armature["ik"]);
    const Value& skin = FindSkin(armature["skin"]);
    ReadDisplays(skin);

    const double rate = Fields::Real(armature, "frameRate");
    AnimationReader animations(source, data, Fields::Text(skin, "name"), rate > 0 ? rate : source.frame_rate);
    for (const Value& animation : armature["animation"].Items())
        animations.Read(animation);

    for (const AnimationData& animation : data.animations)
        data.animation_names.push_back(animation.name);
    const std::vector<std::string>& names = data.animation_names;
    data.default_animation = FirstToPlay(armature["defaultActions"]);
    // The action can name an animation that this armature lacks. The first animation then stands
    // in, or an empty name if there are none.
    if (std::find(names.begin(), names.end(), data.default_animation) == names.end())
        data.default_animation = names.empty() ? "" : names.front();
    // This moves the result out of the reader, while `bones` and `places` keep their entries, so
    // each armature needs a reader of its own.
    return std::move(data);
}

int ArmatureReader::FindBone(const std::string& name) const
{
    const auto found = bones.find(name);
    return found == bones.end() ? -1 : found->second;
}

void ArmatureReader::ReadBones(const Value& list)
{
    const std::vector<Value>& items = list.Items();
    // The values are positions in the document for now, which is what the parent lookup below
    // needs. If names repeat, the first bone keeps the name.
    for (size_t i = 0; i < items.size(); i++)
        bones.emplace(Fields::Text(items[i], "name"), int(i));
    std::vector<int> parents;
    parents.reserve(items.size());
    for (const Value& item : items)
        parents.push_back(item["parent"].IsText() ? FindBone(Fields::Text(item, "parent")) : -1);

    places.resize(items.size());
    for (const int i : ParentsFirst(parents)) {
        const Value& item = items[size_t(i)];
        const int parent = parents[size_t(i)];
        // Since parents come first, the parent's entry in `places` is already filled in when its
        // child asks for it.
        places[size_t(i)] = int(data.bones.size());
        BoneData bone;
        bone.name = Fields::Text(item, "name");
        bone.parent = parent < 0 ? -1 : places[size_t(parent)];
        bone.length = Fields::Real(item, "length");
        bone.rest = ReadPlacement(item["transform"]);
        bone.follows_place = Fields::Flag(item, "inheritTranslation", true);
        bone.follows_turn = Fields::Flag(item, "inheritRotation", true);
        bone.follows_scale = Fields::Flag(item, "inheritScale", true);
        bone.follows_mirror = Fields::Flag(item, "inheritReflection", true);
        data.bones.push_back(std::move(bone));
        for (int channel = 0; channel < 3; channel++)
            data.AddChannel(2);
    }
    // From here on names lead to positions in `data.bones`, so slots and reaches must be read
    // after this.
    for (auto& [name, bone] : bones)
        bone = places[size_t(bone)];
}

/// Slots are drawn in list order, unless they have a "z" value as in version 4.
void ArmatureReader::ReadSlots(const Value& list)
{
    std::vector<Value> items = list.Items();
    // The sort must be stable: slots without a "z" all count as 0 and have to keep their list
    // order.
    std::ranges::stable_sort(items, {}, [](const Value& item) { return Fields::Whole(item, "z"); });
    for (const Value& item : items) {
        SlotData slot;
        slot.name = Fields::Text(item, "name");
        slot.bone = FindBone(Fields::Text(item, "parent"));
        slot.display = Fields::Whole(item, "displayIndex");
        slot.colour = ReadColour(item["color"]);
        data.slots.push_back(std::move(slot));
        data.AddChannel(8);
    }
}

void ArmatureReader::ReadReaches(const Value& list)
{
    for (const Value& item : list.Items()) {
        ReachData reach;
        reach.name = Fields::Text(item, "name");
        reach.bone = FindBone(Fields::Text(item, "bone"));
        reach.target = FindBone(Fields::Text(item, "target"));
        // A skipped entry must add no channels either, since WeightOf and BendOf count two for
        // each entry of `data.reaches`.
        if (reach.bone < 0 || reach.target < 0)
            continue;
        source.Count(data.bones.size());
        // A bone without a parent has nothing to turn with it, so `root` stays -1 and the bone
        // reaches alone.
        if (Fields::Whole(item, "chain") > 0)
            reach.root = data.bones[size_t(reach.bone)].parent;
        reach.bends_clockwise = Fields::Flag(item, "bendPositive", true);
        reach.weight = Fields::Real(item, "weight", 1);
        data.reaches.push_back(reach);
        data.AddChannel(1);
        data.AddChannel(1);
    }
}

void ArmatureReader::ReadDisplays(const Value& skin)
{
    std::unordered_map<std::string, const std::vector<Value>*> displays;
    for (const Value& slot : skin["slot"].Items())
        displays.emplace(Fields::Text(slot, "name"), &slot["display"].Items());
    for (SlotData& slot : data.slots) {
        const auto found = displays.find(slot.name);
        if (found == displays.end())
            continue;
        // Mesh names are only matched within one slot, so channels aren't shared across slots.
        pushed.clear();
        for (const Value& item : *found->second) {
            // Displays without a picture are kept as well, so that an index into the document's
            // list stays right.
            slot.displays.push_back(ReadDisplay(item));
            if (Fields::Text(item, "type") == "mesh")
                AddMesh(slot.displays.back(), item, *found->second);
        }
    }
}

DisplayData ArmatureReader::ReadDisplay(const Value& item) const
{
    DisplayData display;
    display.name = Fields::Text(item, "name");
    display.matrix = ReadPlacement(item["transform"]).ToMatrix();
    const std::string& type = Fields::Text(item, "type");
    const std::string& path = Fields::Text(item, item["path"].IsText() ? "path" : "name");
    if (type == "armature") {
        const auto nested = source.armatures.find(path);
        display.armature = nested == source.armatures.end() ? -1 : nested->second;
        display.animation = FirstToPlay(item["actions"]);
        display.follows_animations = Fields::Flag(item, "inheritAnimation", true);
    }
    if (!type.empty() && type != "image" && type != "mesh")
        return display;
    display.region = source.atlas.Find(path);
    if (!display.region)
        return display;
    const Point size = display.region->ImageSize();
    const Value& pivot = item["pivot"];
    // The pivot is a fraction of the untrimmed size and becomes the origin. By default a 100 by 60
    // image is moved by -50 and -30, which centres it.
    display.image = display.region->ToImage().Translate(-size.x * Fields::Real(pivot, "x", 0.5),
                                                        -size.y * Fields::Real(pivot, "y", 0.5));
    return display;
}

/// A mesh may share the vertices of another mesh in the slot, and is then deformed along with it.
void ArmatureReader::AddMesh(DisplayData& display, const Value& item, const std::vector<Value>& siblings)
{
    if (!display.region)
        return;
    source.Count(siblings.size());
    const std::string& lender = Fields::Text(item, "share");
    const Value* shape = &item;
    // The outline comes from the lender, but the texture pixels from this display's own region. An
    // unknown lender leaves the mesh with its own markup.
    for (const Value& sibling : siblings)
        if (!lender.empty() && Fields::Text(sibling, "name") == lender)
            shape = &sibling;
    MeshData mesh = ReadMesh(*shape, *display.region, places);

    const int size = 2 * int(mesh.corners.size());
    const bool is_pushed_along = !lender.empty() && Fields::Flag(item, "inheritDeform", true);
    const auto [known, is_new] = pushed.emplace(is_pushed_along ? lender : display.name, 0);
    // A channel fits only meshes with the same number of vertices, at two numbers each: 5 vertices
    // need 10. A mismatch gets a new channel, which later meshes with the same key then use.
    if (is_new || data.channels[size_t(known->second)].size != size)
        known->second = data.AddChannel(size);
    mesh.channel = known->second;
    display.mesh = int(data.meshes.size());
    data.meshes.push_back(std::move(mesh));
}

} // namespace Runtime
