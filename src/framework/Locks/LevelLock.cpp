/*
 * Shows a level number with a star and a padlock; those two are switched together, the number
 * separately.
 */
#include "framework/Locks/LevelLock.h"

#include "core/Configuration/Config.h"

#include "runtime/base/Numbers.h"

namespace Velm::Kivoro
{

using namespace Runtime;

namespace
{

const ClipClass<LevelLock> REGISTERED("Velm.Kivoro.LevelLock");

} // namespace

LevelLock::LevelLock(const Symbol& art)
    : Clip(art)
    , t_level(RequiredChild<TextField>("t_level"))
    , star(RequiredChild("star"))
    , lock(RequiredChild("lock"))
{
}

void LevelLock::SetLevelValue(int level)
{
    t_level->SetText(Numbers::ToText(level));
}

void LevelLock::SetLockBaseVisibility(bool visible)
{
    star->SetVisible(visible);
    lock->SetVisible(visible);
}

void LevelLock::UpdateTextScale()
{
    const double scale = Config::global_assets_scale;
    // The move below is relative to the current position, so without this return a repeated call
    // would shift the number again.
    if (t_level->ScaleX() == scale || t_level->ScaleY() == scale)
        return;
    // Uses the size before `SetScale`, which would change the measured width and height.
    t_level->SetPosition(t_level->Position() + Point{t_level->Width(), t_level->Height()} * (scale / 2));
    t_level->SetScale(scale);
}

} // namespace Velm::Kivoro
