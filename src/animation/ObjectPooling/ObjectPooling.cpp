/*
 * A pool that keeps its objects while they are in use and finds them by state, so users give one
 * back by setting its state to ready.
 */
#include "animation/ObjectPooling/ObjectPooling.h"

#include <algorithm>

namespace Velm::Kivoro
{

void ObjectPooling::AddObject(const Runtime::Ref<PoolObject>& object)
{
    if (std::find(objects.begin(), objects.end(), object) == objects.end())
        objects.push_back(object);
}

Runtime::Ref<PoolObject> ObjectPooling::GetObject(int resource_id)
{
    for (const Runtime::Ref<PoolObject>& object : objects) {
        if (object->state == PoolObject::STAT_READY_TO_USE && object->GetResourceID() == resource_id) {
            object->state = PoolObject::STAT_IN_USE;
            // The last use may have left it out of bounds.
            object->bound_state = PoolObject::IN_BOUNDS;
            return object;
        }
    }
    return nullptr;
}

} // namespace Velm::Kivoro
