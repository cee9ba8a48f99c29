#pragma once

#include "ArmatureData.h"

#include "runtime/base/Value.h"

namespace Runtime
{

/// Reads the corners and triangles of a mesh. Triangles that name corners which are not there are left out.
/// `bones` has the places of the armature's bones by their order in the document.
MeshData ReadMesh(const Value& markup, const AtlasRegion& region, const std::vector<int>& bones);

} // namespace Runtime
