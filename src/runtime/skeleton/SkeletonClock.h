#pragma once

#include "runtime/base/Ref.h"

namespace Runtime
{

class Armature;

/// The one clock that moves all armatures. It keeps none of them alive, and it may be changed while it walks:
/// an armature that comes waits for the next beat, one that goes is not moved any more.
namespace SkeletonClock
{

void Add(const Ref<Armature>& armature); // does nothing when it is on the clock already
void Remove(const Ref<Armature>& armature);
bool Holds(const Ref<Armature>& armature);
void Clear();
void Advance(double seconds);

} // namespace SkeletonClock
} // namespace Runtime
