#pragma once

#include "AnimationData.h"
#include "Atlas.h"

#include "runtime/base/Geometry.h"
#include "runtime/picture/Painter.h"

namespace Runtime
{

/// A position, rotation, skew and scale. Angles are in radians.
struct Placement
{
    double x = 0, y = 0;
    double rotation = 0;
    double skew = 0; // the y axis's rotation minus the x axis's
    double scale_x = 1, scale_y = 1;

    Matrix ToMatrix() const;
};

struct BoneData
{
    std::string name;
    int parent = -1; // a parent always comes before its children
    double length = 0;
    Placement rest;
    bool follows_place = true, follows_turn = true, follows_scale = true, follows_mirror = true;
};

/// A textured triangle mesh. Its vertices (`corners`) either move with the slot or are weighted to bones.
struct MeshData
{
    std::vector<MeshPoint> corners; // in the slot's coordinates, or the armature's if they are weighted
    Matrix from_slot;               // from the slot's coordinates to those of `corners`
    std::vector<uint16_t> triangles;

    struct Joint
    {
        int bone = 0;
        Matrix from_rest; // from the armature's coordinates at rest to the bone's own
    };
    std::vector<Joint> joints; // empty if the vertices move with the slot
    struct Pull
    {
        uint16_t corner = 0;
        uint16_t joint = 0;
        float weight = 0;
    };
    std::vector<Pull> pulls;
    int channel = 0; // the pose channel with the vertices' animated offsets
};

/// One of the things that a slot can show.
struct DisplayData
{
    std::string name;
    Matrix matrix;                       // from its own coordinates to the bone's
    const AtlasRegion* region = nullptr; // its picture; null if it has none
    Matrix image;                        // from the region's pixels to its own coordinates
    int mesh = -1;
    int armature = -1;              // index of the nested armature, or -1
    std::string animation;          // the nested armature's first animation; empty for its default
    bool follows_animations = true; // it plays the outer armature's animation if it has one of that name
};

struct SlotData
{
    std::string name;
    int bone = 0;
    int display = 0; // shown at rest, -1 for none
    ColorTransform colour;
    std::vector<DisplayData> displays;
};

/// Inverse kinematics: one or two bones rotate so that the tip of the last reaches for a target.
struct ReachData
{
    std::string name;
    int bone = 0;
    int root = -1; // the bone's parent if both rotate, otherwise -1
    int target = 0;
    bool bends_clockwise = true;
    double weight = 1;
};

/// The data that all instances of an armature share. It never changes once it has been read.
///
/// A pose is a list of offsets from the rest pose, grouped into channels that are animated independently.
struct ArmatureData
{
    std::string name;
    std::vector<BoneData> bones;
    std::vector<SlotData> slots; // in drawing order
    std::vector<MeshData> meshes;
    std::vector<ReachData> reaches;
    std::vector<AnimationData> animations;
    std::vector<std::string> animation_names;
    std::string default_animation;

    struct Channel
    {
        int first = 0; // index of its first number in the pose
        int size = 0;
    };
    std::vector<Channel> channels;

    int PlaceOf(int bone) const { return 3 * bone; }     // x, y
    int TurnOf(int bone) const { return 3 * bone + 1; }  // rotation, skew
    int ScaleOf(int bone) const { return 3 * bone + 2; } // x, y
    int ColourOf(int slot) const { return 3 * int(bones.size()) + slot; }
    int WeightOf(int reach) const { return ColourOf(int(slots.size())) + 2 * reach; }
    int BendOf(int reach) const { return WeightOf(reach) + 1; } // a value below 0 flips the bend direction
    int AddChannel(int size);
};

} // namespace Runtime
