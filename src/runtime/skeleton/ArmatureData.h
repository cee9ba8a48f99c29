#pragma once

#include "AnimationData.h"
#include "Atlas.h"

#include "runtime/base/Geometry.h"
#include "runtime/picture/Painter.h"

namespace Runtime
{

/// A place with its turns and scales, angles in radians.
struct Placement
{
    double x = 0, y = 0;
    double rotation = 0;
    double skew = 0; // the vertical axis's turn beyond the horizontal one's
    double scale_x = 1, scale_y = 1;

    Matrix ToMatrix() const;
};

struct BoneData
{
    std::string name;
    int parent = -1; // comes before its children
    double length = 0;
    Placement rest;
    bool follows_place = true, follows_turn = true, follows_scale = true, follows_mirror = true;
};

/// A picture on triangles. Each corner belongs to the slot, or hangs on some bones.
struct MeshData
{
    std::vector<MeshPoint> corners; // in the slot's coordinates, or the armature's when they hang on bones
    Matrix from_slot;               // from the slot's coordinates to those
    std::vector<uint16_t> triangles;

    struct Joint
    {
        int bone = 0;
        Matrix from_rest; // from the armature's coordinates at rest to the bone's own
    };
    std::vector<Joint> joints; // none: the corners belong to the slot
    struct Pull
    {
        uint16_t corner = 0;
        uint16_t joint = 0;
        float weight = 0;
    };
    std::vector<Pull> pulls;
    int channel = 0; // where animations push the corners
};

/// One of the things that a slot can show.
struct DisplayData
{
    std::string name;
    Matrix matrix;                       // from its own coordinates to the bone's
    const AtlasRegion* region = nullptr; // of its picture, none for a display without one
    Matrix image;                        // from the region's pixels to its own coordinates
    int mesh = -1;
    int armature = -1;              // nested
    std::string animation;          // that the nested armature starts with; empty for its default
    bool follows_animations = true; // plays those of the outer armature that it has too
};

struct SlotData
{
    std::string name;
    int bone = 0;
    int display = 0; // shown at rest, -1 for none
    ColorTransform colour;
    std::vector<DisplayData> displays;
};

/// Bones that turn so that the last one's end reaches for a target.
struct ReachData
{
    std::string name;
    int bone = 0;
    int root = -1; // the bone's parent when both turn
    int target = 0;
    bool bends_clockwise = true;
    double weight = 1;
};

/// All that armatures of one kind share. Never changed once it is read.
///
/// A pose is a list of numbers, in channels that animations move apart from each other. They are offsets from
/// the pose at rest.
struct ArmatureData
{
    std::string name;
    std::vector<BoneData> bones;
    std::vector<SlotData> slots; // in the order of drawing
    std::vector<MeshData> meshes;
    std::vector<ReachData> reaches;
    std::vector<AnimationData> animations;
    std::vector<std::string> animation_names;
    std::string default_animation;

    struct Channel
    {
        int first = 0; // of its numbers
        int size = 0;
    };
    std::vector<Channel> channels;

    int PlaceOf(int bone) const { return 3 * bone; }     // x, y
    int TurnOf(int bone) const { return 3 * bone + 1; }  // rotation, skew
    int ScaleOf(int bone) const { return 3 * bone + 2; } // x, y
    int ColourOf(int slot) const { return 3 * int(bones.size()) + slot; }
    int WeightOf(int reach) const { return ColourOf(int(slots.size())) + 2 * reach; }
    int BendOf(int reach) const { return WeightOf(reach) + 1; } // below 0: the other way than at rest
    int AddChannel(int size);
};

} // namespace Runtime
