#pragma once

#include "runtime/base/Ref.h"

namespace Runtime
{

class Armature;

/// The clock that advances all armatures. It holds them weakly. It may be changed during `Advance`: an added
/// armature first moves in the next beat, and a removed one stops at once.
namespace SkeletonClock
{

void Add(const Ref<Armature>& armature); // does nothing when it is on the clock already
void Remove(const Ref<Armature>& armature);
bool Holds(const Ref<Armature>& armature);
void Clear();
void Advance(double seconds);

} // namespace SkeletonClock
} // namespace Runtime
