#pragma once

#include "ArmatureData.h"

namespace Runtime
{

/// The blended result of all playing animations of an armature, as offsets from the rest pose.
///
/// Add layers from the highest down. A channel that one layer takes with full weight ignores the lower ones.
class Pose
{
public:
    explicit Pose(const ArmatureData& armature);

    void Clear(); // resets to the rest pose

    /// Blends in an animation with the weight `share` (0 to 1), after it has played for `time` frames out of
    /// `end`. In every loop but the last, the last key is interpolated toward the first.
    void Add(const AnimationData& animation, double time, double end, int layer, double share);
    void Add(const Pose& other, int layer, double share);

    /// Adjusts each bone's angle so that it rotates the shorter way to the start of `animation`.
    void TurnToward(const AnimationData& animation);

    const float* operator[](int channel) const
    {
        return numbers.data() + armature.channels[size_t(channel)].first;
    }

private:
    /// How much of a channel's weight the layers have used.
    struct Taken
    {
        int layer = 0;
        float by_layer = 0;
        float left = 1; // the weight that the higher layers have left over
    };
    /// Returns the part of `share` that the higher layers have left over, and records it as used.
    float Take(int channel, int layer, double share);

    const ArmatureData& armature;
    std::vector<float> numbers;
    std::vector<Taken> taken;
};

} // namespace Runtime
