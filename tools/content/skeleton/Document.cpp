#include "content/skeleton/Document.h"

#include <algorithm>
#include <cmath>

namespace Content::Skeleton
{

using Runtime::PI;
using Runtime::Value;

namespace
{

using Numbers = std::vector<double>;

void Fill(Value&) {}

template <class... Rest>
void Fill(Value& map, const char* key, const Value& value, const Rest&... rest)
{
    map.Entries().Set(key, value);
    Fill(map, rest...);
}

/// Builds a map from alternating keys and values.
template <class... Entries>
Value Map(const Entries&... entries)
{
    Value map = Value::NewMap();
    Fill(map, entries...);
    return map;
}

template <class... Items>
Value ListOf(const Items&... items)
{
    const Value all[] = {items...};
    return Value::NewList(Value::List(std::begin(all), std::end(all)));
}

double Short(double number)
{
    return std::round(number * 1000) / 1000;
}

Value List(const Numbers& numbers)
{
    Value::List items;
    for (const double number : numbers)
        items.emplace_back(Short(number));
    return Value::NewList(std::move(items));
}

void Append(Numbers& numbers, std::initializer_list<double> more)
{
    numbers.insert(numbers.end(), more);
}

/// Picks the key frames, leaving out those that linear interpolation reproduces within `tolerance`.
void FindKeys(const std::vector<Numbers>& frames, double tolerance, size_t from, size_t to,
              std::vector<size_t>& keys)
{
    size_t farthest = from;
    double most = tolerance;
    for (size_t i = from + 1; i < to; i++)
        for (size_t j = 0; j < frames[i].size(); j++) {
            const double way = double(i - from) / double(to - from);
            const double off =
                std::abs(frames[i][j] - frames[from][j] - way * (frames[to][j] - frames[from][j]));
            if (off > most) {
                most = off;
                farthest = i;
            }
        }
    if (farthest > from) {
        FindKeys(frames, tolerance, from, farthest, keys);
        FindKeys(frames, tolerance, farthest, to, keys);
    } else {
        keys.push_back(to);
    }
}

bool AreAll(const std::vector<Numbers>& frames, const Numbers& same, double tolerance)
{
    return std::all_of(frames.begin(), frames.end(), [&](const Numbers& frame) {
        return std::equal(frame.begin(), frame.end(), same.begin(),
                          [&](double a, double b) { return std::abs(a - b) <= tolerance; });
    });
}

/// Adds a list of keys to a timeline, unless all frames equal the rest pose.
template <class Write>
void AddKeys(Value& timeline, const char* name, const std::vector<Numbers>& frames, const Numbers& rest,
             double tolerance, const Write& write)
{
    if (AreAll(frames, rest, tolerance))
        return;
    std::vector<size_t> keys = {0};
    if (AreAll(frames, frames[0], tolerance))
        keys.push_back(frames.size() - 1);
    else
        FindKeys(frames, tolerance, 0, frames.size() - 1, keys);
    Value list = Value::NewList();
    for (size_t i = 0; i < keys.size(); i++) {
        Value key = write(frames[keys[i]]);
        key.Entries().Set("duration", int(i + 1 < keys.size() ? keys[i + 1] - keys[i] : 0));
        key.Entries().Set("tweenEasing", 0);
        list.Items().push_back(key);
    }
    timeline.Entries().Set(name, list);
}

/// Returns the keys for a value that changes in steps, such as a picture or the drawing order.
template <class Things, class Write>
Value Changes(const Things& frames, const Write& write)
{
    Value list = Value::NewList();
    size_t from = 0;
    for (size_t i = 1; i <= frames.size(); i++) {
        if (i < frames.size() && frames[i] == frames[from])
            continue;
        Value key = write(frames[from]);
        key.Entries().Set("duration", int(std::min(i, frames.size() - 1) - from));
        list.Items().push_back(key);
        from = i;
    }
    return list;
}

} // namespace

Document::Document(const std::string& name, const Rig& rig, const Puppet& puppet, const Sheet& sheet)
    : name(name)
    , rig(rig)
    , puppet(puppet)
    , sheet(sheet)
    , rest(puppet.AtRest())
    , bones(Value::NewList())
    , slots(Value::NewList())
    , displays(Value::NewList())
    , animations(Value::NewList())
{
    AddBones();
    AddSlots();
}

void Document::AddBones()
{
    for (size_t i = 0; i < rig.Bones().size(); i++) {
        const Placement& at = rest.bones[i];
        const double turn = Short(Runtime::ToDegrees(at.rotation));
        Value bone = Map("name", rig.Bones()[i].name, "transform",
                         Map("x", Short(at.x), "y", Short(at.y), "skX", turn, "skY", turn, "scX",
                             Short(at.scale_x), "scY", Short(at.scale_y)));
        if (const int parent = puppet.ParentOf(int(i)); parent >= 0)
            bone.Entries().Set("parent", rig.Bones()[size_t(parent)].name);
        if (puppet.ParentOf(int(i)) != rig.Bones()[i].parent)
            bone.Entries().Set("inheritScale", false); // stretching a limb must not stretch its end
        bones.Items().push_back(bone);
    }
}

void Document::AddSlots()
{
    for (size_t i = 0; i < rig.Parts().size(); i++) {
        const Part& part = rig.Parts()[i];
        Value pictures = Value::NewList();
        for (const std::string& picture : part.pictures) {
            if (!sheet.Has(picture))
                continue;
            if (!part.bends.empty()) {
                pictures.Items().push_back(Bending(part, picture));
                continue;
            }
            const Runtime::Point middle = sheet.Area(picture).Centre();
            const double side = part.is_mirrored ? -1 : 1;
            pictures.Items().push_back(
                Map("name", picture, "transform",
                    Map("x", Short(side * middle.x), "y", Short(middle.y), "scX", side)));
        }
        if (pictures.Items().empty())
            continue;
        slot_parts.push_back(int(i));
        slots.Items().push_back(Map("name", part.name, "parent", rig.Bones()[size_t(part.bone)].name,
                                    "displayIndex", part.is_hidden ? -1 : 0));
        displays.Items().push_back(Map("name", part.name, "display", pictures));
    }
}

/// Returns a mesh that shows a picture on a strip of triangles. The picture is drawn straight, and each row
/// of vertices is weighted to the nearest bones, so that it bends smoothly.
Value Document::Bending(const Part& part, const std::string& picture) const
{
    constexpr double STEP = 10; // units between the rows
    const Runtime::Rect area = sheet.Area(picture);
    const double way = rig.Bones()[size_t(part.bone)].tip.y < 0 ? -1 : 1;
    Numbers joints; // where each bone begins, measured along the chain
    Numbers poses, corners, pixels, triangles, weights;
    for (const int bone : part.bends) {
        const double joint = joints.empty() ? 0 : joints.back() + rig.Bones()[size_t(bone)].rest.y * way;
        joints.push_back(joint);
        Append(poses, {double(bone), 1, 0, 0, 1, 0, joint * way});
    }
    joints.push_back(joints.back() + std::abs(rig.Bones()[size_t(part.bends.back())].tip.y));

    const int rows = int(std::ceil(area.height / STEP));
    for (int row = 0; row <= rows; row++) {
        const double down = double(row) / rows, y = area.y + down * area.height;
        // The weight passes from one bone to the next between their midpoints.
        size_t bone = 0;
        double share = 0; // the next bone's weight
        for (; bone + 1 < part.bends.size(); bone++) {
            const double middle = (joints[bone] + joints[bone + 1]) / 2;
            const double next = (joints[bone + 1] + joints[bone + 2]) / 2;
            share = std::clamp((y * way - middle) / (next - middle), 0.0, 1.0);
            if (share < 1)
                break;
            share = 0;
        }
        for (const double side : {0.0, 1.0}) {
            Append(corners, {(area.x + side * area.width) * (part.is_mirrored ? -1 : 1), y});
            Append(pixels, {side, down});
            Append(weights, {share > 0 ? 2.0 : 1.0, double(part.bends[bone]), 1 - share});
            if (share > 0)
                Append(weights, {double(part.bends[bone + 1]), share});
        }
        const double first = 2 * row;
        if (row < rows)
            Append(triangles, {first, first + 1, first + 2, first + 1, first + 3, first + 2});
    }
    return Map("type", "mesh", "name", picture, "width", area.width, "height", area.height, "vertices",
               List(corners), "uvs", List(pixels), "triangles", List(triangles), "weights", List(weights),
               "slotPose", List({1, 0, 0, 1, 0, 0}), "bonePose", List(poses));
}

// Animations

void Document::Add(const Film& film)
{
    Value bone_lines = Value::NewList(), slot_lines = Value::NewList();
    for (size_t i = 0; i < rig.Bones().size(); i++) {
        std::vector<Numbers> places, turns, scales;
        for (const Frame& frame : film.frames) {
            const Placement &now = frame.bones[i], &at = rest.bones[i];
            places.push_back({now.x - at.x, now.y - at.y});
            const double before = turns.empty() ? 0 : turns.back()[0];
            const double turn = Runtime::ToDegrees(now.rotation - at.rotation);
            turns.push_back({before + std::remainder(turn - before, 360)});
            scales.push_back({now.scale_x / at.scale_x, now.scale_y / at.scale_y});
        }
        Value line = Map("name", rig.Bones()[i].name);
        AddKeys(line, "translateFrame", places, {0, 0}, 0.2,
                [](const Numbers& key) { return Map("x", Short(key[0]), "y", Short(key[1])); });
        AddKeys(line, "rotateFrame", turns, {0}, 0.2,
                [](const Numbers& key) { return Map("rotate", Short(key[0])); });
        AddKeys(line, "scaleFrame", scales, {1, 1}, 0.003,
                [](const Numbers& key) { return Map("x", Short(key[0]), "y", Short(key[1])); });
        if (line.Entries().Size() > 1)
            bone_lines.Items().push_back(line);
    }
    for (const int part : slot_parts) {
        std::vector<Numbers> colours;
        std::vector<int> pictures;
        for (const Frame& frame : film.frames) {
            double shade = 0, alpha = 1;
            for (int bone = rig.Parts()[size_t(part)].bone; bone >= 0;
                 bone = rig.Bones()[size_t(bone)].parent) {
                shade += frame.stance.bones[size_t(bone)].shade;
                alpha *= frame.stance.bones[size_t(bone)].alpha;
            }
            colours.push_back({shade, alpha});
            pictures.push_back(frame.stance.pictures[size_t(part)]);
        }
        Value line = Map("name", rig.Parts()[size_t(part)].name);
        AddKeys(line, "colorFrame", colours, {0, 1}, 0.01, [](const Numbers& key) {
            const double light = Short(100 - 100 * key[0]);
            return Map("value", Map("rM", light, "gM", light, "bM", Short(100 - 70 * key[0]), "aM",
                                    Short(100 * key[1])));
        });
        const int resting = rest.stance.pictures[size_t(part)];
        if (std::any_of(pictures.begin(), pictures.end(), [&](int picture) { return picture != resting; }))
            line.Entries().Set("displayFrame",
                               Changes(pictures, [](int picture) { return Map("value", picture); }));
        if (line.Entries().Size() > 1)
            slot_lines.Items().push_back(line);
    }
    Value animation =
        Map("name", film.name, "duration", int(film.frames.size()) - 1, "playTimes", film.loops ? 0 : 1,
            "fadeInTime", film.fade, "bone", bone_lines, "slot", slot_lines);
    if (const Value order = Order(film); !order.IsNone())
        animation.Entries().Set("zOrder", order);
    animations.Items().push_back(animation);
}

/// Returns the timeline of the drawing order: which slots move from their rest order, and by how many places.
Value Document::Order(const Film& film) const
{
    using Places = std::vector<std::pair<int, int>>; // a slot and by how much it moves
    std::vector<Places> frames;
    for (const Frame& frame : film.frames) {
        std::vector<int> order;
        std::vector<std::pair<int, int>> under; // a slot and the part in front of it
        for (size_t i = 0; i < slot_parts.size(); i++) {
            int below = -1;
            for (int bone = rig.Parts()[size_t(slot_parts[i])].bone; bone >= 0 && below < 0;
                 bone = rig.Bones()[size_t(bone)].parent)
                below = frame.stance.bones[size_t(bone)].under;
            below < 0 ? order.push_back(int(i)) : under.push_back({int(i), below});
        }
        for (const auto& [slot, part] : under) {
            const auto front = std::find_if(order.begin(), order.end(), [&, below = part](int other) {
                return slot_parts[size_t(other)] == below;
            });
            order.insert(front, slot);
        }
        Places& moved = frames.emplace_back();
        for (const auto& [slot, part] : under)
            moved.push_back({slot, int(std::find(order.begin(), order.end(), slot) - order.begin()) - slot});
    }
    if (std::all_of(frames.begin(), frames.end(), [](const Places& moved) { return moved.empty(); }))
        return {};
    return Map("frame", Changes(frames, [](const Places& moved) {
                   Numbers numbers;
                   for (const auto& [slot, by] : moved)
                       Append(numbers, {double(slot), double(by)});
                   return Map("zOrder", List(numbers));
               }));
}

std::vector<Frame> Document::Mirror(const std::vector<Frame>& frames, const Rig& rig)
{
    std::vector<Frame> mirrored = frames;
    for (size_t i = 0; i < frames.size(); i++) {
        for (size_t bone = 0; bone < rig.Bones().size(); bone++) {
            const size_t twin = size_t(rig.Bones()[bone].twin);
            mirrored[i].bones[bone] = Mirrored(frames[i].bones[twin]);
            Stance::Offset& offset = mirrored[i].stance.bones[bone] = frames[i].stance.bones[twin];
            if (offset.under >= 0)
                offset.under = rig.Parts()[size_t(offset.under)].twin;
        }
        for (size_t part = 0; part < rig.Parts().size(); part++)
            mirrored[i].stance.pictures[part] = frames[i].stance.pictures[size_t(rig.Parts()[part].twin)];
    }
    return mirrored;
}

Value Document::Write() const
{
    const Value armature = Map("type", "Armature", "name", name, "frameRate", Puppet::RATE, "bone", bones,
                               "slot", slots, "skin", ListOf(Map("slot", displays)), "animation", animations);
    return Map("name", name, "version", "5.5", "frameRate", Puppet::RATE, "armature", ListOf(armature));
}

} // namespace Content::Skeleton
