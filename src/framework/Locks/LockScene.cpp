#include "framework/Locks/LockScene.h"

#include "framework/Locks/LockController.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

const ClipClass<LockScene> REGISTERED("Velm.Kivoro.LockScene");

} // namespace

LockScene::LockScene(const Symbol& art)
    : LockBase(art, TYPE_SCENE_LOCK)
    , view_lock_scene(Child<Clip>("view_lock_scene"))
{
}

bool LockScene::InitWithState(int scene_lock_state)
{
    if (scene_lock_state == LockController::SCENE_LOCK_STATE_LOCKED) {
        state = STAT_LOCKED;
        return true;
    }
    if (scene_lock_state != LockController::SCENE_LOCK_STATE_UNLOCK)
        return false;
    OpenViews({view_lock_scene});
    state = STAT_UNLOCKED;
    return true;
}

} // namespace Velm::Kivoro
