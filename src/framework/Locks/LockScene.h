#pragma once

#include "framework/Locks/LockBase.h"

namespace Velm::Kivoro
{

/// The lock on an object that waits for other scenes. No tap opens it: it springs open when the object is
/// next built after they are completed, as soon as it is on the screen.
class LockScene : public LockBase
{
public:
    explicit LockScene(const Runtime::Symbol& art);

    bool InitWithState(int scene_lock_state) override; // see `LockController`
    void Update(double dt) override;

    const Runtime::Ref<Clip> view_lock_scene;
};

} // namespace Velm::Kivoro
