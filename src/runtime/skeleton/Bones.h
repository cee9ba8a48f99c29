#pragma once

#include "Pose.h"

namespace Runtime
{

/// The current matrices of one armature's bones, each from the bone's coordinates to the armature's.
class Bones
{
public:
    explicit Bones(const ArmatureData& armature);

    void Place(const Pose& pose);

    /// Returns a bone's matrix, or the identity for -1.
    const Matrix& operator[](int bone) const;

private:
    void PlaceBone(size_t bone);
    void Reach(const ReachData& reach, double weight, bool clockwise);
    void PlaceBelow(int first, int last_reached);

    const ArmatureData& armature;
    std::vector<Placement> placements; // in the parent's coordinates
    std::vector<Matrix> matrices;
    std::vector<bool> moved; // scratch flags per bone for inverse kinematics
};

} // namespace Runtime
