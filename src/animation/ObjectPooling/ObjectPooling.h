#pragma once

#include "runtime/base/Ref.h"

#include <vector>

namespace Velm::Kivoro
{

/// An object that an `ObjectPooling` can hand out again.
class PoolObject : public Runtime::Object
{
public:
    enum State
    {
        STAT_NOT_USED, // has never been used
        STAT_READY_TO_USE,
        STAT_IN_USE
    };
    enum BoundState
    {
        IN_BOUNDS,
        OUT_OF_BOUNDS
    };

    virtual int GetResourceID() const = 0; // the id of the image that it shows

    State state = STAT_NOT_USED;
    BoundState bound_state = IN_BOUNDS;
};

class ObjectPooling
{
public:
    void AddObject(const Runtime::Ref<PoolObject>& object); // does nothing if it is already in the pool
    /// Returns a free object that shows that image and marks it as in use. Returns null if there is none.
    Runtime::Ref<PoolObject> GetObject(int resource_id);

    std::vector<Runtime::Ref<PoolObject>> objects;
};

} // namespace Velm::Kivoro
