#pragma once

#include "runtime/base/Ref.h"

#include <vector>

namespace Velm::Kivoro
{

/// Something that is used again and again.
class PoolObject : public Runtime::Object
{
public:
    enum State
    {
        STAT_NOT_USED, // never yet
        STAT_READY_TO_USE,
        STAT_IN_USE
    };
    enum BoundState
    {
        IN_BOUNDS,
        OUT_OF_BOUNDS
    };

    virtual int GetResourceID() const = 0; // of the image that it shows

    State state = STAT_NOT_USED;
    BoundState bound_state = IN_BOUNDS;
};

class ObjectPooling
{
public:
    void AddObject(const Runtime::Ref<PoolObject>& object); // once
    /// A free one that shows the image, in use from now on; none when there is none.
    Runtime::Ref<PoolObject> GetObject(int resource_id);

    std::vector<Runtime::Ref<PoolObject>> objects;
};

} // namespace Velm::Kivoro
