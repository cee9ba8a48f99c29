#pragma once

#include "ArmatureData.h"
#include "Atlas.h"

#include "runtime/base/Value.h"

namespace Runtime
{

/// What the armatures of a document have in common while they are read.
class SkeletonSource
{
public:
    explicit SkeletonSource(const Atlas& atlas)
        : atlas(atlas)
    {
    }

    const Atlas& atlas;
    std::unordered_map<std::string, int> armatures; // by name
    double frame_rate = 24;

    /// A short document can ask for very many numbers and steps. Throws when they are too many.
    void Count(size_t steps);

private:
    size_t counted = 0;
};

Placement ReadPlacement(const Value& transform);
ColorTransform ReadColour(const Value& colour);

/// Reads the bones, slots and displays of one armature. What names something that is not there is left out.
class ArmatureReader
{
public:
    explicit ArmatureReader(SkeletonSource& source)
        : source(source)
    {
    }

    ArmatureData Read(const Value& armature);

private:
    void ReadBones(const Value& bones);
    void ReadSlots(const Value& slots);
    void ReadReaches(const Value& reaches);
    void ReadDisplays(const Value& skin);
    DisplayData ReadDisplay(const Value& display) const;
    void AddMesh(DisplayData& display, const Value& markup, const std::vector<Value>& siblings);
    int FindBone(const std::string& name) const; // -1 when there is none

    SkeletonSource& source;
    ArmatureData data;
    std::unordered_map<std::string, int> bones;
    std::vector<int> places;                     // of the bones, by their order in the document
    std::unordered_map<std::string, int> pushed; // channels of one slot's meshes
};

} // namespace Runtime
