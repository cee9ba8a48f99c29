/*
 * Shows a lock whose state is handed in from outside. A locked one gets no further work, while an
 * unlocked one opens its view, and the updates then let that clip run to its last frame.
 */
#include "framework/Locks/LockScene.h"

#include "core/Storage/Data.h"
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
    , view_lock_scene(RequiredChild<Clip>("view_lock_scene"))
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

void LockScene::Update(double dt)
{
    LockBase::Update(dt);
    if (state != STAT_UNLOCKED || view_lock_scene->IsOnLastFrame())
        return;
    const Rect box = BoundsIn(nullptr); // maps scroll sideways
    const bool is_seen = box.x + box.width >= Data::min_x_border && box.x <= Data::max_x_border;
    // Any overlap with the borders counts as seen; a lock scrolled away midway halts there and
    // plays on when it returns.
    is_seen ? view_lock_scene->Play() : view_lock_scene->Stop();
}

} // namespace Velm::Kivoro
