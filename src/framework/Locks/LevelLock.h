#pragma once

#include "runtime/display/Clip.h"
#include "runtime/display/TextField.h"

namespace Velm::Kivoro
{

/// A star that shows the required level, with a padlock.
class LevelLock : public Runtime::Clip
{
public:
    explicit LevelLock(const Runtime::Symbol& art);

    void SetLevelValue(int level);
    void SetLockBaseVisibility(bool visible); // the star and the padlock
    void SetLockLevelTextVisibility(bool visible) { t_level->SetVisible(visible); }
    /// Scales the number to match the branch's art.
    void UpdateTextScale();

    const Runtime::Ref<Runtime::TextField> t_level;
    const Runtime::Ref<DisplayObject> star;
    const Runtime::Ref<DisplayObject> lock;
};

} // namespace Velm::Kivoro
