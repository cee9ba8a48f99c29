/*
 * Shows a level number through an embedded level lock. With a picture, the lock's own base is
 * hidden and the lock goes onto the picture; without one, the base itself is shown.
 */
#include "framework/Locks/PlayLockLevel.h"

#include "core/Configuration/Config.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

const ClipClass<PlayLockLevel> REGISTERED("Velm.Kivoro.PlayLockLevel");

} // namespace

PlayLockLevel::PlayLockLevel(const Symbol& art)
    : PlayObj(art)
    , obj(RequiredChild<LevelLock>("obj"))
{
}

void PlayLockLevel::Init(const Xml& xml)
{
    PlayObj::Init(xml);
    display_level = settings->GetInt("display_level", "value", 1) > 0;
    obj->SetLockBaseVisibility(!image_obj);
    obj->SetLockLevelTextVisibility(display_level);
    if (image_obj && display_level)
        Add(obj);
}

void PlayLockLevel::SetImage(const Ref<Resource>& resource)
{
    PlayObj::SetImage(resource);
    if (!resource || !image_obj)
        return;
    obj->SetScale(obj->ScaleX() * Config::global_assets_scale, obj->ScaleY() * Config::global_assets_scale);
    obj->SetPosition(0, 0);
    // Centres the picture on the origin, where the lock was just put: a picture of 100 by 60 goes
    // to (-50, -30).
    image_obj->SetPosition(-image_obj->Width() / 2, -image_obj->Height() / 2);
}

void PlayLockLevel::SetInitialValues(int level)
{
    lock_level = level;
    obj->SetLevelValue(level);
}

} // namespace Velm::Kivoro
