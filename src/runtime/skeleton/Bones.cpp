/*
 * Computes the matrix of each bone from a pose. Place first adds the pose's offsets to the rest
 * placements and combines each bone with its parent, which relies on parents having lower indexes.
 * Then the reaches run in list order on the resulting matrices: each rotates its one or two bones
 * directly and recomputes what hangs below them. The placements stay as the pose set them, so
 * Place must run again for a new pose.
 */
#include "Bones.h"

namespace Runtime
{

namespace
{

double Angle(Point way)
{
    return std::atan2(way.y, way.x);
}

Point Origin(const Matrix& matrix)
{
    return {matrix.tx, matrix.ty};
}

void TurnAbout(Matrix& matrix, Point centre, double angle)
{
    matrix.Translate(-centre.x, -centre.y).Rotate(angle).Translate(centre.x, centre.y);
}

/// The shorter way from one angle to another.
double Turn(double from, double to)
{
    return std::remainder(to - from, 2 * PI);
}

/// Returns the joint between two bones of lengths `upper` and `lower` that connect `from` and `to`. If they
/// are too short or too long, it lies in line with the two points.
Point Knee(Point from, Point to, double upper, double lower, bool clockwise)
{
    const double distance = (to - from).Length();
    double bend = 0;
    if (distance > 0 && upper > 0) {
        // The law of cosines gives the angle at `from`. Lengths 3 and 4 over a distance of 5 give
        // a cosine of 0.6, about 53 degrees. Over a distance of 10 it would be 1.55, which is
        // clamped to 1 and leaves the bones straight.
        const double cos = (upper * upper + distance * distance - lower * lower) / (2 * upper * distance);
        bend = std::acos(std::clamp(cos, -1.0, 1.0));
    }
    const double angle = Angle(to - from) + (clockwise ? -bend : bend);
    return from + Point{std::cos(angle), std::sin(angle)} * upper;
}

} // namespace

Bones::Bones(const ArmatureData& armature)
    : armature(armature)
    , placements(armature.bones.size())
    , matrices(armature.bones.size())
    , moved(armature.reaches.empty() ? 0 : armature.bones.size())
{
}

const Matrix& Bones::operator[](int bone) const
{
    static const Matrix NONE;
    return bone < 0 ? NONE : matrices[size_t(bone)];
}

void Bones::Place(const Pose& pose)
{
    for (size_t i = 0; i < matrices.size(); i++) {
        const int bone = int(i);
        const float *place = pose[armature.PlaceOf(bone)], *turn = pose[armature.TurnOf(bone)],
                    *scale = pose[armature.ScaleOf(bone)];
        const Placement& rest = armature.bones[i].rest;
        // Scale offsets are relative: 0.5 on a rest scale of 2 gives 3.
        placements[i] = {rest.x + place[0],
                         rest.y + place[1],
                         rest.rotation + turn[0],
                         rest.skew + turn[1],
                         rest.scale_x * (1 + scale[0]),
                         rest.scale_y * (1 + scale[1])};
        PlaceBone(i);
    }
    for (size_t i = 0; i < armature.reaches.size(); i++) {
        const ReachData& reach = armature.reaches[i];
        const bool turns_over = *pose[armature.BendOf(int(i))] < -0.5f;
        Reach(reach, reach.weight + *pose[armature.WeightOf(int(i))], reach.bends_clockwise != turns_over);
    }
}

void Bones::PlaceBone(size_t i)
{
    const BoneData& bone = armature.bones[i];
    Placement own = placements[i];
    Matrix& matrix = matrices[i];
    if (bone.parent < 0) {
        matrix = own.ToMatrix();
        return;
    }
    const Matrix& parent = matrices[size_t(bone.parent)];
    if (bone.follows_scale) {
        if (!bone.follows_turn) {
            // A mirrored parent points the other way, but that is not a rotation.
            const double side = placements[size_t(bone.parent)].scale_x < 0 ? -1 : 1;
            // The parent's turn is taken off in advance, as the product below adds it back: 30
            // degrees under a parent at 90 becomes -60, then 30 again.
            own.rotation -= Angle({side * parent.a, side * parent.b});
        }
        matrix = own.ToMatrix() * parent;
    } else {
        if (bone.follows_turn) {
            const bool mirrored = parent.Determinant() < 0;
            own.rotation = Angle({parent.a, parent.b}) + (mirrored ? -own.rotation : own.rotation);
            // Half a turn minus the skew flips the y axis, which keeps the parent's mirroring
            // although its scale is ignored.
            if (mirrored && bone.follows_mirror)
                own.skew = PI - own.skew;
        }
        matrix = own.ToMatrix();
    }
    const Point place = bone.follows_place ? parent.Apply(Point{own.x, own.y}) : Point{own.x, own.y};
    matrix.tx = place.x;
    matrix.ty = place.y;
}

void Bones::Reach(const ReachData& reach, double weight, bool clockwise)
{
    const Point target = Origin(matrices[size_t(reach.target)]);
    Matrix& last = matrices[size_t(reach.bone)];
    // The minimum length gives a bone of length 0 a direction to aim with.
    const Point tip = last.Apply(Point{std::max(armature.bones[size_t(reach.bone)].length, 1e-3), 0});
    const Point joint = Origin(last);
    if (reach.root < 0) {
        TurnAbout(last, joint, weight * Turn(Angle(tip - joint), Angle(target - joint)));
        PlaceBelow(reach.bone, reach.bone);
        return;
    }

    Matrix& first = matrices[size_t(reach.root)];
    const Point root = Origin(first);
    const int outer = armature.bones[size_t(reach.root)].parent;
    // Under a mirrored parent the two bend directions swap.
    if (outer >= 0 && matrices[size_t(outer)].Determinant() < 0)
        clockwise = !clockwise;
    const Point knee = Knee(root, target, (joint - root).Length(), (tip - joint).Length(), clockwise);
    const double upper = Turn(Angle(joint - root), Angle(knee - root));
    // The upper turn carries the lower bone along, so it is added before the remaining turn is
    // measured.
    const double lower = Turn(Angle(tip - joint) + upper, Angle(target - knee));
    TurnAbout(first, root, weight * upper);
    // Both bones turn about the root first, which keeps them joined. Only then is the origin of
    // `last` the new joint for the final turn.
    TurnAbout(last, root, weight * upper);
    TurnAbout(last, Origin(last), weight * lower);
    PlaceBelow(reach.root, reach.bone);
}

/// Recomputes the descendants of the bones `first` and `last`, which inverse kinematics has just rotated.
void Bones::PlaceBelow(int first, int last)
{
    std::fill(moved.begin(), moved.end(), false);
    // Marking both bones keeps PlaceBone from overwriting the turns just made.
    moved[size_t(first)] = moved[size_t(last)] = true;
    for (size_t i = size_t(first) + 1; i < matrices.size(); i++) {
        const int parent = armature.bones[i].parent;
        if (moved[i] || parent < 0 || !moved[size_t(parent)])
            continue;
        moved[i] = true;
        PlaceBone(i);
    }
}

} // namespace Runtime
