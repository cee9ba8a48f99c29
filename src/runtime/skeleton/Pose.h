#pragma once

#include "ArmatureData.h"

namespace Runtime
{

/// What animations do to an armature, mixed from all that play: offsets from the pose at rest.
///
/// Layers are added from the highest down. What one layer moves entirely, those below can't move any more.
class Pose
{
public:
    explicit Pose(const ArmatureData& armature);

    void Clear(); // at rest

    /// An animation by a share of 0 to 1, as it stands after playing for `time` frames of `end`. Until its
    /// last pass the last key leads back to the first.
    void Add(const AnimationData& animation, double time, double end, int layer, double share);
    void Add(const Pose& other, int layer, double share);

    /// Lets each bone turn the shorter way from here to where an animation begins.
    void TurnToward(const AnimationData& animation);

    const float* operator[](int channel) const
    {
        return numbers.data() + armature.channels[size_t(channel)].first;
    }

private:
    /// How much of a channel the layers have taken.
    struct Taken
    {
        int layer = 0;
        float by_layer = 0;
        float left = 1; // by the layers above
    };
    /// The part of a share that the layers above have left.
    float Take(int channel, int layer, double share);

    const ArmatureData& armature;
    std::vector<float> numbers;
    std::vector<Taken> taken;
};

} // namespace Runtime
