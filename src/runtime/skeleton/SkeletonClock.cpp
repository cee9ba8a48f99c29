/*
 * Advances the listed armatures in the order in which they were added. Remove and Clear only null
 * an entry, because erasing it would shift the indexes of a running Advance.
 */
#include "SkeletonClock.h"

#include "Armature.h"

namespace Runtime::SkeletonClock
{

namespace
{

std::vector<Weak<Armature>> armatures;
int walks = 0; // running calls of `Advance`; until they end, the list only grows

auto Find(const Armature* armature)
{
    return std::find(armatures.begin(), armatures.end(), armature);
}

} // namespace

void Add(const Ref<Armature>& armature)
{
    if (armature && !Holds(armature))
        armatures.emplace_back(armature);
}

void Remove(const Ref<Armature>& armature)
{
    if (armature && Holds(armature))
        *Find(armature.Get()) = nullptr;
}

bool Holds(const Ref<Armature>& armature)
{
    return armature && Find(armature.Get()) != armatures.end();
}

void Clear()
{
    std::fill(armatures.begin(), armatures.end(), nullptr);
}

void Advance(double seconds)
{
    if (!(seconds > 0 && std::isfinite(seconds)))
        return;
    walks++;
    const size_t count = armatures.size();
    // An index stays valid when Add makes the list grow and move in memory, which an iterator
    // would not.
    for (size_t i = 0; i < count; i++)
        if (const Ref<Armature> armature = armatures[i].Lock())
            Guarded([&] { armature->Advance(seconds); });
    // Advance may run inside itself, and only the outermost call may shrink the list.
    if (--walks == 0)
        std::erase(armatures, nullptr);
}

} // namespace Runtime::SkeletonClock
