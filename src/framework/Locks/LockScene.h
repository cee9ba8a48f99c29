#pragma once

#include "framework/Locks/LockBase.h"

namespace Velm::Kivoro
{

/// The lock on an object that waits for other scenes to be completed. Tapping doesn't open it. The next time
/// the object is built after those scenes, the lock plays its opening as soon as it is on the screen.
class LockScene : public LockBase
{
public:
    explicit LockScene(const Runtime::Symbol& art);

    bool InitWithState(int scene_lock_state) override; // see `LockController`
    void Update(double dt) override;

    const Runtime::Ref<Clip> view_lock_scene;
};

} // namespace Velm::Kivoro
