/*
 * Builds a mesh from its markup: vertices in the slot's or, if weighted, the armature's
 * coordinates, with their pixels on the texture sheet. `from_slot` has to be set before the
 * vertices are read, as it is applied to each. The vertices must come before the weights and
 * triangles, which are checked against their number.
 */
#include "MeshReader.h"

#include "Fields.h"

namespace Runtime
{

namespace
{

Matrix ReadMatrix(const Value& numbers, size_t first = 0)
{
    // Too few numbers give the identity.
    if (numbers.Items().size() < first + 6)
        return {};
    const auto at = [&](size_t i) { return Fields::Real(numbers[first + i]); };
    return {at(0), at(1), at(2), at(3), at(4), at(5)};
}

void ReadCorners(MeshData& mesh, const Value& markup, const AtlasRegion& region)
{
    const std::vector<Value>&places = markup["vertices"].Items(), &pixels = markup["uvs"].Items();
    // The limit lets every vertex index fit the uint16_t of triangles and pulls.
    const size_t count = std::min({places.size() / 2, pixels.size() / 2, size_t(UINT16_MAX)});
    for (size_t i = 0; i < 2 * count; i += 2) {
        const auto share = [&](size_t at) { return std::clamp(Fields::Real(pixels[at]), 0.0, 1.0); };
        const Point place = mesh.from_slot.Apply(Point{Fields::Real(places[i]), Fields::Real(places[i + 1])});
        const Point pixel = region.PixelAt(share(i), share(i + 1));
        mesh.corners.push_back({float(place.x), float(place.y), float(pixel.x), float(pixel.y)});
    }
}

void ReadTriangles(MeshData& mesh, const Value& markup)
{
    const std::vector<Value>& indices = markup["triangles"].Items();
    for (size_t i = 0; i + 2 < indices.size(); i += 3) {
        const auto is_corner = [&](const Value& index) {
            return index.Whole(-1) >= 0 && size_t(index.Whole()) < mesh.corners.size();
        };
        // One bad index drops the whole triangle, so the list stays in groups of three.
        if (std::all_of(&indices[i], &indices[i] + 3, is_corner))
            for (size_t j = i; j < i + 3; j++)
                mesh.triangles.push_back(uint16_t(indices[j].Whole()));
    }
}

/// Reads the bones that vertices are weighted to. Returns their joint indexes by the document's bone numbers.
std::unordered_map<int, uint16_t> ReadJoints(MeshData& mesh, const Value& poses,
                                             const std::vector<int>& bones)
{
    std::unordered_map<int, uint16_t> joints;
    const std::vector<Value>& numbers = poses.Items();
    // An entry takes seven numbers: the bone, then its matrix at rest.
    for (size_t i = 0; i + 7 <= numbers.size() && mesh.joints.size() < UINT16_MAX; i += 7) {
        const int bone = int(Fields::Real(numbers[i], -1));
        if (bone < 0 || size_t(bone) >= bones.size())
            continue;
        // The size before the push is the new joint's index. A bone listed twice keeps its first
        // joint.
        joints.emplace(bone, uint16_t(mesh.joints.size()));
        // The document's matrix leads from the bone to the armature, so `from_rest` is its
        // inverse.
        mesh.joints.push_back({bones[size_t(bone)], ReadMatrix(poses, i + 1).Inverted()});
    }
    return joints;
}

/// For each vertex, `numbers` holds the count of its bones and then each bone with its weight.
void ReadPulls(MeshData& mesh, const std::vector<Value>& numbers,
               const std::unordered_map<int, uint16_t>& joints)
{
    size_t next = 0;
    for (size_t corner = 0; corner < mesh.corners.size() && next < numbers.size(); corner++) {
        // The numbers 2, 0, 0.75, 3, 0.25 weight a vertex to bone 0 by 0.75 and to bone 3 by 0.25.
        // The next vertex's count follows directly, so pairs with unknown bones must be stepped
        // over too.
        int count = int(Fields::Real(numbers[next++]));
        for (; count > 0 && next + 1 < numbers.size(); count--, next += 2) {
            const auto joint = joints.find(int(Fields::Real(numbers[next], -1)));
            if (joint != joints.end())
                mesh.pulls.push_back(
                    {uint16_t(corner), joint->second, float(Fields::Real(numbers[next + 1]))});
        }
    }
}

} // namespace

MeshData ReadMesh(const Value& markup, const AtlasRegion& region, const std::vector<int>& bones)
{
    MeshData mesh;
    const std::vector<Value>& weights = markup["weights"].Items();
    if (!weights.empty()) {
        mesh.from_slot = ReadMatrix(markup["slotPose"]);
        const auto joints = ReadJoints(mesh, markup["bonePose"], bones);
        ReadCorners(mesh, markup, region);
        ReadPulls(mesh, weights, joints);
    } else {
        ReadCorners(mesh, markup, region);
    }
    ReadTriangles(mesh, markup);
    return mesh;
}

} // namespace Runtime
