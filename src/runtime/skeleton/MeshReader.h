#pragma once

#include "ArmatureData.h"

#include "runtime/base/Value.h"

namespace Runtime
{

/// Reads the vertices and triangles of a mesh, and skips triangles that refer to missing vertices. `bones`
/// maps a bone's order in the document to its index in the armature.
MeshData ReadMesh(const Value& markup, const AtlasRegion& region, const std::vector<int>& bones);

} // namespace Runtime
