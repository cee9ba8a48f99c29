#pragma once

#include "ArmatureData.h"
#include "Atlas.h"

#include "runtime/base/Value.h"

namespace Runtime
{

/// The state that the armatures of a document share while they are read.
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

    /// Adds `steps` to the work done and throws if that exceeds a limit, since a short document can demand a
    /// huge amount of memory and time.
    void Count(size_t steps);

private:
    size_t counted = 0;
};

Placement ReadPlacement(const Value& transform);
ColorTransform ReadColour(const Value& colour);

/// Reads the bones, slots and displays of one armature. Entries that refer to something missing are skipped.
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
    std::vector<int> places;                     // each bone's index in `data`, by its order in the document
    std::unordered_map<std::string, int> pushed; // the channels of the current slot's meshes
};

} // namespace Runtime
