#pragma once

#include "ArmatureReader.h"

#include <unordered_map>

namespace Runtime
{

/// Reads the animations of one armature, whose bones, slots and meshes must already have been read.
class AnimationReader
{
public:
    AnimationReader(SkeletonSource& source, ArmatureData& armature, const std::string& skin,
                    double frame_rate);

    void Read(const Value& markup);

private:
    using Names = std::unordered_map<std::string, int>;

    void ReadBone(const Value& timeline, int bone);
    void ReadSlot(const Value& timeline, int slot);
    void ReadMeshPush(const Value& timeline);
    void ReadReach(const Value& timeline, int reach);
    void ReadOrder(const Value& timeline);
    void ReadFrames(const Value& frames);

    /// `write` stores a frame's numbers in its key. Returns false if there are no frames or the channel
    /// already has a track.
    template <class Write>
    bool AddTrack(const Value& timeline, const char* frames, int channel, const Write& write);

    SkeletonSource& source;
    ArmatureData& armature;
    const std::string skin;
    const double frame_rate;
    Names bones, slots, reaches;
    std::vector<const Value*> moved; // by channel: the animation that has a track for it
    const Value* current = nullptr;
    AnimationData animation;
};

/// Reads actions, named events or sounds. `markup` is a name, or a list of entries that may give their own
/// type.
void ReadEvents(const Value& markup, FrameEvent::Kind kind, std::vector<FrameEvent>& events);

} // namespace Runtime
