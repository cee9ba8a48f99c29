#pragma once

#include "runtime/display/Clip.h"
#include "runtime/display/TextField.h"

namespace Velm::Kivoro
{

/// A star with the level that it takes, and a padlock.
class LevelLock : public Runtime::Clip
{
public:
    explicit LevelLock(const Runtime::Symbol& art);

    void SetLevelValue(int level);
    void SetLockBaseVisibility(bool visible); // star and padlock
    void SetLockLevelTextVisibility(bool visible) { t_level->SetVisible(visible); }
    void UpdateTextScale(); // to that of the branch's art

    const Runtime::Ref<Runtime::TextField> t_level;
    const Runtime::Ref<DisplayObject> star;
    const Runtime::Ref<DisplayObject> lock;
};

} // namespace Velm::Kivoro
