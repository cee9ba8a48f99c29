#pragma once

#include "Pose.h"

namespace Runtime
{

/// Where the bones of one armature stand, from their own coordinates to the armature's.
class Bones
{
public:
    explicit Bones(const ArmatureData& armature);

    void Place(const Pose& pose);

    /// The armature itself for -1.
    const Matrix& operator[](int bone) const;

private:
    void PlaceBone(size_t bone);
    void Reach(const ReachData& reach, double weight, bool clockwise);
    void PlaceBelow(int first, int last_reached);

    const ArmatureData& armature;
    std::vector<Placement> placements; // in the parent's coordinates
    std::vector<Matrix> matrices;
    std::vector<bool> moved; // while bones reach for a target
};

} // namespace Runtime
